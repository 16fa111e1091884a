/*
 * Starts the staff workspace as soon as the script is loaded.
 */
import { startWorkspace } from './staff/staff-workspace';

startWorkspace();

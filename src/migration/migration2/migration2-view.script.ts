/*
 * Starts the screen's listeners as soon as this script runs.
 */
import { bindMigration2 } from './migration2';

bindMigration2();

/*
 * Starts the database viewer as soon as this script runs.
 */
import { startViewer } from './database-viewer/database-viewer';

startViewer();

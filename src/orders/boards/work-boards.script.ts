/*
 * Loading this module starts the board that the body's data-board names.
 */
import { startWorkBoard } from './work-boards';

startWorkBoard();

/*
 * Starts the sign-up page as soon as the script runs.
 */
import { start } from './signup-page';

start();

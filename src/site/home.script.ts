/*
 * Starts the home page as soon as the script runs.
 */
import { startHome } from './home';

startHome();

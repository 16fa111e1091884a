/*
 * Starts the legal page as soon as this module is loaded.
 */
import { start } from './legal-page';

start();

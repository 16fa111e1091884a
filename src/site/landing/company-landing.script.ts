/*
 * Starts the page; start() itself turns a failed request into a message.
 */
import { start } from './company-landing';

void start();

/*
 * Starts the guide search on the help page when the script loads.
 */
import { startFaqPage } from './faq-page';

startFaqPage();

/*
 * Turns on the phone panel buttons for the page that loads it.
 */
import { jumpToPanels } from './phone-panels';

jumpToPanels(document);

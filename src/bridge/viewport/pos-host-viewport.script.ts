/*
 * Starts fitting the page to the host's viewport on load.
 */
import { followHostViewport } from './host-viewport';

followHostViewport();

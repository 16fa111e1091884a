/*
 * Creates the page's print queue on load and publishes it globally.
 */
import { createPrintQueue, type PrintQueue } from './print-queue';

globalThis.NalvoPrint = createPrintQueue();

declare global {
  var NalvoPrint: PrintQueue | undefined;
}

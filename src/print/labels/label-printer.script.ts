/*
 * Puts the label printer on globalThis, where the page's other scripts can reach it.
 */
import { labelPrinter } from './label-printer';

globalThis.NalvoLabelPrinter = labelPrinter;

declare global {
  var NalvoLabelPrinter: typeof labelPrinter | undefined;
}

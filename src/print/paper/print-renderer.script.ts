/*
 * Puts the renderer on the global object, for scripts without imports.
 */
import { printRenderer } from './print-renderer';

globalThis.NalvoPrintRenderer = printRenderer;

declare global {
  var NalvoPrintRenderer: typeof printRenderer | undefined;
}

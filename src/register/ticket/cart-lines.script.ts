/*
 * Puts `key` and `merge` on the global object, reachable without an import.
 */
import { key, merge } from './cart-lines';

const cartLines = { key, merge };
globalThis.NalvoCartLines = cartLines;

declare global {
  var NalvoCartLines: typeof cartLines | undefined;
}

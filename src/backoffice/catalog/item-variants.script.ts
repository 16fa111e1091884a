/*
 * Puts `bind` and `collect` on `globalThis`, frozen, for scripts without imports.
 */
import { bind, collect } from './item-variants';

const itemVariants = Object.freeze({ bind, collect });
globalThis.NalvoItemVariants = itemVariants;

declare global {
  var NalvoItemVariants: typeof itemVariants | undefined;
}

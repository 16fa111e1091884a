/*
 * Puts `open` and `remove` on the global object when loaded.
 */
import { open, remove } from './shared-variants';

const sharedVariants = { open, remove };
globalThis.NalvoSharedVariants = sharedVariants;

declare global {
  var NalvoSharedVariants: typeof sharedVariants | undefined;
}

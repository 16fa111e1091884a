/*
 * Puts `markup` and `mount` on `globalThis`, frozen, for other scripts.
 */
import { markup, mount } from './item-labels';

const itemLabels = Object.freeze({ markup, mount });
globalThis.NalvoItemLabels = itemLabels;

declare global {
  var NalvoItemLabels: typeof itemLabels | undefined;
}

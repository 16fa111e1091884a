/*
 * Publishes the skeleton markup and the loading lock as one global object.
 */
import { begin } from './pos-loading';
import { markup } from './pos-loading-skeleton';

const posLoading = { markup, begin };
globalThis.NalvoPosLoading = posLoading;

declare global {
  var NalvoPosLoading: typeof posLoading | undefined;
}

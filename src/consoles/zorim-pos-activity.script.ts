/*
 * Offers the mount function for open register pages as a global.
 */
import { mount } from './registers/open-pages';

const posActivity = { mount };
globalThis.KuvoPosActivity = posActivity;

declare global {
  var KuvoPosActivity: typeof posActivity | undefined;
}

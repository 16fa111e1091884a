/*
 * Offers the mount function of the outlets view as a global.
 */
import { mount } from './outlets/outlets-view';

const zorimOutlets = { mount };
globalThis.KuvoZorimOutlets = zorimOutlets;

declare global {
  var KuvoZorimOutlets: typeof zorimOutlets | undefined;
}

/*
 * Publishes the errors view's mount function as a typed global.
 */
import { mount } from './errors/errors-view';

const outletErrors = { mount };
globalThis.KuvoOutletErrors = outletErrors;

declare global {
  var KuvoOutletErrors: typeof outletErrors | undefined;
}

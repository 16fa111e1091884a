/*
 * Puts the store info functions on globalThis as one frozen object, where applyCustomerStoreInfo
 * looks them up.
 */
import { mount } from './mount-panel';
import { model } from './store-model';
import { markup } from './store-panel';
import { translate } from './store-texts';

const customerStoreInfo = Object.freeze({ model, markup, mount, translate });
globalThis.NalvoCustomerStoreInfo = customerStoreInfo;

declare global {
  var NalvoCustomerStoreInfo: typeof customerStoreInfo | undefined;
}

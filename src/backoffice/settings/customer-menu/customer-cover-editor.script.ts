/*
 * Offers mount to other scripts through a frozen global object.
 */
import { mount } from './customer-cover-editor';

const customerCover = Object.freeze({ mount });
globalThis.NalvoCustomerCover = customerCover;

declare global {
  var NalvoCustomerCover: typeof customerCover | undefined;
}

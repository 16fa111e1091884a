import { mount } from './order-library';

const orderLibrary = Object.freeze({ mount });
globalThis.NalvoOrderLibrary = orderLibrary;

declare global {
  /* The office's archive of checked-out orders. */
  var NalvoOrderLibrary: typeof orderLibrary | undefined;
}

/*
 * Makes the table picker reachable to the page through a frozen global object.
 */
import { mount, render } from './table-picker';

const customerTablePicker = Object.freeze({ render, mount });
globalThis.NalvoCustomerTablePicker = customerTablePicker;

declare global {
  var NalvoCustomerTablePicker: typeof customerTablePicker | undefined;
}

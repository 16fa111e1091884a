/*
 * Gathers the split functions from their modules into one frozen object and puts it on globalThis,
 * where other scripts can reach them without an import. It adds no behaviour.
 */
import { offlinePreview } from './offline/offline-split-preview';
import { quantityStep } from './quantities';
import { markup } from './split-markup';
import { createModel, setQuantity, tableAvailability } from './split-model';
import { payload, submit } from './split-request';
import { open } from './split-screen';

const checkoutSplit = Object.freeze({
  open,
  createModel,
  payload,
  submit,
  markup,
  setQuantity,
  quantityStep,
  tableAvailability,
  offlinePreview,
});
globalThis.NalvoCheckoutSplit = checkoutSplit;

declare global {
  var NalvoCheckoutSplit: typeof checkoutSplit | undefined;
}

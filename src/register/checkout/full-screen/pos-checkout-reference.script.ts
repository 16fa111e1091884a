/*
 * Gathers the functions of the full-screen checkout into one object and puts it on the global
 * scope, where code that doesn't import these modules can reach it. Importing this module is
 * enough to set the global.
 */
import { keypad, amountField as numberField } from '../../../shared/checkout/amount-field';
import { discountRows, summary } from './bill-summary';
import { ticket } from './bill-ticket';
import { mount } from './checkout-layout';
import { discountList, managedDiscountRows } from './discount-list';
import { discount } from './discount-overlay';
import { fees } from './fee-overlay';
import { feePreview } from './fee-preview';
import { wireNumber } from './number-entry';
import { error, overlay, save } from './overlay';
import { voucherCards, vouchers } from './voucher-overlay';

/**
 * Freezing keeps users of the global from replacing or adding an entry.
 */
const checkoutReference = Object.freeze({
  summary,
  ticket,
  discountRows,
  managedDiscountRows,
  discountList,
  voucherCards,
  vouchers,
  discount,
  fees,
  mount,
  numberField,
  keypad,
  feePreview,
  overlay,
  wireNumber,
  save,
  error,
});
globalThis.NalvoCheckoutReference = checkoutReference;

/**
 * The type includes undefined because the global is empty until this module has run, so readers
 * have to check for it.
 */
declare global {
  var NalvoCheckoutReference: typeof checkoutReference | undefined;
}

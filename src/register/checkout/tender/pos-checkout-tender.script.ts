/*
 * Gathers the tender functions into one frozen object and hangs it on the global scope, where
 * scripts that don't import these modules can call them.
 */
import { expectedEarnedPoints } from './expected-points';
import { cardRows, filterCards } from './member-cards';
import { methodGroups } from './method-groups';
import { paymentBody } from './payment-body';
import { clearDraft, rememberChoice } from './remembered-choice';
import { mount } from './tender-panel';
import { preview } from './tender-preview';

const checkoutTender = Object.freeze({
  preview,
  paymentBody,
  expectedEarnedPoints,
  methodGroups,
  cardRows,
  filterCards,
  rememberChoice,
  clearDraft,
  mount,
});
globalThis.NalvoCheckoutTender = checkoutTender;

declare global {
  // Undefined until this script has run.
  var NalvoCheckoutTender: typeof checkoutTender | undefined;
}

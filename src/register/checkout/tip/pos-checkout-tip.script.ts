/*
 * Puts the tip editor's functions, with those of its draft and rules, on `globalThis` as one
 * frozen object, reachable without an import.
 */
import { createDraft, updateDraft } from './tip-draft';
import { apply, close, open, render } from './tip-editor';
import { calculateTip, canAdjust, cashChangeTip, editableTip, payload, tipBase } from './tip-rules';

const checkoutTip = Object.freeze({
  open,
  close,
  render,
  canAdjust,
  tipBase,
  cashChangeTip,
  editableTip,
  calculateTip,
  createDraft,
  updateDraft,
  payload,
  apply,
});
globalThis.NalvoCheckoutTip = checkoutTip;

declare global {
  var NalvoCheckoutTip: typeof checkoutTip | undefined;
}

/*
 * Takes a coupon or voucher code for a bill and sends it as an adjustment. Vouchers go to the
 * checkout's own panel where there is one; coupons use the dialog here, as vouchers do without
 * that panel.
 */
import { html, raw } from '../../../shared/page/html';
import type { Order } from '../../../shared/records';
import { languageText, tr } from '../../../shell/texts/language';
import { labelled, option } from '../payment/payment-form';
import { adjustmentDialog } from './adjustment-dialog';
import { applyCheckoutAdjustment } from './apply-adjustment';
import { checkoutReferenceContext } from './bill-context';

/** Elsewhere the word means a serial number in Chinese. */
const CODE = { en: 'Code', id: 'Kode', 'zh-CN': '代码' };

type CodeKind = 'coupon' | 'voucher';

/** Redeems a customer's coupons or voucher. */
export function openCheckoutCode(order: Order, kind: CodeKind = 'coupon'): unknown {
  const layout = globalThis.NalvoCheckoutReference;
  if (kind === 'voucher' && layout) return layout.vouchers(checkoutReferenceContext(order));
  // The kind asked for is only preselected; the cashier can still switch it before confirming.
  const kinds = html`${raw([option('coupon', tr('Coupon'), kind === 'coupon'), option('voucher', tr('Voucher'), kind === 'voucher')])}`;
  return adjustmentDialog(order, {
    title: 'Coupon / Voucher',
    subtitle: 'Redeem a valid code before the first payment.',
    body: html`${raw(labelled('Code type', html`<select name="kind">${raw(kinds)}</select>`))}
      ${raw(labelled(languageText(CODE), html`<input name="code" maxlength="420" placeholder="CODE1, CODE2" autocomplete="off" data-no-translate required>`))}
      <p class="note">${tr('Enter multiple coupon codes separated by commas. Every selected coupon must allow combining with other coupons. Cashier-only coupons are accepted only here. Online-eligible coupons remain available from the Online Store and table QR menu.')}</p>`,
    confirm: 'Redeem code',
    onConfirm(form) {
      const fields = new FormData(form);
      // Read from the form because the choice may differ from the kind the dialog was opened with.
      // The option values double as the names of the adjustment's action, so they must stay the
      // same words.
      const action = fields.get('kind') as CodeKind;
      // Several codes leave as one string, trimmed at its ends only: " A1, B2 " is sent as "A1,
      // B2", with the comma and the inner space intact.
      return applyCheckoutAdjustment(order, { action, code: String(fields.get('code')).trim() }, tr('Code redeemed.'));
    },
  });
}

/*
 * Decides whether a bill can take a tip, what a percentage is taken of, and what is sent. Amounts
 * from the bill pass one check that throws a message for the cashier, so a broken total stops the
 * work instead of becoming a wrong tip. `payload` brings the rules together and is the last gate
 * before sending.
 */
import { isUnpaidYet } from '../../../shared/bills';
import { covers, money } from '../../../shared/money/money';
import type { Calculation, CheckoutAdjustment, Order } from '../../../shared/records';
import type { TipDraft } from './tip-draft';

export const TOO_LATE = 'Checkout adjustments must be completed before the first payment.';
const BAD_TOTAL = 'This bill has an invalid total. Refresh it before adjusting the tip.';
const MOST: Record<Calculation, number> = { percentage: 100, fixed: 999_999_999 };

export function canAdjust(order: Order | null | undefined): order is Order {
  return !!order && isUnpaidYet(order) && order.kitchen_status !== 'cancelled';
}

/** Change that guests left here. It belongs to its payment and can't be changed. */
export function cashChangeTip({ cash_change_tip_total, checkout_adjustments }: Order): number {
  // The bill's own field wins, even when it is 0; the adjustments are asked just when it is null
  // or missing.
  return amountOf(cash_change_tip_total ?? checkout_adjustments?.cash_change_tip_total, BAD_TOTAL);
}

export function editableTip(order: Order): number {
  const [tips, kept] = [amountOf(order.manual_tip_total, BAD_TOTAL), cashChangeTip(order)];
  // The tip total includes the change left by guests, so it can't be smaller than that part.
  if (!covers(tips, kept)) throw new Error(BAD_TOTAL);
  return money(Math.max(0, tips - kept));
}

/** What a percentage is taken of: the bill without the tip that it replaces. */
export function tipBase(order: Order): number {
  const tip = editableTip(order);
  return money(Math.max(0, amountOf(order.grand_total, BAD_TOTAL) - tip));
}

export function calculateTip(
  order: Order,
  value: number | string | null | undefined,
  mode: Calculation = 'percentage',
): number {
  const number = Number(value ?? 0);
  // Written as a negation so that not-a-number, which fails both comparisons, is refused too.
  if (!(number >= 0 && number <= MOST[mode]))
    throw new Error(mode === 'percentage' ? 'Enter a tip percentage from 0 to 100.' : 'Enter a valid tip amount.');
  return money(mode === 'percentage' ? (tipBase(order) * number) / 100 : number);
}

export type TipRequest = Extract<CheckoutAdjustment, { action: 'charges' }> & { expected_update_time: number };

/** The change that sets the tip. The bill's extra fee travels along, as it is. */
export function payload(order: Order, { value, mode }: TipDraft): TipRequest {
  if (!canAdjust(order)) throw new Error(TOO_LATE);
  // A fixed tip never needs the base, but a bill with an invalid total must be refused all the
  // same.
  tipBase(order);
  const { manual_fee_total, update_time } = order;
  const badFee = 'This bill has an invalid additional fee. Refresh it before adjusting the tip.';
  amountOf(manual_fee_total, badFee);
  // Null is tested by itself because `Number(null)` is 0 and would pass as a time.
  if (update_time == null || !Number.isFinite(Number(update_time)))
    throw new Error('Refresh this bill before adjusting the tip.');
  return {
    action: 'charges',
    additional_fee: manual_fee_total ?? 0,
    tip: calculateTip(order, value, mode),
    expected_update_time: update_time,
  };
}

function amountOf(value: number | null | undefined, refusal: string): number {
  // A missing amount counts as 0; negative, endless or unreadable ones throw the caller's message.
  const amount = Number(value ?? 0);
  if (!(amount >= 0 && Number.isFinite(amount))) throw new Error(refusal);
  return money(amount);
}

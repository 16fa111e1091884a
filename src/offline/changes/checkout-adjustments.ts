/*
 * Changes what is charged on top of an unpaid bill: either the outlet's own fees are worked out
 * anew, or the cashier's fee and tip replace those before. Both ways look at the bill, the right
 * and the version before they write. For the cashier's charges, discounts, totals and fee rows are
 * all derived from the bill's old figures, and only then merged into it in one step, so the checks
 * here throw before the first write.
 */
import { isOpenBill, isUnpaidYet } from '../../shared/bills';
import { balanceDue, money } from '../../shared/money/money';
import { reconcileAfterChargeDiscount } from '../../shared/prices/charges/reconcile-discounts';
import { roundingAdjustment } from '../../shared/prices/charges/rounding-rule';
import { lineAmount } from '../../shared/prices/line-amount';
import type { AppliedFee, FeeType, Order } from '../../shared/records';
import { CodedError } from '../../shared/requests/coded-error';
import { rowById } from '../../shared/row-by-id';
import { can } from '../../shell/permissions';
import { type ChangeReply, type OfflineChange, stamp } from './change';
import { currentFees } from './current-fees';
import { CASH_TIP, isOutdated, manualFeeRow } from './saved-bills';

/** Charges of a bill ahead of its first payment. */
export function adjustCheckout(change: OfflineChange): ChangeReply<Order> {
  const saved = change.data.orders.find(({ id }) => Number(id) === change.id);
  const order = saved && change.edit(saved);
  // Spaces around the action don't count, and a missing one becomes '', which changeCharges
  // refuses.
  const action = String(change.body.action ?? '').trim();
  return { data: action === 'default_fees' ? refreshFees(change, order) : changeCharges(change, order, action) };
}

/** Brings the outlet's own fees up to date. */
function refreshFees(change: OfflineChange, order: Order | undefined): Order {
  if (!order) throw closed();
  requireRight();
  // Such a bill is given back as it is, where changeCharges would throw. A single paid row among
  // the payments is enough, whatever isUnpaidYet says.
  if (!isOpen(order) || !isUnpaidYet(order) || order.payments?.some(({ status }) => status === 'paid')) return order;
  // Without its lines, its fees would come to nothing.
  if (!order.lines?.length) return order;
  requireVersion(order, change);
  const update = currentFees(order, change.data);
  // Without an update there is no stamp either, so a bill that is already up to date doesn't look
  // changed.
  return update ? Object.assign(order, update, stamp(change)) : order;
}

/** Sets the additional fee and the tip that the cashier entered. */
function changeCharges(change: OfflineChange, order: Order | undefined, action: string): Order {
  // The order of the checks decides which refusal is told: a closed bill comes before a missing
  // right, and that before a payment.
  if (!order || !isOpen(order)) throw closed();
  requireRight();
  if (!isUnpaidYet(order))
    throw new CodedError(
      'ORDER_PAYMENT_LOCKED',
      'Checkout adjustments must be completed before the first payment. Refund the payment first.',
    );
  requireVersion(order, change);
  if (action !== 'charges')
    throw new CodedError(
      'OFFLINE_PRICE_RECALC_REQUIRED',
      'Reconnect to recalculate member pricing, discounts, promotions, or selected fees safely.',
    );

  const charges = readCharges(change, order);
  const { difference = 0, net, ...discounts } = newDiscounts(order, charges) ?? {};
  // Reads the old manual charges from the bill, as withManualRows reads the old rows, so both must
  // run before Object.assign replaces them. If a discount of 10% covers charges, a new fee of 1000
  // gives a difference of 100: 32,400 + 1000 - 100 = 33,300.
  const totals = newTotals(order, charges, difference, change.data);
  const fees = withManualRows(change, order, charges);
  return Object.assign(order, discounts, totals, { fees }, stamp(change));
}

interface ManualCharges {
  fee: number;
  tip: number;
  /** Change that customers left; part of the tips, but not what the cashier enters. */
  cashTip: number;
}

function readCharges({ body }: OfflineChange, order: Order): ManualCharges {
  // A charge that is left out counts as 0 and so removes the one before. '100' is read as 100;
  // text that is no number becomes NaN, which the next check refuses.
  const [fee, tip] = [body.additional_fee, body.tip].map(value => Number(value ?? 0)) as [number, number];
  if (![fee, tip].every(amount => Number.isFinite(amount) && amount >= 0))
    throw new CodedError('INVALID_MANUAL_CHARGE', 'Additional fee and tip amounts must be zero or greater.');
  const cashTip = order.cash_change_tip_total ?? order.checkout_adjustments?.cash_change_tip_total;
  return { fee: money(fee), tip: money(tip), cashTip: money(cashTip) };
}

/** Discounts that also cover charges follow them; nothing for other bills. */
function newDiscounts(order: Order, { fee, tip, cashTip }: ManualCharges) {
  const lines = order.lines.map(line => ({ amount: lineAmount(line), quantity: line.quantity }));
  return reconcileAfterChargeDiscount(order, { lines, manualFee: fee, manualTip: money(tip + cashTip) });
}

/** Rounding comes last: the new charges are part of what is rounded. */
function newTotals(
  order: Order,
  { fee, tip, cashTip }: ManualCharges,
  discounted: number,
  { salesTypes }: OfflineChange['data'],
) {
  const manual_tip_total = money(tip + cashTip);
  // The total can hold other fees too, so only the difference to the last manual fee is added.
  // Tips work alike: with 40 of cash tip already in, a new tip of 100 makes 140, which is 100
  // more.
  const moreFee = fee - Number(order.manual_fee_total || 0);
  const moreTip = manual_tip_total - Number(order.manual_tip_total || 0);
  const fee_total = money(Number(order.fee_total || 0) + moreFee);
  const tip_total = money(Number(order.tip_total || 0) + moreTip);
  // The old rounding comes off first, or the new one would be put on top of it.
  const before = Number(order.grand_total || 0) - Number(order.rounding_adjustment || 0);
  const exact = money(before + moreFee + moreTip - discounted);
  // The cash tip is part of the saved manual tips and can't exceed them; 0.009 leaves room for
  // fractions below a cent.
  const impossible = cashTip > Number(order.manual_tip_total || 0) + 0.009;
  if (impossible || Math.min(cashTip, fee_total, tip_total, exact) < 0)
    throw new CodedError(
      'INVALID_OFFLINE_CHECKOUT_TOTAL',
      'This bill has invalid saved totals. Reconnect before adjusting checkout.',
    );
  const type = rowById(salesTypes, order.sales_type_id);
  const rounding_adjustment = roundingAdjustment(exact, type?.rounding_enabled, type?.rounding_rule ?? undefined);
  const grand_total = money(exact + rounding_adjustment);
  return {
    manual_fee_total: fee,
    manual_tip_total,
    cash_change_tip_total: cashTip,
    fee_total,
    tip_total,
    rounding_adjustment,
    grand_total,
    outstanding: balanceDue({ ...order, grand_total }),
  };
}

/** The manual charges have a row each; the outlet's own fees stay. */
function withManualRows(change: OfflineChange, order: Order, { fee, tip, cashTip }: ManualCharges): AppliedFee[] {
  const manual: [name: string, type: FeeType, amount: number][] = [
    ['Manual additional fee', 'other', fee],
    ['Manual tip', 'tip', tip],
    [CASH_TIP, 'tip', cashTip],
  ];
  const names = manual.map(([name]) => name);
  // A row with a fee_id stays even under one of these names. The filter makes a new array, so the
  // pushes below don't touch the bill's own.
  const rows = (order.fees ?? []).filter(({ fee_id, fee_name }) => fee_id || !names.includes(fee_name));
  for (const [name, type, amount] of manual) {
    // The ids count down as the rows grow: with a localId of -20 and two rows kept, the new ones
    // get -22, -23 and -24.
    const marks = { id: change.localId - rows.length, order_id: order.id, create_time: change.capturedAt };
    if (amount) rows.push({ ...manualFeeRow(order, name, type, amount), ...marks, ...stamp(change) });
  }
  return rows;
}

function isOpen(order: Order): boolean {
  return isOpenBill(order) && !order.delete_time && order.kitchen_status !== 'cancelled';
}

function requireRight(): void {
  if (!can('orders', 'update')) throw new CodedError('FORBIDDEN', 'You do not have permission to adjust this bill.');
}

function requireVersion(order: Order, { body }: OfflineChange): void {
  if (isOutdated(order, body.expected_update_time))
    throw new CodedError(
      'ORDER_CONFLICT',
      'This bill changed on another register. Refresh it before adjusting checkout.',
    );
}

function closed(): CodedError {
  return new CodedError('ORDER_CLOSED', 'This bill is no longer open.');
}

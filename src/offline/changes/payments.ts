/*
 * Records a payment on a placed bill and carries its effects through. The tender is checked first,
 * then any tip left from the change raises the bill, and only then are the payment and the new
 * balance worked out. A bill with nothing left to pay is settled, which also releases its held
 * items to the kitchen. Points, card balance and credit account follow at the end.
 */
import { balanceDue, money } from '../../shared/money/money';
import type { Order, Payment, PaymentType } from '../../shared/records';
import { state } from '../../shell/state';
import { addPoints, chargeAccount, withCardBalance } from '../member-balances';
import { type ChangeReply, namedOrder, type OfflineChange, stamp } from './change';
import { CASH_TIP, manualFeeRow } from './saved-bills';
import { acceptedTender, type Tender, TOLERANCE } from './tender';

/**
 * A type outside this list, such as credit, is recorded with the method 'other'. The row's
 * payment_method_type still has the real one.
 */
const RECORDED_TYPES: readonly PaymentType[] = ['cash', 'card', 'qris', 'transfer', 'points', 'member_card', 'other'];

/** A payment of a placed bill. */
export function payOrder(change: OfflineChange): ChangeReply<Order> {
  const order = namedOrder(change);
  // Unlike other changes, a payment isn't answered from the request alone: without the order there
  // is no balance to hold it against.
  if (!order) throw new Error('Refresh this order before recording payment.');
  const tender = acceptedTender(change, order);
  const { method, member, card, amount, points, pointsAmount, cashTip } = tender;
  // Must come before the balance is taken. For a bill of 18,000 with a tip of 2000, the total and
  // the payment both become 20,000 and nothing stays open. Without the raise it would look
  // overpaid.
  if (cashTip) addCashTip(order, cashTip);
  const payment = paymentRow(change, order, tender);
  // What the points are worth isn't in the payment's amount, so it is added by itself.
  const paid_total = money(Number(order.paid_total || 0) + payment.amount + pointsAmount);
  const outstanding = balanceDue({ ...order, paid_total });
  Object.assign(order, { payments: [...order.payments, payment], paid_total, outstanding }, stamp(change));
  // A remainder within the tolerance counts as paid, so a tiny difference can't keep a bill open.
  if (outstanding <= TOLERANCE) settle(order);
  else if (paid_total > 0) order.status = 'partially_paid';

  if (member && points) addPoints(change.edit(member), -points);
  // The card pays the amount without a tip, as only cash leaves change behind.
  if (member && card) withCardBalance(change.edit(member), card, money(card.balance - amount));
  if (method.type === 'credit') chargeAccount(change.data, change.body.receivable_account_id, amount);
  return { data: order };
}

function paymentRow(
  change: OfflineChange,
  order: Order,
  { method, amount, points, pointsAmount, received, change: back, cashTip, memberId, card }: Tender,
): Payment {
  const { body, capturedAt, localId } = change;
  // Transfers and free payments are saved with an empty reference, even if the request has one.
  const hasReference = method.type !== 'transfer' && method.type !== 'free';
  return {
    id: localId,
    order_id: order.id,
    amount: money(amount + cashTip),
    tendered_amount: received ?? null,
    change_amount: back,
    cash_tip_amount: cashTip,
    points_used: points,
    points_amount: pointsAmount,
    member_id: memberId || null,
    member_card_account_id: card?.id ?? null,
    method_key: method.key,
    method: RECORDED_TYPES.includes(method.type) ? method.type : 'other',
    payment_method_key: method.key,
    payment_method_type: method.type,
    payment_method_name: method.name,
    exclude_receipt: method.exclude_receipt ? 1 : 0,
    receivable_account_id: Number(body.receivable_account_id) || null,
    status: 'paid',
    reference: hasReference ? String(body.reference ?? '') : '',
    create_time: capturedAt,
    paid_time: capturedAt,
    created_by: state.boot?.user.id ?? null,
    offline_pending: true,
  };
}

/** Change that the customer leaves raises the bill by itself. */
function addCashTip(order: Order, tip: number): void {
  const raised = (amount: number | undefined) => money(Number(amount || 0) + tip);
  // Adds to tips from earlier payments of the same bill.
  const cash_change_tip_total = raised(order.cash_change_tip_total);
  // The old tip row is taken out and one with the new sum put in. Tips of 2000 and then 1000 end
  // as a single row of 3000.
  const others = order.fees.filter(({ fee_name }) => fee_name !== CASH_TIP);
  Object.assign(order, {
    cash_change_tip_total,
    manual_tip_total: raised(order.manual_tip_total),
    tip_total: raised(order.tip_total),
    grand_total: raised(order.grand_total),
    checkout_adjustments: { ...order.checkout_adjustments, cash_change_tip_total },
    fees: [...others, manualFeeRow(order, CASH_TIP, 'tip', cash_change_tip_total)],
  });
}

/** The bill is paid, and the kitchen gets what waited for that. */
function settle(order: Order): void {
  // Collected before the marks are cleared below, as nothing tells afterwards which lines were
  // waiting.
  const held = order.lines.filter(line => line.kitchen_hold).map(({ id }) => id);
  Object.assign(order, {
    status: 'paid',
    lines: order.lines.map(line => (line.kitchen_hold ? { ...line, kitchen_hold: false } : line)),
    released_kitchen_print: { mode: held.length ? 'offline' : 'skipped' },
    released_kitchen_line_ids: held,
  });
}

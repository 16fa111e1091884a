/*
 * Takes and refunds payments of a bill, and keeps card money, points and receivables in step with
 * them. takePayment checks the request before it builds the payment; then it and refundPayment
 * both go through moveBalances, with -1 for taking and 1 for giving back. Neither saves the order:
 * they return a payment, and withPayment and withoutTips return the order fields that change with
 * it, for the caller to store. Refusals are thrown.
 */
import { PAID } from '../../src/shared/bills';
import { covers, money, sum } from '../../src/shared/money/money';
import { pointValue } from '../../src/shared/money/points';
import type { Payment, PaymentMethod, PaymentMethods, PaymentRequest } from '../../src/shared/records';
import { rowById } from '../../src/shared/row-by-id';
import type { Account } from './accounts';
import type { OrderRow } from './bills';
import type { Row } from './demo/demo-business';
import { bookMoney, bookPoints, type MemberRow, pointRulesOf, refusal } from './member-book';
import { bookReceivable } from './receivable-book';
import type { Service } from './service';

/**
 * Takes a payment of a bill: checks it, and moves what it moves beside the bill. What a register took without a network
 * is in the drawer, whatever the office has switched off since.
 */
export function takePayment(
  service: Service,
  order: OrderRow,
  asked: PaymentRequest,
  { user }: Account,
  time: number,
  isTaken = false,
): Payment {
  const { records } = service;
  const settings = records.get<PaymentMethods & Row>('payment-methods', order.store_id);
  // Only a payment that was already taken may fall back on a deleted method. formerMethod returns
  // that one as not enabled, so it gets past the next check by isTaken alone.
  const method =
    settings?.methods.find(({ key }) => key === asked.method_key) ??
    (isTaken ? formerMethod(service, order.store_id, asked.method_key) : undefined);
  if (!method || !(method.enabled || isTaken))
    throw refusal('PAYMENT_METHOD', 'This payment method is not in use here.');
  // A reference of nothing but spaces is trimmed to an empty string and then becomes null, so it
  // doesn't count where one is required.
  const reference = asked.reference?.trim() || null;
  if (method.requires_reference && !reference) throw refusal('PAYMENT_REFERENCE', 'This payment needs a reference.');

  const points_used = Number(asked.points_used || 0);
  const member = records.get<MemberRow>('members', Number(asked.member_id || 0));
  // Points pay beside the amount, not as a part of it. If a point is worth 100, then 50 points pay
  // 5,000 and the amount has to cover only the rest.
  const points_amount = money(points_used * pointValue(pointRulesOf(service, order)));
  const amount = money(asked.amount);
  const open = Number(order.outstanding);
  // With 20,000 open, 15,000 and points worth 5,000 pass, but 16,000 and the same points are
  // refused. A payment of nothing passes only when nothing is open, which lets a bill of zero be
  // settled. The comparisons are negated so that NaN, which fails each of them, is refused too.
  if (!(amount >= 0) || !(amount + points_amount > 0 || open === 0) || !covers(open, amount + points_amount))
    throw refusal('PAYMENT_AMOUNT', 'The payment is more than what is still to pay.');

  // The third payment of order 12 gets the id 1203. Ids stay unique as long as payments are never
  // taken out of the list, and a bill has at most 100 of them: order 13 begins at 1301.
  const id = order.id * 100 + order.payments.length + 1;
  const tendered_amount = Number(asked.tendered_amount ?? amount);
  const over = money(Math.max(0, tendered_amount - amount));
  // For 18,000 paid with 20,000, `over` is 2,000. Normally that is the change, and the payment
  // stays at 18,000. If the guest leaves it, the tip is 2,000, the payment is booked as 20,000 and
  // the change is 0. Without a tendered amount, or with one below the amount, `over` is 0.
  const cash_tip_amount = asked.keep_change_as_tip ? over : 0;
  const payment: Payment = {
    id,
    order_id: order.id,
    payment_number: `PAY-${order.store_id}-${id}`,
    status: 'paid',
    ...namesOf(method),
    reference,
    amount: amount + cash_tip_amount,
    tendered_amount,
    change_amount: over - cash_tip_amount,
    cash_tip_amount,
    points_used,
    points_amount,
    member_id: member?.id ?? null,
    member_card_account_id: method.type === 'member_card' ? Number(asked.member_card_account_id) : null,
    receivable_account_id: method.type === 'credit' ? Number(asked.receivable_account_id) : null,
    paid_time: time,
    create_time: time,
    created_by: user.id,
  };
  // Balances move last, when all checks above have passed, and moveBalances reads its ids and
  // amounts from the finished payment.
  moveBalances(service, order, payment, -1, { created_by: user.id, occurred_at: time });
  return payment;
}

/** One that the office has deleted, as its earlier payments know it. */
function formerMethod({ records }: Service, store: number, key: string): PaymentMethod | undefined {
  // Any order of this store that was once paid with the key will do. If there is none, the result
  // is undefined and takePayment refuses the method.
  const paid = records.first<OrderRow>('orders', { store, where: { 'payments[].method_key': key } });
  const known = paid?.payments.find(({ method_key }) => method_key === key);
  if (!known) return undefined;
  const { payment_method_name: name = key, method: type, exclude_receipt } = known;
  return { key, name, type, exclude_receipt, enabled: false } as PaymentMethod;
}

/** A bill's payments, before one of them goes back. Those of a closed bill remember when it was sold. */
export function soldPayments({ status, closed_time, payments }: OrderRow): (Payment & { sold_time?: number })[] {
  if (!PAID.includes(status) || !closed_time) return payments;
  // sold_time stands before the spread, so a payment that already has one keeps it. Refunded
  // payments stay as they are.
  return payments.map(payment => (payment.status === 'refunded' ? payment : { sold_time: closed_time, ...payment }));
}

/** Gives a payment back, with all that it moved. */
export function refundPayment(
  service: Service,
  order: OrderRow,
  payment: Payment,
  { user }: Account,
  time: number,
): Payment {
  // This comes first because it can refuse, for instance when no card is left to take the money;
  // then no refunded payment is returned.
  moveBalances(service, order, payment, 1, { created_by: user.id, occurred_at: time });
  return { ...payment, status: 'refunded', refund_operator_id: user.id, refunded_time: time };
}

/** Change that the guest leaves raises the bill by itself. */
export function withPayment(order: OrderRow, payment: Payment): Partial<OrderRow> {
  // The tip is already in the payment's amount. It goes into both totals, so withoutTips has to
  // take it out of both.
  const tip = payment.cash_tip_amount ?? 0;
  return {
    payments: [...order.payments, payment],
    manual_tip_total: (order.manual_tip_total ?? 0) + tip,
    cash_change_tip_total: (order.cash_change_tip_total ?? 0) + tip,
  };
}

/** The tips that guests left with these payments go back with them. */
export function withoutTips(order: OrderRow, refunded: Payment[]): Partial<OrderRow> {
  const tips = sum(refunded.map(({ cash_tip_amount }) => cash_tip_amount ?? 0));
  // A missing total counts as 0, and none goes below 0: with tips of 2,000 going back, 3,000
  // becomes 1,000 and 1,500 becomes 0.
  const left = (total = 0) => money(Math.max(0, total - tips));
  return tips
    ? { manual_tip_total: left(order.manual_tip_total), cash_change_tip_total: left(order.cash_change_tip_total) }
    : {};
}

/**
 * `method` holds the type and method_key the key: a credit card is 'card' and 'credit_card'.
 * moveBalances compares the type, and formerMethod reads both back from old payments.
 */
function namesOf({ type, key, name, exclude_receipt }: PaymentMethod): Pick<Payment, 'method'> & Partial<Payment> {
  return {
    method: type,
    method_key: key,
    payment_method_key: key,
    payment_method_name: name,
    payment_method_type: type,
    exclude_receipt: exclude_receipt ?? false,
  };
}

/** What a member's card and points hold, or a customer owes. */
function moveBalances(
  service: Service,
  { store_id, order_number }: OrderRow,
  payment: Payment,
  direction: 1 | -1,
  by: { created_by: number; occurred_at: number },
): void {
  const { records } = service;
  // Only card money and points are booked with a sign. A receivable gets the plain amount, and its
  // transaction_type says whether it is a charge or a credit.
  const amount = direction * payment.amount;
  const { member_id, points_used, payment_method_name } = payment;
  const cause = { transaction_type: direction < 0 ? 'payment' : 'refund', store_id, order_number, ...by };
  if (points_used) bookPoints(service, Number(member_id ?? 0), direction * points_used, cause);
  if (payment.method === 'member_card') {
    const card = direction < 0 ? payment.member_card_account_id : cardForRefund(service, payment);
    const { account } = bookMoney(service, card || 0, amount, { ...cause, payment_method_name });
    // The account is known only from what bookMoney returns, so this refusal comes after the
    // bookings above, and the caller has to undo them. Refunds to a frozen card go through.
    if (account.frozen && direction < 0) throw refusal('MEMBER_CARD', 'This card is frozen.');
  }
  if (payment.receivable_account_id)
    bookReceivable(service, payment.receivable_account_id, {
      transaction_type: direction < 0 ? 'charge' : 'adjustment_credit',
      amount: payment.amount,
      occurred_at: by.occurred_at,
      order_id: payment.order_id ?? null,
      order_number,
      ...(payment.payment_number && { payment_number: payment.payment_number }),
      memo: direction < 0 ? '' : 'Refund',
      operator_name: String(records.get('users', by.created_by)?.name ?? ''),
    });
}

/** The card that paid, or the one that its holder got when that one was removed. */
function cardForRefund({ records }: Service, { member_id, member_card_account_id }: Payment): number {
  const cards = records.get<MemberRow>('members', Number(member_id ?? 0))?.member_cards ?? [];
  // The paying card comes first, even if it is no longer prepaid. Only when it is gone does the
  // member's first prepaid card take the money.
  const card = rowById(cards, member_card_account_id) ?? cards.find(({ prepaid_enabled }) => prepaid_enabled);
  if (!card) throw refusal('MEMBER_CARD', 'The card that paid was removed. Issue the member a new one, then refund.');
  return card.id;
}

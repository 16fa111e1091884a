import { CodedError } from '../../shared/coded-error';
import { isOff } from '../../shared/flags';
import { money } from '../../shared/money';
import type {
  Member,
  MemberCardAccount,
  Order,
  Payment,
  PaymentMethod,
  PaymentType,
  PointRules,
} from '../../shared/records';
import { state } from '../../shell/state';
import { addPoints, availablePoints, withCardBalance } from '../member-balances';
import { offlineFindOrder } from '../offline-data';
import { type ChangeReply, type OfflineChange, stamp } from './change';
import { CASH_TIP, CLOSED, manualFeeRow, openAmount } from './saved-bills';

/** Sums that differ by less are the same. */
const TOLERANCE = 0.009;
const RECORDED_TYPES: readonly PaymentType[] = ['cash', 'card', 'qris', 'transfer', 'points', 'member_card', 'other'];

/** A payment of a placed bill. */
export function payOrder(change: OfflineChange): ChangeReply {
  const order = offlineFindOrder(change.id);
  if (!order) throw new Error('Refresh this order before recording payment.');
  const tender = readTender(change, order);
  refuseAmounts(tender, order, change.body);
  const card = refuseMember(tender, order, change);

  if (tender.cashTip) addCashTip(order, tender.cashTip);
  const payment = paymentRow(change, order, tender, card);
  const paid_total = money(Number(order.paid_total || 0) + payment.amount + tender.pointsAmount);
  const outstanding = openAmount(order.grand_total, paid_total);
  Object.assign(order, { payments: [...order.payments, payment], paid_total, outstanding }, stamp(change));
  if (outstanding <= TOLERANCE) settle(order);
  else if (paid_total > 0) order.status = 'partially_paid';

  const { member, points, amount } = tender;
  if (member && points) addPoints(member, -points);
  if (member && card) withCardBalance(member, card, money(card.balance - amount));
  return { data: order };
}

/** What the cashier takes. */
interface Tender {
  method: PaymentMethod;
  due: number;
  /** Paid in money. */
  amount: number;
  points: number;
  pointsAmount: number;
  /** Cash that was handed over. */
  received: number | undefined;
  keepsChange: boolean;
  change: number;
  cashTip: number;
  memberId: number;
  member: Member | undefined;
  rules: Partial<PointRules>;
}

function readTender({ data, body }: OfflineChange, order: Order): Tender {
  const method = data.paymentMethods?.methods.find(({ key, enabled }) => key === body.method_key && enabled);
  if (!method || CLOSED.includes(order.status)) throw new Error('This order can no longer receive payment.');
  const free = method.type === 'free';
  const due = money(order.grand_total - Number(order.paid_total || 0));
  const amount = free ? due : cents(body.amount);
  const received = 'tendered_amount' in body ? cents(body.tendered_amount) : undefined;
  const keepsChange = body.keep_change_as_tip === true;
  const over = received === undefined ? 0 : cents(Math.max(0, received - amount));
  const rules = data.offlineViews?.memberPrograms?.pointRules ?? {};
  const points = free ? 0 : Number(body.points_used || 0);
  const memberId = Number(body.member_id ?? order.member_id ?? 0);
  return {
    method,
    due,
    amount,
    points,
    pointsAmount: cents(points * pointValue(rules)),
    received,
    keepsChange,
    change: keepsChange ? 0 : over,
    cashTip: keepsChange ? over : 0,
    memberId,
    member: data.members?.find(({ id }) => Number(id) === memberId),
    rules,
  };
}

function pointValue({ redeem_amount, redeem_points, point_value }: Partial<PointRules>): number {
  return Number(redeem_amount || point_value || 1) / Number(redeem_points || 1);
}

/** Not-a-number for what is no amount. */
function cents(value: unknown): number {
  const amount = Number(value ?? 0);
  return Number.isFinite(amount) ? money(amount) : Number.NaN;
}

function refuseAmounts(tender: Tender, order: Order, body: OfflineChange['body']): void {
  const { method, due, amount, points, pointsAmount, received, keepsChange } = tender;
  const total = amount + pointsAmount;
  if (method.type === 'points' && (amount !== 0 || !(points > 0)))
    throw new CodedError(
      'INVALID_POINTS_PAYMENT',
      'Member points payments must redeem points and cannot include a cash amount.',
    );
  if (!(amount >= 0 && pointsAmount >= 0 && total <= due + TOLERANCE))
    throw new Error('Payment exceeds the remaining balance.');
  if (total <= 0 && !(method.type === 'free' && Number(order.grand_total) === 0))
    throw new Error('Payment amount is invalid.');

  const { tendered_amount: tendered, keep_change_as_tip: keep = false } = body;
  const unclear = typeof keep !== 'boolean' || tendered === null || tendered === '' || typeof tendered === 'boolean';
  const cash = method.type === 'cash';
  const tooLittle = received !== undefined && !(cash && received + TOLERANCE >= amount);
  const wrongTip = keepsChange && !(cash && received !== undefined && total >= due - TOLERANCE);
  if (unclear || tooLittle || wrongTip) throw new Error('Invalid cash received or change.');
}

/** Points and cards are those of somebody at the table. The card is answered when one pays. */
function refuseMember(tender: Tender, order: Order, { body }: OfflineChange): MemberCardAccount | undefined {
  const { method, amount, due, points, pointsAmount, member, memberId, rules } = tender;
  const byCard = method.type === 'member_card';
  const attached = [order, ...(order.guests ?? [])].some(({ member_id }) => Number(member_id) === memberId);
  if ((points || byCard) && !(member && attached)) throw new Error('Choose a member attached to this table bill.');

  const mostOfBill = (due * Number(rules.max_redemption_percent ?? 100)) / 100;
  const tooMany = () => points > availablePoints(member!) || pointsAmount > mostOfBill + TOLERANCE;
  if (points && (isOff(rules.redemption_enabled) || tooMany())) throw new Error('Points exceed the available balance.');

  if (!byCard) return undefined;
  const card = member!.member_cards?.find(({ id }) => Number(id) === Number(body.member_card_account_id));
  const usable = card && !card.frozen && !isOff(card.active) && !isOff(card.eligible) && card.prepaid_enabled;
  if (!usable || card.balance + TOLERANCE < amount) throw new Error('Card unavailable at this outlet');
  return card;
}

function paymentRow(
  change: OfflineChange,
  order: Order,
  { method, amount, points, pointsAmount, received, change: back, cashTip, memberId }: Tender,
  card: MemberCardAccount | undefined,
): Payment {
  const { body, capturedAt, localId } = change;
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
  const cash_change_tip_total = raised(order.cash_change_tip_total);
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
  const held = order.lines.filter(line => line.kitchen_hold).map(({ id }) => id);
  Object.assign(order, {
    status: 'paid',
    lines: order.lines.map(line => (line.kitchen_hold ? { ...line, kitchen_hold: false } : line)),
    released_kitchen_print: { mode: held.length ? 'offline' : 'skipped' },
    released_kitchen_line_ids: held,
  });
}

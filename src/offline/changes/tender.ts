/*
 * Turns a payment request into a `Tender`, or throws. `readTender` works out all sums from the
 * bill, the request and the member; the refusals then check amounts, points, card and credit in
 * turn. Nothing is booked here: bill, card and points stay as they are. What is no number travels
 * on as not-a-number, and the checks are written so that it fails them.
 */
import { isOpenBill } from '../../shared/bills';
import { isOff } from '../../shared/flags';
import { money } from '../../shared/money/money';
import { pointValue } from '../../shared/money/points';
import type { Member, MemberCardAccount, Order, PaymentMethod, PointRules } from '../../shared/records';
import { CodedError } from '../../shared/requests/coded-error';
import { sameId } from '../../shared/row-by-id';
import { availablePoints, creditAccount } from '../member-balances';
import type { OfflineChange } from './change';

/** Sums that differ by less are the same. */
export const TOLERANCE = 0.009;

/** What the cashier takes for a bill. */
export interface Tender {
  method: PaymentMethod;
  /**
   * What is left of the bill before this payment.
   */
  due: number;
  /** Paid in money. */
  amount: number;
  /**
   * How many points are used; `pointsAmount` is what they are worth in money.
   */
  points: number;
  pointsAmount: number;
  /** Cash that was handed over. */
  received: number | undefined;
  keepsChange: boolean;
  /**
   * Cash above the amount is either this or `cashTip`; the other one is 0.
   */
  change: number;
  cashTip: number;
  memberId: number;
  member: Member | undefined;
  /** The member's, when it pays. */
  card: MemberCardAccount | undefined;
}

/** Reads a payment and refuses what the service would refuse. */
export function acceptedTender(change: OfflineChange, order: Order): Tender {
  const rules = change.data.offlineViews?.memberPrograms?.pointRules ?? {};
  const tender = readTender(change, order, rules);
  // Points without a value would pay nothing and still be used up.
  if (tender.points && !pointValue(rules)) throw new Error('Points are unavailable for this payment.');
  refuseAmounts(tender, order, change.body);
  refusePoints(tender, order, rules);
  refuseCard(tender);
  refuseCredit(tender, change);
  return tender;
}

function readTender({ data, body }: OfflineChange, order: Order, rules: Partial<PointRules>): Tender {
  const method = data.paymentMethods?.methods.find(({ key, enabled }) => key === body.method_key && enabled);
  if (!method || !isOpenBill(order)) throw new Error('This order can no longer receive payment.');
  const free = method.type === 'free';
  const due = money(order.grand_total - Number(order.paid_total || 0));
  // A free payment takes over the whole rest, whatever amount was sent.
  const amount = free ? due : cents(body.amount);
  // Undefined means that nothing was said about cash; a sent 0 is an amount and gets checked.
  const received = 'tendered_amount' in body ? cents(body.tendered_amount) : undefined;
  const keepsChange = body.keep_change_as_tip === true;
  // For an amount of 18,000 and 20,000 received this is 2,000, which becomes change or tip.
  const over = received === undefined ? 0 : cents(Math.max(0, received - amount));
  const points = free ? 0 : Number(body.points_used || 0);
  const memberId = Number(body.member_id ?? order.member_id ?? 0);
  const member = data.members?.find(({ id }) => Number(id) === memberId);
  const card = member?.member_cards?.find(({ id }) => sameId(id, body.member_card_account_id));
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
    member,
    // Others may pay while a card is chosen.
    card: method.type === 'member_card' ? card : undefined,
  };
}

/** Not-a-number for what is no amount. */
function cents(value: unknown): number {
  // Nothing sent counts as 0, while text such as "x" becomes not-a-number and is refused later.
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
  // Says what must hold and negates it: a comparison with not-a-number is false, so such sums are
  // refused here too.
  if (!(amount >= 0 && pointsAmount >= 0 && total <= due + TOLERANCE))
    throw new Error('Payment exceeds the remaining balance.');
  // A payment of nothing is only for closing a bill of 0 with a free method.
  if (total <= 0 && !(method.type === 'free' && Number(order.grand_total) === 0))
    throw new Error(due > 0 ? 'Payment amount is invalid.' : 'Nothing is due on this bill. Close it with “Free”.');

  const { tendered_amount: tendered, keep_change_as_tip: keep = false } = body;
  // `Number` would make 0 or 1 of null, empty text and booleans, so these are caught as they were
  // sent.
  const unclear = typeof keep !== 'boolean' || tendered === null || tendered === '' || typeof tendered === 'boolean';
  const cash = method.type === 'cash';
  const tooLittle = received !== undefined && !(cash && received + TOLERANCE >= amount);
  // A tip needs cash and a bill that is paid in full. With 18,000 due, an amount of 10,000 can't
  // keep the change of 20,000.
  const wrongTip = keepsChange && !(cash && received !== undefined && total >= due - TOLERANCE);
  if (unclear || tooLittle || wrongTip) throw new Error('Invalid cash received or change.');
}

/** Points and cards are those of somebody at the table. */
function refusePoints(tender: Tender, order: Order, rules: Partial<PointRules>): void {
  const { method, due, points, pointsAmount, member, memberId } = tender;
  // A member card needs a member of this bill even when no points are used.
  if (!points && method.type !== 'member_card') return;
  // The bill's own member or that of one of its guests.
  const attached = [order, ...(order.guests ?? [])].some(({ member_id }) => Number(member_id) === memberId);
  if (!member || !attached) throw new Error('Choose a member attached to this table bill.');
  if (!points) return;
  // With 20,000 due and a limit of 50 percent, points may pay 10,000; without a limit, all of it.
  const mostOfBill = (due * Number(rules.max_redemption_percent ?? 100)) / 100;
  if (isOff(rules.redemption_enabled) || points > availablePoints(member) || pointsAmount > mostOfBill + TOLERANCE)
    throw new Error('Points exceed the available balance.');
}

function refuseCard({ method, card, amount }: Tender): void {
  if (method.type !== 'member_card') return;
  const usable = card && !card.frozen && !isOff(card.active) && !isOff(card.eligible) && card.prepaid_enabled;
  // The tolerance keeps a rounding difference below a cent from blocking a card that just covers
  // the amount.
  if (!usable || card.balance + TOLERANCE < amount) throw new Error('Card unavailable at this outlet');
}

function refuseCredit({ method, amount }: Tender, { data, body }: OfflineChange): void {
  const left = method.type === 'credit' ? creditAccount(data, body.receivable_account_id)?.available_credit : null;
  // A remaining credit of 0 is a limit as well; only null and undefined skip the check.
  if (left != null && amount > Number(left) + TOLERANCE) throw new Error('This customer has no credit for so much.');
}

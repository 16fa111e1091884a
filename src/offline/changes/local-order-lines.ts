import { isOpenBill } from '../../shared/bills';
import { withNotes } from '../../shared/order-notes';
import { benefitOf, pricedMember } from '../../shared/prices/member-benefit';
import type { Order, OrderLine, OrderPayload, OrderPayloadLine } from '../../shared/records';
import { CodedError } from '../../shared/requests/coded-error';
import { rowById } from '../../shared/row-by-id';
import { state } from '../../shell/state';
import { ticket } from '../../subsystems';
import { offlineUuid } from '../device-ids';
import { type ChangeReply, namedOrder, type OfflineChange, stamp } from './change';
import { kitchenChangesOf, newQuantities, withKitchenChanges, withQuantity } from './line-quantities';
import { isOutdated } from './saved-bills';

// A register that works from its own database prices a placed bill anew, as the service would.

export function addLocalLines(change: OfflineChange): ChangeReply<Order> {
  const order = changeableOrder(change);
  joinMember(order, change);
  const payload = ticket.cartOrderPayload();
  requireTicketLines(payload, change.body.lines as OrderPayloadLine[]);
  const member = pricedMember(order);
  const member_id = member ? String(member) : null;
  const ordered = ticket.buildOfflineLocalOrder({ ...payload, member_id }, offlineUuid(), change.capturedAt);
  const discount = ticketDiscount(change);
  const added = ordered.lines.map(line => ({ ...line, ...discount, ...untilPaid(order), order_id: order.id }));
  priceAnew(change, order, { added });
  order.notes = withNotes(order.notes, change.body.notes);
  return { data: order };
}

/** Who orders on a bill without a member is its member from then on, as long as nobody has paid towards it. */
export function joinMember(order: Order, { body, data }: OfflineChange): void {
  const member =
    order.member_id || Number(order.paid_total) > 0 ? undefined : rowById(data.members, Number(body.member_id));
  if (!member) return;
  const { discount_type, discount_percent } = benefitOf(member);
  // It says that nobody's card counted until now.
  delete order.member_card_discount_type;
  Object.assign(order, {
    member_id: member.id,
    member_name: member.name,
    member_discount_type: discount_type,
    member_discount_percent: discount_percent,
  } satisfies Partial<Order>);
}

/** A discount of the ticket is for what is on it, not for what the guests had before. */
export function ticketDiscount({ body }: OfflineChange): Pick<OrderLine, 'manual_discount_percent'> {
  return { manual_discount_percent: Number(body.manual_discount_percent || 0) };
}

/** The kitchen gets no ticket of a bill that has to be paid first, so whatever is added waits, too. */
export function untilPaid({ kitchen_payment_required }: Order): Partial<OrderLine> {
  return kitchen_payment_required ? { kitchen_hold: true } : {};
}

export function changeLocalLines(change: OfflineChange): ChangeReply<Order> {
  const order = changeableOrder(change);
  const quantities = newQuantities(change.body);
  const known = order.lines.map(({ id }) => Number(id));
  if ([...quantities.keys()].some(id => !known.includes(id))) throw new Error('Review the changed item quantity.');
  const kitchenChanges = kitchenChangesOf(order.lines, quantities);
  priceAnew(change, order, { kept: order.lines.map(line => withQuantity(line, quantities)) });
  return { data: withKitchenChanges(order, kitchenChanges) };
}

function changeableOrder(change: OfflineChange): Order {
  const order = namedOrder(change);
  // The service may still take more on a bill that is paid in part.
  if (!order || !isOpenBill(order) || order.status === 'partially_paid' || Number(order.paid_total) > 0)
    throw new CodedError('LOCAL_PRICE_REVIEW_REQUIRED', 'Change items before recording a payment.');
  if (isOutdated(order, change.body.expected_update_time))
    throw new Error('This bill changed. Reopen it before changing its items.');
  return order;
}

/** Their prices are the ticket's. */
function requireTicketLines({ lines }: OrderPayload, asked: OrderPayloadLine[]): void {
  if (JSON.stringify(lines) !== JSON.stringify(asked))
    throw new CodedError('LOCAL_PRICE_REVIEW_REQUIRED', 'Reopen the item selection before adding these items.');
}

function priceAnew(
  change: OfflineChange,
  order: Order,
  { kept = order.lines, added = [] }: { kept?: OrderLine[]; added?: OrderLine[] },
): void {
  const lines = [...kept, ...added].filter(({ quantity }) => quantity > 0);
  if (!lines.length) throw new Error('Use Cancel order to cancel the whole bill.');
  // With a network, the service says what the bill's member has earned.
  if (added.length && !state.offlineMode.active && ticket.billOffersToCheck(order, lines).length)
    throw new CodedError('LOCAL_PRICE_REVIEW_REQUIRED', 'This promotion needs an online purchase-history check.');
  ticket.repriceLocalOrder(order, lines, change.capturedAt);
  const kitchen_print = { mode: 'offline', line_ids: added.map(({ id }) => id) };
  Object.assign(order, stamp(change), { kitchen_print });
}

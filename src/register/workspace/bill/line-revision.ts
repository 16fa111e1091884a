import type { AppliedPromotion, OperationReason, Order } from '../../../shared/records';
import type { ReplyTo, SentTo } from '../../../shared/requests/service';
import { rowById, sameId } from '../../../shared/row-by-id';
import { namedToast, toast } from '../../../shell/dialogs/notices';
import { refreshNotificationCount } from '../../../shell/navigation/notification-count';
import { api } from '../../../shell/request/request';
import { lookUpBill, onBill, sendBillChange } from '../../../shell/request/send-change';
import { state } from '../../../shell/state';
import { offline } from '../../../subsystems';
import { withOperationReason } from '../../approvals/operation-reasons';
import { printAddedStickers } from '../../deeds/deed-prints';
import { printKitchenRevision, unheardKitchenPrint } from '../../deeds/kitchen-change-tickets';
import { reserveKitchenPrintWindow } from '../../deeds/kitchen-print-routes';
import { forgetSent, isLatest, ON_ITS_WAY_MS, type SentDeed, sendNoted, unheardDeed } from '../../deeds/sent-deeds';
import { deliveredCopy } from '../../ticket/open-bill';
import { soldOutRefusal } from '../../ticket/placing/device-refusal';
import { endedPromotions, endedText } from '../../ticket/prices/added-to-bill';
import { showRefusal, showSavedBill, takeSavedBill } from './current-bill';

/** What a bill shall have of each of its lines; 0 takes the line off. */
export type LineQuantities = Pick<Order['lines'][number], 'id' | 'quantity'>[];

/** What is known of a bill when other quantities are asked for. */
interface SentRevision {
  version: number;
  before: Order['lines'];
  lines: LineQuantities;
  /** By the service's clock. */
  sentAt: number;
}

/** The version of a bill with which an accepted change began: the service takes no other that did. */
const acceptedFrom = new Map<number, number>();

/** The bill with these quantities, and what the kitchen has to hear; null while it is as before, nothing when that can't be told. */
function revisedBill(now: Order, { version, before, lines }: SentRevision): Order | null | undefined {
  if (now.update_time === version || acceptedFrom.get(now.id) === version) return null;
  // What was only repeated may have been changed since.
  const isDone = lines.every(({ id, quantity }) =>
    [rowById(before, id)?.quantity, rowById(now.lines, id)?.quantity ?? 0].includes(quantity),
  );
  if (!isDone) return undefined;
  return { ...offline.withKitchenNews(now, before, lines), kitchen_print: unheardKitchenPrint() };
}

export async function sendLineRevision(seen: Order, lines: LineQuantities, reasonId: number | null): Promise<Order> {
  // Where only this register's own saved work has arrived since, nobody has changed anything.
  const delivered = deliveredCopy(seen);
  const order = lines.every(({ id }) => rowById(delivered.lines, id)) ? delivered : seen;
  const isHeardLater = offline.localFirstEnabled() || state.offlineMode.active;
  const soldOut = isHeardLater && soldOutRefusal(moreOf(order, lines));
  if (soldOut) throw soldOut;
  const fields: SentTo<'PATCH /api/orders/{id}/lines'> = {
    expected_update_time: order.update_time,
    operation_reason_id: reasonId,
    lines,
  };
  const known: SentRevision = {
    version: order.update_time,
    before: order.lines,
    lines,
    sentAt: offline.trustedClockNow(),
  };
  const arrived = onBill(order.id, now => revisedBill(now, known));
  const request = { method: 'PATCH', body: JSON.stringify(fields), arrived };
  const send = () =>
    sendBillChange<ReplyTo<'PATCH /api/orders/{id}/lines'>>(order, `/api/orders/${order.id}/lines`, request);
  // Only another change whose answer is still awaited needs to know.
  if (!unheardDeed('revision', order.id)) acceptedFrom.delete(order.id);
  const { data } = await sendNoted('revision', order.id, known, send);
  acceptedFrom.set(order.id, order.update_time);
  void tellEndedPromotions(seen, data);
  return data;
}

/** A changed bill is priced anew, without offers that have ended since: its guests pay more for the dishes that stay. */
async function tellEndedPromotions({ promotions = [], ...before }: Order, after: Order): Promise<void> {
  const idOf = ({ promotion_id, id }: AppliedPromotion) => promotion_id ?? id;
  const kept = (after.promotions ?? []).map(idOf);
  const gone = promotions.filter(promotion => !kept.includes(idOf(promotion)));
  if (!gone.length) return;
  const url = `/api/promotions?store_id=${before.store_id}`;
  const reply = await api<ReplyTo<'GET /api/promotions'>>(url).catch(() => undefined);
  const ended = reply ? endedPromotions({ ...before, promotions: gone }, reply.data) : [];
  for (const promotion of ended) namedToast(endedText(promotion), 'notice');
}

/** Tells the kitchen of other quantities when nobody heard the answer. What others have changed since, they have told it. */
export async function finishUnheardRevision(sent: SentDeed<SentRevision>): Promise<boolean> {
  const bill = await lookUpBill(sent.id);
  const revised = bill && revisedBill(bill, sent.known);
  const isOurs = !!revised && revised.update_time < sent.known.sentAt + ON_ITS_WAY_MS;
  if (isOurs && isLatest(sent)) {
    forgetSent(sent);
    await tellKitchen(revised, null);
  }
  return !!revised || (!!bill && Date.now() - sent.time > ON_ITS_WAY_MS);
}

/** What comes on top of what the guests had. */
function moreOf(order: Order, lines: LineQuantities) {
  return order.lines.flatMap(
    ({ item_id, combo_id, option_id, variant_ids = [], toppings = [], combo_items = [], ...line }) => {
      const quantity = Number(rowById(lines, line.id)?.quantity ?? 0) - line.quantity;
      if (quantity <= 0) return [];
      const parts = combo_items.map(({ item_id, variant_ids = [], quantity: each }) => ({
        item_id,
        variant_ids,
        quantity: quantity * each,
      }));
      return [{ item_id, combo_id, option_id, variant_ids, toppings, quantity }, ...parts];
    },
  );
}

/** Changes the quantities of a bill, tells the kitchen, and shows the result. */
export async function revisePlacedOrder(
  order: Order,
  lines: LineQuantities,
  reason: OperationReason | null,
  done: string,
): Promise<void> {
  const kitchenWindow = reserveKitchenPrintWindow();
  let revised: Order;
  try {
    revised = await sendLineRevision(order, lines, reason?.id ?? null);
  } catch (failure) {
    kitchenWindow?.close();
    await showRefusal(failure, order);
    return;
  }
  takeSavedBill(revised);
  void refreshNotificationCount(true);
  void tellKitchen(revised, kitchenWindow);
  toast(done);
  await showSavedBill();
}

/** The service prints by itself where it reaches the kitchen's printers. */
export async function tellKitchen(revised: Order, kitchenWindow: Window | null): Promise<void> {
  const { mode, local_required } = revised.kitchen_print ?? {};
  if (mode === 'queued' && !local_required) kitchenWindow?.close();
  else await printKitchenRevision(revised, kitchenWindow);
  printAddedStickers(revised);
}

/** Saves quantities that were changed within the list of the selected bill. */
export async function saveTableOrderEdit(orderId: number): Promise<void> {
  const [order, edit] = [state.cashierTableOrder, state.cashierTableEdit];
  if (!order || !sameId(order.id, orderId) || !sameId(edit?.orderId, orderId)) return;
  const lines = order.lines.map(({ id, quantity }) => ({ id, quantity: edit!.quantities[id] ?? quantity }));
  const changes = lines.map((line, index) => line.quantity - order.lines[index]!.quantity);
  if (!changes.some(Boolean)) return toast('No order changes to save.', 'error');
  if (!lines.some(({ quantity }) => quantity > 0))
    return toast('Keep at least one item, or cancel the whole order.', 'error');
  const version = { ...order, update_time: edit!.expectedUpdateTime ?? order.update_time };
  const save = (reason: OperationReason | null) => revisePlacedOrder(version, lines, reason, 'Order items updated.');
  if (!changes.some(change => change < 0)) return save(null);
  await withOperationReason(
    'cancel_item',
    'Cancel selected items',
    'Choose why these placed items are being cancelled.',
    {},
    save,
    false,
  );
}

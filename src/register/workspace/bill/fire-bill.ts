import type { Order } from '../../../shared/records';
import { isRefusal } from '../../../shared/requests/refusal';
import type { ReplyTo } from '../../../shared/requests/service';
import { toast } from '../../../shell/dialogs/notices';
import { lookUpBill, onBill, sendBillChange } from '../../../shell/request/send-change';
import { offline } from '../../../subsystems';
import { printAfterDeed } from '../../deeds/deed-prints';
import { reserveKitchenPrintWindow } from '../../deeds/kitchen-print-routes';
import { forgetSent, isLatest, leaveSent, noteSent, ON_ITS_WAY_MS, type SentDeed } from '../../deeds/sent-deeds';
import { currentBill, showRefusal, showSavedBill, takeSavedBill } from './current-bill';

/** Bills on their way to the kitchen: a second press must not have it cook twice. */
const firing = new Set<number>();

/** Sends everything on a bill to the kitchen, what was held too. */
export async function firePlacedOrder(orderId: number): Promise<void> {
  if (firing.has(orderId)) return;
  firing.add(orderId);
  try {
    await fire(await currentBill(orderId));
  } finally {
    firing.delete(orderId);
  }
}

async function releaseHeldItems(bill: Order, sent: SentRelease): Promise<Order> {
  const arrived = onBill(bill.id, now => releasedBill(now, sent));
  const request = { method: 'POST', body: '{}', arrived };
  return (
    await sendBillChange<ReplyTo<'POST /api/orders/{id}/fire-all'>>(bill, `/api/orders/${bill.id}/fire-all`, request)
  ).data;
}

/** The bill once the dishes that it held are released; null while they aren't, nothing when none of them could tell. */
function releasedBill(now: Order, { held }: SentRelease): Order | null | undefined {
  // What was taken off since, or moved to another bill, can't tell either.
  const left = now.lines.filter(({ id }) => held.includes(id));
  if (!left.length) return undefined;
  const isHeld = left.some(({ kitchen_hold }) => kitchen_hold);
  return isHeld ? null : { ...now, fired_kitchen_print: { mode: 'offline' } };
}

async function fire(bill: Order): Promise<void> {
  const held = bill.lines.filter(({ kitchen_hold }) => kitchen_hold).map(({ id }) => id);
  const sent = noteSent<SentRelease>('release', bill.id, { held });
  const kitchenWindow = reserveKitchenPrintWindow();
  let order: Order;
  try {
    order = await releaseHeldItems(bill, sent.known);
  } catch (failure) {
    kitchenWindow?.close();
    if (isRefusal(failure)) forgetSent(sent);
    else leaveSent(sent);
    await showRefusal(failure, bill);
    return;
  }
  takeSavedBill(order);
  void printReleased(sent, order, kitchenWindow);
  toast(
    order.fired_kitchen_print?.mode === 'skipped'
      ? 'Held items released. Kitchen auto-print is off.'
      : 'Printing all order items.',
  );
  await showSavedBill();
}

/** What is known of a bill when its dishes are released. */
interface SentRelease {
  held: readonly number[];
}

/** The kitchen gets everything once more; a sticker has only what it didn't know. */
function printReleased(sent: SentDeed<SentRelease>, order: Order, kitchenWindow?: Window | null): Promise<void> {
  const { fired_kitchen_print: print, fired_kitchen_line_ids: fired } = order;
  const prints = printAfterDeed(order, {
    // No list stands for all; the register's own kitchen printer wants them named.
    lineIds: fired?.length ? fired : order.lines.map(({ id }) => id),
    stickerIds: sent.known.held,
    ticketsDone: print?.mode === 'skipped' || (print?.mode === 'queued' && !print.local_required),
    kitchenWindow,
  });
  forgetSent(sent);
  return prints;
}

/** Sees to dishes that were released while nobody heard the answer. */
export async function finishUnheardRelease(sent: SentDeed<SentRelease>): Promise<boolean> {
  const saved = offline.offlineFindOrder(sent.id);
  const bill = saved?.offline_pending ? saved : await lookUpBill(sent.id);
  const released = bill && releasedBill(bill, sent.known);
  // Pressed again, it has its tickets from there.
  if (released && isLatest(sent)) await printReleased(sent, released);
  return !!released || (!!bill && Date.now() - sent.time > ON_ITS_WAY_MS);
}

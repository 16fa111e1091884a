import type { Order } from '../../shared/records';
import { isRefusal } from '../../shared/requests/refusal';
import { toast } from '../../shell/dialogs/notices';
import type { ApiError } from '../../shell/request/api-error';
import { lookUpBill } from '../../shell/request/send-change';
import { noteSilentFailure } from '../../shell/silent-failures';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { print } from '../../subsystems';
import { readMissingProfile } from '../data/cashier-profile';
import {
  type DuePrints,
  forgetDuePrints,
  isLeaving,
  isOwn,
  leaveDuePrints,
  noteDuePrints,
  takeDuePrints,
} from './due-prints';
import { linesHere, printByOwnPlans, printKitchenRoutes } from './kitchen-print-routes';

const AGAIN_AFTER_MS = 10_000;
/** Guests who have waited that long were served, or have gone. */
const STILL_WANTED_MS = 3_600_000;

/** What a deed brings with it, by the lines that it concerns. */
export interface DeedPrints extends Pick<DuePrints, 'lineIds' | 'serviceChooses' | 'ticketsDone' | 'copies'> {
  /** By default, all that go to the kitchen. */
  stickerIds?: readonly number[];
  /** Opened ahead of the deed for the kitchen's tickets, where a browser has to. */
  kitchenWindow?: Window | null | undefined;
  /** Says that the deed is done, but the kitchen has no ticket. */
  tellFailure?: ((reason: string) => void) | undefined;
}

/** An order as far as its caller knows it. */
type PrintedOrder = Pick<Order, 'id'> & Partial<Order>;

/**
 * Prints what a deed brings with it: the kitchen's tickets first, then the stickers of the same lines, then all copies that
 * may wait for somebody. Every way in which dishes reach the kitchen ends here. The deed stays done, whatever becomes of its
 * papers; what the page can't see to, the next one does. What is held doesn't go to the kitchen yet.
 */
export async function printAfterDeed(order: PrintedOrder, prints: DeedPrints): Promise<void> {
  const { kitchenWindow = null, tellFailure = tellUnprepared, serviceChooses, ticketsDone, copies = [] } = prints;
  const held = order.lines?.filter(line => line.kitchen_hold).map(({ id }) => id) ?? [];
  const isReleased = (id: number) => !held.includes(id);
  const lineIds = prints.lineIds.filter(isReleased);
  const stickerIds = (prints.stickerIds ?? lineIds).filter(isReleased);
  if (!lineIds.length || ticketsDone) kitchenWindow?.close();
  if (!lineIds.length && !copies.length) return;
  const { id: orderId, order_number: orderNumber } = order;
  const due = noteDuePrints({ orderId, orderNumber, lineIds, stickerIds, serviceChooses, ticketsDone, copies });
  try {
    if (await printDue(due, order, kitchenWindow)) return;
  } catch (failure) {
    kitchenWindow?.close();
    if (!isLeaving()) {
      // As print tasks, they can be tried again.
      const isPrinted = !!order.lines && printByOwnPlans(order as Order, lineIds).length > 0;
      if (!isPrinted) tellFailure((failure as Error).message);
      await printBehindTickets(due, order);
      return;
    }
  }
  leaveDuePrints(due);
}

function tellUnprepared(reason: string): void {
  toast(`${tr('Order saved. Kitchen ticket could not be prepared.')} ${reason}`, 'notice');
}

/** False while it isn't known where to print. */
async function printDue(due: DuePrints, order?: PrintedOrder, kitchenWindow: Window | null = null): Promise<boolean> {
  const { orderId, lineIds, orderNumber, serviceChooses, ticketsDone } = due;
  const needsTickets = lineIds.length > 0 && !ticketsDone;
  const isOpen = needsTickets
    ? !!(await printKitchenRoutes(orderId, lineIds, kitchenWindow, orderNumber, serviceChooses))
    : !isLeaving();
  if (!isOpen || !state.cashierProfile) return false;
  await printBehindTickets(due, order);
  return true;
}

async function printBehindTickets(due: DuePrints, order?: PrintedOrder): Promise<void> {
  const { orderId, orderNumber, stickerIds = due.lineIds, copies = [] } = due;
  const orderSnapshot = order?.lines ? (order as Order) : undefined;
  const wantsStickers = !!state.cashierProfile?.print_rules?.auto_item_label_after_place && stickerIds.length > 0;
  const stickers = wantsStickers ? await linesHere(orderId, stickerIds, orderSnapshot) : undefined;
  forgetDuePrints(due);
  try {
    if (stickers) {
      const { orderSnapshot: known } = stickers;
      print.openReceipt(stickers.orderId, 'label', true, null, stickers.lineIds, { orderSnapshot: known, orderNumber });
    }
    for (const copy of copies) print.openReceipt(orderId, copy, true, null, [], { orderSnapshot, orderNumber });
  } catch (failure) {
    toast((failure as Error).message, 'notice');
  }
}

/** Stickers for what guests have ordered where nobody has to accept it: all of the bill, or as many pieces as came last. */
export async function printGuestStickers(orderId: number, added = Number.POSITIVE_INFINITY): Promise<void> {
  if (!state.cashierProfile?.print_rules?.auto_item_label_after_place) return;
  const bill = await lookUpBill(orderId);
  if (!bill) return;
  const lineIds: number[] = [];
  let pieces = 0;
  for (const { id, quantity } of bill.lines.toReversed()) {
    if (pieces >= added) break;
    lineIds.unshift(id);
    pieces += quantity;
  }
  await printAfterDeed(bill, { lineIds, ticketsDone: true });
}

/** Stickers for what a placed line got on top of its pieces, which have theirs. */
export function printAddedStickers({ kitchen_revision, ...order }: Order): void {
  if (!state.cashierProfile?.print_rules?.auto_item_label_after_place) return;
  const added = new Map(kitchen_revision?.changes.map(({ line_id, delta = 0 }) => [line_id, delta]));
  const lines = order.lines
    .map(line => ({ ...line, quantity: added.get(line.id) ?? 0 }))
    .filter(({ quantity }) => quantity > 0);
  if (!lines.length) return;
  const options = { orderSnapshot: { ...order, lines }, onlySnapshot: true, orderNumber: order.order_number };
  const lineIds = lines.map(({ id }) => id);
  print.openReceipt(order.id, 'label', true, null, lineIds, options);
}

/** Nobody who signs in again, or finds their cashier, changes that. */
function isFinal(failure: ApiError): boolean {
  return isRefusal(failure) && failure.status !== 401 && failure.code !== 'ZAZAVEVO_CASHIER_REQUIRED';
}

/** Prints what should have been printed when the page went away, or the person. */
export function finishDuePrints(): void {
  for (const due of takeDuePrints()) void finish(due);
}

async function finish(due: DuePrints): Promise<void> {
  const { orderId, orderNumber, time, lineIds } = due;
  while (isOwn(due)) {
    if (Date.now() - time > STILL_WANTED_MS) {
      const text = tr('The kitchen never got its ticket of {order}. Open the order’s print menu if it still has to.');
      if (lineIds.length) toast(text.replace('{order}', orderNumber || `#${orderId}`), 'error');
      return forgetDuePrints(due);
    }
    try {
      await readMissingProfile().catch(noteSilentFailure);
      if (await printDue(due)) return;
    } catch (failure) {
      noteSilentFailure(failure);
      if (isFinal(failure as ApiError)) {
        tellUnprepared((failure as Error).message);
        return printBehindTickets(due);
      }
    }
    await new Promise(done => setTimeout(done, AGAIN_AFTER_MS));
  }
  leaveDuePrints(due);
}

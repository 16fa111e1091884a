import type { PrintHelper, PrintNotice } from '../../print';
import type { Order } from '../../shared/records';
import { isRefusal } from '../../shared/requests/refusal';
import { toast } from '../../shell/dialogs/notices';
import { keeper } from '../../shell/kept-rows';
import type { ApiError } from '../../shell/request/api-error';
import { lookUpBill } from '../../shell/request/send-change';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { print } from '../../subsystems';
import { readMissingProfile } from '../data/cashier-profile';
import { findStickers, findTickets, type Paper, type SoughtPaper, ticketsByOwnPlans } from './kitchen-print-routes';
import { forgetSent, unheardDeed } from './sent-deeds';

/** What a deed brings with it, by the lines that it concerns. */
export interface DeedPrints {
  /** The kitchen gets their tickets … */
  lineIds: readonly number[];
  /** … and stickers for these. By default, for all that go to the kitchen. */
  stickerIds?: readonly number[];
  /** Somebody else sees to the tickets, or nobody wants them. */
  ticketsDone?: boolean | undefined;
  /** For the guests and the office. In a browser, each of them waits for somebody at its dialog: they come last. */
  copies?: readonly string[] | undefined;
  /** Opened ahead of the deed for the kitchen's tickets, where a browser has to. */
  kitchenWindow?: Window | null | undefined;
  /** Says that the deed is done, but the kitchen has no ticket. */
  tellFailure?: ((reason: string) => void) | undefined;
}

/** An order as far as its caller knows it. */
type PrintedOrder = Pick<Order, 'id'> & Partial<Order>;

/**
 * Prints what a deed brings with it: the kitchen's tickets first, then the stickers of the same lines, then all copies that
 * may wait for somebody. Every way in which dishes reach the kitchen ends here. All of them are print tasks at once, which
 * find their printers by themselves. What is held doesn't go to the kitchen yet.
 */
export async function printAfterDeed(order: PrintedOrder, prints: DeedPrints): Promise<void> {
  const { kitchenWindow, tellFailure = tellUnprepared, ticketsDone, copies = [] } = prints;
  const held = order.lines?.filter(line => line.kitchen_hold).map(({ id }) => id) ?? [];
  const isReleased = (id: number) => !held.includes(id);
  const lineIds = prints.lineIds.filter(isReleased);
  const stickerIds = (prints.stickerIds ?? lineIds).filter(isReleased);
  // Held dishes may come with a payment: a release of which nobody has heard has no tickets of its own then.
  const release = unheardDeed<{ held: readonly number[] }>('release', order.id);
  if (release?.known.held.some(id => lineIds.includes(id))) forgetSent(release);
  const tellMissing = (reason: string) => toast(reason, 'notice');
  if (!ticketsDone) await seekPrinters(order, 'kitchen', lineIds, tellFailure);
  kitchenWindow?.close();
  await seekPrinters(order, 'label', stickerIds, tellMissing);
  const { id, order_number: orderNumber } = order;
  const orderSnapshot = order.lines ? (order as Order) : undefined;
  for (const copy of copies) print.openReceipt(id, copy, true, null, [], { orderSnapshot, orderNumber });
}

function tellUnprepared(reason: string): void {
  toast(`${tr('Order saved. Kitchen ticket could not be prepared.')} ${reason}`, 'notice');
}

/** Makes a print task that begins with finding its printers. Without the queue, all of that happens now. */
async function seekPrinters(
  order: PrintedOrder,
  type: 'kitchen' | 'label',
  lineIds: readonly number[],
  tellFailure: (reason: string) => void,
): Promise<void> {
  if (!lineIds.length) return;
  const owner = { userId: Number(state.boot?.user.id), storeId: Number(state.storeId) };
  const known = order.lines ? (order as Order) : undefined;
  const paper = { ...owner, orderNumber: order.order_number ?? '', type, lineIds: [...lineIds] };
  const queue = globalThis.NalvoPrint;
  if (queue) {
    // The sign-in screen leaves the queue to nobody, and only the register says who came.
    queue.configure(owner);
    const notify: PrintNotice = (message, _kind, reason = message) => tellFailure(reason);
    queue.enqueue(order.id, type, notify, { ...paper, search: 'lines', order: known });
    return;
  }
  const failed = ({ message }: Error) => ({ reason: message });
  const found = await findPrinters({ ...paper, orderId: order.id }, known).catch(failed);
  if ('print' in found) found.print();
  else tellFailure(found.reason);
}

/** Finds where a deed's paper prints. Answers what prints it, or why nobody can tell yet; fails when nobody will. */
export async function findPrinters(paper: SoughtPaper, order?: Order): ReturnType<PrintHelper['find']> {
  const isHere = () => `${paper.userId}.${paper.storeId}` === keeper();
  let papers: Paper[] | undefined;
  try {
    await readMissingProfile();
    if (isHere() && state.cashierProfile)
      papers = await (paper.type === 'label' ? findStickers : findTickets)(paper, order);
  } catch (failure) {
    if (order && paper.type === 'kitchen') papers = ticketsByOwnPlans(order, paper.lineIds);
    if (!papers?.length) {
      if (isFinal(failure as ApiError)) throw failure;
      return { reason: (failure as Error).message };
    }
  }
  if (!papers || !isHere()) return { reason: tr('The register has no copy of this order yet.') };
  return {
    print() {
      for (const { orderId, lineIds, options } of papers)
        print.openReceipt(orderId, paper.type, true, null, lineIds, { orderNumber: paper.orderNumber, ...options });
    },
  };
}

/** Nobody who signs in again, or finds their cashier, changes that. */
function isFinal(failure: ApiError): boolean {
  return isRefusal(failure) && failure.status !== 401 && failure.code !== 'ZAZAVEVO_CASHIER_REQUIRED';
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

import type { QrRequest } from '../../../orders/live/qr-requests';
import type { Order, OrderLine } from '../../../shared/records';
import { lookUpBill } from '../../../shell/request/send-change';
import { state } from '../../../shell/state';
import { tr, trAbout } from '../../../shell/texts/language';
import { offline, orders } from '../../../subsystems';
import { printAfterDeed } from '../../deeds/deed-prints';
import { printsForKitchen } from '../../deeds/kitchen-print-routes';
import { forgetSent, leaveSent, noteSent, ON_ITS_WAY_MS, type SentDeed, unheardDeed } from '../../deeds/sent-deeds';
import { showUntilRead } from '../../ticket/placing/earlier-form';
import { readOpenOrders } from './message-alerts';

/** What tells the dishes of an approved request from those that the kitchen has. */
interface Approval {
  request?: Pick<QrRequest, 'table_name' | 'guest_name' | 'items' | 'create_time'> | undefined;
  /** When it went out the first time, and the last one. */
  since?: number;
  pressedAt?: number;
  /** What came of it, once somebody knows. */
  orderId?: number;
}

const LOOK_FIRST = 'The service did not answer. Look for this order and for its kitchen ticket before you go on.';

/** Lines that came with approvals in this page: the next guest at the table may be a second later. */
const approved = new Set<number>();
/** Requests whose dishes they are: one that is pressed twice is one order. */
const printed = new Set<number>();

/** Notes that a guest's request is being approved. What this answers hears when no order came of it. */
export function noteApproval(requestId: number, request?: QrRequest): (isRefused: boolean) => void {
  // An earlier press that nobody has heard of may have made the order: its dishes are as new as they were then.
  const earlier = unheardDeed<Approval>('approval', requestId)?.known;
  const pressedAt = Math.floor(offline.trustedClockNow());
  const sent = noteSent<Approval>('approval', requestId, { since: pressedAt, ...earlier, request, pressedAt });
  return isRefused => (isRefused && !earlier ? forgetSent(sent) : leaveSent(sent));
}

/** Prints what the kitchen gets of an approved request: what wasn't on the bill before, if the table had one already. */
export async function printApprovedLines(requestId: number, orderId: number): Promise<void> {
  if (await printNewLines(requestId, orderId)) return;
  const { known } = unheardDeed<Approval>('approval', requestId) ?? {};
  leaveSent(noteSent<Approval>('approval', requestId, { ...known, orderId }));
  throw new Error(tr('The order could not be read. Its kitchen ticket follows as soon as that works.'));
}

/** False as long as the bill can't be read. */
async function printNewLines(requestId: number, orderId: number): Promise<boolean> {
  const bill = await lookUpBill(orderId);
  if (!bill) return false;
  const { known = {} } = unheardDeed<Approval>('approval', requestId) ?? {};
  const lineIds = printed.has(requestId) ? [] : newLines(known, bill.lines).map(({ id }) => id);
  for (const id of lineIds) approved.add(id);
  const prints = printAfterDeed(bill, { lineIds });
  forgetSent({ kind: 'approval', id: requestId });
  if (!lineIds.length && !printed.has(requestId) && printsForKitchen()) tellMissing(bill, known);
  printed.add(requestId);
  await prints;
  return true;
}

/** Those that the request names, first since it was approved; where names differ, all since then, or the last ones. */
function newLines({ request, since = Number.POSITIVE_INFINITY }: Approval, lines: readonly OrderLine[]): OrderLine[] {
  const madeSince = (time: number) =>
    lines.filter(({ id, create_time = 0 }) => create_time >= time && !approved.has(id));
  const sincePress = madeSince(since);
  // They may bear the time at which the guest ordered, and this tablet's clock may be ahead.
  const sinceOrder = madeSince(request?.create_time ?? since).reverse();
  const named = namedLines(request, sincePress) ?? namedLines(request, sinceOrder);
  return named ?? (sincePress.length ? sincePress : sinceOrder.slice(0, request?.items?.length ?? 0).reverse());
}

/** One line for each dish that a guest has asked for, if all are there. */
function namedLines({ items = [] }: Partial<QrRequest> = {}, lines: readonly OrderLine[]): OrderLine[] | undefined {
  const left = [...lines];
  const found = items.flatMap(({ name, quantity }) => {
    const index = left.findIndex(line => line.item_name === name && Number(line.quantity) === Number(quantity));
    return index < 0 ? [] : left.splice(index, 1);
  });
  return items.length && found.length === items.length ? found : undefined;
}

function tellMissing(bill: Order, { request }: Approval): void {
  const dishes = request?.items?.map(({ quantity, name }) => `${quantity} × ${name}`).join(', ') ?? '';
  showUntilRead(bill, trAbout(dishes, 'The kitchen has no ticket for what was approved. Tell it what to make: {x}'));
}

function placeOf({ request }: Approval): string {
  return request?.table_name || request?.guest_name || tr('Incoming QR orders');
}

/** Sees to a request that was approved while nobody heard the answer. */
export async function finishUnheardApproval({ id, time, known, ended }: SentDeed<Approval>): Promise<boolean> {
  if (known.orderId) return printNewLines(id, known.orderId);
  const { data: waiting = [] } = await orders.readPosQrApprovals<{ data?: { id: number }[] }>(state.storeId!);
  // Whoever wants to approve it sees it there.
  if (waiting.some(request => request.id === id)) return Date.now() - time > ON_ITS_WAY_MS;
  const made = madeOf(known, await readOpenOrders(state.storeId!, null, { offlineReplay: true }));
  if (made) return printNewLines(id, made.id);
  // Whoever has loaded the page again meanwhile wasn't told.
  if (!ended) showUntilRead({ order_number: placeOf(known) }, tr(LOOK_FIRST));
  return true;
}

/**
 * The one bill at its table with these dishes among its new ones; with two, or none, the cashier was told to look. What came
 * to it later, a colleague has approved, whose register prints it.
 */
function madeOf(
  { request, since = Number.POSITIVE_INFINITY, pressedAt = since }: Approval,
  open: readonly Order[],
): Order | undefined {
  const isOfThen = ({ id, create_time = 0 }: OrderLine) =>
    create_time >= since && create_time < pressedAt + ON_ITS_WAY_MS && !approved.has(id);
  const fits = ({ table_name, lines = [] }: Partial<Order>) =>
    (table_name ?? '') === (request?.table_name ?? '') && !!namedLines(request, lines.filter(isOfThen));
  const [found, another] = open.filter(fits);
  return another ? undefined : found;
}

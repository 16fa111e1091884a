import type { QrRequest } from '../../../orders/live/qr-requests';
import type { Order, OrderLine } from '../../../shared/records';
import { lookUpBill } from '../../../shell/request/send-change';
import { noteSilentFailure } from '../../../shell/silent-failures';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { offline, orders } from '../../../subsystems';
import { printAfterDeed } from '../../deeds/deed-prints';
import { forgetSent, leaveSent, noteSent, ON_ITS_WAY_MS, type SentDeed, unheardDeed } from '../../deeds/sent-deeds';
import { readOpenOrders } from './message-alerts';

/** All lines of the outlet's open bills before an approval went out. */
interface LinesBefore {
  lines?: number[] | undefined;
  request?: Pick<QrRequest, 'table_name' | 'items'> | undefined;
  /** When it went out the last time. */
  pressedAt?: number;
  /** What came of it, once somebody knows. */
  orderId?: number;
}

/** Lines that came with approvals in this page: the next guest at the table may be a second later. */
const approved = new Set<number>();

/** Notes that a guest's request is being approved. What this answers hears when no order came of it. */
export async function noteApproval(requestId: number, request?: QrRequest): Promise<(isRefused: boolean) => void> {
  // An earlier press that nobody has heard of may have made the order: its dishes are as new as they were then.
  const earlier = unheardDeed<LinesBefore>('approval', requestId)?.known;
  const lines = earlier?.lines ?? ((await readOpenLines().catch(noteSilentFailure)) || undefined);
  const pressedAt = offline.trustedClockNow();
  const sent = noteSent<LinesBefore>('approval', requestId, { ...earlier, lines, request, pressedAt });
  return isRefused => (isRefused && !earlier ? forgetSent(sent) : leaveSent(sent));
}

/** The order may be added to a bill whose dishes the kitchen has. Who reads messages has no list of what others ordered. */
async function readOpenLines(): Promise<number[]> {
  const open = await readOpenOrders(state.storeId!, null, true);
  return open.flatMap(bill => bill.lines.map(({ id }) => id));
}

/** Prints what the kitchen gets of an approved request: what wasn't on the bill before, if the table had one already. */
export async function printApprovedLines(requestId: number, orderId: number): Promise<void> {
  if (await printNewLines(requestId, orderId)) return;
  const { known } = unheardDeed<LinesBefore>('approval', requestId) ?? {};
  leaveSent(noteSent<LinesBefore>('approval', requestId, { ...known, orderId }));
  throw new Error(tr('The order could not be read. Its kitchen ticket follows as soon as that works.'));
}

/** False as long as the bill can't be read. */
async function printNewLines(requestId: number, orderId: number): Promise<boolean> {
  const bill = await lookUpBill(orderId);
  if (!bill) return false;
  const { lines } = unheardDeed<LinesBefore>('approval', requestId)?.known ?? {};
  const lineIds = bill.lines.map(({ id }) => id).filter(id => !lines?.includes(id) && !approved.has(id));
  for (const id of lineIds) approved.add(id);
  const prints = printAfterDeed(bill, { lineIds, serviceChooses: !lines });
  forgetSent({ kind: 'approval', id: requestId });
  await prints;
  return true;
}

/** Sees to a request that was approved while nobody heard the answer. */
export async function finishUnheardApproval({ id, time, known }: SentDeed<LinesBefore>): Promise<boolean> {
  if (known.orderId) return printNewLines(id, known.orderId);
  const { data: waiting = [] } = await orders.readPosQrApprovals<{ data?: { id: number }[] }>(state.storeId!);
  // Whoever wants to approve it sees it there.
  if (waiting.some(request => request.id === id)) return Date.now() - time > ON_ITS_WAY_MS;
  const made = madeOf(known, await readOpenOrders(state.storeId!, null, true));
  return !made || printNewLines(id, made.id);
}

/**
 * The one bill at its table with these dishes among its new ones; with two, or none, the cashier was told to look. What came
 * to it later, a colleague has approved, whose register prints it.
 */
function madeOf(
  { lines, request, pressedAt = Number.POSITIVE_INFINITY }: LinesBefore,
  open: readonly Order[],
): Order | undefined {
  const { items = [], table_name } = request ?? {};
  if (!lines || !items.length) return undefined;
  const fits = (bill: Order) => {
    const isOfThen = ({ create_time = 0 }: OrderLine) => create_time < pressedAt + ON_ITS_WAY_MS;
    const added = bill.lines.filter(line => !lines.includes(line.id) && !approved.has(line.id) && isOfThen(line));
    const hasAll = items.every(({ name, quantity }) =>
      added.some(line => line.item_name === name && Number(line.quantity) === Number(quantity)),
    );
    return hasAll && (bill.table_name ?? '') === (table_name ?? '');
  };
  const [found, another] = open.filter(fits);
  return another ? undefined : found;
}

import { isRefusal } from '../../../shared/requests/refusal';
import type { ReplyTo, SentTo } from '../../../shared/requests/service';
import { api } from '../../../shell/request/request';
import { lookUpBill } from '../../../shell/request/send-change';
import { noteSilentFailure } from '../../../shell/silent-failures';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { orders } from '../../../subsystems';
import { printAfterDeed } from '../../kitchen/deed-prints';
import { forgetSent, knownBefore, leaveSent, noteSent, ON_ITS_WAY_MS, type SentDeed } from '../../kitchen/sent-deeds';
import { readOpenOrders } from './message-alerts';

/** All lines of the outlet's open bills before an approval went out. */
interface LinesBefore {
  lines?: number[] | undefined;
}

/** Lines that came with approvals in this page: the next guest at the table may be a second later. */
const approved = new Set<number>();

/** Notes that a guest's request is being approved. What this answers hears when no order came of it. */
export async function noteApproval(requestId: number): Promise<(isRefused: boolean) => void> {
  // The order may be added to a bill whose dishes the kitchen has. Who reads messages has no list of what others ordered.
  const open = await readOpenOrders(state.storeId!, null).catch(noteSilentFailure);
  const lines = open?.flatMap(bill => bill.lines.map(({ id }) => id));
  const sent = noteSent<LinesBefore>('approval', requestId, { lines });
  return isRefused => (isRefused ? forgetSent(sent) : leaveSent(sent));
}

/** Prints what the kitchen gets of an approved request: what wasn't on the bill before, if the table had one already. */
export async function printApprovedLines(requestId: number, orderId: number): Promise<void> {
  const bill = await lookUpBill(orderId);
  // The next look at it prints them.
  if (!bill) throw new Error(tr('The order could not be read. Its kitchen ticket follows as soon as that works.'));
  const { lines } = knownBefore<LinesBefore>('approval', requestId) ?? {};
  const lineIds = bill.lines.map(({ id }) => id).filter(id => !lines?.includes(id) && !approved.has(id));
  for (const id of lineIds) approved.add(id);
  const prints = printAfterDeed(bill, { lineIds, serviceChooses: !lines });
  forgetSent({ kind: 'approval', id: requestId });
  await prints;
}

/** Sees to a request that was approved while nobody heard the answer. */
export async function finishUnheardApproval({ id, time }: SentDeed): Promise<boolean> {
  const { data: waiting = [] } = await orders.readPosQrApprovals<{ data?: { id: number }[] }>(state.storeId!);
  // Whoever wants to approve it sees it there.
  if (waiting.some(request => request.id === id)) return Date.now() - time > ON_ITS_WAY_MS;
  const { order_id } = await approvedBefore(id);
  if (order_id) await printApprovedLines(id, order_id);
  return true;
}

/** The service tells it again to whoever approved it, and refuses everybody else. */
async function approvedBefore(id: number): Promise<Partial<ReplyTo<'PATCH /api/qr-approvals/{id}'>['data']>> {
  const body = JSON.stringify({ status: 'approved' } satisfies SentTo<'PATCH /api/qr-approvals/{id}'>);
  const request = { method: 'PATCH', body, offlineReplay: true };
  return api<ReplyTo<'PATCH /api/qr-approvals/{id}'>>(`/api/qr-approvals/${id}`, request).then(
    ({ data }) => data,
    failure => {
      if (!isRefusal(failure)) throw failure;
      return {};
    },
  );
}

import { isRefusal } from '../../../shared/requests/refusal';
import type { ReplyTo, SentTo } from '../../../shared/requests/service';
import { ON_ITS_WAY_MS } from '../../../shared/requests/time-limit';
import { api } from '../../../shell/request/request';
import { lookUpBill } from '../../../shell/request/send-change';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { orders } from '../../../subsystems';
import { printAfterDeed } from '../../kitchen/deed-prints';
import { forgetSent, leaveSent, noteSent, type SentDeed } from '../../kitchen/sent-deeds';

/** Notes that a guest's request is being approved. What this answers hears when no order came of it. */
export function noteApproval(requestId: number): (isRefused: boolean) => void {
  const sent = noteSent('approval', requestId, {});
  return isRefused => (isRefused ? forgetSent(sent) : leaveSent(sent));
}

/** Prints what the kitchen gets of an approved request: all lines of the order, unless the table had a bill already. */
export async function printApprovedLines(requestId: number, orderId: number, lineIds: number[] = []): Promise<void> {
  // The print tasks name the order, and the register's own kitchen printer wants to know the lines.
  const bill = await lookUpBill(orderId).catch(() => undefined);
  const lines = lineIds.length ? lineIds : bill?.lines.map(({ id }) => id);
  // The next look at it prints them.
  if (!lines) throw new Error(tr('The order could not be read. Its kitchen ticket follows as soon as that works.'));
  const prints = printAfterDeed(bill ?? { id: orderId }, { lineIds: lines });
  forgetSent({ kind: 'approval', id: requestId });
  await prints;
}

/** Sees to a request that was approved while nobody heard the answer. */
export async function finishUnheardApproval({ id, time }: SentDeed): Promise<boolean> {
  const { data: waiting = [] } = await orders.readPosQrApprovals<{ data?: { id: number }[] }>(state.storeId!);
  // Whoever wants to approve it sees it there.
  if (waiting.some(request => request.id === id)) return Date.now() - time > ON_ITS_WAY_MS;
  const { order_id, line_ids } = await approvedBefore(id);
  if (order_id) await printApprovedLines(id, order_id, line_ids);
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

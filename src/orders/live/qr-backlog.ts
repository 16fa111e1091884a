import { noteOwner } from '../../shell/late-replies';
import { api } from '../../shell/request/request';
import { cachedPosRequest } from '../../shell/request/request-cache';
import { state } from '../../shell/state';
import { ticket } from '../../subsystems';

const GIVE_UP_AFTER_MS = 5000;

/** This person's register already looks after the outlet's customer orders. */
export function posQrBacklogReady(): boolean {
  const binding = state.qrBacklogBinding;
  return !!binding && binding.storeId === state.storeId && binding.userId === state.boot?.user.id;
}

/** The customers' orders that wait for approval. Callers share only a read that is on its way. */
export async function readPosQrApprovals<Reply extends { data?: unknown[] }>(
  storeId: number,
  signal?: AbortSignal | null,
): Promise<Reply> {
  const options = { timeoutMs: GIVE_UP_AFTER_MS, backgroundRead: true, signal: signal ?? null };
  const read = () => api<Reply>(`/api/qr-approvals?store_id=${storeId}`, options);
  const sameOwner = noteOwner();
  const reply = await cachedPosRequest(`qrApprovals:${storeId}`, false, read, 0, signal);
  if (sameOwner() && reply.data) ticket.countGuestOrders(reply.data.length);
  return reply;
}

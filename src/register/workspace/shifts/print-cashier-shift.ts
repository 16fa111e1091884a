import type { ReplyTo } from '../../../shared/requests/service';
import { noteVisit } from '../../../shell/late-replies';
import { api } from '../../../shell/request/request';
import { cachedPosRequest } from '../../../shell/request/request-cache';
import { state } from '../../../shell/state';
import { cacheKeys } from '../../data/cache-keys';

const READ_MS = 5000;

/** Asks how to print the report that is on the screen. */
export async function printCashierShift(): Promise<void> {
  const { storeId } = state;
  if (!state.cashierShiftPrintSnapshot) return;
  const sameVisit = noteVisit(null);
  const read = async () => {
    const url = `/api/cashier-profile?store_id=${storeId}`;
    type Reply = ReplyTo<'GET /api/cashier-profile'>;
    return (await api<Reply>(url, { timeoutMs: READ_MS, backgroundRead: true })).data;
  };
  const profile = state.offlineMode.active
    ? state.cashierProfile!
    : await cachedPosRequest(cacheKeys.cashierProfile(), false, read);
  // Its totals may be newer by now: others go on selling.
  if (state.cashierShiftPrintSnapshot && state.storeId === storeId && sameVisit())
    await globalThis.NalvoPosOperations?.printShift(profile);
}

import type { Order } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import { androidPosHost } from '../../../shell/android-host';
import { noteView } from '../../../shell/late-replies';
import type { ApiError } from '../../../shell/request/api-error';
import { api, type RequestOptions } from '../../../shell/request/request';
import { cachedPosRequest } from '../../../shell/request/request-cache';
import { page, state } from '../../../shell/state';
import { offline } from '../../../subsystems';

const FRESH_MS = 5000;
const TABLET_TIMEOUT_MS = 6500;
const SECOND_TIMEOUT_MS = 5500;
const UNAVAILABLE = [502, 503, 504];

/** The whole order of a row; a row that the service doesn't know in this form is all there is. */
export async function cashierOrderDetail(
  row: Order | null | undefined,
  force = false,
  signal: AbortSignal | null = null,
): Promise<Order | null> {
  if (!row || row.offline_pending || state.offlineMode.active) return row ?? null;
  const read = () => readCashierOrder<ReplyTo<'GET /api/orders/{id}'>>(`/api/orders/${row.id}`, { signal });
  const { data } = await cachedPosRequest(`cashierOrderDetail:${row.id}`, force, read, FRESH_MS, signal);
  return { ...row, ...data };
}

/**
 * Reads for the orders view. The tablet asks a second time after a hiccup; only when that fails too may it go over to
 * its saved copy.
 */
export async function readCashierOrder<Reply>(url: string, options: RequestOptions): Promise<Reply> {
  const live = androidPosHost() && !state.offlineMode.active && !offline.localFirstEnabled();
  if (!live) return api<Reply>(url, options);
  const drawing = page.posRenderRequest;
  const sameView = noteView(options.signal ?? null);
  try {
    return await api<Reply>(url, { ...options, timeoutMs: TABLET_TIMEOUT_MS, backgroundRead: true });
  } catch (failure) {
    const wanted =
      sameView() && page.posRenderRequest === drawing && state.posView === 'orders' && !state.offlineMode.active;
    const appHelps = globalThis.POSBridge?.canReadPosCloud?.(url) === true;
    if (!wanted || appHelps || !isTransient(failure)) throw failure;
    return api<Reply>(url, { ...options, timeoutMs: SECOND_TIMEOUT_MS });
  }
}

function isTransient(failure: unknown): boolean {
  return offline.offlineNetworkFailure(failure) || UNAVAILABLE.includes((failure as ApiError).status);
}

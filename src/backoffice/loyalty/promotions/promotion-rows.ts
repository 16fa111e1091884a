import type { Promotion } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import { currentStore } from '../../../shell/current-outlet';
import { api, type RequestOptions } from '../../../shell/request/request';
import { cachedPosRequest } from '../../../shell/request/request-cache';
import { state } from '../../../shell/state';

const GIVE_UP_AFTER_MS = 8000;

/** The outlet's promotions, kept as long as the cache generation. */
export function promotionRows(force = false, signal: AbortSignal | null = null): Promise<Promotion[]> {
  const load = () => readPromotions({ signal });
  return cachedPosRequest(`promotions:${state.storeId}`, force, load, Number.POSITIVE_INFINITY, signal);
}

/** Only as the service has them: an answer that nobody waits for may stay away without taking a tablet offline. */
export function promotionsFollowed(): Promise<Promotion[]> {
  return readPromotions({ offlineReplay: true, backgroundRead: true, timeoutMs: GIVE_UP_AFTER_MS });
}

async function readPromotions(options: RequestOptions): Promise<Promotion[]> {
  const query = new URLSearchParams({ store_id: String(state.storeId) });
  const company = currentStore()?.company_id;
  if (company) query.set('company_id', String(company));
  return (await api<ReplyTo<'GET /api/promotions'>>(`/api/promotions?${query}`, options)).data;
}

import type { Promotion } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import { currentStore } from '../../../shell/current-outlet';
import { api } from '../../../shell/request/request';
import { cachedPosRequest } from '../../../shell/request/request-cache';
import { state } from '../../../shell/state';

/** The outlet's promotions, kept as long as the cache generation. */
export function promotionRows(force = false, signal: AbortSignal | null = null): Promise<Promotion[]> {
  const query = new URLSearchParams({ store_id: String(state.storeId) });
  const company = currentStore()?.company_id;
  if (company) query.set('company_id', String(company));
  const load = async () => (await api<ReplyTo<'GET /api/promotions'>>(`/api/promotions?${query}`, { signal })).data;
  return cachedPosRequest(`promotions:${state.storeId}`, force, load, Number.POSITIVE_INFINITY, signal);
}

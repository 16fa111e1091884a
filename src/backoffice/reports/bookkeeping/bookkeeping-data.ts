import type { BookkeepingLedger } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import { api } from '../../../shell/request/request';
import { cachedPosRequest } from '../../../shell/request/request-cache';
import { state } from '../../../shell/state';
import { epochFromStoreDateTime } from '../../../shell/texts/store-time';

const REGISTER_PATH = '/api/pos/bookkeeping';
const REGISTER_FRESH_MS = 30_000;
const REGISTER_READ_MS = 7500;

/** Of the whole book, or of the register's for a day. */
export function bookkeepingCacheKey(date?: string): string {
  const path = state.route === 'pos' ? REGISTER_PATH : '/api/bookkeeping';
  return ['bookkeeping', state.storeId, path, date].filter(part => part !== undefined).join(':');
}

interface LedgerRead {
  /** The register reads a day at a time. */
  date?: string;
  signal?: AbortSignal | null;
}

/** The outlet's books. */
export async function bookkeepingData(
  force = false,
  { date, signal = null }: LedgerRead = {},
): Promise<BookkeepingLedger> {
  const read = async (url: string, options = {}) =>
    (await api<ReplyTo<'GET /api/bookkeeping' | 'GET /api/pos/bookkeeping'>>(url, options)).data;
  if (state.route !== 'pos')
    return cachedPosRequest(
      bookkeepingCacheKey(),
      force,
      () => read(`/api/bookkeeping?store_id=${state.storeId}`),
      Number.POSITIVE_INFINITY,
    );
  const load = () => read(registerBooksAddress(date), { timeoutMs: REGISTER_READ_MS, signal });
  const isDay = !!date && !!dayRange(date);
  return cachedPosRequest(bookkeepingCacheKey(isDay ? date : undefined), force, load, REGISTER_FRESH_MS, signal);
}

/** Where the register's books of a day stand; all of them when it is no day. */
export function registerBooksAddress(date?: string): string {
  const day = date && dayRange(date);
  return `${REGISTER_PATH}?store_id=${state.storeId}${day ? `&from=${day.from}&to=${day.to}` : ''}`;
}

/** From midnight to midnight at the outlet; nothing when it is no day. */
function dayRange(date: string): { from: number; to: number } | '' {
  const next = new Date(`${date}T00:00Z`);
  if (Number.isNaN(next.getTime())) return '';
  next.setUTCDate(next.getUTCDate() + 1);
  const [from, to] = [date, next.toISOString().slice(0, 10)].map(day => Number(epochFromStoreDateTime(`${day}T00:00`)));
  return from! > 0 && to! > from! ? { from: from!, to: to! } : '';
}

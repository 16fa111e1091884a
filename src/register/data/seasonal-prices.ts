/*
 * Reads an outlet's seasonal prices through the shared request cache and adds the clock
 * difference, so that both are handed out together.
 */
import type { Item, SeasonalPrice } from '../../shared/records';
import type { ReplyTo } from '../../shared/requests/service';
import { api, type RequestOptions } from '../../shell/request/request';
import { cachedPosRequest } from '../../shell/request/request-cache';

const FRESH_MS = 5000;

export interface SeasonalPriceReply {
  data: SeasonalPrice[];
  items?: Item[];
  epoch_time?: number;
}

/** The service's clock is ahead of this device's by so much: windows open and close by the service's. */
export type SeasonalPriceData = SeasonalPriceReply & { clockOffsetMs: number };

export function posSeasonalPriceData(
  storeId: number | null,
  force = false,
  read: <Reply>(url: string, options?: RequestOptions) => Promise<Reply> = api,
  signal: AbortSignal | null = null,
): Promise<SeasonalPriceData> {
  const load = async () => {
    const reply = await read<ReplyTo<'GET /api/seasonal-prices'>>(`/api/seasonal-prices?store_id=${storeId}`, {
      signal,
    });
    // Taken once the reply is here: a service time of 1,005,000 against a local 1,000,000 gives
    // 5000. Without a time, or with zero, the clocks count as equal.
    return { ...reply, clockOffsetMs: reply.epoch_time ? Number(reply.epoch_time) - Date.now() : 0 };
  };
  // The outlet is in the key, so that one outlet's prices don't answer for another.
  return cachedPosRequest(`seasonalPricing:${storeId}`, force, load, FRESH_MS, signal);
}

/*
 * Builds the outlet's addresses and wraps reads in the request cache. A load's force flag and
 * signal are bound once in keptReads; the function it returns takes a key, an address and options
 * for one read, and hands on the data field of the reply.
 */
import { cachedPosRequest } from '../../shell/request/request-cache';
import { state } from '../../shell/state';
import type { Load } from './load';
import type { Read, ReadOptions } from './view-reads';

interface KeptReadOptions<Data> {
  maxAgeMs?: number;
  /** The answer, where the access check brought it along. */
  given?: Data | undefined;
  query?: Record<string, string | number>;
  request?: ReadOptions;
}

/** Reads the `data` of one of the outlet's addresses, and keeps it under a key. */
export type KeptRead = <Data>(key: string, address: string, options?: KeptReadOptions<Data>) => Promise<Data>;

export function keptReads({ force, signal }: Pick<Load, 'force' | 'signal'>, read: Read): KeptRead {
  return <Data>(key: string, address: string, { maxAgeMs, given, query, request }: KeptReadOptions<Data> = {}) => {
    // Runs when the cache wants a value: a given answer replaces the request, but still goes
    // through the cache.
    const load = async () => given ?? (await read<{ data: Data }>(outletAddress(address, query), request)).data;
    return cachedPosRequest(key, force, load, maxAgeMs, signal);
  };
}

export function outletAddress(address: string, query: Record<string, string | number> = {}): string {
  // The query is spread last, so a store_id in it would win. A query with page 1 at outlet 7 gives
  // store_id=7&page=1.
  return `/api/${address}?${new URLSearchParams({ store_id: String(state.storeId), ...stringsOf(query) })}`;
}

function stringsOf(query: Record<string, string | number>): Record<string, string> {
  return Object.fromEntries(Object.entries(query).map(([name, value]) => [name, String(value)]));
}

import type { RecordType, RecordTypes } from '../../shared/requests/service/records';
import { currentStore } from '../current-outlet';
import type { TimedRead } from '../page-fields';
import { page, state } from '../state';
import { api, type RequestOptions } from './request';

const FRESH_MS = 30_000;
/** On a poor line an answer can stop on its way: whoever asks after that doesn't wait for it, too. */
const LONGEST_READ_MS = 60_000;

/**
 * Reads through the current cache generation: callers share a read that is on its way, and its value for
 * `maxAgeMs` afterwards. 0 shares only the read; `Infinity` keeps the value as long as the generation.
 */
export function cachedPosRequest<Value>(
  key: string,
  force: boolean,
  load: () => Promise<Value>,
  maxAgeMs: number = FRESH_MS,
  signal?: AbortSignal | null,
): Promise<Value> {
  const { cache } = state;
  const reads = readsOf(cache);
  const known = reads.get(key);
  if (!force && known?.pending && isOnItsWay(known) && !known.signal?.aborted)
    return (known.pending as Promise<Value>).catch((failure: Error) => {
      // Whoever began it has left; others still wait for it.
      if (failure.name !== 'AbortError' || signal?.aborted) throw failure;
      return cachedPosRequest(key, force, load, maxAgeMs, signal);
    });
  if (!force && known && Object.hasOwn(cache, key) && Date.now() < known.expiresAt)
    return Promise.resolve(cache[key] as Value);

  const read: TimedRead = { begunAt: Date.now(), expiresAt: 0, signal: signal ?? null };
  // A forced read takes the place of an older one, which then no longer counts. Another generation may have kept it.
  const isNewest = () => readsOf(state.cache).get(key) === read;
  reads.set(key, read);
  const pending = load().then(
    value => {
      if (!isNewest()) return value;
      if (signal?.aborted) readsOf(state.cache).delete(key);
      else {
        state.cache[key] = value;
        Object.assign(read, { pending: null, signal: null, expiresAt: Date.now() + maxAgeMs });
      }
      return value;
    },
    failure => {
      if (isNewest()) readsOf(state.cache).delete(key);
      throw failure;
    },
  );
  read.pending = pending;
  return pending;
}

/** What a key holds in this generation, unless it ran out longer ago than that. */
export function keptRead<Value>(key: string, graceMs: number = Number.POSITIVE_INFINITY): Value | undefined {
  const { cache } = state;
  if (!Object.hasOwn(cache, key)) return undefined;
  const expiresAt = readsOf(cache).get(key)?.expiresAt ?? 0;
  return Date.now() < expiresAt + graceMs ? (cache[key] as Value) : undefined;
}

/** Whether a key needs no new read: its value is kept, or on its way. */
export function isReadKnown(key: string): boolean {
  return Object.hasOwn(state.cache, key) || isOnItsWay(readsOf(state.cache).get(key));
}

function isOnItsWay(read: TimedRead | undefined): boolean {
  return !!read?.pending && Date.now() - read.begunAt < LONGEST_READ_MS;
}

/** Something has changed: everything is read anew from now on, and what is on its way comes too late. */
export function beginCacheGeneration(): void {
  state.cache = {};
}

/** Generations that began because only orders had changed, with the first of their row. */
const origins = new WeakMap<object, object>();

/** Stays the same as long as only orders change. */
export function catalogGeneration(cache: object = state.cache): object {
  return origins.get(cache) ?? cache;
}

/** The same for a part: what was read under keys that begin so, or is on its way, stays for as long as it would have. */
export function beginCacheGenerationKeeping(prefixes: readonly string[]): void {
  const { cache } = state;
  const reads = readsOf(cache);
  const origin = catalogGeneration();
  beginCacheGeneration();
  origins.set(state.cache, origin);
  const isKept = (key: string) => prefixes.some(prefix => key.startsWith(prefix));
  for (const [key, value] of Object.entries(cache))
    if (isKept(key) && !reads.get(key)?.pending) state.cache[key] = value;
  for (const [key, read] of reads) if (isKept(key)) readsOf(state.cache).set(key, read);
}

/** Forgets what was read under keys that begin so, and what is still being read. */
export function dropCachedReads(prefix: string): void {
  const { cache } = state;
  const reads = readsOf(cache);
  for (const key of [...Object.keys(cache), ...reads.keys()]) {
    if (!key.startsWith(prefix)) continue;
    delete cache[key];
    reads.delete(key);
  }
}

function readsOf(cache: object): Map<string, TimedRead> {
  let reads = page.posRequestCache.get(cache);
  if (!reads) {
    reads = new Map();
    page.posRequestCache.set(cache, reads);
  }
  return reads;
}

type Reader = <Reply>(url: string, options?: RequestOptions) => Promise<Reply>;

/** One of the outlet's record lists, kept as long as the cache generation. `extra` are more query parameters. */
export function resource<Type extends RecordType>(
  name: Type,
  force = false,
  extra = '',
  read: Reader = api,
  signal?: AbortSignal | null,
): Promise<RecordTypes[Type][]> {
  type Rows = RecordTypes[Type][];
  const key = `${name}:${state.storeId}:${extra}`;
  const kept = !force && state.cache[key];
  if (kept) return Promise.resolve(kept as Rows);
  const load = async () => {
    const options = { posCatalogRead: true, forceCatalogRead: force, signal: signal ?? null };
    const { data } = await read<{ data: Rows }>(`/api/resources/${name}?${resourceQuery(extra)}`, options);
    return data;
  };
  return cachedPosRequest(key, force, load, Number.POSITIVE_INFINITY, signal);
}

function resourceQuery(extra: string): URLSearchParams {
  const query = new URLSearchParams();
  if (state.storeId) query.set('store_id', String(state.storeId));
  const company = currentStore()?.company_id;
  if (company) query.set('company_id', String(company));
  for (const [name, value] of new URLSearchParams(extra.replace(/^[&?]/, ''))) query.append(name, value);
  return query;
}

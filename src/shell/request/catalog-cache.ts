import { currentStore } from '../current-outlet';
import { state } from '../state';
import { language } from '../texts/language';
import type { RequestOptions } from './request';

const ENTRIES = 8;
const BYTES = 4 * 1024 * 1024;
const CATALOG_READ = /^\/api\/resources\/(items|categories|variants|options|fees|combos)\?/;
const ENTITY_TAG = /^"pos-catalog-[\da-f]{64}"$/;

/** The register's last catalog replies, which the service may confirm instead of sending them again. */
interface CatalogCache {
  /** For whom they hold. */
  scope: string;
  /** By address, the oldest first. */
  entries: Map<string, CatalogEntry>;
  /** The newest read of each address that is on its way. */
  pending: Map<string, number>;
  bytes: number;
}

interface CatalogEntry {
  etag: string;
  /** As it was received: every use parses it afresh and may change what it gets. */
  text: string;
  bytes: number;
}

/** One catalog read on its way. */
export interface CatalogRequest {
  root: CatalogCache;
  key: string;
  id: number;
  previous: CatalogEntry | undefined;
}

let cache: CatalogCache | undefined;
let lastId = 0;

/** Whose catalog this is: user, outlet, company and language; nothing without a user or an outlet. */
function posCatalogResponseScope(): string | undefined {
  const userId = state.boot?.user?.id;
  if (!userId || !state.storeId) return undefined;
  return JSON.stringify([userId, state.storeId, currentStore()?.company_id ?? null, language()]);
}

/** Begins a read that the service may answer with "unchanged"; nothing for every other read. */
export function posCatalogRequest(url: string, options: RequestOptions): CatalogRequest | undefined {
  const { posCatalogRead, offlineReplay, forceCatalogRead, method = 'GET' } = options;
  if (state.route !== 'pos' || state.offlineMode.active || !posCatalogRead || offlineReplay) return undefined;
  const scope = posCatalogResponseScope();
  if (!scope || method.toUpperCase() !== 'GET' || !CATALOG_READ.test(url)) return undefined;

  if (cache?.scope !== scope) cache = { scope, entries: new Map(), pending: new Map(), bytes: 0 };
  lastId += 1;
  cache.pending.set(url, lastId);
  return { root: cache, key: url, id: lastId, previous: forceCatalogRead ? undefined : cache.entries.get(url) };
}

function posCatalogRequestCurrent({ root }: CatalogRequest): boolean {
  return root === cache && root.scope === posCatalogResponseScope();
}

/** Keeps a whole reply, when the service can confirm it and no newer read of the same address is on its way. */
export function rememberPosCatalogResponse(
  request: CatalogRequest,
  response: Response,
  text: string,
  data: unknown,
): void {
  if (!posCatalogRequestCurrent(request) || !isNewest(request)) return;
  const { root, key } = request;
  forget(root, key);

  const etag = response.headers.get('ETag') ?? '';
  const bytes = (text.length + key.length + etag.length) * 2 + 256;
  const list = (data as { data?: unknown } | null)?.data;
  if (!ENTITY_TAG.test(etag) || !Array.isArray(list) || bytes > BYTES) return;
  while (root.entries.size >= ENTRIES || root.bytes + bytes > BYTES) forget(root, root.entries.keys().next().value!);
  root.entries.set(key, { etag, text, bytes });
  root.bytes += bytes;
}

/** What the service confirmed. */
export function validatedPosCatalogResponse(request: CatalogRequest, response: Response): unknown {
  if (!posCatalogRequestCurrent(request)) throw scopeChanged();
  const { root, key, previous } = request;
  if (!previous || response.headers.get('ETag') !== previous.etag) throw notValidated();
  if (root.entries.get(key) === previous && isNewest(request)) {
    root.entries.delete(key);
    root.entries.set(key, previous);
  }
  return JSON.parse(previous.text);
}

export function finishPosCatalogRequest(request: CatalogRequest): void {
  if (isNewest(request)) request.root.pending.delete(request.key);
}

/** Nothing of one account's catalog may serve the next. */
export function dropPosCatalogCache(): void {
  cache = undefined;
}

function isNewest({ root, key, id }: CatalogRequest): boolean {
  return root.pending.get(key) === id;
}

function forget(root: CatalogCache, key: string): void {
  root.bytes -= root.entries.get(key)?.bytes ?? 0;
  root.entries.delete(key);
}

/** Callers take it for a cancellation. */
function scopeChanged(): Error {
  const error = new Error('The catalog request belongs to an earlier POS context.');
  return Object.assign(error, { name: 'AbortError', code: 'POS_CATALOG_SCOPE_CHANGED' });
}

function notValidated(): Error {
  const error = new Error('The server did not validate this catalog response.');
  return Object.assign(error, { code: 'POS_CATALOG_VALIDATOR_INVALID' });
}

import { replyText } from '../../shared/requests/reply-text';
import { offline } from '../../subsystems';
import { page } from '../state';
import { type ApiRequest, transportOptions } from './api-request';
import {
  type CatalogRequest,
  finishPosCatalogRequest,
  posCatalogRequest,
  rememberPosCatalogResponse,
  validatedPosCatalogResponse,
} from './catalog-cache';
import { requestCancelled } from './request-checks';
import { requestHeaders } from './request-headers';
import { readsThroughApp, type Wire } from './request-wire';

/** What the service said, by whichever road. */
export interface ServiceReply {
  status: number;
  ok: boolean;
  body: unknown;
  headers?: Headers;
}

export const UNREACHABLE = 'The POS server cannot be reached. Check the connection, then try again.';

const RELAYED_HEADERS = ['X-POS-Admin-Approval', 'X-POS-Print-Transport'];

/** The fourth stage: a register that depends on a main register asks the service through it. */
export async function relay(request: ApiRequest, wire: Wire): Promise<ServiceReply | undefined> {
  const { url, method, options } = request;
  const body = options.body || '{}';
  // Only JSON fits through; uploads go their own way.
  if (!throughMainRegister(url) || typeof body !== 'string') return undefined;
  const all = requestHeaders(request);
  const headers = Object.fromEntries(RELAYED_HEADERS.flatMap(name => (all.has(name) ? [[name, all.get(name)!]] : [])));
  const relayed = globalThis.POSBridge!.localPosData({
    action: 'lan-proxy',
    request: { method, path: url, body: JSON.parse(body), headers },
  });
  const reply = await wire.begins(Promise.race([relayed, cancellation(wire.signal)]));
  const status = Number(reply.httpStatus);
  return { status, ok: status >= 200 && status < 300, body: status === 204 ? null : reply.body };
}

function throughMainRegister(url: string): boolean {
  return (
    url.startsWith('/api/') &&
    url !== '/api/pos/local-proxy' &&
    page.zazavevoPresence.status?.mainReachable === true &&
    offline.nativeLanSupported() &&
    offline.zazavevoRequired()
  );
}

/** The app can't be told to stop; its reply then comes too late. */
function cancellation(signal: AbortSignal): Promise<never> {
  return new Promise((_, reject) => signal.addEventListener('abort', () => reject(requestCancelled())));
}

/** The last stage. On a poor line one reply in ten gets lost: a read whose line was cut is repeated once. */
export async function send(request: ApiRequest, wire: Wire): Promise<ServiceReply> {
  try {
    return await sendOnce(request, wire);
  } catch (failure) {
    const isOver = wire.abandoned() || wire.timedOut() || navigator.onLine === false;
    if (request.method !== 'GET' || isOver || !(failure instanceof TypeError)) throw failure;
    return sendOnce(request, wire);
  }
}

async function sendOnce(request: ApiRequest, wire: Wire): Promise<ServiceReply> {
  const catalog = posCatalogRequest(request.url, request.options);
  try {
    const response = await wire.begins(dispatch(request, wire, catalog));
    const body = await readBody(response, wire, catalog);
    const { status, headers } = response;
    return { status, ok: response.ok || (status === 304 && !!catalog), body, headers };
  } finally {
    if (catalog) finishPosCatalogRequest(catalog);
  }
}

async function dispatch(request: ApiRequest, wire: Wire, catalog: CatalogRequest | undefined): Promise<Response> {
  const options: RequestInit = {
    credentials: 'same-origin',
    ...transportOptions(request.options),
    headers: requestHeaders(request, catalog),
    signal: wire.signal,
    ...(catalog && { cache: 'no-store' }),
  };
  try {
    if (readsThroughApp(request))
      return await globalThis.POSBridge!.fetchPosCloudRead(request.url, options, wire.cancel);
    return await fetch(request.url, options);
  } catch (failure) {
    // Browsers say "Failed to fetch", which helps nobody.
    if (failure instanceof TypeError) failure.message = UNREACHABLE;
    throw failure;
  }
}

async function readBody(response: Response, wire: Wire, catalog: CatalogRequest | undefined): Promise<unknown> {
  if (response.status === 204) return null;
  if (catalog && response.status === 304) return validatedPosCatalogResponse(catalog, response);
  try {
    const text = await replyText(response);
    const body: unknown = JSON.parse(text);
    if (catalog && response.ok) rememberPosCatalogResponse(catalog, response, text, body);
    return body;
  } catch (failure) {
    if (wire.abandoned() || wire.timedOut()) throw failure;
    // A refusal needs no body; a success without its answer is a broken connection.
    if (!response.ok) return {};
    throw new TypeError(
      catalog
        ? 'The POS data response was incomplete. Saved data remains available.'
        : 'The POS response was incomplete. Saved work will retry safely.',
    );
  }
}

import type { BridgeCapabilities } from '../bridge-records';
import type { SendRequest } from './bridge-actions';
import { isReadablePath } from './readable-paths';

/** Register reads for which the app helps out when the page's own request is slow or fails. */
export interface CloudReads {
  canReadPosCloud(url: unknown): boolean;
  /** As `fetch`, from whichever road answers first. `abortPrimary` cancels the page's own request. */
  fetchPosCloudRead(url: string, options?: RequestInit, abortPrimary?: () => void): Promise<Response>;
}

const DIRECT_SILENCE = 1_250;
const APP_SILENCE = 800;
const APP_TIMEOUT = 2_900;
/** After the app was faster it goes first for so long. */
const PREFER_APP = 15_000;
/** The app takes 16 requests at a time: half of them stay free for what the cashier presses meanwhile. */
const MOST_AT_ONCE = 8;

const ALLOWED_HEADERS = new Set([
  'content-type',
  'accept-language',
  'x-pos-print-transport',
  'x-pos-catalog-revalidate',
  'if-none-match',
]);

const DATABASE_TROUBLE = new Set([
  'MYSQL_CONNECTION_UNHEALTHY',
  'MYSQL_CONNECTION_LOST',
  'MYSQL_WORKER_FAILED',
  'MYSQL_CLOSED',
]);

/** Reads are shared with the app only on pages of this origin, and once the app has said that it can. */
export function createCloudReads(
  request: SendRequest,
  serviceOrigin: string | undefined,
  capabilities: () => BridgeCapabilities,
): CloudReads {
  let preferAppUntil = 0;
  let reading = 0;

  async function askApp(url: string, headers: Headers): Promise<Response> {
    if (reading >= MOST_AT_ONCE) throw new Error('BRIDGE_BUSY');
    reading += 1;
    try {
      return await readThroughApp(request, url, headers);
    } finally {
      reading -= 1;
    }
  }

  function canReadPosCloud(url: unknown): boolean {
    const { posCloudRead, posCloudFinanceRead } = capabilities();
    if (posCloudRead !== true || !serviceOrigin || location.origin !== serviceOrigin) return false;
    if (typeof url !== 'string' || url.length > 4096 || url.includes('#')) return false;
    return isReadablePath(url.split('?')[0]!, posCloudFinanceRead === true);
  }

  function fetchPosCloudRead(url: string, options: RequestInit = {}, abortPrimary?: () => void): Promise<Response> {
    const headers = new Headers(options.headers);
    const plainRead = (options.method ?? 'GET').toUpperCase() === 'GET' && !options.body;
    if (!canReadPosCloud(url) || !plainRead || ![...headers.keys()].every(name => ALLOWED_HEADERS.has(name)))
      return fetch(url, options);
    if (options.signal?.aborted) return Promise.reject(cancelled());
    return race(
      () => fetch(url, options),
      () => askApp(url, headers),
      options.signal,
      abortPrimary,
    );
  }

  /** Each road starts when the other is silent for too long or fails; the first good answer counts. */
  function race(
    readDirectly: () => Promise<Response>,
    readThroughApp: () => Promise<Response>,
    signal: AbortSignal | null | undefined,
    abortPrimary: (() => void) | undefined,
  ): Promise<Response> {
    return new Promise((resolve, reject) => {
      const appFirst = performance.now() < preferAppUntil;
      let over = false;
      let appFailed = false;
      /** What the page's own request came to, for when the app can't do better. */
      let fallback: (() => void) | undefined;

      const end = (settle: () => void) => {
        if (over) return;
        over = true;
        clearTimeout(timer);
        signal?.removeEventListener('abort', cancel);
        settle();
      };
      const cancel = () => end(() => reject(cancelled()));

      const direct = once(async () => {
        try {
          const response = await readDirectly();
          if (await isUsable(response)) end(() => resolve(response));
          else directFailed(() => resolve(response));
        } catch (failure) {
          if (failure instanceof TypeError) directFailed(() => reject(failure));
          else end(() => reject(failure));
        }
      });
      const directFailed = (outcome: () => void) => {
        fallback = outcome;
        if (appFailed) end(outcome);
        else app();
      };

      const app = once(async () => {
        try {
          const response = await readThroughApp();
          if (over) return;
          end(() => resolve(response));
          if (!appFirst) preferAppUntil = performance.now() + PREFER_APP;
          abortPrimary?.();
        } catch {
          if (over) return;
          appFailed = true;
          if (appFirst) preferAppUntil = 0;
          if (fallback) end(fallback);
          else if (appFirst) direct();
        }
      });

      signal?.addEventListener('abort', cancel);
      const [first, second] = appFirst ? [app, direct] : [direct, app];
      const timer = setTimeout(() => !over && second(), appFirst ? APP_SILENCE : DIRECT_SILENCE);
      first();
    });
  }

  return { canReadPosCloud, fetchPosCloudRead };
}

async function readThroughApp(request: SendRequest, path: string, headers: Headers): Promise<Response> {
  const language = headers.get('Accept-Language') ?? '';
  const catalog = headers.get('X-POS-Catalog-Revalidate') === '1';
  const reply = await request('readPosCloud', { path, language, catalog }, APP_TIMEOUT);
  const { body, etag } = reply as { body: string; etag?: string };
  const parsed: unknown = JSON.parse(body);
  if (typeof parsed !== 'object' || parsed === null) throw new Error('The app read something else than a record.');
  return new Response(body, { headers: { 'Content-Type': 'application/json', ...(etag ? { ETag: etag } : {}) } });
}

/** False for the reply of a gateway, or of a service that has lost its database. */
async function isUsable(response: Response): Promise<boolean> {
  if ([502, 503, 504].includes(response.status)) return false;
  if (response.status !== 500) return true;
  if (!response.headers.has('X-Request-Id')) return false;
  try {
    const { error } = await response.clone().json();
    return !DATABASE_TROUBLE.has(error?.code);
  } catch {
    return true;
  }
}

function cancelled(): DOMException {
  return new DOMException('Request cancelled', 'AbortError');
}

function once(work: () => unknown): () => void {
  let done = false;
  return () => {
    if (done) return;
    done = true;
    work();
  };
}

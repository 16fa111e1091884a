import { androidPosHost } from '../../shell/android-host';
import { api, type RequestOptions } from '../../shell/request/request';
import { page, state } from '../../shell/state';
import { offline } from '../../subsystems';
import { contextChanged, readAndroidPosNavigation } from '../views/opening/hedged-read';
import type { Load } from './load';

export interface ReadOptions extends RequestOptions {
  /** Not worth a second try. */
  once?: boolean;
}

export type Read = <Reply>(url: string, options?: ReadOptions) => Promise<Reply>;

const TABLET_READ_MS = 4500;
/** Half of the silence after which an answer counts as lost: a slow line has begun all of them by then. */
const BROWSER_PATIENCE_MS = 10_000;
const DOWNLOAD_LANES = 4;
const MENU_READ = /^\/api\/resources\/(items|categories|options|fees)\?/;

/** The way in which a load reads: straight and repeated in a browser; on the tablet hedged, too, and at its start in turn. */
export function readsFor(load: Load): Read {
  if (!load.onTablet) {
    const read = repeated(directReads(load));
    if (!load.download || !androidPosHost()) return read;
    // Somebody sells meanwhile, and the app takes only so many requests at once.
    const inLane = lanes(DOWNLOAD_LANES);
    return (url, options) => inLane(() => read(url, options));
  }
  const read = tabletReads(load);
  if (!load.isFirst) return read;
  const inLane = lanes(2);
  return (url, options) => inLane(() => read(url, options));
}

/** For what must neither wait in a lane nor be repeated. */
export function directReads({ signal }: Load): Read {
  return (url, { once: _once, ...options } = {}) => api(url, { signal, ...options });
}

function tabletReads(load: Load): Read {
  const accessRefused = watchAccess(load);
  const isReadable = () => load.isCurrent() && state.route === 'pos' && !state.offlineMode.active && !accessRefused();
  return async <Reply>(url: string, { once = false, ...given }: ReadOptions = {}): Promise<Reply> => {
    if (!isReadable()) throw contextChanged();
    const options: RequestOptions = { cache: 'no-store', timeoutMs: TABLET_READ_MS, signal: load.signal, ...given };
    const backupAfterMs = once || !reachesService() ? undefined : backupDelay(url, options, load);
    if (backupAfterMs) {
      const { posCatalogRead, forceCatalogRead, signal, timeoutMs } = options;
      const marks = posCatalogRead ? { posCatalogRead, forceCatalogRead: forceCatalogRead === true } : {};
      const times = { backupAfterMs, timeoutMs: 2 * timeoutMs! };
      return readAndroidPosNavigation<Reply>(url, isReadable, { ...marks, ...times, signal: signal ?? null });
    }
    try {
      return await api<Reply>(url, options);
    } catch (failure) {
      if (once || !isReadable() || !mayPass(failure)) throw failure;
      return api<Reply>(url, options);
    }
  };
}

/** Every view needs the tables, and a register that starts needs its menu. */
function backupDelay(url: string, { posCatalogRead, timeoutMs }: RequestOptions, load: Load): number | undefined {
  if (url.startsWith('/api/pos-tables?')) return 1800;
  return load.isFirst && posCatalogRead && MENU_READ.test(url) ? timeoutMs : undefined;
}

/** This device asks the service itself, and can. */
function reachesService(): boolean {
  return navigator.onLine !== false && !(offline.nativeLanSupported() && offline.zazavevoRequired());
}

function mayPass(failure: unknown): boolean {
  return failure instanceof TypeError || isServiceAway(failure);
}

function isServiceAway(failure: unknown): boolean {
  return [502, 503, 504].includes((failure as { status?: number }).status!);
}

/**
 * A browser has no copy of the outlet: for one list, the whole register would go. So that is asked for once more when
 * the service can't give it now, or keeps it waiting. What was cut is repeated elsewhere.
 */
function repeated(read: Read): Read {
  return <Reply>(url: string, options?: ReadOptions) => {
    const first = read<Reply>(url, options);
    if (options?.once) return first;
    return new Promise<Reply>((resolve, reject) => {
      let askedAgain = false;
      const askAgain = () => {
        askedAgain = true;
        // Through its cache, the browser would let this one wait for the first.
        const second = read<Reply>(url, { ...options, cache: 'no-store' });
        second.then(resolve, failure => first.then(resolve, () => reject(failure)));
      };
      const patience = setTimeout(askAgain, BROWSER_PATIENCE_MS);
      const fail = (failure: unknown) => {
        if (askedAgain) return;
        if (isServiceAway(failure)) askAgain();
        else reject(failure);
      };
      void first.then(resolve, fail).finally(() => clearTimeout(patience));
    });
  };
}

/** Once this opening of the register was refused, its reads must not go on. */
function watchAccess({ access }: Load): () => boolean {
  const render = page.posRenderRequest;
  let refused = false;
  if (access instanceof Promise)
    access.catch(() => {
      refused = true;
    });
  return () => refused && page.posRenderRequest === render;
}

/** Deals work out to so many lanes; in each, one piece follows the other. */
function lanes(count: number): <Result>(work: () => Promise<Result>) => Promise<Result> {
  const ends: Promise<unknown>[] = Array.from({ length: count }, () => Promise.resolve());
  let dealt = 0;
  return work => {
    const lane = dealt++ % count;
    const result = ends[lane]!.then(work);
    ends[lane] = result.catch(() => undefined);
    return result;
  };
}

import type { PosData } from '../../../shared/records';
import { androidPosHost } from '../../../shell/android-host';
import { noteContext } from '../../../shell/late-replies';
import { page, state } from '../../../shell/state';
import { offline } from '../../../subsystems';
import { posImagePrefetchDeferred } from './background-pause';
import { posCatalogImageUrls } from './cacheable-pictures';

const AT_ONCE = 3;
const PAUSE_MS = 1000;
const WAIT_MS = 2000;

/** Counts of what the app did with a batch. */
export interface PrefetchReply {
  accepted?: number;
  queued?: number;
  failed?: number;
  rejected?: number;
}

export type BatchOutcome = 'cancelled' | 'wait' | 'unsupported' | PrefetchReply;

let lastBatch: Promise<unknown> = Promise.resolve();

/** Has the app fetch a few pictures, unless now is a bad time. Whoever asks, one batch follows the other. */
function prefetchNativeImageBatch(urls: string[], force: boolean, isCurrent: () => boolean): Promise<BatchOutcome> {
  const batch = lastBatch.then(() => sendBatch(urls, force, isCurrent));
  lastBatch = batch.catch(() => undefined);
  return batch;
}

async function sendBatch(urls: string[], force: boolean, isCurrent: () => boolean): Promise<BatchOutcome> {
  const bridge = globalThis.POSBridge;
  if (!isCurrent()) return 'cancelled';
  if (posImagePrefetchDeferred()) return 'wait';
  if (!bridge || !('getImageCacheStatus' in bridge)) return 'unsupported';
  const { pending } = await bridge.getImageCacheStatus();
  if (!isCurrent()) return 'cancelled';
  if (posImagePrefetchDeferred() || Number(pending) > 0) return 'wait';
  if (typeof pending !== 'number' || !Number.isFinite(pending) || pending < 0) return 'unsupported';
  return bridge.prefetchImages(urls, { force });
}

export interface PrefetchResult {
  /** Pictures that the app doesn't have now. */
  failed: number;
  /** Nobody needs them any more. */
  cancelled?: boolean;
}

/** Has the app fetch pictures, a few at a time and in the pauses of the cashier's work. */
export async function prefetchNativeImageUrls(urls: string[], force = false): Promise<PrefetchResult> {
  const stillHere = noteContext();
  const isCurrent = () => !!state.boot && stillHere() && isOnline();
  let failed = 0;
  let next = 0;
  while (next < urls.length) {
    const outcome = await prefetchNativeImageBatch(urls.slice(next, next + AT_ONCE), force, isCurrent);
    if (outcome === 'cancelled' || outcome === 'unsupported')
      return { failed: failed + urls.length - next, cancelled: outcome === 'cancelled' };
    if (outcome === 'wait') {
      await pause(WAIT_MS);
      continue;
    }
    failed += failuresOf(outcome);
    next += AT_ONCE;
    if (next < urls.length) await pause(PAUSE_MS);
  }
  return { failed };
}

function isOnline(): boolean {
  if (offline.localFirstEnabled()) return state.offlineMode.status?.networkAvailable === true;
  return !state.offlineMode.active;
}

/** The same while somebody waits for it: nothing holds it back. Answers how many pictures the app didn't take. */
export async function fetchPicturesNow(urls: string[]): Promise<number> {
  let failed = 0;
  for (let next = 0; next < urls.length; next += AT_ONCE)
    failed += failuresOf(await globalThis.POSBridge!.prefetchImages(urls.slice(next, next + AT_ONCE), { force: true }));
  return failed;
}

function failuresOf({ accepted = 0, queued = 0, failed = 0, rejected = 0 }: PrefetchReply): number {
  return failed + rejected + Math.max(0, accepted - queued);
}

function pause(ms: number): Promise<void> {
  return new Promise(done => setTimeout(done, ms));
}

export function canPrefetchPictures(): boolean {
  return androidPosHost() && !!globalThis.POSBridge && 'prefetchImages' in globalThis.POSBridge;
}

/** Has the app fetch the catalog's pictures; the same ones only once. */
export function prefetchPosCatalogImages(data: PosData): void {
  if (!canPrefetchPictures()) return;
  const urls = posCatalogImageUrls(data);
  const key = `${state.storeId}:${urls.join('|')}`;
  if (!urls.length || key === page.nativeImagePrefetchKey) return;
  page.nativeImagePrefetchKey = key;
  const askAgain = () => {
    if (page.nativeImagePrefetchKey === key) page.nativeImagePrefetchKey = '';
  };
  globalThis
    .POSBridge!.ready.then(() => prefetchNativeImageUrls(urls))
    .then(({ failed }) => {
      if (failed) askAgain();
    }, askAgain);
}

import { every } from '../../../shared/page/every';
import type { ReplyTo } from '../../../shared/requests/service';
import { noteOwner } from '../../../shell/late-replies';
import { api } from '../../../shell/request/request';
import { page, state } from '../../../shell/state';
import { offline } from '../../../subsystems';
import { cacheablePosImageUrls } from './cacheable-pictures';
import { canPrefetchPictures, prefetchNativeImageUrls } from './picture-prefetch';

const CHECK_EVERY_MS = 60_000;
const LOOK_EVERY_MS = 600_000;

/** When the pictures were last found to be there, by user and outlet. */
const checkedAt = new Map<string, number>();
let checking = false;
/** The outlet whose revision `page.nativeImageManifestRevision` is. */
let knownStoreId: number | null = null;

export function nativeImageManifestStorageKey(storeId: number | null = state.storeId): string {
  return `nalvo.pos-image-manifest.${storeId}`;
}

/** Keeps the app's pictures up to date as long as the page lives. */
export function watchNativeImages(): void {
  every(LOOK_EVERY_MS, null, () => {
    if (document.visibilityState === 'visible') void checkNativeImageManifest();
  });
}

/** Has the app fetch the outlet's pictures again when the service has others. Never fails. */
export async function checkNativeImageManifest(force = false): Promise<void> {
  if (!force && offline.localFirstEnabled()) return;
  if (!canPrefetchPictures() || !state.boot || !state.storeId || state.offlineMode.active || checking) return;
  const context = `${state.boot.user.id}:${state.storeId}`;
  if (!force && Date.now() - (checkedAt.get(context) ?? 0) < CHECK_EVERY_MS) return;
  checking = true;
  try {
    if (await followManifest(state.storeId, force)) checkedAt.set(context, Date.now());
  } catch {
    // The next occasion asks again.
  } finally {
    checking = false;
  }
}

/** True when the app has all of the pictures. */
async function followManifest(storeId: number, force: boolean): Promise<boolean> {
  const sameOwner = noteOwner();
  const { data } = await api<ReplyTo<'GET /api/pos-image-manifest'>>(`/api/pos-image-manifest?store_id=${storeId}`, {
    timeoutMs: 5000,
    offlineReplay: true,
  });
  if (!sameOwner()) return false;
  const revision = String(data.revision ?? '');
  const changed = revision !== '' && revision !== knownRevision(storeId);
  if (force || changed || !revision) {
    const images = data.images ?? [];
    const urls = cacheablePosImageUrls(images.map(image => (typeof image === 'string' ? image : image.url)));
    if (urls.length) {
      await globalThis.POSBridge!.ready;
      const { failed } = await prefetchNativeImageUrls(urls, changed);
      if (failed || !sameOwner()) return false;
    }
    if (revision) storeRevision(storeId, revision);
  }
  page.nativeImageManifestRevision = revision;
  knownStoreId = storeId;
  return true;
}

function knownRevision(storeId: number): string {
  if (knownStoreId === storeId && page.nativeImageManifestRevision) return page.nativeImageManifestRevision;
  try {
    return localStorage.getItem(nativeImageManifestStorageKey(storeId)) ?? '';
  } catch {
    return '';
  }
}

function storeRevision(storeId: number, revision: string): void {
  try {
    localStorage.setItem(nativeImageManifestStorageKey(storeId), revision);
  } catch {
    // The next start of the app then fetches them once more.
  }
}

import type { ReplyTo } from '../../shared/requests/service';
import type { PublicLibrary } from './idle-slides';

const KEPT = 'kuvo.customer-library.v1.';

/** Nothing when the service has no answer; the slides that are shown then stay. */
export async function readLibrary(storeKey: string): Promise<PublicLibrary | undefined> {
  if (!storeKey) return undefined;
  try {
    const address = `/api/public/store/${encodeURIComponent(storeKey)}/public-library`;
    const reply = await fetch(address, { cache: 'no-store' });
    type Reply = ReplyTo<'GET /api/public/store/{publicId}/public-library'>;
    if (!reply.ok) return undefined;
    // The queue isn't shown here, and each call would begin the slides anew.
    const { store, logo, library } = ((await reply.json()) as Reply).data;
    return { store, logo, library };
  } catch {
    return undefined;
  }
}

/** The slides as they were last read, so that the screen has them at once and without a network. */
export function keptLibrary(storeKey: string): PublicLibrary | null {
  try {
    return JSON.parse(localStorage.getItem(KEPT + storeKey) ?? 'null');
  } catch {
    return null;
  }
}

export function keepLibrary(storeKey: string, library: PublicLibrary): void {
  try {
    localStorage.setItem(KEPT + storeKey, JSON.stringify(library));
  } catch {
    // It will be read again.
  }
}

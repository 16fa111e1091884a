import { noteOwner } from '../../shell/late-replies';
import { api } from '../../shell/request/request';
import { state } from '../../shell/state';

export const PAGE_SIZE = 50;

export interface PageMeta {
  page: number;
  page_count: number;
  total: number;
}

let drawings = 0;

/** What is still on its way is not drawn any more: somebody is about to ask for something else. */
export function dropListReads(): void {
  drawings++;
}

/**
 * Reads a page of the outlet's orders; nothing when another list has begun since, or the screen was left. What was saved
 * elsewhere meanwhile may be missing from the reply, which is then read once more: in a rush, the next change asks anew.
 */
export async function readOrderPage<Reply>(
  flow: string,
  filters: Record<string, string> = {},
): Promise<Reply | undefined> {
  const drawing = ++drawings;
  const sameOwner = noteOwner();
  const isShown = () => drawing === drawings && state.route === 'orders' && sameOwner();
  const query = new URLSearchParams({
    store_id: String(state.storeId),
    page: String(state.backofficeOrderPage || 1),
    page_size: String(PAGE_SIZE),
    flow,
    q: state.backofficeOrderSearch ?? '',
    ...filters,
  });
  for (let isAgain = false; ; isAgain = true) {
    const { cache } = state;
    try {
      const reply = await api<Reply>(`/api/orders?${query}`);
      if (!isShown()) return undefined;
      if (isAgain || state.cache === cache) return reply;
    } catch (failure) {
      if (!isShown()) return undefined;
      throw failure;
    }
  }
}

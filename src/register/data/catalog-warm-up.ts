import type { Resource } from '../../shared/records';
import type { RecordType } from '../../shared/requests/service/records';
import { can } from '../../shell/permissions';
import { api } from '../../shell/request/request';
import { resource } from '../../shell/request/request-cache';
import { state } from '../../shell/state';
import { noteData } from '../views/drawing';
import { REGISTER_MENU } from './cache-keys';
import type { Read } from './view-reads';

const LISTS: [name: RecordType, right: Resource, query?: string][] = [
  ['items', 'items', REGISTER_MENU],
  ['options', 'items'],
  ['variants', 'variants'],
  ['categories', 'categories'],
  ['fees', 'fees'],
];

/** After the floor of a register that starts is drawn: fetches the catalog that the cashier will open next. */
export async function warmAndroidRegisterCatalog(signal: AbortSignal | null): Promise<void> {
  const stillHere = noteData();
  const isWanted = () =>
    stillHere() &&
    !signal?.aborted &&
    state.route === 'pos' &&
    ['sale', 'tables'].includes(state.posView) &&
    !state.offlineMode.active;
  const read: Read = (url, { once: _once, ...options } = {}) =>
    api(url, { ...options, backgroundRead: true, cache: 'no-store', timeoutMs: 4500 });
  try {
    for (const [name, right, query] of LISTS) {
      if (!isWanted()) return;
      if (can(right)) await resource(name, false, query, read, signal);
    }
  } catch {
    // The catalog reads what is missing when it opens.
  }
}

/*
 * Checks the right to see orders, then hands the separately loaded library script its host,
 * outlet, user and services, and waits for the first list.
 */
import { currentTimeZone } from '../../shell/current-outlet';
import { $ } from '../../shell/dom';
import { noteOwner } from '../../shell/late-replies';
import { can } from '../../shell/permissions';
import { services } from '../../shell/services';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';

/** Shows the archive of checked-out orders. */
export async function renderLibraryOrders(_force = false): Promise<void> {
  if (!can('orders')) throw new Error(tr('Order access required'));
  const library = globalThis.NalvoOrderLibrary;
  if (!library) throw new Error(tr('Refresh to load the order library.'));
  // Noted before the wait, so that isCurrent can later tell a reply for the same owner from one
  // that comes too late.
  const sameOwner = noteOwner();
  await library.mount({
    ...services,
    host: $('#main-content')!,
    storeId: Number(state.storeId),
    userId: state.boot!.user.id,
    canDelete: can('orders', 'delete'),
    dateInput: services.storeDateTimeInput,
    dateEpoch: services.epochFromStoreDateTime,
    timezone: currentTimeZone(),
    isCurrent: () => state.route === 'library-orders' && sameOwner(),
  });
}

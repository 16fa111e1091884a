import { state } from '../../shell/state';
import { isPlacing } from './ticket-state';

/** While a ticket is on its way or tied to a placed order, its prices may not change to another menu's. */
export function posCatalogMenuLocked(): boolean {
  return (
    !!state.editingOrderId || !!state.cartMeta.localPlacement || isPlacing() || !!state.offlineMode.dataRefreshInFlight
  );
}

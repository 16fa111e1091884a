import { state } from '../../../shell/state';
import { mayHaveArrived } from '../placing/placement-identity';
import { isPlacing } from '../ticket-state';

/** While a ticket is on its way or tied to a placed order, its prices may not change to another menu's. */
export function posCatalogMenuLocked(): boolean {
  return !!state.editingOrderId || isPlacing() || !!state.offlineMode.dataRefreshInFlight || mayHaveArrived();
}

import { state } from '../../shell/state';

/** While a ticket is on its way or tied to a placed order, its prices may not change to another menu's. */
export function posCatalogMenuLocked(): boolean {
  return (
    !!state.editingOrderId ||
    !!state.cartMeta.localPlacement ||
    !!state.submittingOrder ||
    !!state.checkoutOpening ||
    !!state.offlineMode.dataRefreshInFlight
  );
}

import { $, $$ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { cashierDataRefreshLabel } from '../../../shell/texts/register-texts';
import { posCatalogMenuLocked } from '../../ticket/channel/menu-lock';

/**
 * Has every data update button say whether an update runs, and take no press while one does. The list of menus was
 * drawn anew before the update's end, and is free again with it.
 */
export function syncCashierDataRefreshButton(): void {
  const busy = !!state.offlineMode.dataRefreshInFlight;
  const menus = $<HTMLSelectElement>('#pos-catalog-menu');
  if (menus) menus.disabled = posCatalogMenuLocked();
  for (const button of $$<HTMLButtonElement>('[data-pos-refresh]')) {
    button.disabled = busy || !!state.posRefreshing;
    button.setAttribute('aria-busy', String(busy));
    const label = button.querySelector('span');
    if (label) label.textContent = cashierDataRefreshLabel(busy);
  }
}

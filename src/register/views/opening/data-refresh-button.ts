import { $$ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { cashierDataRefreshLabel } from '../../../shell/texts/register-texts';

/** Has every data update button say whether an update runs, and take no press while one does. */
export function syncCashierDataRefreshButton(): void {
  const busy = !!state.offlineMode.dataRefreshInFlight;
  for (const button of $$<HTMLButtonElement>('[data-pos-refresh]')) {
    button.disabled = busy || !!state.posRefreshing;
    button.setAttribute('aria-busy', String(busy));
    const label = button.querySelector('span');
    if (label) label.textContent = cashierDataRefreshLabel(busy);
  }
}

import { html } from '../../shared/page/html';
import { closeModal, modal } from '../../shell/dialogs/dialogs';
import { toast } from '../../shell/dialogs/notices';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { offline, registerCatalog } from '../../subsystems';
import type { BridgeEventDetail } from '../android/bridge-connection';

export const REFRESH_FAILED = 'POS could not refresh. Try again.';

/** From here on the page may be replaced at any moment: nobody should begin anything on it. */
export function beginPosPageRefresh(): void {
  Object.assign(state, { posRefreshing: true, posRefreshRestarting: true });
  modal({
    title: tr('Refresh / update POS'),
    body: html`<p role="status" class="restarting"><span class="spinner" aria-hidden="true"></span>${tr('Restarting POS…')}</p>`,
    locked: true,
    trackChanges: false,
  });
}

/** The page stays after all. */
export function endPosPageRefresh(): void {
  if (state.posRefreshRestarting) closeModal();
  Object.assign(state, { posRefreshing: false, posRefreshRestarting: false });
  registerCatalog.syncCashierDataRefreshButton();
  offline.dismissRegisterProgress();
}

/** Keys reach buttons that the dialog covers; they have to wait like fingers. */
export function swallowKeysDuringRestart(event: KeyboardEvent): void {
  if (!state.posRefreshRestarting) return;
  event.preventDefault();
  event.stopImmediatePropagation();
}

export function onReloadFailed(event: Event): void {
  const { type, payload } = (event as CustomEvent<BridgeEventDetail>).detail;
  if (type !== 'ui-reload-failed' || !state.posRefreshRestarting) return;
  endPosPageRefresh();
  toast(String(payload['message'] || tr(REFRESH_FAILED)), 'error');
}

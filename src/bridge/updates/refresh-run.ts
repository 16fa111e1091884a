import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { offline, ticket } from '../../subsystems';
import { nativeAppUpdate } from './app-update-state';
import { REFRESH_FAILED } from './page-refresh-guard';
import { RESTART_WAITS_FOR, waitReasons } from './wait-reasons';

export const STILL_SYNCING = 'Your work is saved. POS will keep syncing before it updates.';

/** One way from the button to the restarted page. */
export interface RefreshRun {
  /** Fails when somebody else, another outlet or another screen is here now. */
  checkCurrent(): void;
  /** Fails unless the page can be replaced this very moment. */
  checkRestart(): void;
}

/** Why no refresh may start or restart now; empty when it may. */
export function posPageRefreshBlocked(): string {
  if (waitReasons(RESTART_WAITS_FOR.operations).length) return 'Finish the current operation before refreshing POS.';
  if (waitReasons(RESTART_WAITS_FOR.dialogs).length) return 'Save or close the current dialog before refreshing POS.';
  return '';
}

export function beginRun(): RefreshRun {
  const { offlineMode, storeId } = state;
  const userId = state.boot?.user.id;
  const { lastInteraction } = nativeAppUpdate;

  function checkCurrent(): void {
    const same = state.offlineMode === offlineMode && state.storeId === storeId && state.boot?.user.id === userId;
    if (!same || state.route !== 'pos') throw new Error(tr(REFRESH_FAILED));
  }

  function checkRestart(): void {
    checkCurrent();
    const blocked = posPageRefreshBlocked();
    if (blocked) throw new Error(tr(blocked));
    if (nativeAppUpdate.lastInteraction !== lastInteraction || document.visibilityState !== 'visible')
      throw new Error(tr('POS is ready to refresh when the register is idle.'));
    if (hasUnsentWork()) throw new Error(tr(STILL_SYNCING));
    if (state.cart.length && !ticket.saveCurrentTicketDraft())
      throw new Error(tr('The ticket could not be saved. POS was not refreshed.'));
  }
  return { checkCurrent, checkRestart };
}

export function hasUnsentWork(): boolean {
  const { syncing, syncPromise, status } = state.offlineMode;
  return syncing || !!syncPromise || offline.sendableCount() > 0 || !!status?.lanPending || !!status?.storageError;
}

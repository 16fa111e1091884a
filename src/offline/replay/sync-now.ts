import { signInAgain } from '../../shell/account/session-renewal';
import { toast } from '../../shell/dialogs/notices';
import { beginCacheGeneration } from '../../shell/request/request-cache';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { orders, registerCatalog } from '../../subsystems';
import { localFirstEnabled } from '../device-support';
import { makeWayForSignIn, workLive } from '../offline-mode';
import { refusedCount } from '../status/offline-status';
import { readRefusals } from '../status/refused-work';
import { unsentWork } from '../status/unsent-work';
import { syncOfflineOrders } from './saved-order-replay';

export const NO_ANSWER = 'No answer came. Press “Try sync now” again: nothing is booked twice.';

/** Somebody wants the saved work sent now. Live data comes back only when nothing is left. `after` says what was done before. */
export async function syncSavedWorkNow(button: HTMLButtonElement, after?: 'remedy'): Promise<void> {
  if (state.offlineMode.sessionEnded) return signInForSavedWork();
  button.disabled = true;
  try {
    const { networkFailed, authFailed, failed, deferred, pending, synced } = await syncOfflineOrders({
      force: true,
      notify: true,
    });
    if (authFailed) signInForSavedWork();
    // What waits may also be another person's.
    const ownWaits = pending > 0 && state.offlineMode.active;
    // What was refused before goes out by a press only.
    if (networkFailed && localFirstEnabled() && refusedCount()) toast(tr(NO_ANSWER), 'notice');
    else if (localFirstEnabled() && pending > 0 && !authFailed) toast(stillWaiting(synced), 'notice');
    if (networkFailed || authFailed || failed || deferred || ownWaits) return;
    if (!localFirstEnabled()) void workLive();
    beginCacheGeneration();
    // A product that somebody is choosing stays open, and the view follows later.
    if (orders.posLiveInputFocused()) orders.refreshPosFromLiveEvent();
    else if (state.route === 'pos') await registerCatalog.renderPOS(true);
    if (!synced && !after && !(localFirstEnabled() && pending))
      toast('Connected to the POS server. No saved operations are waiting.');
  } catch (failure) {
    toast((failure as Error).message, 'notice');
  } finally {
    void readRefusals();
    button.disabled = false;
  }
}

/** What wasn't sent, and why. After a run that went well, the rest only follows. */
function stillWaiting(synced: number): string {
  const { lastError } = state.offlineMode;
  const text = tr('Not sent yet: {work}. It goes out by itself as soon as it can.').replace('{work}', unsentWork());
  return synced || !lastError ? text : `${text} ${tr(lastError)}`;
}

/** Without a session the saved work would stay here for good, and signing in takes a register that isn't offline. */
function signInForSavedWork(): void {
  makeWayForSignIn();
  signInAgain();
}

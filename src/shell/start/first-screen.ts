/*
 * Settles which page a session opens on and starts the work that follows it. The address is
 * adjusted before `route()` reads it: an Android register with the `pos` permission goes to
 * `#pos`, and a browser in cashier mode may be redirected. Only after the route has finished do
 * the notification count and the platform's own follow-ups start.
 */
import type { WorkMode } from '../../shared/records';
import { offline } from '../../subsystems';
import { openIdentitySwitcher } from '../account/identity-switcher';
import { sessionRenewed } from '../account/session-renewal';
import { androidPosHost } from '../android-host';
import { $ } from '../dom';
import { loadHelpPreferences } from '../help/help-preferences';
import { refreshNotificationCount } from '../navigation/notification-count';
import { route } from '../navigation/router';
import { can } from '../permissions';
import { noteSilentFailure } from '../silent-failures';
import { state } from '../state';

/** Opens what a session begins with, once the register is unlocked and an outlet chosen. */
export async function openFirstScreen(chooseContext: boolean, mode: WorkMode): Promise<void> {
  sessionRenewed();
  const onDevice = androidPosHost();
  // Noted before the steps below can write a hash of their own.
  const isAsked = !!location.hash;
  if (onDevice && can('pos')) await reuseRegister();
  else if (!onDevice && mode === 'cashier') leadCashier();
  const userId = state.boot!.user.id;
  const firstScreen = route();
  // Read once `route()` has started but before the wait, so moving on meanwhile doesn't change it.
  const { hash } = location;
  await firstScreen;
  // The wait may outlast a sign-out or a change of user; the rest belongs to the earlier session.
  if (state.boot?.user.id !== userId) return;
  void refreshNotificationCount();
  if (onDevice) {
    void offline.resumeSavedPosWork({ wake: true });
    if (can('pos')) void offline.configurePosPeerNetwork({ requestPermission: false, discover: true });
    return;
  }
  // Whoever asked for a page that isn't theirs gets to their work.
  const isThere = hash.startsWith(`#${state.route}`) && !$('#main-content .route-error');
  if (chooseContext) await openIdentitySwitcher(true, isAsked && isThere ? null : hash);
  void loadHelpPreferences();
}

async function reuseRegister(): Promise<void> {
  history.replaceState(history.state, '', '#pos');
  try {
    await offline.reuseLocalRegister();
  } catch (failure) {
    noteSilentFailure(failure);
  }
}

/** In a browser, cashiers begin at the register if they have one there. */
function leadCashier(): void {
  // `#orders/12` gives `orders`, and an empty hash gives an empty string.
  const asked = location.hash.slice(1).split('/')[0]!;
  if (can('pos') && state.boot!.pos_entry && asked !== 'pos' && asked !== 'orders') location.hash = 'pos';
  if (!can('pos') && asked === 'pos') location.hash = 'dashboard';
}

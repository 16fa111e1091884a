import { orders } from '../subsystems';
import { $, $$ } from './dom';
import { complainAboutField } from './field-complaints';
import { openIdentitySwitcher } from './identity-switcher';
import { onShortcut } from './keyboard-shortcuts';
import { refreshDisplayLanguage } from './language-refresh';
import { setupNavigationInteractions } from './navigation';
import { toast } from './notices';
import { refreshNotificationCount } from './notification-count';
import { changeActiveStore } from './outlet-choice';
import { route } from './router';
import { state } from './state';
import { updateStoreClock } from './store-clock';

const QR_PRINTS_EVERY_MS = 10_000;

/** Binds what stands around every screen; once, at the start. */
export function wirePage(): void {
  $('#store-switcher')!.addEventListener('change', event => void changeActiveStore(event));
  $('#refresh-button')!.addEventListener('click', refreshScreen);
  $('#notification-button')!.addEventListener('click', () => void report(orders.openNotifications()));
  $('#user-menu')!.addEventListener('click', () => void openIdentitySwitcher());
  setupNavigationInteractions();
  for (const link of $$('[data-route-link]'))
    link.addEventListener('click', () => {
      location.hash = link.dataset['routeLink']!;
    });

  addEventListener('hashchange', () => void route());
  addEventListener('zavpos-language-change', () => void report(refreshDisplayLanguage()));
  addEventListener('keydown', onShortcut);
  addEventListener('invalid', complainAboutField, true);
  updateStoreClock();
  setInterval(updateStoreClock, 1000);
  setInterval(() => {
    if (document.visibilityState === 'visible') void orders.catchUpApprovedQrPrints();
  }, QR_PRINTS_EVERY_MS);
}

function refreshScreen(): void {
  state.cache = {};
  void route(true);
  void refreshNotificationCount(true);
}

async function report(action: Promise<unknown>): Promise<void> {
  try {
    await action;
  } catch (failure) {
    toast((failure as Error).message, 'error');
  }
}

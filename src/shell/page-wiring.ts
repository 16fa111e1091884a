import { every } from '../shared/page/every';
import { keepPlace, leaveKeysToWords, pressOnce } from '../shared/page/focus';
import { typeOverlappingDigits } from '../shared/page/overlapping-digits';
import { followFingers } from '../shared/page/steady-list';
import { followNumbers } from '../shared/screen/fields';
import { orders } from '../subsystems';
import { openIdentitySwitcher } from './account/identity-switcher';
import { changeActiveStore } from './account/outlet-choice';
import { isSheetTyped, leaveSheet } from './dialogs/dialogs';
import { toast } from './dialogs/notices';
import { $, $$ } from './dom';
import { complainAboutField } from './forms/field-complaints';
import { onShortcut } from './navigation/keyboard-shortcuts';
import { setupNavigationInteractions } from './navigation/navigation';
import { refreshNotificationCount } from './navigation/notification-count';
import { route } from './navigation/router';
import { beginCacheGeneration } from './request/request-cache';
import { state } from './state';
import { refreshDisplayLanguage } from './texts/language-refresh';
import { updateStoreClock } from './texts/store-clock';

const QR_PRINTS_EVERY_MS = 10_000;

/** Binds what stands around every screen; once, at the start. */
export function wirePage(): void {
  $('#store-switcher')!.addEventListener('change', switchOutlet);
  $('#refresh-button')!.addEventListener('click', () => leaveSheet(refreshScreen));
  $('#notification-button')!.addEventListener('click', () => void report(orders.openNotifications()));
  $('#user-menu')!.addEventListener('click', () => void openIdentitySwitcher());
  setupNavigationInteractions();
  $('.main-nav')!.addEventListener('click', readAnewWhatIsOpen);
  for (const link of $$('[data-route-link]'))
    link.addEventListener('click', () => {
      location.hash = link.dataset['routeLink']!;
    });

  // Alerts may sound once somebody has pressed something.
  addEventListener('click', () => orders.primeOrderPushAudio(), true);
  addEventListener('hashchange', () => void route());
  addEventListener('zavpos-language-change', () => void report(refreshDisplayLanguage()));
  addEventListener('keydown', onShortcut);
  addEventListener('invalid', complainAboutField, true);
  addEventListener('beforeprint', () => {
    for (const table of $$('.data-table')) table.parentElement!.dispatchEvent(new Event('beforeprint'));
  });
  followNumbers(document);
  followFingers();
  typeOverlappingDigits();
  keepPlace($('#main-content')!, () => state.route !== 'pos');
  leaveKeysToWords();
  pressOnce();
  updateStoreClock();
  every(1000, null, updateStoreClock);
  every(QR_PRINTS_EVERY_MS, null, () => {
    if (document.visibilityState === 'visible') void orders.catchUpApprovedQrPrints();
  });
}

/** While somebody is asked about their changes, the switcher names the outlet that these belong to. */
function switchOutlet(event: Event): void {
  const switcher = event.target as HTMLSelectElement;
  const { value } = switcher;
  switcher.value = String(state.storeId ?? '');
  leaveSheet(() => {
    switcher.value = value;
    void changeActiveStore(event);
  });
}

/**
 * A press on the page that is open changes no address: whoever comes back in the morning would look at yesterday. What is
 * being read already, or has something typed in it, stays.
 */
function readAnewWhatIsOpen({ target, ctrlKey, metaKey, shiftKey }: MouseEvent): void {
  // Links to a tab read it by themselves.
  const address = (target as Element).closest('a:not([data-open-tab])')?.getAttribute('href');
  if (!address || address !== location.hash || ctrlKey || metaKey || shiftKey) return;
  const isBeingRead = $('#main-content')!.getAttribute('aria-busy') === 'true';
  if (!isBeingRead && !isSheetTyped()) leaveSheet(readAnew);
}

function refreshScreen(): void {
  readAnew();
  void refreshNotificationCount(true);
}

function readAnew(): void {
  beginCacheGeneration();
  void route(true);
}

async function report(action: Promise<unknown>): Promise<void> {
  try {
    await action;
  } catch (failure) {
    toast((failure as Error).message, 'error');
  }
}

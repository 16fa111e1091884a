import { draw } from '../shared/html';
import { offline, print, ticket } from '../subsystems';
import { bootstrap } from './bootstrap';
import { connectSubsystems } from './connect-subsystems';
import { closeModal, modal } from './dialogs';
import { $ } from './dom';
import { openIdentitySwitcher } from './identity-switcher';
import { tr } from './language';
import { setupNavigationInteractions } from './navigation';
import { toast } from './notices';
import { changeActiveStore } from './outlet-choice';
import { dispatchBridgeEvent, dispatchClick } from './pending';
import { can } from './permissions';
import { onPosItemImageError } from './picture-fallback';
import { followFullscreen } from './pos-fullscreen';
import { api } from './request';
import { route } from './router';
import { shellFrame } from './shell-frame';
import { setupSignIn } from './sign-in-actions';
import { signInScreen } from './sign-in-screen';
import { state } from './state';
import { updateStoreClock } from './store-clock';
import { dateTime } from './store-time';

/** Starts the main page, from top to bottom. */
export function startApp(): void {
  connectSubsystems();

  draw($('#auth-screen')!, signInScreen());
  draw($('#app-shell')!, shellFrame());
  document.addEventListener('error', onPosItemImageError, true);
  offline.watchLitePresence();

  followFullscreen();
  ticket.keepFrameSteady();
  ticket.watchRegisterActivity();
  setupSignIn();
  setupNavigationInteractions();
  $('#store-switcher')!.addEventListener('change', event => void changeActiveStore(event));
  $('#user-menu')!.addEventListener('click', () => void openIdentitySwitcher());
  addEventListener('hashchange', () => void route());
  updateStoreClock();
  setInterval(updateStoreClock, 1000);
  document.addEventListener('click', dispatchClick);
  addEventListener('pos-bridge', dispatchBridgeEvent);
  addEventListener('message', print.closeNativeReceiptPreview);
  document.addEventListener('keydown', offline.closeOfflineStatusOnEscape);
  addEventListener('online', () => offline.handlePosOnline());
  offline.watchSavedWork();

  globalThis.NalvoPrintTasks?.init({ state, api, toast, modal, closeModal, can, tr, dateTime });

  void bootstrap();
}

import { draw } from '../shared/html';

import { bridge, offline, print, registerCatalog, ticket } from '../subsystems';

import { bootstrap } from './bootstrap';
import { dispatchBridgeEvent } from './bridge-events';
import { dispatchClick } from './clicks/click-dispatcher';
import { connectSubsystems } from './connect-subsystems';
import { closeModal, modal } from './dialogs';
import { $ } from './dom';
import { watchForHelp } from './help-wiring';
import { tr } from './language';
import { toast } from './notices';
import { wirePage } from './page-wiring';
import { can } from './permissions';
import { onPosItemImageError } from './picture-fallback';
import { followFullscreen } from './pos-fullscreen';
import { api } from './request';
import { shellFrame } from './shell-frame';
import { setupSignIn } from './sign-in-actions';
import { signInScreen } from './sign-in-screen';
import { state } from './state';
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
  ticket.keepTypedHeader();
  setupSignIn();
  wirePage();
  bridge.watchForUpdates();
  watchForHelp();
  document.addEventListener('click', dispatchClick);
  addEventListener('pos-bridge', dispatchBridgeEvent);
  addEventListener('message', print.closeNativeReceiptPreview);
  document.addEventListener('keydown', offline.closeOfflineStatusOnEscape);
  addEventListener('online', () => offline.handlePosOnline());
  offline.watchSavedWork();
  addEventListener('pagehide', ticket.preservePendingTicketOnPageHide);
  registerCatalog.watchNativeImages();

  globalThis.NalvoPrintTasks?.init({ state, api, toast, modal, closeModal, can, tr, dateTime });

  void bootstrap();
}

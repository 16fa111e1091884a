import { draw } from '../shared/html';
import { bridge, offline, print, registerCatalog, ticket } from '../subsystems';
import { setupSignIn } from './account/sign-in-actions';
import { signInScreen } from './account/sign-in-screen';
import { dispatchBridgeEvent } from './bridge-events';
import { dispatchClick } from './clicks/click-dispatcher';
import { connectSubsystems } from './connect-subsystems';
import { closeModal, modal } from './dialogs/dialogs';
import { toast } from './dialogs/notices';
import { $ } from './dom';
import { watchForHelp } from './help/help-wiring';
import { shellFrame } from './navigation/shell-frame';
import { wirePage } from './page-wiring';
import { can } from './permissions';
import { onPosItemImageError } from './picture-fallback';
import { api } from './request/request';
import { bootstrap } from './start/bootstrap';
import { state } from './state';
import { tr } from './texts/language';
import { dateTime } from './texts/store-time';
import { followFullscreen } from './window/pos-fullscreen';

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

import { draw } from '../shared/html';
import { bridge, offline, ticket } from '../subsystems';
import { bootstrap } from './bootstrap';
import { dispatchBridgeEvent } from './bridge-events';
import { dispatchClick } from './clicks/click-dispatcher';
import { connectSubsystems } from './connect-subsystems';
import { $ } from './dom';
import { watchForHelp } from './help-wiring';
import { wirePage } from './page-wiring';
import { onPosItemImageError } from './picture-fallback';
import { followFullscreen } from './pos-fullscreen';
import { shellFrame } from './shell-frame';
import { setupSignIn } from './sign-in-actions';
import { signInScreen } from './sign-in-screen';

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
  document.addEventListener('keydown', offline.closeOfflineStatusOnEscape);
  addEventListener('online', () => offline.handlePosOnline());
  offline.watchSavedWork();

  void bootstrap();
}

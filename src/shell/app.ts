/*
 * Wires the main page once: connects the subsystems, draws both screens, sets up watchers and
 * listeners, and publishes a few functions on `globalThis` for scripts that look for them there.
 * The order counts. The calls after the first rely on connected subsystems, the sign-in setup
 * comes after its screen is drawn, and `bootstrap` comes last, when frames and listeners are in
 * place.
 */
import { tellDaysInWords } from '../shared/page/day-in-words';
import { draw } from '../shared/page/html';
import { takePlainText } from '../shared/page/plain-text';
import { keepNumbersFromWheel, typeOverNumbers } from '../shared/page/type-over';
import { awaitTypedDates } from '../shared/page/typed-dates';
import { takeTypedTimes } from '../shared/page/typed-times';
import { bridge, devices, offline, print, registerCatalog, ticket, workspace } from '../subsystems';
import { watchForOtherPerson } from './account/other-person';
import { setupSignIn } from './account/sign-in-actions';
import { signInScreen } from './account/sign-in-screen';
import { dispatchBridgeEvent } from './bridge-events';
import { dispatchClick } from './clicks/click-dispatcher';
import { connectSubsystems } from './connect-subsystems';
import { holdPageWithChanges } from './dialogs/dialogs';
import { $ } from './dom';
import { watchForHelp } from './help/help-wiring';
import { lockWithOtherTabs } from './lock/pos-lock';
import { shellFrame } from './navigation/shell-frame';
import { wirePage } from './page-wiring';
import { onPosItemImageError } from './picture-fallback';
import { services } from './services';
import { bootstrap } from './start/bootstrap';
import { followFullscreen } from './window/pos-fullscreen';

/** Starts the main page, from top to bottom. */
export function startApp(): void {
  connectSubsystems();

  draw($('#auth-screen')!, signInScreen());
  draw($('#app-shell')!, shellFrame());
  // Error events of pictures don't bubble. Listening in the capture phase, the `true` here, lets
  // one listener on the document hear them.
  document.addEventListener('error', onPosItemImageError, true);
  offline.watchLitePresence();

  devices.watchKeyboardScanner();
  followFullscreen();
  ticket.keepFrameSteady();
  ticket.watchRegisterActivity();
  ticket.followPriceHours();
  ticket.keepTypedHeader();
  ticket.keepBillAddress();
  setupSignIn();
  takePlainText();
  typeOverNumbers();
  keepNumbersFromWheel();
  awaitTypedDates();
  tellDaysInWords();
  takeTypedTimes();
  holdPageWithChanges();
  watchForOtherPerson();
  lockWithOtherTabs();
  wirePage();
  bridge.watchForUpdates();
  watchForHelp();
  // One listener on the document also serves buttons that are drawn later.
  document.addEventListener('click', dispatchClick);
  addEventListener('pos-bridge', dispatchBridgeEvent);
  addEventListener('message', print.closeNativeReceiptPreview);
  document.addEventListener('keydown', offline.closeOfflineStatusOnEscape);
  // The arrow keeps the event from arriving as an argument.
  addEventListener('online', () => offline.handlePosOnline());
  offline.watchSavedWork();
  addEventListener('pagehide', ticket.preservePendingTicketOnPageHide);
  registerCatalog.watchNativeImages();

  globalThis.KuvoCashierProof = offline.cashierProofHeaders;
  // These helpers may be absent; the optional calls then do nothing and the start goes on.
  globalThis.NalvoPrint?.init?.({ find: ticket.findPrinters, renew: print.renewPrintData });
  globalThis.NalvoPrintTasks?.init(services);
  workspace.connectOperations();

  // Not awaited, so `startApp` returns while this is still under way.
  void bootstrap();
}

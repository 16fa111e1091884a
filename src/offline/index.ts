export { offlineMutationAllowed } from './changes/change-rules';
export { localKitchenChange } from './changes/kitchen-change';
export { withKitchenNews } from './changes/line-quantities';
export { queueOfflineApiMutation } from './changes/mutation-queue';
export { noteServedBills } from './copy/bill-answers';
export { bookedHere, noteEntry, noteTopup, withBookedTimes } from './copy/booked-here';
export { reuseLocalRegister } from './copy/local-register-reuse';
export { noteOpenBills } from './copy/newest-bills';
export { activateOfflineMode, offlineServerAction } from './copy/offline-activation';
export { offlinePosData } from './copy/offline-pos-data';
export { loadOfflineMenuSupport } from './copy/offline-views';
export { persistOfflineSnapshot } from './copy/outlet-copy-writer';
export { finishOfflineBootstrap } from './copy/register-opening';
export { offlineClone } from './copy/saved-outlet-copy';
export { dropServedBills } from './copy/served-bills';
export { noteServedShift, noteShiftSummary } from './copy/served-shift';
export { restoreApkSession } from './copy/session-restore';
export { offlineBindingsMatch, offlineSnapshotBinding } from './copy/snapshot-binding';
export { offlineSnapshotDocument } from './copy/snapshot-document';
export { isSavedOrderUuid, offlineLocalId, offlineUuid } from './device-ids';
export { localFirstEnabled, localFirstSupported, nativeLanSupported, offlineBridgeAvailable } from './device-support';
export { disableOfflineMode, enableOfflineMode } from './device-switch';
export { changeDeviceMode, findMainRegister, joinNeighbours } from './lite/device-mode';
export { zazavevoOrderBlocked, zazavevoRequired } from './lite/lite-presence';
export { paintZazaVevoStatus } from './lite/lite-status-dialog';
export { readBillOfMain } from './lite/main-register-check';
export {
  configurePosPeerNetwork,
  disablePosPeerNetwork,
  refreshPosPeerStatus,
  takePeerStatus,
} from './lite/pos-peer-network';
export { cashierProofHeaders, prepareZazaVevoRequest } from './lite/prepare-request';
export { followNeighbours, refreshZazaVevoPresence, watchLitePresence } from './lite/presence-check';
export { catchUpLocalRegister } from './local-register/catch-up';
export { holdOrder } from './local-register/held-orders';
export { localPosReadPending, readInteractiveLocalPosData } from './local-register/interactive-reads';
export { provisionLocalRegister } from './local-register/provisioning';
export { reloadLocalWorkingOrders } from './local-register/reload-orders';
export { doAtService, serviceAddress } from './local-register/service-deeds';
export { queueLocalSync } from './local-register/sync-loop';
export {
  isLeftToColleague,
  normalizeLocalServerOrders,
  trimLocalWorkingOrders,
} from './local-register/working-orders';
export { offlineNetworkFailure, posGatewayUnavailable, posNetworkDisconnected } from './network-failures';
export { resetOfflineContext } from './offline-context';
export { normalizeOfflineOrder, offlineData, offlineFindOrder } from './offline-data';
export { makeWayForSignIn, workFromCopy, workLive } from './offline-mode';
export { offlineCheckoutChargePreview } from './reads/charge-preview';
export { offlineReadResponse } from './reads/read-responder';
export { isServiceFirst, takeServedAnswer } from './reads/service-first';
export { keepsOnlyRefusedOrders, keepsOnlyWhatIsAside } from './replay/refused-orders';
export { findSavedOrder, synchronizeLegacyCheckoutBill } from './replay/saved-bill-check';
export { syncOfflineOrders } from './replay/saved-order-replay';
export { checkForSavedOrderSync } from './replay/saved-work-check';
export { handleOfflineModeStatus } from './replay/status-event';
export { syncSavedWorkNow } from './replay/sync-now';
export { endSyncPause } from './replay/sync-pause';
export { heedEndedSession, noteSession, recoverOfflineSyncSession } from './replay/sync-session';
export { handlePosOnline, resumeSavedPosWork, watchSavedWork } from './replay/sync-triggers';
export { noteUnheardAddition } from './replay/unheard-changes';
export { refusalOf } from './saved-entries';
export { confirmDisableOfflineMode } from './status/disable-question';
export {
  mayKeepCopy,
  offlinePendingCount,
  offlineStatusMatchesSession,
  refreshOfflineModeStatus,
  refusedCount,
  reportOfflineSessionState,
  sendableCount,
  takeStatus,
} from './status/offline-status';
export { leaveChangedBill, offlineStatusControlMarkup, refusedBillText } from './status/offline-status-markup';
export {
  closeOfflineStatusOnEscape,
  closeOfflineStatusPopover,
  toggleOfflineStatusPopover,
} from './status/offline-status-popover';
export { requireNoRefusedMoney } from './status/refused-money';
export { dismissRegisterProgress, localRegisterProgress } from './status/register-progress';
export { seeToRefusal } from './status/remedies';
export { waitsForSignIn } from './status/unsent-work';
export { observeServerClock, trustedClockNow } from './trusted-clock';

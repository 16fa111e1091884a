export { offlineMutationAllowed, offlineMutationRules } from './changes/change-rules';
export { localKitchenChange } from './changes/kitchen-change';
export { queueMutationSave, queueOfflineApiMutation } from './changes/mutation-queue';
export { isSavedOrderUuid, offlineLocalId, offlineUuid } from './device-ids';
export { offlineQueuedMutations, offlineQueuedOrders } from './device-queues';
export { localFirstEnabled, localFirstSupported, nativeLanSupported, offlineBridgeAvailable } from './device-support';
export { confirmDisableOfflineMode } from './disable-question';
export { watchLitePresence, zazavevoLog, zazavevoOrderBlocked, zazavevoRequired } from './lite-presence';
export { reuseLocalRegister } from './local-register-reuse';
export { offlineNetworkFailure, posGatewayUnavailable, posNetworkDisconnected } from './network-failures';
export { activateOfflineMode, offlineServerAction } from './offline-activation';
export { resetOfflineContext } from './offline-context';
export { normalizeOfflineOrder, offlineData, offlineFindOrder } from './offline-data';
export { offlinePosData } from './offline-pos-data';
export {
  offlinePendingCount,
  offlineStatusMatchesSession,
  refreshOfflineModeStatus,
  reportOfflineSessionState,
} from './offline-status';
export { offlineStatusControlMarkup, paintOfflineStatus } from './offline-status-markup';
export {
  closeOfflineStatusOnEscape,
  closeOfflineStatusPopover,
  toggleOfflineStatusPopover,
} from './offline-status-popover';
export { persistCurrentOfflineSnapshot, persistOfflineSnapshot } from './outlet-copy-writer';
export {
  catchUpLocalRegister,
  checkRequestedRegisterSync,
  configurePosPeerNetwork,
  loadOfflineMenuSupport,
  localPosReadPending,
  paintZazaVevoStatus,
  prepareZazaVevoRequest,
  provisionLocalRegister,
  queueLocalSync,
  readInteractiveLocalPosData,
  refreshZazaVevoPresence,
  reloadLocalWorkingOrders,
} from './pending';
export { disablePosPeerNetwork } from './pos-peer-network';
export { offlineCaptureSensitiveKey } from './queue-capture';
export { offlineCheckoutChargePreview } from './reads/charge-preview';
export { offlineReadResponse } from './reads/read-responder';
export { finishOfflineBootstrap } from './register-opening';
export { dismissRegisterProgress, localRegisterProgress } from './register-progress';
export { resumeLegacyCheckoutOnline, synchronizeLegacyCheckoutBill } from './saved-bill-check';
export { rememberLegacyOrderMappings } from './saved-order-delivery';
export { syncOfflineOrders } from './saved-order-replay';
export {
  offlineClone,
  queueOfflineSnapshotWrite,
  readDeviceSnapshot,
  sanitizeOfflineSnapshot,
  saveDeviceSession,
  writeDeviceSnapshot,
} from './saved-outlet-copy';
export { checkForSavedOrderSync } from './saved-work-check';
export { restoreApkSession } from './session-restore';
export { offlineBindingsMatch, offlineSnapshotBinding } from './snapshot-binding';
export { offlineSnapshotDocument } from './snapshot-document';
export { handleOfflineModeStatus } from './status-event';
export { syncSavedWorkNow } from './sync-now';
export { recoverOfflineSyncSession } from './sync-session';
export { handlePosOnline, resumeSavedPosWork, watchSavedWork } from './sync-triggers';
export { observeServerClock, trustedClockNow } from './trusted-clock';

export { handlePosOnline, retryCashierDataAfterReconnect } from './back-online';
export { isSavedOrderUuid, offlineLocalId, offlineUuid } from './device-ids';
export { localFirstEnabled, localFirstSupported, nativeLanSupported, offlineBridgeAvailable } from './device-support';
export { localKitchenChange } from './kitchen-change';
export { watchLitePresence, zazavevoLog, zazavevoOrderBlocked, zazavevoRequired } from './lite-presence';
export { offlineNetworkFailure, posGatewayUnavailable, posNetworkDisconnected } from './network-failures';
export { finishOfflineBootstrap, offlineServerAction } from './offline-activation';
export { offlineMutationAllowed, offlineMutationRules } from './offline-change-rules';
export { resetOfflineContext } from './offline-context';
export { normalizeOfflineOrder, offlineData, offlineFindOrder } from './offline-data';
export { offlinePendingCount, refreshOfflineModeStatus, reportOfflineSessionState } from './offline-status';
export {
  activateOfflineMode,
  checkForSavedOrderSync,
  checkRequestedRegisterSync,
  closeOfflineStatusPopover,
  configurePosPeerNetwork,
  offlineReadResponse,
  offlineStatusControlMarkup,
  paintZazaVevoStatus,
  prepareZazaVevoRequest,
  queueOfflineApiMutation,
  readInteractiveLocalPosData,
  refreshZazaVevoPresence,
  restoreApkSession,
  reuseLocalRegister,
} from './pending';
export { disablePosPeerNetwork } from './pos-peer-network';
export { offlineCaptureSensitiveKey } from './queue-capture';
export { resumeLegacyCheckoutOnline } from './saved-bill-check';
export { rememberLegacyOrderMappings } from './saved-order-replay';
export {
  offlineClone,
  queueOfflineSnapshotWrite,
  readDeviceSnapshot,
  sanitizeOfflineSnapshot,
  saveDeviceSession,
  writeDeviceSnapshot,
} from './saved-outlet-copy';
export { offlineBindingsMatch, offlineSnapshotBinding } from './snapshot-binding';
export { resumeSavedPosWork } from './sync-triggers';
export { observeServerClock, trustedClockNow } from './trusted-clock';

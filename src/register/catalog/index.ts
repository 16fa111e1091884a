export { afterPosPaint } from './after-paint';
export { cashierUsesOrderCards } from './order-cards';
export {
  canOpenLoadedPosCatalog,
  checkNativeImageManifest,
  clientCartTotals,
  posData,
  refreshCashierData,
  renderPOS,
} from './pending';
export { offlineReadOnlyNotice, posMenuAccessScope, refreshLocalPosView } from './register-view-utilities';
export { posViewDataReady } from './view-data-ready';

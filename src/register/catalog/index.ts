export { afterPosPaint } from './after-paint';
export { showPosCategory } from './category-choice';
export { syncCashierDataRefreshButton } from './data-refresh-button';
export { cashierUsesOrderCards } from './order-cards';
export {
  addCombo,
  addItem,
  appendPosProductPage,
  canOpenLoadedPosCatalog,
  checkNativeImageManifest,
  clientCartTotals,
  editCartItem,
  openCustomItemEditor,
  openMenuAccess,
  posData,
  refreshCashierData,
  refreshReservationFilters,
  renderPOS,
} from './pending';
export { offlineReadOnlyNotice, posMenuAccessScope, refreshLocalPosView } from './register-view-utilities';
export { posViewDataReady } from './view-data-ready';

export { afterPosPaint } from './after-paint';
export { refreshCashierData } from './cashier-data-refresh';
export { showPosCategory } from './category-choice';
export { posData } from './data/pos-data';
export { cashierSettingsData, printerSettingsData, readPosPrintSettings } from './data/settings-data';
export { syncCashierDataRefreshButton } from './data-refresh-button';
export { cashierUsesOrderCards } from './order-cards';
export { canOpenLoadedPosCatalog } from './painted-data';
export {
  addCombo,
  addItem,
  appendPosProductPage,
  clientCartTotals,
  editCartItem,
  openCustomItemEditor,
  openMenuAccess,
} from './pending';
export { posCatalogImageUrls } from './pictures/cacheable-pictures';
export { checkNativeImageManifest, watchNativeImages } from './pictures/picture-manifest';
export { prefetchNativeImageUrls, prefetchPosCatalogImages } from './pictures/picture-prefetch';
export { offlineReadOnlyNotice, posMenuAccessScope, refreshLocalPosView } from './register-view-utilities';
export { renderPOS } from './render-pos';
export { posViewDataReady } from './view-data-ready';
export { paintInFrame } from './view-painting';
export { refreshReservationFilters } from './views/reservations-view';

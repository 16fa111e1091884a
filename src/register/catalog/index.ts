export { addItem } from './add-item';
export { afterPosPaint } from './after-paint';
export { posBarcodeMatches, scanPosBarcode } from './barcode-match';
export { refreshCashierData } from './cashier-data-refresh';
export { showPosCategory } from './category-choice';
export { categoryBranchIds, categoryPathLabel, categoryRootId, categoryTreeRows } from './category-tree';
export { cartHasDiscountableItems, cartLineIsNonDiscounted, clientCartTotals } from './client-ticket-totals';
export { addCombo } from './combo-editor';
export { openCustomItemEditor } from './custom-item-editor';
export { posData } from './data/pos-data';
export { cashierSettingsData, printerSettingsData, readPosPrintSettings } from './data/settings-data';
export { syncCashierDataRefreshButton } from './data-refresh-button';
export { editCartItem } from './edit-cart-item';
export { openMenuAccess } from './menu-access-dialog';
export { cashierUsesOrderCards } from './order-cards';
export { canOpenLoadedPosCatalog, canReusePosViewData, canShowLoadedPosView } from './painted-data';
export { posCatalogImageUrls } from './pictures/cacheable-pictures';
export {
  checkNativeImageManifest,
  nativeImageManifestStorageKey,
  watchNativeImages,
} from './pictures/picture-manifest';
export { prefetchNativeImageUrls, prefetchPosCatalogImages } from './pictures/picture-prefetch';
export { posEntryHref } from './pos-entry';
export { posGiftProtectionMessage } from './product-editor/line-flags';
export { refreshPosProductGrid } from './product-grid';
export { appendPosProductPage } from './product-paging';
export {
  offlineReadOnlyNotice,
  posMenuAccessScope,
  refreshLocalPosView,
  refreshShownView,
} from './register-view-utilities';
export { renderPOS } from './render-pos';
export { cashierAvailabilityStockDepleted, itemSaleAvailability } from './sale-availability';
export { takeMenuPrice } from './saved-menu-price';
export { withEffectiveSeasonalPrice } from './seasonal-price-rule';
export { posViewDataReady } from './view-data-ready';
export { paintInFrame } from './view-painting';
export { bindFloor } from './views/floor-view';
export { refreshReservationFilters } from './views/reservations-view';

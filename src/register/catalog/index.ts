export { posData } from '../data/pos-data';
export { cashierSettingsData, printerSettingsData, readPosPrintSettings } from '../data/settings-data';
export { afterPosPaint } from '../views/after-paint';
export { refreshCashierData } from '../views/cashier-data-refresh';
export { syncCashierDataRefreshButton } from '../views/data-refresh-button';
export { bindFloor } from '../views/floor-view';
export { cashierUsesOrderCards } from '../views/order-cards';
export { canOpenLoadedPosCatalog, canReusePosViewData, canShowLoadedPosView } from '../views/painted-data';
export { posEntryHref } from '../views/pos-entry';
export {
  offlineReadOnlyNotice,
  posMenuAccessScope,
  refreshLocalPosView,
  refreshShownView,
} from '../views/register-view-utilities';
export { renderPOS } from '../views/render-pos';
export { refreshReservationFilters } from '../views/reservations-view';
export { posViewDataReady } from '../views/view-data-ready';
export { paintInFrame } from '../views/view-painting';
export { addItem } from './add-item';
export { posBarcodeMatches, scanPosBarcode } from './barcode-match';
export { showPosCategory } from './category-choice';
export { categoryBranchIds, categoryPathLabel, categoryRootId, categoryTreeRows } from './category-tree';
export { cartHasDiscountableItems, cartLineIsNonDiscounted, clientCartTotals } from './client-ticket-totals';
export { addCombo } from './combo-editor/combo-editor';
export { openCustomItemEditor } from './custom-item-editor';
export { editCartItem } from './edit-cart-item';
export { posCatalogImageUrls } from './pictures/cacheable-pictures';
export {
  checkNativeImageManifest,
  nativeImageManifestStorageKey,
  watchNativeImages,
} from './pictures/picture-manifest';
export { prefetchNativeImageUrls, prefetchPosCatalogImages } from './pictures/picture-prefetch';
export { posGiftProtectionMessage } from './product-editor/line-flags';
export { refreshPosProductGrid } from './products/product-grid';
export { appendPosProductPage } from './products/product-paging';
export { openMenuAccess } from './selling/menu-access-dialog';
export { cashierAvailabilityStockDepleted, itemSaleAvailability } from './selling/sale-availability';
export { takeMenuPrice } from './selling/saved-menu-price';

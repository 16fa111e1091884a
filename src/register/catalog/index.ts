export { categoryBranchIds, categoryPathLabel, categoryTreeRows } from '../../shared/catalog/category-tree';
export { posComboCatalog } from '../data/combo-details';
export { posData } from '../data/pos-data';
export {
  cashierSettingsData,
  printerSettingsData,
  readPosPrintSettings,
  type SettingsData,
} from '../data/settings-data';
export { afterPosPaint } from '../views/after-paint';
export { connectViews } from '../views/connect-views';
export { refreshCashierData } from '../views/opening/cashier-data-refresh';
export { syncCashierDataRefreshButton } from '../views/opening/data-refresh-button';
export { canOpenLoadedPosCatalog, canShowLoadedPosView } from '../views/opening/painted-data';
export { posEntryHref } from '../views/opening/pos-entry';
export { refreshShownView } from '../views/register-view-utilities';
export { priceBehindSearch, renderPOS } from '../views/render-pos';
export { posViewDataReady } from '../views/view-data-ready';
export { addItem } from './add-item';
export { posBarcodeMatches, scanPosBarcode } from './barcode-match';
export { showPosCategory } from './category-rail';
export { addCombo } from './combo-editor/combo-editor';
export { openCustomItemEditor } from './custom-item-editor';
export { editCartItem } from './edit-cart-item';
export { posCatalogImageUrls } from './pictures/cacheable-pictures';
export {
  checkNativeImageManifest,
  nativeImageManifestStorageKey,
  watchNativeImages,
} from './pictures/picture-manifest';
export { canPrefetchPictures, fetchPicturesNow, prefetchPosCatalogImages } from './pictures/picture-prefetch';

export { appendPosProductPage } from './products/product-paging';
export { openMenuAccess } from './selling/menu-access-dialog';
export { itemSaleAvailability } from './selling/sale-availability';
export { anyTicket } from './ticket-access';

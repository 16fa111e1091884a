export { afterPosPaint } from './after-paint';
export { cartHasDiscountableItems, cartLineIsNonDiscounted, clientCartTotals } from './client-ticket-totals';
export { cashierUsesOrderCards } from './order-cards';
export { canOpenLoadedPosCatalog, checkNativeImageManifest } from './pending';
export { posData } from './pos-data';
export { offlineReadOnlyNotice, posMenuAccessScope, refreshLocalPosView } from './register-view-utilities';
export { refreshCashierData, renderPOS } from './render-pos';
export { withEffectiveSeasonalPrice } from './seasonal-price-rule';
export { posViewDataReady } from './view-data-ready';

export { afterPosPaint } from './after-paint';
export { cashierUsesOrderCards } from './order-cards';
export { canOpenLoadedPosCatalog, checkNativeImageManifest, clientCartTotals } from './pending';
export { posData } from './pos-data';
export { offlineReadOnlyNotice, posMenuAccessScope, refreshLocalPosView } from './register-view-utilities';
export { refreshCashierData, renderPOS } from './render-pos';
export { posViewDataReady } from './view-data-ready';

export { afterPosPaint } from './after-paint';
export { cashierUsesOrderCards } from './order-cards';
export { canOpenLoadedPosCatalog, checkNativeImageManifest, posData, refreshCashierData, renderPOS } from './pending';
export { posViewDataReady } from './view-data-ready';

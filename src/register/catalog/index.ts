export { afterPosPaint } from './after-paint';
export { cashierUsesOrderCards } from './order-cards';
export { canOpenLoadedPosCatalog, checkNativeImageManifest, refreshCashierData, renderPOS } from './pending';

export { afterPosPaint } from './after-paint';
export { canOpenLoadedPosCatalog, checkNativeImageManifest, refreshCashierData, renderPOS } from './pending';

export { afterPosPaint } from './after-paint';
export { checkNativeImageManifest, refreshCashierData } from './pending';

/*
 * Makes `mount` reachable as a global, without an import.
 */
import { mount } from './qr-studio/qr-studio';

const qrStudio = { mount };
globalThis.KuvoQrStudio = qrStudio;

declare global {
  var KuvoQrStudio: typeof qrStudio | undefined;
}

import { decodeQr } from './decode-qr';

globalThis.KuvoQrDecoder = decodeQr;

declare global {
  /** Loads when a camera picture first needs it. */
  var KuvoQrDecoder: typeof decodeQr | undefined;
}

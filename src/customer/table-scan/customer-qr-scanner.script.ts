import { cameraError } from './camera';
import { closeScanner, open } from './scanner';
import { tableCodeFromQr } from './table-code';

const customerQrScanner = Object.freeze({ open, tableCodeFromQr, cameraError });
globalThis.NalvoCustomerQrScanner = customerQrScanner;
// No camera stays on behind a page that is left.
addEventListener('pagehide', closeScanner);

declare global {
  var NalvoCustomerQrScanner: typeof customerQrScanner | undefined;
}

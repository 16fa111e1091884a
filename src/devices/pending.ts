import { toast } from '../shell/dialogs/notices';
import { state } from '../shell/state';

/** Shows what the app's scanners report. */
export function receiveBarcodeScannerStatus(status: object): void {
  state.barcodeScannerStatus = status;
}

/** Adds the scanned product to the ticket. None can be sold yet. */
export function receiveNativeBarcode(_scan: object): void {}

/** Notes what happened to the register's devices. There is no log yet. */
export function addCashierHardwareLog(
  _level: 'info' | 'warning' | 'error',
  area: string,
  message: string,
  { code = '' }: { code?: string } = {},
): void {
  console.warn(`${area}: ${message} ${code}`);
}

/** Asks the app which scanners there are; what it said before holds unless forced. */
export async function refreshNativeBarcodeScannerStatus(_force = false): Promise<void> {}

/** Reads a barcode with the device's camera. */
export async function scanBarcodeWithCamera(_testOnly: boolean, _button: HTMLButtonElement): Promise<void> {
  toast('The camera cannot scan barcodes yet.', 'error');
}

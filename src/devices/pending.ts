import type { PrinterTarget } from '../bridge/bridge-records';
import type { CashierProfile, PrinterDevice } from '../shared/records';
import { toast } from '../shell/notices';
import { drawRegisterPlaceholder } from '../shell/register-placeholder';
import { state } from '../shell/state';

/** How the app reaches a printer; nothing when it can't. No printer is connected yet. */
export function bridgePrinterTarget(_printer: PrinterDevice): PrinterTarget | null {
  return null;
}

/** Printers that only this register knows. */
export interface RegisterPrinters {
  devices?: PrinterDevice[];
  activeId?: string | null;
  kitchenId?: string | null;
}

export function registerReceiptPrinters(_storeId?: number | null): RegisterPrinters {
  return {};
}

/** Shows what the app's scanners report. */
export function receiveBarcodeScannerStatus(status: object): void {
  state.barcodeScannerStatus = status;
}

/** Adds the scanned product to the ticket. None can be sold yet. */
export function receiveNativeBarcode(_scan: object): void {}

/** Opens the cash drawer. None is connected yet. */
export async function pulseCashDrawer(_profile: CashierProfile | null): Promise<void> {
  throw new Error('The cash drawer cannot be opened yet.');
}

/** Draws the register's settings; `force` reads them afresh. */
export function renderCashierSettings(_force = false, _signal: AbortSignal | null = null): Promise<void> {
  return drawRegisterPlaceholder();
}

/** Asks the app which scanners there are; what it said before holds unless forced. */
export async function refreshNativeBarcodeScannerStatus(_force = false): Promise<void> {}

/** Reads a barcode with the device's camera. */
export async function scanBarcodeWithCamera(_testOnly: boolean, _button: HTMLButtonElement): Promise<void> {
  toast('The camera cannot scan barcodes yet.', 'error');
}

/** Shows how the connection to a printer stands. None is shown yet. */
export function updateBluetoothPrinterState(_connection: object): void {}

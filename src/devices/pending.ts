import type { PrinterTarget } from '../bridge/bridge-records';
import type { CashierProfile, PrinterDevice } from '../shared/records';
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
export async function renderCashierSettings(_force = false): Promise<void> {}

/** Shows how the connection to a printer stands. None is shown yet. */
export function updateBluetoothPrinterState(_connection: object): void {}

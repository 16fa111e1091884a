import type { CashierProfile } from '../shared/records';
import { state } from '../shell/state';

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

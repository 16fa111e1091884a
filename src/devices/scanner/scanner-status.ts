import type { BarcodeScannerStatus, ScannerOptions } from '../../bridge/bridge-records';
import { toast } from '../../shell/dialogs/notices';
import { $, $$ } from '../../shell/dom';
import { state } from '../../shell/state';
import { devices } from '../../subsystems';
import { barcodeLanStatusText } from './lan-scanner-form';

/** Asks the app which scanners there are; what it said before holds unless forced. Never fails: the status tells why. */
export async function refreshNativeBarcodeScannerStatus(force = false): Promise<BarcodeScannerStatus | null> {
  const bridge = globalThis.POSBridge;
  if (!bridge?.isAvailable) return null;
  if (state.barcodeScannerStatus && !force) return state.barcodeScannerStatus;
  try {
    state.barcodeScannerStatus = await bridge.getBarcodeScannerStatus();
  } catch (failure) {
    state.barcodeScannerStatus = {
      error: (failure as Error).message,
      enabled: false,
      mode: 'both',
      externalDevices: [],
      camera: { available: false, permissionGranted: false },
    };
  }
  return state.barcodeScannerStatus;
}

export function barcodeScannerModeAllows(
  status: BarcodeScannerStatus | null | undefined,
  source: 'external' | 'camera',
): boolean {
  return !!status?.enabled && (status.mode === source || status.mode === 'both');
}

/** The app keeps these choices on the device. */
export async function configureNativeBarcodeScanner(changes: ScannerOptions): Promise<void> {
  const bridge = globalThis.POSBridge;
  if (!bridge?.isAvailable) return;
  try {
    state.barcodeScannerStatus = await bridge.configureBarcodeScanner(changes);
  } catch (failure) {
    toast((failure as Error).message, 'error');
  }
  // After a failure the controls go back to what holds. Somebody may have left them meanwhile.
  if (settingsOpen()) await redrawScanners();
}

export function settingsOpen(): boolean {
  return state.route === 'pos' && state.posView === 'settings';
}

/** The tab for scanners is open: what is scanned is tried out there, and sells nothing. */
export function scannerTabOpen(): boolean {
  return settingsOpen() && state.cashierSettingsTab === 'scanner';
}

/** Takes note of what the app says by itself. A network scanner that comes and goes disturbs nobody's typing. */
export function receiveBarcodeScannerStatus(status: BarcodeScannerStatus | undefined): void {
  const before = state.barcodeScannerStatus;
  state.barcodeScannerStatus = status ?? null;
  if (!scannerTabOpen()) return;
  const link = $('#lan-scanner-state');
  if (link && settingsIn(before) === settingsIn(status)) link.textContent = barcodeLanStatusText(status?.lan);
  else void redrawScanners();
}

/** Draws their tab anew; the network scanner that somebody is entering there stays. */
export async function redrawScanners(): Promise<void> {
  const fields = () => $$<HTMLInputElement>('#lan-scanner input');
  const typed = fields().filter(
    ({ value, defaultValue, checked, defaultChecked }) => value !== defaultValue || checked !== defaultChecked,
  );
  const focused = fields().find(field => field === document.activeElement)?.name;
  await devices.renderCashierSettings();
  for (const field of fields()) {
    const before = typed.find(({ name }) => name === field.name);
    if (before) Object.assign(field, { value: before.value, checked: before.checked });
    if (field.name === focused) field.focus();
  }
}

function settingsIn(status: BarcodeScannerStatus | null | undefined): string {
  const { enabled, host, port } = status?.lan ?? {};
  return JSON.stringify({ ...status, ...(status?.lan && { lan: { enabled, host, port } }) });
}

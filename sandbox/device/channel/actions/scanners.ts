/*
 * Keeps the scanner's settings and brings scanned codes to the register in one of two ways: as the
 * answer to startBarcodeScan, or as an event when no camera is open. Both listen to lastScan, and
 * cameraOpen tells them apart. The reported status is put together anew from settings, permissions
 * and device conditions.
 */
import type {
  BarcodeScan,
  BarcodeScannerStatus,
  FoundDevice,
  LanScanner,
  ScannerOptions,
} from '../../../../src/bridge/bridge-records';
import { deviceKey } from '../../../printers/pretend-printers';
import { deviceRecord } from '../../device-record';
import { sendEvent } from '../connected-pages';
import { inputDevices } from './devices-nearby';
import { deniedPermissions, requirePermission } from './permissions';
import { printerConditions } from './printer-conditions';

const options = deviceRecord<ScannerOptions>('barcode-scanner', {
  enabled: true,
  mode: 'both',
  selectedDeviceId: '',
  lan: { enabled: false, host: '', port: 0 },
});

/** What was scanned last, by the scanner in the tray. */
export const lastScan = deviceRecord<BarcodeScan & { time: number }>('barcode-scan', { time: 0 });
/** The camera is open and waits for a code; empty texts close it again. */
export const cameraOpen = deviceRecord('camera-open', false);

async function pluggedIn(): Promise<FoundDevice[]> {
  const conditions = await printerConditions.read();
  // A device without a noted condition counts as plugged in; just "off" takes it out.
  return inputDevices.filter(device => conditions[deviceKey(device)] !== 'off');
}

function isScanner(name = ''): boolean {
  return name.includes('scanner');
}

async function status(): Promise<BarcodeScannerStatus> {
  const kept = await options.read();
  const denied = await deniedPermissions.read();
  return {
    ...kept,
    lan: { ...kept.lan, state: kept.enabled && kept.lan?.enabled ? 'connected' : 'disabled' } satisfies LanScanner,
    externalDevices: (await pluggedIn()).map(({ id, name, transport, vendorId, productId }) => ({
      id: id!,
      name: name!,
      transport,
      vendorId: vendorId!,
      productId: productId!,
      likelyScanner: isScanner(name),
    })),
    camera: { available: true, permissionGranted: !denied.includes('camera') },
  };
}

export const scanners = {
  getBarcodeScannerStatus: status,
  async configureBarcodeScanner(changes: ScannerOptions) {
    // The merge is shallow: a given lan object replaces the kept one as a whole.
    await options.change(before => ({ ...before, ...changes }));
    return status();
  },
  async startBarcodeScan(): Promise<BarcodeScan> {
    await requirePermission('camera');
    await cameraOpen.change(() => true);
    // Listeners hear of new writes alone, so an earlier scan can't answer this request. An empty
    // value ends the wait too, and becomes a cancelled scan below.
    const scan = await new Promise<BarcodeScan>(done =>
      lastScan.follow(({ value, source }) => done({ value, source })),
    );
    await cameraOpen.change(() => false);
    return scan.value ? { ...scan, source: 'camera' } : { cancelled: true };
  },
};

/** A code that no camera waits for goes to the register by itself, if there is a scanner that the register listens to. */
export function followScans(): void {
  lastScan.follow(async ({ value, source }) => {
    const [{ enabled, mode }, devices] = [await options.read(), await pluggedIn()];
    // With mode "both", scanning enabled and a plugged-in device whose name contains "scanner",
    // this is true; mode "camera" makes it false whatever is plugged in.
    const listens = enabled && mode !== 'camera' && devices.some(({ name }) => isScanner(name));
    if (value && listens && !(await cameraOpen.read())) sendEvent('barcode-scanned', { value, source });
  });
  // Conditions decide which devices are listed, so a change to them sends the whole status again.
  printerConditions.follow(async () => sendEvent('barcode-scanner-status', await status()));
}

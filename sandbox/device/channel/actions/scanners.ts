import type {
  BarcodeScan,
  BarcodeScannerStatus,
  LanScanner,
  ScannerOptions,
} from '../../../../src/bridge/bridge-records';
import { deviceRecord } from '../../device-record';
import { sendEvent } from '../connected-pages';
import { deniedPermissions, requirePermission } from './permissions';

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

async function status(): Promise<BarcodeScannerStatus> {
  const kept = await options.read();
  const denied = await deniedPermissions.read();
  return {
    ...kept,
    lan: { ...kept.lan, state: kept.enabled && kept.lan?.enabled ? 'connected' : 'disabled' } satisfies LanScanner,
    externalDevices: [
      {
        id: 'usb-9969',
        name: 'USB barcode scanner',
        transport: 'usb',
        likelyScanner: true,
        vendorId: 9969,
        productId: 22096,
      },
      {
        id: 'usb-1133',
        name: 'USB keyboard',
        transport: 'usb',
        likelyScanner: false,
        vendorId: 1133,
        productId: 49948,
      },
    ],
    camera: { available: true, permissionGranted: !denied.includes('camera') },
  };
}

export const scanners = {
  getBarcodeScannerStatus: status,
  async configureBarcodeScanner(changes: ScannerOptions) {
    await options.change(before => ({ ...before, ...changes }));
    return status();
  },
  async startBarcodeScan(): Promise<BarcodeScan> {
    await requirePermission('camera');
    await cameraOpen.change(() => true);
    const scan = await new Promise<BarcodeScan>(done =>
      lastScan.follow(({ value, source }) => done({ value, source })),
    );
    await cameraOpen.change(() => false);
    return scan.value ? { ...scan, source: 'camera' } : { cancelled: true };
  },
};

/** A code that no camera waits for goes to the register by itself. */
export function followScans(): void {
  lastScan.follow(async ({ value, source }) => {
    if (value && !(await cameraOpen.read())) sendEvent('barcode-scanned', { value, source });
  });
}

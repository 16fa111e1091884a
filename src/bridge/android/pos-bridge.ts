import type { BluetoothAddress, BridgeCapabilities } from '../bridge-records';
import { bluetoothPrinterAddress } from './bluetooth-address';
import { type BridgeOperations, bridgeOperations } from './bridge-actions';
import { connectBridge } from './bridge-connection';
import { type CloudReads, createCloudReads } from './cloud-read';
import { openPermissionDialog, type PermissionRequest } from './permission-dialog';
import { POSBridgeError } from './pos-bridge-error';
import { type SavedFile, saveFile } from './save-file';

/** The pages' road to the Android register app. In a browser every operation fails at once. */
export interface POSBridge extends BridgeOperations, CloudReads {
  readonly version: 1;
  /** The page runs inside the Android register app. */
  readonly isAvailable: boolean;
  readonly printerAvailable: boolean;
  readonly appUpdateAvailable: boolean;
  /** The app's capabilities, or null without an answer. Never fails. */
  readonly ready: Promise<BridgeCapabilities | null>;
  readonly Error: typeof POSBridgeError;
  bluetoothPrinterAddress(device: BluetoothAddress): string;
  /** False when there is nothing to ask for, or no app to ask. */
  showPermissionDialog(request: PermissionRequest): boolean;
  saveFile(file: Blob | null | undefined, filename: string): Promise<SavedFile>;
  /** These two only tell the page; false when a listener cancelled the event. */
  showPrinterSelector(data?: object): boolean;
  showHardwareError(data?: object): boolean;
}

export function createPosBridge(): POSBridge {
  const { native, printer, request, dispatch } = connectBridge(showPermissionDialog);
  const operations = bridgeOperations(request);
  let capabilities: BridgeCapabilities = {};

  function showPermissionDialog(wanted: PermissionRequest): boolean {
    if (!printer) return false;
    return openPermissionDialog(wanted, operations, result => dispatch('permissions-changed', result));
  }

  async function start(): Promise<BridgeCapabilities | null> {
    if (!native) return null;
    try {
      capabilities = await request('getCapabilities', { startup: true });
      dispatch('ready', capabilities);
      return capabilities;
    } catch (failure) {
      const { code, message } = failure as POSBridgeError;
      dispatch('error', { code, message });
      return null;
    }
  }

  return Object.freeze({
    version: 1,
    isAvailable: native,
    printerAvailable: printer,
    appUpdateAvailable: printer,
    ready: start(),
    Error: POSBridgeError,
    ...operations,
    async clearImageCache() {
      const result = await operations.clearImageCache();
      dispatch('image-cache-cleared', result);
      return result;
    },
    ...createCloudReads(request, document.documentElement.dataset.serviceOrigin, () => capabilities),
    bluetoothPrinterAddress,
    showPermissionDialog,
    saveFile: (file, filename) => saveFile(file, filename, native ? request : undefined),
    showPrinterSelector: (data = {}) => dispatch('show-printer-selector', data),
    showHardwareError: (data = {}) => dispatch('show-hardware-error', data),
  } satisfies POSBridge);
}

/*
 * Takes one camera scan from the button press to its result. It checks first that the mode, the
 * camera and the permission allow it, then waits for the bridge to answer with a code, an error or
 * a cancellation. A code goes to the test line or to the entry that keyboard scans use too. What
 * is thrown on the way ends as a toast, and the button comes back in any case.
 */
import { toast } from '../../shell/dialogs/notices';
import { tr } from '../../shell/texts/language';
import { receiveNativeBarcode } from './scanned-barcode';
import { showBarcodeScannerTestResult } from './scanner-live-test';
import { barcodeScannerModeAllows, refreshNativeBarcodeScannerStatus } from './scanner-status';

/** Reads one barcode with the device's camera: for the ticket, or only to try it out. */
export async function scanBarcodeWithCamera(testOnly = false, button: HTMLButtonElement | null = null): Promise<void> {
  const bridge = globalThis.POSBridge;
  if (!bridge?.isAvailable) {
    toast(tr('Built-in camera scanning is available in the Android POS app.'), 'error');
    return;
  }
  // Keeps the child nodes themselves, not their text, so that an icon in the button survives the
  // change of label.
  const label = button && [...button.childNodes];
  if (button) {
    button.disabled = true;
    button.replaceChildren(tr('Opening camera…'));
  }
  try {
    await requireCamera(bridge);
    const scan = await bridge.startBarcodeScan();
    if (scan.error) throw new Error(scan.error);
    if (scan.cancelled) return;
    if (testOnly) showBarcodeScannerTestResult(scan);
    else receiveNativeBarcode(scan);
  } catch (failure) {
    toast((failure as Error).message, 'error');
  } finally {
    if (button) {
      button.disabled = false;
      button.replaceChildren(...label!);
    }
  }
}

async function requireCamera(bridge: NonNullable<typeof globalThis.POSBridge>): Promise<void> {
  // Forced, as the stored status may be older than the latest change of mode or permission.
  const status = await refreshNativeBarcodeScannerStatus(true);
  if (!barcodeScannerModeAllows(status, 'camera'))
    throw new Error(tr('Enable Camera or USB + camera in Barcode scanner settings first.'));
  if (!status?.camera?.available) throw new Error(tr('This POS device has no available camera.'));
  if (status.camera.permissionGranted) return;
  const { allGranted } = await bridge.requestPermissions(['camera']);
  if (!allGranted) throw new Error(tr('Camera permission was not granted. Camera scanning remains off.'));
  // The stored status still says that the permission is missing, so it is read once more.
  await refreshNativeBarcodeScannerStatus(true);
}

/*
 * Finds out whether a printer can be reached, through the Android app where there is a target for
 * it and otherwise with what the browser offers. Both ways give the same kind of result or throw,
 * so the status cell and the log are handled in one place. A failure is logged, shown at the
 * printer and thrown on, so callers have to catch it. For USB and Bluetooth a success means only
 * that the device is there, and the status says so.
 */
import type { DeviceCheck, PrinterTarget } from '../../bridge/bridge-records';
import type { PrinterBinding } from '../../shared/printing/printer-bindings';
import type { PrinterDevice } from '../../shared/records';
import { toast } from '../../shell/dialogs/notices';
import { state } from '../../shell/state';
import { cashierPrinterBindings } from '../printer-bindings';
import { bridgePrinterTarget, printerBridge } from '../printer-targets';
import { askService } from '../printers/lan-printer-discovery';
import { allowedBluetoothDevices, allowedUsbDevices } from './browser-devices';
import { cashierHardwareSetDeviceStatus, latencyText } from './device-status';
import { addCashierHardwareLog, logHardwareFailure, stopwatch } from './hardware-log';
import { cashierHardwareRecovery, hardwareFault } from './recovery-advice';

export interface CheckResult extends DeviceCheck {
  latency_ms?: number;
  /** It is there; whether it takes data, nobody knows. */
  enumeratedOnly?: boolean;
}

/** Asks whether a printer answers. Nothing is printed. */
export async function checkCashierHardwareDevice(
  printer: PrinterDevice,
  { quiet = false }: { quiet?: boolean } = {},
): Promise<CheckResult> {
  const took = stopwatch();
  const { id, name } = printer;
  cashierHardwareSetDeviceStatus(id, 'Checking…', 'checking');
  try {
    const target = bridgePrinterTarget(printer);
    const result = target ? await checkThroughApp(target) : await checkFromBrowser(printer);
    // Only an explicit false counts as unreachable; a result that leaves `reachable` out passes.
    // Thrown inside the `try`, it takes the same way as other failures.
    if (result.reachable === false)
      throw hardwareFault('DEVICE_UNREACHABLE', result.message || `${name} did not accept a connection.`, result);
    const state = result.enumeratedOnly ? 'Present · write not verified' : 'Connected';
    // With a measured 12 ms the cell reads "Connected · 12 ms".
    cashierHardwareSetDeviceStatus(id, state + latencyText(result), 'success');
    // A quiet check leaves no entry when it succeeds; a failure is logged even then, only the
    // toast is left out.
    if (!quiet) noteSuccess(name, result, took());
    return result;
  } catch (failure) {
    const { code, message } = logHardwareFailure(name, failure, took());
    cashierHardwareSetDeviceStatus(id, `${code}: failed`, 'error');
    if (!quiet) toast(message, 'error');
    throw failure;
  }
}

function noteSuccess(name: string, result: CheckResult, duration_ms: number): void {
  const outcome = { duration_ms, details: result };
  if (!result.enumeratedOnly) {
    addCashierHardwareLog('success', name, 'Connection check succeeded.', { code: 'CONNECTED', ...outcome });
    return;
  }
  const message = 'Device is present, but this browser cannot verify a write without the Android bridge.';
  const recovery = cashierHardwareRecovery('DIRECT_TEST_UNAVAILABLE');
  addCashierHardwareLog('warning', name, message, { code: 'DEVICE_PRESENT_UNVERIFIED', recovery, ...outcome });
}

async function checkThroughApp(target: PrinterTarget): Promise<CheckResult> {
  const bridge = printerBridge()!;
  const result = await bridge.checkDevice(target);
  if (target.transport === 'usb' && result.permissionGranted === false)
    throw usbRefusal('Android USB access has not been granted for this printer.', target);
  // Set after the app's own fields, so it overrides them: a LAN printer can count as "Connected",
  // USB and Bluetooth only as present.
  return { ...result, enumeratedOnly: target.transport === 'usb' || target.transport === 'bluetooth' };
}

/** Android asks for each USB device by itself; its question opens at once. */
export function usbRefusal(message: string, device: unknown): Error {
  // The fault is returned, not thrown, so the caller has to throw it; the dialog is already open
  // by then.
  const refusal = hardwareFault('USB_PERMISSION_REQUIRED', message, { permissions: ['usb'], device });
  globalThis.POSBridge?.showPermissionDialog(refusal as Error & { details: object });
  return refusal;
}

async function checkFromBrowser(printer: PrinterDevice): Promise<CheckResult> {
  const unavailable = `A direct ${printer.type} connection check requires the Android POS APK.`;
  switch (printer.type) {
    case 'lan':
      return askService('check', { host: printer.host, port: Number(printer.port) || 9100 });
    case 'usb': {
      const binding = (cashierPrinterBindings(state.storeId)[printer.id] ?? {}) as PrinterBinding;
      // Two spellings of the ids occur in the pairing; they go before those on the printer's
      // record.
      const vendor = binding.vendorId ?? binding.vendor_id ?? printer.vendor_id;
      const product = binding.productId ?? binding.product_id ?? printer.product_id;
      const devices = await allowedUsbDevices(unavailable);
      // Ids saved as text are compared as numbers, so "1234" matches 1234. Where no vendor is
      // known, the first device on the list is taken.
      const found = devices.find(
        device => !vendor || (device.vendorId === Number(vendor) && device.productId === Number(product)),
      );
      if (!found)
        throw hardwareFault(
          'USB_DEVICE_NOT_FOUND',
          'The configured USB printer is not connected or authorized in this browser.',
        );
      return { reachable: true, enumeratedOnly: true, name: found.productName } as CheckResult;
    }
    case 'bluetooth': {
      // Only the length of the list is looked at, so the outcome says that some permitted device
      // is there, not which one.
      const { length: count } = await allowedBluetoothDevices(unavailable);
      if (!count)
        throw hardwareFault(
          'BLUETOOTH_DEVICE_NOT_FOUND',
          'No authorized Bluetooth printer is visible to this browser.',
        );
      return { reachable: true, enumeratedOnly: true, count } as CheckResult;
    }
    default:
      throw hardwareFault('DIRECT_TEST_UNAVAILABLE', unavailable);
  }
}

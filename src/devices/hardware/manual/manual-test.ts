/*
 * Tries the connection described by the form and reports the outcome in the status line and the
 * hardware log. One check is chosen by transport; it goes through the app's bridge where there is
 * one, and otherwise through the server for lan or the browser's own device lists for Bluetooth
 * and USB. Displays are looked up by a scan, and keyboard scanners are left for the user to try.
 * Checks may write what they found back into the form, so that a save afterwards stores it. A
 * check fails by throwing or by replying that the device is unreachable, and both end in the same
 * error path.
 */
import type { PrinterTarget } from '../../../bridge/bridge-records';
import type { ReplyTo, SentTo } from '../../../shared/requests/service';
import { fieldIn } from '../../../shared/screen/fields';
import { $ } from '../../../shell/dom';
import { api } from '../../../shell/request/request';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import type { ManualHardwareConnection } from '../../manual-hardware-records';
import { isChoiceClosed } from '../../printers/browser-bluetooth';
import { allowedBluetoothDevices, allowedUsbDevices, browserLists } from '../browser-devices';
import { withBusyLabel } from '../busy-label';
import { type CheckResult, usbRefusal } from '../device-check';
import { latencyText } from '../device-status';
import { appBridge } from '../diagnostics-state';
import type { DiscoveredDevice } from '../found-device';
import { addCashierHardwareLog, logHardwareFailure, stopwatch } from '../hardware-log';
import { isExternal, scanCashierHardware } from '../hardware-scan';
import { cashierHardwareRecovery, hardwareFault } from '../recovery-advice';
import {
  cashierHardwareManualStatus,
  cashierManualHardwareValue,
  isManualFormValid,
  manualForm,
  syncCashierManualHardwareForm,
} from './manual-form';

/** A device that hasn't answered by then won't. */
const TEST_MS = 15_000;

/**
 * Adds what some checks have to tell: the name picked in a browser list, the external display that
 * was found, or that the real proof is left to a person scanning a barcode.
 */
interface TestResult extends CheckResult {
  name?: string | undefined;
  display?: DiscoveredDevice;
  inputTestRequired?: boolean;
}

/** Tries the connection that the form describes. Null when somebody closed the browser's own list. */
export async function testCashierManualHardware(button: HTMLButtonElement): Promise<TestResult | null> {
  syncCashierManualHardwareForm();
  // Null is also the answer when the form has errors; the fields are then marked and no test
  // starts.
  if (!isManualFormValid()) return null;
  const connection = cashierManualHardwareValue();
  const took = stopwatch();
  return withBusyLabel(button, 'Testing…', async () => {
    cashierHardwareManualStatus('Testing the selected transport…');
    try {
      const result = await TESTS[connection.transport](connection);
      // Only an explicit false counts as unreachable; a reply without the field passes as success.
      // Throwing lets the catch below log it like any other failure.
      if (result.reachable === false)
        throw hardwareFault('DEVICE_UNREACHABLE', result.message || 'The device did not accept a connection.', result);
      tellSuccess(result);
      noteSuccess(connection, result, took());
      return result;
    } catch (failure) {
      // Closing the browser's list is a choice, not a fault: it gets a warning in the status line,
      // no log entry and no rejection.
      if (isChoiceClosed(failure)) {
        cashierHardwareManualStatus('No device was selected; nothing was changed.', 'warning');
        return null;
      }
      const { message } = logHardwareFailure(connection.name || 'Manual connection', failure, took());
      cashierHardwareManualStatus(message, 'error');
      // Passed on after it has been shown and logged, so a caller can still react to it.
      throw failure;
    }
  });
}

function tellSuccess(result: TestResult): void {
  // Must be tested first: a keyboard scanner's result also says reachable, yet nothing has been
  // proved until a barcode is scanned.
  if (result.inputTestRequired) {
    const text = 'Scanner input is ready. Scan a barcode in the test field below; its value will not be logged.';
    cashierHardwareManualStatus(text, 'info');
    return;
  }
  const text = result.enumeratedOnly
    ? tr('Device is visible. A write requires the Android POS bridge or a model-specific adapter.')
    : `${tr('Connection reachable')}${latencyText(result)}.`;
  cashierHardwareManualStatus(text, 'success');
}

function noteSuccess(connection: ManualHardwareConnection, result: TestResult, duration_ms: number): void {
  // The time is dropped because it only says when the form was read; it isn't part of the device.
  const { savedAt: _savedAt, ...device } = connection;
  // A device that was merely listed is logged as a warning with advice, since no communication
  // with it was tried.
  const isSeenOnly = !!result.enumeratedOnly;
  const message = result.inputTestRequired ? 'Scanner input test is ready.' : 'Manual connection test succeeded.';
  addCashierHardwareLog(isSeenOnly ? 'warning' : 'success', connection.name || 'Manual connection', message, {
    code: isSeenOnly ? 'DEVICE_PRESENT_UNVERIFIED' : 'MANUAL_CONNECTION_OK',
    recovery: isSeenOnly ? cashierHardwareRecovery('DIRECT_TEST_UNAVAILABLE') : '',
    duration_ms,
    details: { device, result },
  });
}

/** How each way to connect is tried. */
const TESTS: Record<
  ManualHardwareConnection['transport'],
  (connection: ManualHardwareConnection) => Promise<TestResult>
> = {
  async lan({ host, port }) {
    const bridge = appBridge();
    // The port can't be null here: it is required for lan, and the form was checked before it was
    // read.
    if (bridge) return bridge.checkDevice({ transport: 'tcp', host, port: port! });
    const place: SentTo<'POST /api/hardware/tcp-check'> = { store_id: state.storeId, host, port };
    // A web page can't open a plain TCP connection, so without the app the server is asked to try
    // it.
    const request = { method: 'POST', body: JSON.stringify(place), timeoutMs: TEST_MS };
    return (await api<ReplyTo<'POST /api/hardware/tcp-check'>>('/api/hardware/tcp-check', request)).data;
  },
  async bluetooth({ address }) {
    const bridge = appBridge();
    if (!bridge) return chooseBluetooth(address);
    // The bridge has no list to choose from in this check, so a blank address is an error here,
    // while in a browser it means "let me choose".
    if (!address)
      throw hardwareFault(
        'BLUETOOTH_DEVICE_REQUIRED',
        'Enter an already-paired Bluetooth address or choose Use manually on an automatically detected device.',
      );
    return bridge.checkDevice({ transport: 'bluetooth', address });
  },
  async usb({ deviceId, vendorId, productId }) {
    const bridge = appBridge();
    if (!bridge) return chooseUsb(vendorId, productId);
    const reply = await bridge.checkDevice({ transport: 'usb', deviceId, vendorId, productId } as PrinterTarget);
    // Only an explicit false is a refusal; a reply without this field is returned as it is.
    if (reply.permissionGranted === false)
      throw usbRefusal('USB device found, but Android permission is required before communication.', reply.device);
    return reply;
  },
  async display({ displayId }) {
    const displays = (await scanCashierHardware('display', false)).filter(isExternal);
    // A null id accepts the first external display. 0 is a real id and must match exactly, which
    // is why the test isn't for a falsy value.
    const display = displays.find(found => displayId === null || found.displayId === displayId);
    if (!display) throw hardwareFault('DISPLAY_NOT_FOUND', 'No external customer display is currently available.');
    fill('displayId', display.displayId);
    return { reachable: true, display };
  },
  async keyboard() {
    // A keyboard scanner types like a keyboard, so there is nothing to connect to; the cursor only
    // has to be in the field that receives the barcode.
    $('#scanner-field')?.focus();
    return { reachable: true, inputTestRequired: true };
  },
};

async function chooseBluetooth(address: string): Promise<TestResult> {
  const allowed = await allowedBluetoothDevices('This browser cannot access Bluetooth devices.');
  // Devices this page may already use come first: a blank address takes the first of them, a given
  // one needs an exact match. Otherwise the browser's list opens, and the id picked there replaces
  // what was typed.
  const device =
    allowed.find(({ id }) => !address || id === address) ??
    (await browserLists().bluetooth?.requestDevice?.({ acceptAllDevices: true }));
  if (!device) throw hardwareFault('BLUETOOTH_DEVICE_NOT_FOUND', 'No authorized Bluetooth device was selected.');
  const { id, name } = device;
  fill('address', id);
  fillName(name || 'Bluetooth device');
  return { reachable: true, enumeratedOnly: true, name };
}

async function chooseUsb(vendorId: number | null, productId: number | null): Promise<TestResult> {
  // Null matches anything: vendor 1208 with no product accepts each 1208 device, and two nulls
  // accept the first one allowed.
  const isWanted = (device: { vendorId: number; productId: number }) =>
    (vendorId === null || device.vendorId === vendorId) && (productId === null || device.productId === productId);
  // WebUSB accepts a product ID in a filter only alongside a vendor ID. Without a vendor the list
  // is therefore unfiltered, and the IDs of the picked device overwrite those in the form.
  const model = { vendorId, ...(productId !== null && { productId }) };
  const allowed = await allowedUsbDevices('This browser cannot access USB devices.');
  const device =
    allowed.find(isWanted) ??
    (await browserLists().usb?.requestDevice?.({ filters: vendorId === null ? [] : [model] }));
  if (!device) throw hardwareFault('USB_DEVICE_NOT_FOUND', 'No authorized USB device matched these IDs.');
  // This changes the form alone; the record being tested was read earlier, so the log entry still
  // shows the IDs as they were typed.
  fill('vendorId', device.vendorId);
  fill('productId', device.productId);
  fillName(device.productName || 'USB device');
  const { productName: name } = device;
  return { reachable: true, enumeratedOnly: true, name };
}

function fill(name: string, value: string | number | undefined): void {
  // The form is looked up again because it may have been removed or redrawn while the check was
  // waiting.
  const form = manualForm();
  if (form) fieldIn(form, name).value = String(value ?? '');
}

/** A name that somebody gave stays. */
function fillName(name: string): void {
  const form = manualForm();
  // Spaces alone count as no name and are replaced.
  if (form && !fieldIn(form, 'name').value.trim()) fill('name', name);
}

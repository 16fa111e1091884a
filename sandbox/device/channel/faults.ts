/*
 * Makes one chosen failure strike the next action that it can happen to. The record nextFault
 * holds a code from FAULT_KINDS, and takeFault is awaited before an action is carried out, so a
 * fault that strikes keeps the action from starting.
 */
import { deviceRecord } from '../device-record';
import { DeviceFault } from './device-fault';

interface FaultKind {
  /**
   * The title stays out of the DeviceFault, which takes the message and details.
   */
  title: string;
  message: string;
  /** The actions that it can happen to. */
  actions: string[];
  details?: unknown;
}

/**
 * These must be the exact action names that pages send, since takeFault compares them as they are.
 */
const PRINTING = ['printReceipt', 'openCashDrawer', 'writePeripheral', 'checkDevice'];
const BLUETOOTH = ['scanDevices', 'pairBluetoothDevice', 'connectBluetoothDevice'];
const SAVING = ['enqueueOfflineOrder', 'enqueueOfflineMutation', 'saveOfflineSnapshot'];

/** What can go wrong on a tablet, by the code that the app then gives. */
export const FAULT_KINDS: Record<string, FaultKind> = {
  PRINTER_UNAVAILABLE: { title: 'Printer is off', message: 'The printer does not answer.', actions: PRINTING },
  DEVICE_UNREACHABLE: {
    title: 'Device is out of reach',
    message: 'The device could not be reached on this network.',
    actions: [...PRINTING, ...BLUETOOTH],
  },
  BLUETOOTH_DISABLED: { title: 'Bluetooth is off', message: 'Bluetooth is switched off.', actions: BLUETOOTH },
  BLUETOOTH_DEVICE_NOT_FOUND: {
    title: 'Bluetooth device has gone',
    message: 'The Bluetooth device was not found.',
    actions: [...PRINTING, ...BLUETOOTH],
  },
  BLUETOOTH_CONNECT_FAILED: {
    title: 'Bluetooth refuses to connect',
    message: 'The Bluetooth printer refused the connection.',
    actions: ['connectBluetoothDevice'],
    details: { bonded: true },
  },
  USB_DEVICE_NOT_FOUND: {
    title: 'USB cable is out',
    message: 'The USB device was not found.',
    actions: [...PRINTING, 'requestUsbPermission'],
  },
  USB_ENDPOINT_MISSING: {
    title: 'USB device cannot print',
    message: 'The USB device has no endpoint to write to.',
    actions: PRINTING,
  },
  LAN_INTERFACE_MISSING: {
    title: 'Wi-Fi is off',
    message: 'This device is on no local network.',
    actions: ['scanDevices', ...PRINTING],
  },
  STORAGE_FULL: { title: 'Storage is full', message: 'This device has no room to save more.', actions: SAVING },
  APK_UPDATE_BUSY: {
    title: 'App update is busy',
    message: 'An app update is being installed.',
    actions: ['installAppUpdate'],
  },
  POS_RELOAD_BUSY: {
    title: 'Page reload is busy',
    message: 'The pages are being reloaded.',
    actions: ['reloadUiPackage'],
  },
  NO_ANSWER: { title: 'App does not answer', message: '', actions: [...PRINTING, ...BLUETOOTH, ...SAVING] },
};

/** The fault that the next action of its kind runs into; empty for none. */
export const nextFault = deviceRecord('next-fault', '');

export async function takeFault(action: string): Promise<void> {
  const code = await nextFault.read();
  const kind = FAULT_KINDS[code];
  // An empty or unknown code has no kind and ends here. A fault that doesn't fit stays set:
  // PRINTER_UNAVAILABLE lets scanDevices pass and strikes at the next printReceipt.
  if (!kind?.actions.includes(action)) return;
  // Cleared before the failure, so that it strikes once and a second try gets through. It has to
  // precede the next line, which doesn't return for NO_ANSWER.
  await nextFault.change(() => '');
  // This promise never settles, so the page gets no reply to its request at all.
  if (code === 'NO_ANSWER') await new Promise(() => undefined);
  // A kind without details passes undefined, which DeviceFault turns into null; recoverable keeps
  // its default, true.
  throw new DeviceFault(code, kind.message, { details: kind.details });
}

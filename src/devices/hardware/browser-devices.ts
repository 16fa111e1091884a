/*
 * Reaches the browser's own USB and Bluetooth lists, and throws a hardware fault in the caller's
 * words where the browser has none.
 */
import { hardwareFault } from './recovery-advice';

export interface BrowserUsbDevice {
  productName?: string;
  serialNumber?: string;
  vendorId: number;
  productId: number;
}

export interface BrowserBluetoothDevice {
  id: string;
  name?: string;
}

/** The devices that a browser lets this site use. Few browsers have these lists. */
interface DeviceLists {
  usb?: {
    getDevices?(): Promise<BrowserUsbDevice[]>;
    requestDevice?(options: { filters: object[] }): Promise<BrowserUsbDevice>;
  };
  bluetooth?: {
    getDevices?(): Promise<BrowserBluetoothDevice[]>;
    requestDevice?(options: { acceptAllDevices: true }): Promise<BrowserBluetoothDevice>;
  };
}

/**
 * Only a cast, nothing is checked: callers must expect both the list and its methods to be absent.
 */
export function browserLists(): DeviceLists {
  return navigator as DeviceLists;
}

export function allowedUsbDevices(refusal: string): Promise<BrowserUsbDevice[]> {
  const { usb } = browserLists();
  // Thrown at once rather than as a rejected promise, so a caller must have the call itself inside
  // its `try`, not just the wait.
  if (!usb?.getDevices) throw hardwareFault('DIRECT_TEST_UNAVAILABLE', refusal);
  return usb.getDevices();
}

export function allowedBluetoothDevices(refusal: string): Promise<BrowserBluetoothDevice[]> {
  const { bluetooth } = browserLists();
  if (!bluetooth?.getDevices) throw hardwareFault('DIRECT_TEST_UNAVAILABLE', refusal);
  return bluetooth.getDevices();
}

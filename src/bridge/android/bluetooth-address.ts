import type { BluetoothAddress } from '../bridge-records';

const PAIRS = /^([0-9A-F]{2}:){5}[0-9A-F]{2}$/;
const DIGITS = /^[0-9A-F]{12}$/;

/** The device's Bluetooth address as AA:BB:CC:DD:EE:FF, or nothing when no field holds one. */
export function bluetoothPrinterAddress(device: BluetoothAddress): string {
  for (const field of [device.address, device.deviceId, device.device_id]) {
    const text = String(field ?? '')
      .trim()
      .replace(/^bluetooth:/i, '')
      .trim()
      .toUpperCase()
      .replace(/-/g, ':');
    if (PAIRS.test(text)) return text;
    if (DIGITS.test(text)) return text.match(/../g)!.join(':');
  }
  return '';
}

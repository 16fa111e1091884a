/*
 * Holds the fixed list of devices that the tablet can find, and matches a loosely described target
 * to one of them. Matching takes the first entry that fits, so the order of the list counts where
 * a description fits several.
 */
import type { FoundDevice } from '../../../../src/bridge/bridge-records';
import { pretendPrinters } from '../../../printers/pretend-printers';

/**
 * Stands apart from the list because the customer display needs this one entry to look up its
 * condition.
 */
export const customerScreen: FoundDevice = {
  transport: 'display',
  id: 'display-2',
  displayId: 2,
  name: 'Customer screen',
  width: 1024,
  height: 600,
  isDefault: false,
};

/** All that is connected to the tablet or within its reach. */
export const devicesNearby: FoundDevice[] = [
  ...pretendPrinters,
  {
    transport: 'usb',
    id: 'usb-9969',
    deviceId: 1004,
    vendorId: 9969,
    productId: 22096,
    name: 'USB barcode scanner',
    productName: 'Barcode scanner',
    interfaceClasses: [3],
  },
  {
    transport: 'usb',
    id: 'usb-1133',
    deviceId: 1005,
    vendorId: 1133,
    productId: 49948,
    name: 'USB keyboard',
    productName: 'Keyboard',
    interfaceClasses: [3],
  },
  { transport: 'bluetooth', address: '40:11:C2:77:30:9E', name: 'Headset', category: 'audio', bonded: true },
  {
    transport: 'display',
    id: 'display-0',
    displayId: 0,
    name: 'Built-in screen',
    width: 1280,
    height: 800,
    isDefault: true,
  },
  customerScreen,
];

/** Those that type what they read, or what somebody presses. */
export const inputDevices = devicesNearby.filter(({ interfaceClasses }) => interfaceClasses?.includes(3));

const NETWORKS = ['lan', 'tcp', 'wifi', 'ethernet'];

/**
 * "WiFi" and "tcp" both become "lan", while "USB" becomes "usb". A missing transport turns into
 * the text "undefined", which matches no device.
 */
export function kindOf(transport: unknown): string {
  const name = String(transport).toLowerCase();
  return NETWORKS.includes(name) ? 'lan' : name;
}

/** The device that a target means, by whatever it names it with. */
export function findDevice(target: Partial<FoundDevice>): FoundDevice | undefined {
  return devicesNearby.find(device => {
    // Only the target's transport is normalised, so entries in the list must already use the short
    // names such as "lan".
    if (device.transport !== kindOf(target.transport)) return false;
    // A target with a host but no port means port 9100.
    if (device.transport === 'lan') return device.host === target.host && device.port === (target.port ?? 9100);
    if (device.transport === 'bluetooth') return device.address === target.address;
    if (device.transport === 'builtin') return true;
    const sameModel = device.vendorId === target.vendorId && device.productId === target.productId;
    // Compared as text, so that "1004" finds 1004. Android may number a USB device anew when it is
    // plugged in again, and then vendor and product together still find it.
    return String(device.deviceId) === String(target.deviceId) || sameModel;
  });
}

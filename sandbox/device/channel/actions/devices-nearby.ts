import type { FoundDevice } from '../../../../src/bridge/bridge-records';
import { pretendPrinters } from '../../../printers/pretend-printers';

/** All that is connected to the tablet or within its reach. */
export const devicesNearby: FoundDevice[] = [
  ...pretendPrinters,
  {
    transport: 'usb',
    deviceId: 1004,
    vendorId: 9969,
    productId: 22096,
    name: 'USB barcode scanner',
    productName: 'Barcode scanner',
    interfaceClasses: [3],
  },
  { transport: 'bluetooth', address: '40:11:C2:77:30:9E', name: 'Headset', category: 'audio', bonded: true },
  { transport: 'display', displayId: 0, name: 'Built-in screen', width: 1280, height: 800, isDefault: true },
  { transport: 'display', displayId: 2, name: 'Customer screen', width: 1024, height: 600, isDefault: false },
];

const NETWORKS = ['lan', 'tcp', 'wifi', 'ethernet'];

export function kindOf(transport: unknown): string {
  const name = String(transport).toLowerCase();
  return NETWORKS.includes(name) ? 'lan' : name;
}

/** The device that a target means, by whatever it names it with. */
export function findDevice(target: Partial<FoundDevice>): FoundDevice | undefined {
  return devicesNearby.find(device => {
    if (device.transport !== kindOf(target.transport)) return false;
    if (device.transport === 'lan') return device.host === target.host && device.port === (target.port ?? 9100);
    if (device.transport === 'bluetooth') return device.address === target.address;
    if (device.transport === 'builtin') return true;
    const sameModel = device.vendorId === target.vendorId && device.productId === target.productId;
    return String(device.deviceId) === String(target.deviceId) || sameModel;
  });
}

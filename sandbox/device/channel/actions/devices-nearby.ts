import type { FoundDevice } from '../../../../src/bridge/bridge-records';

/** All that is connected to the tablet or within its reach. The LAN printers are those of the demo outlets. */
export const devicesNearby: FoundDevice[] = [
  { transport: 'builtin', deviceId: 'sunmi:internal', name: 'Built-in printer', category: 'printer', paperWidthMm: 80 },
  ...[1, 2].flatMap(outlet =>
    ['Kitchen printer', 'Bar printer', 'Label printer'].map((name, index): FoundDevice => {
      const host = `192.168.${10 * outlet}.${21 + index}`;
      return {
        transport: 'lan',
        id: `${host}:9100`,
        name,
        host,
        port: 9100,
        latencyMs: 4 + index,
        category: 'printer',
      };
    }),
  ),
  {
    transport: 'usb',
    deviceId: 1003,
    vendorId: 1155,
    productId: 22339,
    name: 'USB thermal printer',
    productName: 'Thermal printer',
    interfaceClasses: [7],
    paperWidthMm: 58,
  },
  {
    transport: 'usb',
    deviceId: 1004,
    vendorId: 9969,
    productId: 22096,
    name: 'USB barcode scanner',
    productName: 'Barcode scanner',
    interfaceClasses: [3],
  },
  { transport: 'bluetooth', address: '66:32:8B:10:4A:01', name: 'Counter printer', category: 'printer', bonded: true },
  { transport: 'bluetooth', address: '66:32:8B:10:4A:02', name: 'Mobile printer', category: 'printer', bonded: false },
  { transport: 'bluetooth', address: '40:11:C2:77:30:9E', name: 'Headset', category: 'bluetooth_device', bonded: true },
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

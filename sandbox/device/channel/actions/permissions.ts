import { deviceRecord } from '../../device-record';

const NAMES = [
  'bluetooth',
  'bluetoothConnect',
  'location',
  'localNetwork',
  'nearbyWifi',
  'photos',
  'notifications',
  'camera',
  'usb',
];

const granted = deviceRecord<string[]>('permissions', []);

async function status(): Promise<Record<string, { granted: boolean }>> {
  const names = await granted.read();
  return Object.fromEntries(NAMES.map(name => [name, { granted: names.includes(name) }]));
}

/** Whoever holds the tablet says yes to everything. */
export const permissions = {
  getPermissionStatus: status,
  async requestPermissions({ permissions: names }: { permissions: string[] }) {
    await granted.change(before => [...new Set([...before, ...names])]);
    return { allGranted: true, granted: true, permissions: await status() };
  },
};

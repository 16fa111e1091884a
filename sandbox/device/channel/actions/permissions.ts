import type {
  FoundDevice,
  PermissionMap,
  PermissionName,
  PermissionResult,
} from '../../../../src/bridge/bridge-records';
import { deviceRecord } from '../../device-record';
import { DeviceFault } from '../device-fault';
import { allowUsb } from './usb-access';

export const PERMISSION_NAMES: PermissionName[] = [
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

/** What Android allows the app; the person at the desk takes and gives in the tray. */
export const deniedPermissions = deviceRecord<PermissionName[]>('denied-permissions', []);
/** Android's question, while somebody has to answer it. */
export const permissionQuestion = deviceRecord<PermissionName[]>('permission-question', []);
/** The tray shows the settings of Android when a page opens them. */
export const androidSettings = deviceRecord('android-settings', 0);

async function status(): Promise<PermissionMap> {
  const denied = await deniedPermissions.read();
  const granted = (name: PermissionName) => ({ granted: !denied.includes(name) });
  return {
    ...Object.fromEntries(PERMISSION_NAMES.map(name => [name, granted(name)])),
    bluetooth: { ...granted('bluetooth'), connect: granted('bluetoothConnect') },
  };
}

/** Fails as Android does, with the names for the dialog that explains them. */
export async function requirePermission(...names: PermissionName[]): Promise<void> {
  const denied = await deniedPermissions.read();
  const missing = names.filter(name => denied.includes(name));
  if (missing.length)
    throw new DeviceFault('PERMISSION_REQUIRED', 'Android does not allow this yet.', {
      details: { permissions: missing },
    });
}

/** Waits until the person has answered: the question is gone, and what was allowed is no longer denied. */
async function ask(names: PermissionName[]): Promise<PermissionResult> {
  const denied = await deniedPermissions.read();
  const open = names.filter(name => denied.includes(name));
  if (open.length) {
    await permissionQuestion.change(() => open);
    await new Promise<void>(answered => permissionQuestion.follow(question => question.length || answered()));
  }
  const permissions = await status();
  const allGranted = names.every(name => permissions[name]?.granted);
  return { allGranted, granted: allGranted, permissions };
}

export const permissions = {
  getPermissionStatus: status,
  requestPermissions: ({ permissions: names }: { permissions: PermissionName[] }) => ask(names),
  async requestUsbPermission({ device }: { device: FoundDevice }) {
    const { granted = false } = await ask(['usb']);
    if (granted) await allowUsb(device);
    return { granted, device: { ...device, permissionGranted: granted } };
  },
  async openAppSettings() {
    await androidSettings.change(times => times + 1);
    return {};
  },
};

import type { FoundDevice } from '../../../../src/bridge/bridge-records';
import { deviceKey } from '../../../printers/pretend-printers';
import { deviceRecord } from '../../device-record';
import { devicesNearby } from './devices-nearby';
import { printerConditions } from './printer-conditions';

/** The USB devices that the app may use. */
const allowedUsb = deviceRecord<string[]>('allowed-usb', []);

/** Without those whose permission somebody has taken back since. */
export async function allowedUsbNow(): Promise<string[]> {
  const conditions = await printerConditions.read();
  const refused = devicesNearby.filter(device => conditions[deviceKey(device)] === 'not-allowed').map(usbName);
  return (await allowedUsb.read()).filter(name => !refused.includes(name));
}

export async function allowUsb(device: Partial<FoundDevice>): Promise<void> {
  const name = usbName(device);
  await allowedUsb.change(names => [...new Set([...names, name])]);
  const key = deviceKey(devicesNearby.find(nearby => usbName(nearby) === name) ?? (device as FoundDevice));
  await printerConditions.change(({ [key]: condition, ...others }) =>
    condition && condition !== 'not-allowed' ? { ...others, [key]: condition } : others,
  );
}

/** Android gives another number to a device that was unplugged, but knows the model again. */
export function usbName({ vendorId, productId }: Partial<FoundDevice>): string {
  return `${vendorId}:${productId}`;
}

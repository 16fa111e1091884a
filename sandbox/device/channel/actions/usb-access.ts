import type { FoundDevice } from '../../../../src/bridge/bridge-records';
import { deviceRecord } from '../../device-record';

/** The USB devices that the app may use. */
export const allowedUsb = deviceRecord<string[]>('allowed-usb', []);

/** Android gives another number to a device that was unplugged, but knows the model again. */
export function usbName({ vendorId, productId }: Partial<FoundDevice>): string {
  return `${vendorId}:${productId}`;
}

import { newUuid } from '../shared/uuid';
import { localFirstEnabled } from './device-support';

const SAVED_ID = /^[\da-f]{8}-[\da-f]{4}-[1-5][\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/i;

/** A new random UUID of version 4. */
export const offlineUuid = newUuid;

/** Whether this is the id of a saved order, a change or a device. */
export function isSavedOrderUuid(value: unknown): boolean {
  return SAVED_ID.test(String(value ?? ''));
}

/** A new id for a record made on the device: negative until the service has given its own. */
export function offlineLocalId(epoch: number = Date.now()): number {
  // 13 hexadecimal digits are 52 bits: still exact as a number.
  if (localFirstEnabled()) return -Number.parseInt(offlineUuid().replaceAll('-', '').slice(0, 13), 16);
  return -(epoch * 1000 + Math.floor(Math.random() * 1000));
}

/** Whether two ids name one change, however often it has got another since. */
export function isSameChange(one: string, other: string): boolean {
  return one.slice(0, -12) === other.slice(0, -12);
}

/*
 * Puts formatTime on globalThis as NalvoDateTime, in a frozen object.
 */
import { formatTime } from '../../shared/time/wall-clock';

const dateTime = Object.freeze({ format: formatTime });
globalThis.NalvoDateTime = dateTime;

declare global {
  var NalvoDateTime: typeof dateTime | undefined;
}

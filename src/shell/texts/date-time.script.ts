import { formatTime } from '../../shared/wall-clock';

const dateTime = Object.freeze({ format: formatTime });
globalThis.NalvoDateTime = dateTime;

declare global {
  var NalvoDateTime: typeof dateTime | undefined;
}

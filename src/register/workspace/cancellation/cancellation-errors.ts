import { tr } from '../../../shell/texts/language';

export function reconnectError(): Error {
  return new Error(tr('Reconnect to authorize this action.'));
}

export function changedError(): Error {
  return new Error(tr('This order changed. Refresh it before cancelling.'));
}

/** Whether a time can name the state that an order was in. */
export function isVersion(time: unknown): time is number {
  return Number.isInteger(time) && Number(time) >= 1;
}

import { type RequestError, requestJson } from '../../shared/requests/module-request';
import { withinTime } from '../../shared/requests/time-limit';
import type { BoardLanguage } from './board-texts';

/** Shorter than the time between two reads, so that a dead network is noticed before the next one begins. */
const GIVE_UP_AFTER_MS = 12_000;

/**
 * Asks the service with the session of this browser; who has none is sent to the sign-in. A read whose line was cut is
 * repeated once: on a poor line the kitchen would be told every minute that it sees old orders.
 */
export async function boardRequest<Data>(
  address: string,
  language: BoardLanguage,
  change?: { method: 'PATCH' | 'POST'; body?: object },
): Promise<Data> {
  const settings = { ...change, headers: { 'Accept-Language': language }, failure: 'Request failed' };
  const ask = (signal: AbortSignal) => requestJson<Data>(address, { ...settings, signal });
  const read = (signal: AbortSignal) =>
    ask(signal).catch(failure => {
      if (failure instanceof TypeError) return ask(signal);
      throw failure;
    });
  try {
    return await withinTime(GIVE_UP_AFTER_MS, change ? ask : read);
  } catch (error) {
    if ((error as RequestError).status === 401) location.assign('/login');
    throw error;
  }
}

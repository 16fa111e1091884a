import { type RequestError, requestJson } from '../../shared/requests/module-request';
import { withinTime } from '../../shared/requests/time-limit';
import type { BoardLanguage } from './board-texts';

/** Shorter than the time between two reads, so that a dead network is noticed before the next one begins. */
const GIVE_UP_AFTER_MS = 12_000;

/** Asks the service with the session of this browser; who has none is sent to the sign-in. */
export async function boardRequest<Data>(
  address: string,
  language: BoardLanguage,
  change?: { method: 'PATCH' | 'POST'; body?: object },
): Promise<Data> {
  const settings = { ...change, headers: { 'Accept-Language': language }, failure: 'Request failed' };
  try {
    return await withinTime(GIVE_UP_AFTER_MS, signal => requestJson<Data>(address, { ...settings, signal }));
  } catch (error) {
    if ((error as RequestError).status === 401) location.assign('/login');
    throw error;
  }
}

import { withinTime } from '../../shared/time-limit';
import type { BoardLanguage } from './board-texts';

/** Shorter than the time between two reads, so that a dead network is noticed before the next one begins. */
const GIVE_UP_AFTER_MS = 12_000;

/** The board got no answer at all. */
export class NoAnswer extends Error {}

/** Asks the service with the session of this browser; who has none is sent to the sign-in. */
export function boardRequest<Data>(
  address: string,
  language: BoardLanguage,
  change?: { method: 'PATCH' | 'POST'; fields?: object },
): Promise<Data> {
  return withinTime(GIVE_UP_AFTER_MS, async signal => {
    const reply = await fetch(address, {
      credentials: 'same-origin',
      headers: { 'Content-Type': 'application/json', 'Accept-Language': language },
      signal,
      ...(change && { method: change.method, body: JSON.stringify(change.fields) }),
    }).catch(() => {
      throw new NoAnswer();
    });
    if (reply.status === 401) location.assign('/');
    const body: { error?: { message?: string } } | null =
      reply.status === 204 ? null : await reply.json().catch(() => ({}));
    if (!reply.ok) throw new Error(body?.error?.message || 'Request failed');
    return body as Data;
  });
}

import { state } from '../../shell/state';
import type { Failure } from './change-life';

/*
 * Work that gets no answer, try after try. Nothing waits behind it for ever: when the service takes other work meanwhile, it is set
 * aside, and goes out now and then under the same name, since nobody knows what became of it.
 */

const TRIES = 3;
/** A lost connection, a busy service or a missing cashier have hardly ever to do with what was sent. */
const TRIES_OF_ANY = 6;
const OF_ANY = [502, 503, 504];
const SENT_AGAIN_MS = 120_000;

export const FAILS_EACH_TIME =
  'The service fails at this each time. Other work goes on, and this is sent again now and then.';

interface Tries {
  count: number;
  last: number;
  /** The last failure was about this entry. */
  isOwn: boolean;
}

/** By the entry's id in the device's queue. */
const tried = new Map<string, Tries>();

export function noteNoAnswer(id: string, failure: Failure): void {
  const { status = 0, code } = failure;
  // Without a network or a session nothing goes out, whatever it is.
  if (status === 401 || state.offlineMode.status?.networkAvailable === false) return;
  const isOwn = (status >= 500 && !OF_ANY.includes(status)) || code === 'LOCAL_DEPENDENCY_PENDING';
  tried.set(id, { count: (tried.get(id)?.count ?? 0) + 1, last: Date.now(), isOwn });
}

export function noteAnswer(id: string): void {
  tried.delete(id);
}

/** Others may go ahead of it. */
export function isStuck(id: string): boolean {
  const { count = 0, isOwn = false } = tried.get(id) ?? {};
  return count >= (isOwn ? TRIES : TRIES_OF_ANY);
}

export function triesOf(id: string): number {
  return tried.get(id)?.count ?? 0;
}

export function failsByItself(id: string): boolean {
  return tried.get(id)?.isOwn === true;
}

/** Whether one that was set aside may have its answer by now; without an `id`, whether any may. */
export function isDueAgain(id?: string): boolean {
  const ids = id === undefined ? [...tried.keys()] : [id];
  return ids.some(one => isStuck(one) && Date.now() - tried.get(one)!.last > SENT_AGAIN_MS);
}

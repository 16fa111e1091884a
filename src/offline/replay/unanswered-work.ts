import { reachService } from '../../shell/request/service-reach';

/*
 * Saved work that gets no answer, try after try, though the service is well. Other work then goes ahead of it. It stays in line,
 * with all that came after it on its bill (`HeldBack`), and each run tries it again.
 */

const TRIES = 3;

/** By the entry's id in the device's queue. */
const tries = new Map<string, number>();

/** Whether others may go ahead of an entry that has just got no answer. While the service isn't well, that says nothing. */
export async function failsByItself(id: string): Promise<boolean> {
  const isWell = await reachService('saved_work').then(
    () => true,
    () => false,
  );
  if (isWell) tries.set(id, (tries.get(id) ?? 0) + 1);
  return isWell && isStuck(id);
}

export function isStuck(id: string): boolean {
  return (tries.get(id) ?? 0) >= TRIES;
}

/** Others went ahead of it, and nobody knows any more whether it has arrived before. */
export function noteLate(id: string): void {
  tries.set(id, TRIES);
}

/** It goes out under another name. */
export function renameTries(from: string, to: string): void {
  const count = tries.get(from);
  if (count) tries.set(to, count);
  tries.delete(from);
}

/** The service has answered, or nobody wants it any more. */
export function forgetTries(id: string): void {
  tries.delete(id);
}

export function hasStuckWork(): boolean {
  return [...tries.keys()].some(isStuck);
}

import { isRefusal } from '../requests/refusal';
import type { Translate } from '../screen/services';

interface OnceOnly {
  /** Tells this from another request of the same form. */
  text: string;
  send: () => Promise<unknown>;
  /** Whether it is done already, as far as the service's records tell; fails when they can't be read. */
  wasDone: () => Promise<boolean>;
}

/**
 * Sends what moves stock. After a lost reply it is looked for before anything is sent again, so that a second press
 * never books it twice. One of these belongs to one form.
 */
export function onceOnly(tr: Translate): (request: OnceOnly) => Promise<void> {
  let unheard: OnceOnly | null = null;
  return async request => {
    const before = unheard;
    if (before && (await before.wasDone())) {
      if (before.text === request.text) return;
      throw new Error(tr('This was already saved before you changed it. Close this window to see it.'));
    }
    unheard = null;
    try {
      await request.send();
    } catch (failure) {
      if (isRefusal(failure)) throw failure;
      unheard = request;
      if (!(await request.wasDone().catch(() => false))) throw failure;
    }
  };
}

import { noteOwner } from '../../shell/late-replies';
import type { LitePresenceStatus } from '../../shell/page-fields';
import { page } from '../../shell/state';
import { paintZazaVevoStatus } from './lite-status-dialog';

type Check = (isCurrent: () => boolean) => Promise<LitePresenceStatus | undefined>;

/** Runs a check that everybody who asks meanwhile waits for. `failed` draws the conclusion when it can't be made. */
export function runCheck(check: Check, failed: (failure: Error) => void): Promise<LitePresenceStatus | undefined> {
  const presence = page.zazavevoPresence;
  const isCurrent = noteOwner();
  const pending = check(isCurrent)
    .catch((failure: Error) => {
      if (isCurrent()) failed(failure);
      return undefined;
    })
    .finally(() => {
      // Another person may have begun one of their own.
      if (presence.pending === pending) presence.pending = null;
      paintZazaVevoStatus();
    });
  presence.pending = pending;
  return pending;
}

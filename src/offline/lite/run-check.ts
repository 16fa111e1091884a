import { $ } from '../../shell/dom';
import { noteOwner } from '../../shell/late-replies';
import { route } from '../../shell/navigation/router';
import type { LitePresenceStatus } from '../../shell/page-fields';
import { page } from '../../shell/state';
import { orders } from '../../subsystems';
import { zazavevoOrderBlocked, zazavevoRequired } from './lite-presence';
import { paintZazaVevoStatus } from './lite-status-dialog';

type Check = (isCurrent: () => boolean) => Promise<LitePresenceStatus | undefined>;

/** Runs a check that everybody who asks meanwhile waits for. `failed` draws the conclusion when it can't be made. */
export function runCheck(check: Check, failed: (failure: Error) => void): Promise<LitePresenceStatus | undefined> {
  const presence = page.zazavevoPresence;
  const isCurrent = noteOwner();
  const wasBlocked = zazavevoOrderBlocked();
  let isFreed = false;
  const pending = check(isCurrent)
    .then(answer => {
      isFreed = wasBlocked && !!answer?.ready && zazavevoRequired() && !!$('#zazavevo-status');
      return answer;
    })
    .catch((failure: Error) => {
      if (isCurrent()) failed(failure);
      return undefined;
    })
    .finally(() => {
      // Another person may have begun one of their own.
      if (presence.pending === pending) presence.pending = null;
      paintZazaVevoStatus();
      if (isFreed) showRegisterAgain();
    });
  presence.pending = pending;
  return pending;
}

/** What somebody has in hand outlasts the gate: the view is drawn anew once that is done. */
function showRegisterAgain(): void {
  if (orders.posLiveInputFocused()) orders.refreshPosFromLiveEvent();
  else void route(true);
}

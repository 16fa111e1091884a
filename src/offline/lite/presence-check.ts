import { every } from '../../shared/page/every';
import type { LitePresenceStatus } from '../../shell/page-fields';
import { page, state } from '../../shell/state';
import { nativeLanSupported } from '../device-support';
import { checkCashier } from './cashier-check';
import { zazavevoOrderBlocked, zazavevoRequired } from './lite-presence';
import { paintZazaVevoStatus } from './lite-status-dialog';
import { checkMainRegister } from './main-register-check';

const CHECK_EVERY_MS = 10_000;

export interface PresenceOptions {
  /** Ask again, however new the last answer is. */
  force?: boolean;
  /** Whether somebody can use this register now; without it, the page tells. */
  visible?: boolean;
  /** A main register that answered a moment ago will do, even while it is being asked again. */
  reuseVerifiedConnection?: boolean;
}

/** Finds out whether this register may sell: it asks its main register, or the service. Never fails. */
export async function refreshZazaVevoPresence(options: PresenceOptions = {}): Promise<LitePresenceStatus | undefined> {
  const asksMain = nativeLanSupported() && !!state.boot?.user && !!state.storeId;
  return asksMain ? checkMainRegister(options) : checkCashier(options);
}

/** The app hears of a main register a moment after its start: whoever waits for that goes on at once. */
export function followNeighbours(): void {
  const isMainNear = state.posPeers?.peers?.some(({ state: shown }) => shown?.localLan);
  if (isMainNear && nativeLanSupported() && zazavevoOrderBlocked()) void refreshZazaVevoPresence({ force: true });
}

/** Keeps the answer new as long as the page lives. */
export function watchLitePresence(): void {
  every(CHECK_EVERY_MS, null, checkRegularly);
  document.addEventListener('visibilitychange', () => {
    if (state.boot) void refreshZazaVevoPresence({ force: true });
  });
}

function checkRegularly(): void {
  if (state.boot && (state.route === 'pos' || zazavevoRequired())) void refreshZazaVevoPresence();
  // A register that vouched for others tells them that it no longer does.
  else if (page.zazavevoPresence.status?.cashier_proof) void refreshZazaVevoPresence({ visible: false });
  paintZazaVevoStatus();
}

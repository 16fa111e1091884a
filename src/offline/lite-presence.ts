import { page, state } from '../shell/state';
import { nativeLanSupported } from './device-support';
import { paintZazaVevoStatus, refreshZazaVevoPresence } from './pending';

const CHECK_EVERY_MS = 10_000;
/** How long an answer of the main register holds. */
const VOUCHED_MS = 30_000;
const KEPT_LOGS = 80;

/** This register may sell only beside a main register: the device says so, else the role. */
export function zazavevoRequired(): boolean {
  const deviceLite = state.offlineMode.status?.deviceLite;
  if (typeof deviceLite === 'boolean' && nativeLanSupported()) return deviceLite;
  return state.boot?.pos_role_policy?.zazavevo_dependency === true;
}

/** The main register that this one depends on isn't vouching for it now. */
export function zazavevoOrderBlocked(): boolean {
  if (!zazavevoRequired()) return false;
  const { binding, status, checkedAt } = page.zazavevoPresence;
  const current = `${state.boot?.user.id}:${state.storeId}`;
  const offlineAlone = state.offlineMode.active && !nativeLanSupported();
  return offlineAlone || binding !== current || !status?.ready || Date.now() - checkedAt > VOUCHED_MS;
}

/** Notes a step of the search for a main register, for the person who asks why the register waits. */
export function zazavevoLog(message: string): void {
  const { logs } = page.zazavevoPresence;
  logs.push({ at: Date.now(), message });
  logs.splice(0, logs.length - KEPT_LOGS);
}

/** Keeps the main register in sight, as long as the page lives. */
export function watchLitePresence(): void {
  setInterval(checkLitePresence, CHECK_EVERY_MS);
  document.addEventListener('visibilitychange', () => {
    if (state.boot) void refreshZazaVevoPresence({ force: true });
  });
}

function checkLitePresence(): void {
  if (state.boot && (state.route === 'pos' || zazavevoRequired())) void refreshZazaVevoPresence();
  // A register that vouched for others tells them that it no longer does.
  else if (page.zazavevoPresence.status?.cashier_proof) void refreshZazaVevoPresence({ visible: false });
  paintZazaVevoStatus();
}

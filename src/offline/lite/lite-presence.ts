import type { PosPeer, PosPeerStatus } from '../../bridge/bridge-records';
import { page, state } from '../../shell/state';
import { nativeLanSupported } from '../device-support';

/** How long an answer holds. */
const VOUCHED_MS = 30_000;
const KEPT_LOGS = 80;
/** How long a register counts as near after it was last heard. */
const HEARD_MS = 40_000;
const LONGEST_PROOF = 2048;
const MOST_PROOFS = 8;

/** This register may sell only beside a main register: the device says so, else the role. */
export function zazavevoRequired(): boolean {
  const deviceLite = state.offlineMode.status?.deviceLite;
  if (typeof deviceLite === 'boolean' && nativeLanSupported()) return deviceLite;
  return state.boot?.pos_role_policy?.zazavevo_dependency === true;
}

/** Nobody vouches for this register now, and it needs that. */
export function zazavevoOrderBlocked(): boolean {
  if (!zazavevoRequired()) return false;
  const { binding, status, checkedAt } = page.zazavevoPresence;
  const offlineAlone = state.offlineMode.active && !nativeLanSupported();
  return offlineAlone || binding !== presenceBinding() || !status?.ready || Date.now() - checkedAt > VOUCHED_MS;
}

/** For whom an answer holds. */
export function presenceBinding(): string {
  return `${state.boot?.user.id}:${state.storeId}`;
}

/** Notes a step of the search, for the person who asks why the register waits. */
export function zazavevoLog(message: string): void {
  const { logs } = page.zazavevoPresence;
  logs.push({ at: Date.now(), message });
  logs.splice(0, logs.length - KEPT_LOGS);
}

/** The outlet's other registers that have proved themselves and can be heard. */
export function verifiedNeighbours(): PosPeer[] {
  const { deviceId, peers = [] } = (state.posPeers ?? {}) as PosPeerStatus;
  const isNear = ({ lastSeenAt = 0 }: PosPeer) => Date.now() - lastSeenAt < HEARD_MS;
  return peers.filter(
    peer => peer.sameOutlet && peer.authenticated && peer.available && peer.deviceId !== deviceId && isNear(peer),
  );
}

/** What registers nearby show as the outlet's cashiers, for the service to verify. */
export function zazavevoCashierProofs(): string[] {
  return verifiedNeighbours()
    .flatMap(({ state: shown }) => shown?.zazavevoCashierProof || [])
    .filter(proof => typeof proof === 'string' && proof.length <= LONGEST_PROOF)
    .slice(0, MOST_PROOFS);
}

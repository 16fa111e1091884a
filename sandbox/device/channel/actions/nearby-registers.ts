/*
 * Announces this register to its neighbours and tells the pages who else is there. The timer, the
 * pages' questions and changed settings all lead to status(), which exchanges announcements
 * through meet() and leaves the answer in `heard`. mainRegister() reads that list without asking
 * the network, so it knows only what the last round brought. The timer alone sends events, and
 * only for a changed list or after a longer silence.
 */
import type { PosPeer, PosPeerOptions, PosPeerStatus } from '../../../../src/bridge/bridge-records';
import { deviceRecord } from '../../device-record';
import type { Announcement } from '../../local-network';
import { sendEvent } from '../connected-pages';
import { localLanClaim } from './local-register/lan-role';
import { deviceId } from './offline-mode';
import { reportedCounts } from './work-queue';

interface Settings {
  enabled: boolean;
  storeId?: number;
  outletName?: string;
  /** From the outlet's secret, which itself isn't kept. */
  membership: string;
  cashierProof: string;
  manualHost?: string;
  manualPort?: number;
  /** What other registers are called on this tablet. */
  aliases: Record<string, string>;
}

const settings = deviceRecord<Settings>('nearby-registers', {
  enabled: false,
  membership: '',
  cashierProof: '',
  aliases: {},
});
/** The cable or the Wi-Fi to the other registers; the internet may be there without it. */
export const localNetworkCut = deviceRecord('local-network-cut', false);

const ANNOUNCED_EVERY_MS = 2000;
const TOLD_EVERY_MS = 15_000;
/** The second tablet has an address of its own. */
const DEVICE_NAME = location.hostname.endsWith('.localhost') ? 'Kasir 2' : 'Kasir 1';

/**
 * Outlives a round, so a failed or cut one can fall back on the peers known before.
 */
let heard: PosPeer[] = [];
let told = { at: 0, text: '' };

/** Tells the local network of this register, and the register of its neighbours. */
export function watchNeighbours(): void {
  setInterval(() => void lookAround(), ANNOUNCED_EVERY_MS);
}

async function lookAround(): Promise<void> {
  if (!(await settings.read()).enabled) return;
  const changed = await status();
  // The time of last contact would differ in each round, so it is levelled before comparing. Only
  // peers are compared: a new outlet name alone waits for the next regular event.
  const text = JSON.stringify(changed.peers?.map(peer => ({ ...peer, lastSeenAt: 0 })));
  // With rounds every 2 s and an unchanged list, those up to 14 s after an event stay silent and
  // the one at about 16 s sends again.
  if (text === told.text && Date.now() - told.at < TOLD_EVERY_MS) return;
  told = { at: Date.now(), text };
  sendEvent('pos-peer-status', changed);
}

async function meet({ membership, cashierProof }: Settings): Promise<PosPeer[]> {
  // Nothing is posted while the cable is out. The peers stay listed but unavailable, so the count
  // of the same outlet drops to 0 and mainRegister() finds none.
  if (await localNetworkCut.read()) return heard.map(peer => ({ ...peer, available: false }));
  const { pendingOrders = 0, pendingMutations = 0 } = (await reportedCounts.read()) ?? {};
  // The claim is sent only if there is one; otherwise the announcement has no `localLan` key at
  // all.
  const claim = await localLanClaim();
  const announcement: Announcement = {
    deviceId: await deviceId(),
    deviceName: DEVICE_NAME,
    membership,
    state: {
      pendingOrders,
      pendingMutations,
      zazavevoCashierProof: cashierProof,
      ...(claim && { localLan: { claim } }),
    },
  };
  const reply = await fetch('/device/neighbours', { method: 'POST', body: JSON.stringify(announcement) });
  return (await reply.json()) as PosPeer[];
}

async function status(): Promise<PosPeerStatus> {
  const kept = await settings.read();
  const { enabled, storeId, outletName, manualHost, manualPort, aliases } = kept;
  // A failed exchange keeps the last list as it was, while switching off empties it and with it
  // what mainRegister() can find.
  heard = enabled ? await meet(kept).catch(() => heard) : [];
  // An empty alias counts as none, and the register's own name is shown again.
  const peers = heard.map(peer => ({ ...peer, displayName: aliases[peer.deviceId] || peer.deviceName }));
  return {
    supported: true,
    enabled,
    running: enabled,
    storeId,
    outletName,
    manualHost,
    manualPort,
    deviceId: await deviceId(),
    deviceName: DEVICE_NAME,
    listenPort: 8766,
    sameOutletCount: peers.filter(({ sameOutlet, available }) => sameOutlet && available).length,
    peers,
  };
}

async function configure(options: PosPeerOptions): Promise<Partial<Settings>> {
  // Options without a secret are merged as they are, so switching off, for example, leaves the
  // membership stored.
  if (!('secret' in options)) return options;
  const { storeId, outletName, outletTag, secret, cashierProof } = options;
  const key = new TextEncoder().encode(`${outletTag} ${secret}`);
  // The 32 bytes become numbers joined by commas. The same tag and secret give the same text on
  // each tablet, so a change to this form would part registers that still use the old one.
  const membership = new Uint8Array(await crypto.subtle.digest('SHA-256', key)).join();
  // Manual address and aliases aren't named here, so the merge in configurePosPeers() leaves them
  // untouched.
  return { enabled: true, storeId, outletName, membership, cashierProof };
}

/** The outlet's main register, while it can be heard. */
export function mainRegister(): PosPeer | undefined {
  return heard.find(({ sameOutlet, available, state }) => sameOutlet && available && state?.localLan);
}

/** The other registers on the outlet's network. */
export const nearbyRegisters = {
  getPosPeerStatus: status,
  async configurePosPeers(options: PosPeerOptions) {
    const changes = await configure(options);
    await settings.change(before => ({ ...before, ...changes }));
    return status();
  },
  discoverPosPeers: status,
  async setPosPeerAlias({ deviceId, alias }: { deviceId: string; alias: string }) {
    // Both levels are copied, so the names of other registers and the remaining settings survive.
    await settings.change(before => ({ ...before, aliases: { ...before.aliases, [deviceId]: alias } }));
    return status();
  },
};

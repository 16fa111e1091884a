import type { PosPeer, PosPeerOptions, PosPeerStatus } from '../../../../src/bridge/bridge-records';
import { deviceRecord } from '../../device-record';
import { sendEvent } from '../connected-pages';
import { deviceId } from './offline-mode';

interface Settings {
  enabled: boolean;
  storeId?: number;
  outletName?: string;
  manualHost?: string;
  manualPort?: number;
  /** What other registers are called on this tablet. */
  aliases: Record<string, string>;
}

const settings = deviceRecord<Settings>('nearby-registers', { enabled: false, aliases: {} });

/** One register of the same outlet and one of a neighbour. */
const REGISTERS: PosPeer[] = [
  {
    deviceId: '5f0c1c8e-6a8e-4a55-9d6f-0a3f6f1f2b01',
    deviceName: 'Kasir 2',
    model: 'Tablet 10',
    host: '192.168.10.41',
    sameOutlet: true,
    authenticated: true,
    available: true,
    state: { pendingOrders: 0, pendingMutations: 0 },
  },
  {
    deviceId: '9a1b7d52-1d4b-4a0e-8a51-7c1d2e3f4a02',
    deviceName: 'Kasir Toko Sebelah',
    model: 'Tablet 8',
    host: '192.168.10.77',
    sameOutlet: false,
    relation: 'other_outlet',
    available: true,
  },
];

async function status(): Promise<PosPeerStatus> {
  const { aliases, ...kept } = await settings.read();
  const peers = kept.enabled
    ? REGISTERS.map(peer => ({
        ...peer,
        displayName: aliases[peer.deviceId] || peer.deviceName,
        lastSeenAt: Date.now(),
      }))
    : [];
  return {
    supported: true,
    ...kept,
    running: kept.enabled,
    deviceId: await deviceId(),
    deviceName: 'Kasir 1',
    listenPort: 8766,
    sameOutletCount: peers.filter(({ sameOutlet }) => sameOutlet).length,
    peers,
  };
}

/** The other registers on the outlet's network. */
export const nearbyRegisters = {
  getPosPeerStatus: status,
  async configurePosPeers(options: PosPeerOptions) {
    // The outlet's secret serves the link between registers, and nothing here needs it.
    const {
      secret: _secret,
      cashierProof: _proof,
      outletTag: _tag,
      ...kept
    } = options as Partial<Record<'secret' | 'cashierProof' | 'outletTag', string>> & PosPeerOptions;
    await settings.change(before => ({ ...before, ...kept }));
    const changed = await status();
    sendEvent('pos-peer-status', changed);
    return changed;
  },
  discoverPosPeers: status,
  async setPosPeerAlias({ deviceId, alias }: { deviceId: string; alias: string }) {
    await settings.change(before => ({ ...before, aliases: { ...before.aliases, [deviceId]: alias } }));
    return status();
  },
};

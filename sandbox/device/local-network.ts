import type { Context } from 'hono';
import type { PosPeer } from '../../src/bridge/bridge-records';

/** What a tablet tells the local network of itself. */
export interface Announcement {
  deviceId: string;
  deviceName: string;
  /** Same for all who hold the outlet's credential; empty for a register of no outlet. */
  membership: string;
  state: NonNullable<PosPeer['state']>;
}

interface Heard extends Announcement {
  at: number;
}

const SILENT_AFTER_MS = 8000;
const FORGOTTEN_AFTER_MS = 300_000;

/** A shop next door, which only shows that it is there. */
const NEXT_DOOR: PosPeer = {
  deviceId: '9a1b7d52-1d4b-4a0e-8a51-7c1d2e3f4a02',
  deviceName: 'Kasir Toko Sebelah',
  model: 'Tablet 8',
  host: '192.168.10.77',
  sameOutlet: false,
  relation: 'other_outlet',
  available: true,
};

/** Carries what the simulated tablets say to each other. */
export class LocalNetwork {
  private readonly heard = new Map<string, Heard>();

  /** A tablet announces itself and hears who else is there. */
  meet = async (c: Context): Promise<Response> => {
    const self = await c.req.json<Announcement>();
    const now = Date.now();
    this.heard.set(self.deviceId, { ...self, at: now });
    for (const [id, { at }] of this.heard) if (now - at > FORGOTTEN_AFTER_MS) this.heard.delete(id);
    const others = [...this.heard.values()].filter(({ deviceId }) => deviceId !== self.deviceId);
    const peers = others.map((other, place) => seenBy(self, other, `192.168.10.${41 + place}`));
    return c.json([...peers, { ...NEXT_DOOR, lastSeenAt: now }]);
  };
}

/** Only who holds the same credential gets to know how a register fares. */
function seenBy(self: Announcement, { at, membership, state, deviceId, deviceName }: Heard, host: string): PosPeer {
  const sameOutlet = membership !== '' && membership === self.membership;
  return {
    ...{ deviceId, deviceName, model: 'Tablet 10', host, sameOutlet, authenticated: sameOutlet, lastSeenAt: at },
    available: Date.now() - at < SILENT_AFTER_MS,
    ...(sameOutlet ? { state } : { relation: 'other_outlet' }),
  };
}

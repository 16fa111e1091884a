import { randomUUID } from 'node:crypto';
import type { Context } from 'hono';
import type { PosPeer } from '../../src/bridge/bridge-records';
import { ASKED_FOR } from './network-state';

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

/** What one tablet asks another. */
export interface Letter {
  id: string;
  question: string;
  content: unknown;
}

interface Mailbox {
  letters: Letter[];
  /** The tablet waits for the next one. */
  deliver?: (letter: Letter | undefined) => void;
}

const SILENT_AFTER_MS = 8000;
const FORGOTTEN_AFTER_MS = 300_000;
const FETCHED_WITHIN_MS = 1500;
const ANSWERED_WITHIN_MS = 8000;
const HELD_MS = 15_000;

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
  private readonly mailboxes = new Map<string, Mailbox>();
  private readonly answers = new Map<string, (answer: unknown) => void>();
  /** Who is signed in where a letter comes from. */
  private readonly askers = new Map<string, string>();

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

  /** 503 when the other tablet never got to know of it, 504 when it did and gave no answer. */
  ask = async (c: Context): Promise<Response> => {
    const { to, question, content } = await c.req.json<{ to: string; question: string; content: unknown }>();
    const letter = { id: randomUUID(), question, content };
    this.askers.set(letter.id, c.req.header('Cookie') ?? '');
    const mailbox = this.mailboxOf(to);
    const answered = new Promise<unknown>(resolve => this.answers.set(letter.id, resolve));
    mailbox.letters.push(letter);
    this.deliver(mailbox);
    await Promise.race([answered, pause(FETCHED_WITHIN_MS)]);
    const isUnread = mailbox.letters.includes(letter);
    if (isUnread) mailbox.letters.splice(mailbox.letters.indexOf(letter), 1);
    const answer = isUnread ? undefined : await Promise.race([answered, pause(ANSWERED_WITHIN_MS)]);
    this.answers.delete(letter.id);
    this.askers.delete(letter.id);
    if (answer === undefined) return c.json({}, isUnread ? 503 : 504);
    return c.json(answer as object);
  };

  /** Waits a while for the next question to this tablet. */
  fetchLetter = async (c: Context): Promise<Response> => {
    const mailbox = this.mailboxOf(c.req.query('device') ?? '');
    const letter = await new Promise<Letter | undefined>(resolve => {
      mailbox.deliver = resolve;
      setTimeout(resolve, HELD_MS);
      c.req.raw.signal.addEventListener('abort', () => resolve(undefined));
      this.deliver(mailbox);
    });
    if (!letter) delete mailbox.deliver;
    return letter ? c.json(letter) : c.body(null, 204);
  };

  answer = async (c: Context): Promise<Response> => {
    const { id, answer } = await c.req.json<{ id: string; answer: unknown }>();
    this.answers.get(id)?.(answer);
    return c.body(null, 204);
  };

  /** What a main register passes on is asked by the person at the other one, with their rights. */
  speakForAsker({ req }: Context): void {
    const letter = req.header(ASKED_FOR);
    if (letter) req.raw.headers.set('Cookie', this.askers.get(letter) ?? '');
  }

  private mailboxOf(device: string): Mailbox {
    const mailbox = this.mailboxes.get(device) ?? { letters: [] };
    this.mailboxes.set(device, mailbox);
    return mailbox;
  }

  private deliver(mailbox: Mailbox): void {
    if (!mailbox.deliver || !mailbox.letters.length) return;
    const { deliver } = mailbox;
    delete mailbox.deliver;
    deliver(mailbox.letters.shift());
  }
}

function pause(ms: number): Promise<undefined> {
  return new Promise(done => setTimeout(done, ms));
}

/** Only who holds the same credential gets to know how a register fares. */
function seenBy(self: Announcement, { at, membership, state, deviceId, deviceName }: Heard, host: string): PosPeer {
  const sameOutlet = membership !== '' && membership === self.membership;
  return {
    deviceId,
    deviceName,
    model: 'Tablet 10',
    host,
    sameOutlet,
    authenticated: sameOutlet,
    lastSeenAt: at,
    available: Date.now() - at < SILENT_AFTER_MS,
    ...(sameOutlet ? { state } : { relation: 'other_outlet' }),
  };
}

import { createHmac, randomBytes, randomUUID } from 'node:crypto';
import type { MiddlewareHandler } from 'hono';
import type { Permissions } from '../../src/shared/records';
import type { Account } from './accounts';
import type { RequestContext, Service } from './service';
import { ServiceError } from './service-error';

/** A proof lives twice as long, so that a new one is there in time. */
const RENEWED_EVERY_MS = 300_000;
const key = randomBytes(32);
const LINKED = 'linked-tablet';
const SECRET = 'outlet-secret';

interface Linked {
  person: number;
  until: number;
}

/** What these registers need to find their cashier, and what browsers send without a header of the page's. */
const ALWAYS_ANSWERED = [
  '/api/bootstrap',
  '/api/pos/presence',
  '/api/pos/local-grant',
  '/api/pos/device-mode',
  '/api/pos-peer-credential',
  '/api/pos/sync-request',
  '/api/order-events',
  '/api/usage',
];

/** Role profiles keep this switch among the rights. */
export function needsCashier(permissions: Permissions & { zazavevo_dependency?: { read?: unknown } }): boolean {
  return permissions.zazavevo_dependency?.read === true;
}

export function isCashier({ permissions }: Account): boolean {
  return !needsCashier(permissions) && permissions.pos?.read === true && permissions.payments?.create === true;
}

/** Shows the registers nearby that this person takes payments in the outlet. */
export function cashierProof({ now }: Service, { user }: Account, store: number): string {
  const until = (Math.floor(now() / RENEWED_EVERY_MS) + 2) * RENEWED_EVERY_MS;
  return signed(`${user.id}.${store}.${until}`);
}

/** Nobody vouches for themselves on another tablet. */
export function isProof({ now }: Service, { user }: Account, store: number | undefined, proof: unknown): boolean {
  const [person, outlet, until] = String(proof).split('.').map(Number);
  const isMeant = person !== user.id && (store === undefined || outlet === store) && until! > now();
  return isMeant && signed(`${person}.${outlet}.${until}`) === proof;
}

/** A tablet that is linked to its main register sees to it by itself that one is near. */
export function linkProof({ values }: Service, { user }: Account, until: number): string {
  const proof = randomUUID();
  values.set(LINKED, proof, { person: user.id, until } satisfies Linked);
  return proof;
}

function isLinkProof({ values, now }: Service, { user }: Account, proof: string | undefined): boolean {
  const linked = proof && values.get<Linked>(LINKED, proof);
  return !!linked && linked.person === user.id && linked.until > now();
}

function signed(text: string): string {
  return `${text}.${createHmac('sha256', key).update(text).digest('base64url')}`;
}

/** With what the registers of an outlet know each other, for good. */
export function outletSecret({ values }: Service, store: number): string {
  const known = values.get<string>(SECRET, String(store));
  if (known) return known;
  const secret = randomUUID();
  values.set(SECRET, String(store), secret);
  return secret;
}

/** A role that needs a cashier gets nothing done without one. */
export function besideCashier(service: Service): MiddlewareHandler<RequestContext> {
  return async (c, next) => {
    const proof = c.req.header('X-ZazaVevo-Cashier-Proof');
    const { account } = c.var;
    if (
      needsCashier(account.permissions) &&
      !ALWAYS_ANSWERED.includes(c.req.path) &&
      !isProof(service, account, undefined, proof) &&
      !isLinkProof(service, account, c.req.header('X-ZazaVevo-Local-Proof'))
    )
      throw new ServiceError(409, 'ZAZAVEVO_CASHIER_REQUIRED', 'This register needs a cashier of its outlet nearby.');
    await next();
  };
}

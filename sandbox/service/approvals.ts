/*
 * Issues and checks the tokens by which an admin lets one cashier do a guarded thing. `approve`
 * stores the leave under the digest of a fresh token; `requireApproval` and `revoke` digest the
 * token they are given to find the same entry. `approvedSettings` puts that check before changes
 * to register settings, and `adminWith` finds the admin to whom a PIN belongs.
 */
import type { MiddlewareHandler } from 'hono';
import type { ApprovalScope } from '../../src/shared/records';
import type { Account, UserRow } from './accounts';
import { newToken, secretMatches, tokenDigest } from './secrets';
import type { RequestContext, Service } from './service';
import { ServiceError } from './service-error';

/** An admin's leave for one cashier, and for what. */
interface Approval {
  user_id: number;
  scope: ApprovalScope;
  expires_time: number;
  admin_name: string;
}

const APPROVALS = 'admin-approval';
const MINUTES_5 = 300_000;
/** A price holds as long as its ticket, which may wait on a tablet without a network. */
const WEEK = 604_800_000;

const REGISTER_SETTINGS = new Set([
  '/api/cashier-profile',
  '/api/cashier-profile/sync-password',
  '/api/cashier-profile/printer-test',
  '/api/receipt-profile',
  '/api/lan-printers/check',
  '/api/lan-printers/discover',
  '/api/hardware/tcp-check',
]);

export function approve(
  { values, now }: Service,
  { user }: Account,
  scope: ApprovalScope,
  admin_name: string,
): Approval & { token: string } {
  const token = newToken();
  // If `now()` is 1,000,000, a settings approval ends at 1,300,000 and one for `order_price` at
  // 605,800,000.
  const approval: Approval = {
    user_id: user.id,
    scope,
    expires_time: now() + (scope === 'order_price' ? WEEK : MINUTES_5),
    admin_name,
  };
  // The token itself is not stored: the returned object alone carries it.
  values.set(APPROVALS, tokenDigest(token), approval);
  return { ...approval, token };
}

export function revoke({ values }: Service, token: string): void {
  values.remove(APPROVALS, tokenDigest(token));
}

/** Answers who approved. */
export function requireApproval(
  { values, now }: Service,
  { user }: Account,
  scope: ApprovalScope,
  token?: string,
): string {
  if (!token) throw new ServiceError(403, 'ADMIN_APPROVAL_REQUIRED', 'An admin has to approve this.');
  const approval = values.get<Approval>(APPROVALS, tokenDigest(token));
  // An unknown token leaves `approval` undefined and fails on the first comparison. Checking
  // doesn't use an approval up: it serves again until its time is reached or it is revoked.
  if (approval?.user_id !== user.id || approval.scope !== scope || approval.expires_time <= now())
    throw new ServiceError(403, 'ADMIN_APPROVAL_EXPIRED', 'This approval no longer holds. Ask for another one.');
  return approval.admin_name;
}

/** Who may not change a register's settings needs an admin's approval with each change. */
export function approvedSettings(service: Service): MiddlewareHandler<RequestContext> {
  return async (c, next) => {
    const { user, permissions } = c.var.account;
    // Staff need an approval even if their permissions include the update; other roles need one
    // only without that permission.
    const mayChange = user.role !== 'staff' && permissions.settings?.update === true;
    if (c.req.method !== 'GET' && REGISTER_SETTINGS.has(c.req.path) && !mayChange)
      requireApproval(service, c.var.account, 'settings', c.req.header('X-POS-Admin-Approval'));
    await next();
  };
}

/** Who approves with this PIN. Store admins need none of their own. */
export async function adminWith({ records }: Service, { user }: Account, pin: string): Promise<UserRow> {
  if (user.role === 'admin_store') return user;
  const admins = records
    .list<UserRow>('users', { company: user.company_id, where: { role: 'admin_store', active: true } })
    .filter(({ pos_pin_hash }) => pos_pin_hash);
  // PINs are tried in list order, so if two admins share one, the first is named.
  for (const admin of admins) if (await secretMatches(pin, admin.pos_pin_hash!)) return admin;
  const reason = admins.length
    ? 'This is not the PIN of an admin.'
    : 'No admin has a PIN yet. It is set in the back office, under Employees.';
  throw new ServiceError(403, 'INVALID_ADMIN_PIN', reason);
}

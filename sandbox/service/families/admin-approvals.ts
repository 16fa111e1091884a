/*
 * Exchanges the PIN of an admin for an approval token that a cashier's register can use, and takes
 * such a token back. The outlet is checked first, then adminWith finds who approves, and only then
 * is the approval made. The reply names that admin.
 */
import { requireStore } from '../access';
import type { Account, UserRow } from '../accounts';
import { approve, revoke } from '../approvals';
import { bodyFields } from '../request-body';
import { secretMatches } from '../secrets';
import { type Family, newRoutes, type Service } from '../service';
import { ServiceError } from '../service-error';

/** An admin approves with a PIN what a cashier may not do alone. */
export const adminApprovals: Family = service =>
  newRoutes()
    .post('/api/pos/admin-approval', async c => {
      const { account } = c.var;
      const { store_id, scope, pin, line } = await bodyFields(c);
      const store = requireStore(account, store_id);
      const admin = await adminWith(service, account, String(pin ?? ''));
      if (!admin) throw new ServiceError(403, 'INVALID_ADMIN_PIN', 'This is not the PIN of an admin.');
      const approval = approve(service, account, String(scope));
      // The line whose price becomes the menu's keeps it on its ticket too.
      const forLine = scope === 'menu_price' && line && approve(service, account, 'order_price').token;
      // When no second approval was made, forLine can be false or another empty value; undefined
      // keeps the key out of the JSON.
      const order_price_token = forLine || undefined;
      return c.json({ data: { ...approval, order_price_token, store_id: store, admin_name: admin.name } });
    })
    .delete('/api/pos/admin-approval', c => {
      revoke(service, c.req.header('X-POS-Admin-Approval') ?? '');
      return c.body(null, 204);
    });

/** Store admins need no PIN of their own. */
async function adminWith({ records }: Service, { user }: Account, pin: string): Promise<UserRow | undefined> {
  if (user.role === 'admin_store') return user;
  // Only active admins of the same company who have a PIN are left, which is what pos_pin_hash!
  // below relies on.
  const admins = records
    .list<UserRow>('users', { company: user.company_id })
    .filter(({ role, active, pos_pin_hash }) => role === 'admin_store' && active && pos_pin_hash);
  // Compared one by one up to the first match: if two admins share a PIN, the earlier in the list
  // is named.
  for (const admin of admins) if (await secretMatches(pin, admin.pos_pin_hash!)) return admin;
  return undefined;
}

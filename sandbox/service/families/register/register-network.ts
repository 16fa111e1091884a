/*
 * Grants a device its mode for a limited time, reports on the local service of an outlet, and sets
 * and checks the password for synchronizing. Each request resolves its outlet through requireStore
 * before it reads or writes. The password is kept in the service's values under the outlet, as a
 * hash: one request writes it, another compares against it, and the diagnostics tell only whether
 * it is there.
 */
import type { DeviceMode } from '../../../../src/shared/requests/service/registers';
import { networkOf } from '../../../printers/pretend-printers';
import { requireStore } from '../../access';
import { adminWith } from '../../approvals';
import { bodyFields } from '../../request-body';
import { hashSecret, secretMatches } from '../../secrets';
import { type Family, newRoutes } from '../../service';
import { ServiceError } from '../../service-error';
import { tryPrinters } from './lan-printing';

/**
 * Seven days of 86,400,000 ms each, so a grant expires 604,800,000 ms after the moment it is
 * given.
 */
const GRANT_MS = 7 * 86_400_000;
const SYNC_PASSWORD = 'sync-password';

/** How the registers of an outlet work together: which of them is the main one, and where the service stands. */
export const registerNetwork: Family = service => {
  const { values, now } = service;
  return newRoutes()
    .post('/api/pos/device-mode', async c => {
      const { account } = c.var;
      const { store_id, device_id, public_key, mode, pin } = await bodyFields(c);
      const store = requireStore(account, store_id)!;
      // For the role admin_store the left side is already false, so no PIN is compared and the
      // request ends in the 403.
      const admin = account.user.role !== 'admin_store' && (await adminWith(service, account, String(pin ?? '')));
      if (!admin) throw new ServiceError(403, 'INVALID_ADMIN_PIN', 'This is not the PIN of an admin.');
      const device = { store_id: store, device_id: String(device_id), public_key: String(public_key) };
      const grant = { ...device, user_id: account.user.id, expires: now() + GRANT_MS };
      return { data: { ...grant, mode: mode as DeviceMode } };
    })
    .get('/api/cashier-profile/diagnostics', c => {
      const store = requireStore(c.var.account, c.req.query('store_id'))!;
      return {
        data: {
          version: '2.4.0',
          local_service: true,
          system: 'Sandbox',
          interfaces: [{ address: `${networkOf(store)}2` }],
          sync_password_configured: values.get(SYNC_PASSWORD, store) !== undefined,
          printers: tryPrinters(service, store),
        },
      };
    })
    .put('/api/cashier-profile/sync-password', async c => {
      const { store_id, password } = await bodyFields(c);
      const store = requireStore(c.var.account, store_id)!;
      // The password is tested as text, so leading zeros count as digits: "0042" passes, "123" is
      // too short.
      if (!/^\d{4,12}$/.test(String(password)))
        throw new ServiceError(400, 'INVALID_SYNC_PASSWORD', 'The sync password has 4 to 12 digits.');
      values.set(SYNC_PASSWORD, store, await hashSecret(String(password)));
      return { data: {} };
    })
    .post('/api/cashier-profile/synchronize', async c => {
      const { store_id, password } = await bodyFields(c);
      const hash = values.get<string>(SYNC_PASSWORD, requireStore(c.var.account, store_id)!);
      // An outlet without a stored hash has nothing to compare with, and the request goes through
      // whatever password it brings.
      if (hash && !(await secretMatches(String(password ?? ''), hash)))
        throw new ServiceError(403, 'INVALID_SYNC_PASSWORD', 'This is not the sync password of the outlet.');
      return { data: {} };
    });
};

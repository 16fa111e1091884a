/*
 * Issues, lists and revokes the ordering codes that an outlet hands to guests. A code is a stored
 * row with a random public id, which the guest's link carries and by which a revoke finds it
 * again. Creating one needs the right to create orders, the outlet's switches on and a permitted
 * duration, checked in that order. Expiry is never written to the row but worked out when the
 * codes are listed.
 */
import { randomBytes } from 'node:crypto';
import type { Store } from '../../../../src/shared/records';
import { requireRight, requireStore } from '../../access';
import type { Row } from '../../demo/demo-business';
import { isSwitchedOn } from '../../outlet-settings';
import { qrPicture } from '../../qr-picture';
import { bodyFields } from '../../request-body';
import { type Family, newRoutes, type Service } from '../../service';
import { notFound, ServiceError } from '../../service-error';

/**
 * Both the choices that the config route offers and the check on a new code. 0 stands for a code
 * without an end.
 */
const HOURS = [0, 1, 2, 3, 4, 5, 6];

interface GuestCode extends Row {
  public_id: string;
  cashier_name: string;
  create_time: number;
  expires_time: number | null;
  duration_hours: number;
  status: 'active' | 'revoked';
}

/** What the office has set. Without orders from the table, there is nothing that a code could be for. */
function settingsOf(service: Service, store: number): { enabled: boolean; default_hours: number } {
  // The guest switch and both of these must be on; a single one that is off disables guest codes
  // for the outlet.
  const needed = ['qr.customer_ordering_enabled', 'online.dine_in_enabled'];
  const enabled =
    isSwitchedOn(service, store, 'qr.temporary_guest_enabled', false) &&
    needed.every(name => isSwitchedOn(service, store, name));
  const where = { store_id: store, scope: 'qr', key: 'temporary_guest_default_hours' };
  // Without a stored setting the default is 0, a code that doesn't end.
  return { enabled, default_hours: Number(service.records.first('settings', { where })?.value ?? 0) };
}

/** Ordering codes that cashiers hand to their guests. */
export const guestQr: Family = service =>
  newRoutes()
    .get('/api/temporary-guest-qr/config', c => {
      const store = requireStore(c.var.account, c.req.query('store_id'));
      const recent = service.records.list<GuestCode>('guest-codes', { store, sort: '-id' });
      // A code whose expires_time is null is never over, and one that ends exactly now isn't over
      // yet. A revoked code past its end is listed as expired too.
      const isOver = ({ expires_time }: GuestCode) => !!expires_time && expires_time < service.now();
      const rows = recent.map(code => ({ ...code, status: isOver(code) ? 'expired' : code.status }));
      return { data: { ...settingsOf(service, store ?? 0), allowed_hours: HOURS, recent: rows } };
    })
    .post('/api/temporary-guest-qr', async c => {
      requireRight(c.var.account, 'orders', 'create');
      const { store_id, duration_hours } = await bodyFields(c);
      const store = service.records.get<Store & Row>('stores', requireStore(c.var.account, store_id) ?? 0);
      const hours = Number(duration_hours);
      if (!store) throw notFound('This outlet');
      if (!settingsOf(service, store.id).enabled)
        throw new ServiceError(409, 'GUEST_QR_OFF', 'Guest QR is switched off for this outlet.');
      // A missing duration becomes NaN, which isn't in the list, and so is refused like 1.5 or 7.
      if (!HOURS.includes(hours)) throw new ServiceError(422, 'INVALID_DURATION', 'Choose up to 6 hours.');
      // Nine bytes make exactly 12 characters of base64url, which need no escaping in a link.
      const public_id = randomBytes(9).toString('base64url');
      const url = `http://localhost:${new URL(c.req.url).port}/menu/${store.public_id}?guest=${public_id}`;
      const create_time = service.now();
      // With 2 hours, expires_time lies 7,200,000 ms after create_time; with 0 it is null.
      const code = service.records.create<GuestCode>('guest-codes', {
        store_id: store.id,
        public_id,
        cashier_name: c.var.account.user.name,
        create_time,
        expires_time: hours ? create_time + hours * 3_600_000 : null,
        duration_hours: hours,
        status: 'active',
      });
      // Link and picture are added to the answer only; the stored row has just the public id.
      const more = { url, qr_data_url: qrPicture(url), store: { name: store.name } };
      c.status(201);
      return { data: { ...code, ...more, compatibility: { wechat_technical_ready: false } } };
    })
    .post('/api/temporary-guest-qr/:code/revoke', c => {
      const code = service.records.first<GuestCode>('guest-codes', { where: { public_id: c.req.param('code') } });
      // A code of an outlet outside the account gets the same answer as an unknown one, so the
      // caller can't tell that it exists.
      if (!code || !c.var.account.stores.some(({ id }) => id === code.store_id)) throw notFound('This code');
      service.records.change('guest-codes', code, { status: 'revoked' });
      return {};
    });

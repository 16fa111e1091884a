/*
 * Shows guests when an outlet has tables free and books one for them. Both routes first make sure
 * that the outlet takes online bookings, then check party and duration with the same rules. A
 * booking works out the availability again, because the times a guest chose from may be out of
 * date. Only a time and table category that are still free lead to a pending reservation, for
 * which a table is then held.
 */
import { randomInt } from 'node:crypto';
import type { OnlineOutletRules, Store } from '../../../../src/shared/records';
import { parseDate } from '../../../../src/shared/time/calendar-days';
import { DEFAULT_TIME_ZONE, wallClock } from '../../../../src/shared/time/wall-clock';
import { refuseBlocked } from '../../blocked-contacts';
import { emailKey } from '../../contact-keys';
import type { Row } from '../../demo/demo-business';
import { visitingMember } from '../../member-visits';
import { bodyFields, queryOf } from '../../request-body';
import { guestAvailability, holdTable, type ReservationRow, takesOnlineBookings } from '../../reservations';
import { type Family, newRoutes, type Service } from '../../service';
import { ServiceError } from '../../service-error';
import type { Fields } from '../../store/records';
import { checkedPhone } from './membership/member-sign-in';
import { publicStore } from './menu/public-menu';

/** Guests book from the same places as the register. */
export const guestReservations: Family = service => {
  const { records } = service;
  return newRoutes()
    .get('/api/public/store/:publicId/reservation-availability', c => {
      const store = publicStore(service, c);
      requireOpen(service, store);
      const { date = '', party_size, duration_minutes } = queryOf(c);
      if (!parseDate(date)) throw new ServiceError(422, 'DATE', 'Choose another date.');
      return {
        data: guestAvailability(service, store, { date, ...partyOf({ party_size, duration_minutes }) }),
      };
    })
    .post('/api/public/store/:publicId/reservations', async c => {
      const store = publicStore(service, c);
      requireOpen(service, store);
      const body = await bodyFields(c);
      const { people, minutes } = partyOf(body);
      // The trimmed name must have 1 to 120 characters; a longer one is refused, while the notes
      // further down are merely cut at 500.
      const customer_name = String(body.customer_name ?? '').trim();
      if (!customer_name || customer_name.length > 120) throw new ServiceError(422, 'NAME', 'Enter your name.');
      const customer_phone = checkedPhone(body.customer_phone);
      const customer_email = emailKey(body.customer_email);
      refuseBlocked(service, store.id, { phone: customer_phone, email: customer_email });
      // Becomes NaN if missing or unreadable. The date below then falls back to time 0, and since
      // NaN equals no slot's time, the request ends as SLOT_FULL.
      const reservation_time = Number(body.reservation_time);
      const table_category = body.table_category ? String(body.table_category) : null;
      // The calendar day in the outlet's time zone, not in UTC: late in the evening the two can
      // differ, and the slots of the wrong day would be searched.
      const date = wallClock(reservation_time || 0, store.timezone ?? DEFAULT_TIME_ZONE).slice(0, 10);
      const { slots } = guestAvailability(service, store, { date, people, minutes });
      const slot = slots.find(({ time, available }) => available && time === reservation_time);
      // A choice without a category counts as null, so that it matches a guest who named none.
      const choice = slot?.choices.find(one => one.available && (one.table_category ?? null) === table_category);
      if (!choice) throw new ServiceError(409, 'SLOT_FULL', 'This time was just taken. Choose another one.');
      const public_id = newReference(service);
      // The reservation is created first because holdTable needs its row; the two belong together,
      // as a booking without its table would be of no use.
      records.together(() => {
        const row = records.create('reservations', {
          company_id: store.company_id,
          store_id: store.id,
          public_id,
          status: 'pending',
          customer_name,
          customer_phone,
          customer_email,
          notes: String(body.notes ?? '').slice(0, 500),
          party_size: people,
          duration_minutes: minutes,
          reservation_time,
          table_category,
          member_id: visitingMember(service, c, store)?.id ?? null,
        }) as ReservationRow;
        // An outlet may have no such row or no table_ids in it; holdTable then gets undefined.
        const online = records.get<Row & { rules?: Partial<OnlineOutletRules> }>('online-outlets', store.id);
        holdTable(service, row, online?.rules?.table_ids);
      });
      c.status(201);
      return { data: { public_id } };
    });
};

function requireOpen(service: Service, { id }: Store): void {
  if (!takesOnlineBookings(service, id))
    throw new ServiceError(422, 'RESERVATIONS_OFF', 'Tables cannot be booked online here. Please call the outlet.');
}

/**
 * Takes query strings and body values alike: "4" and 4 both give 4. A missing value becomes NaN
 * and is refused, as are 0, 2.5 and 1001 people, or a stay of 75 minutes.
 */
function partyOf({ party_size, duration_minutes }: Fields): { people: number; minutes: number } {
  const [people, minutes] = [Number(party_size), Number(duration_minutes)];
  if (!Number.isInteger(people) || people < 1 || people > 1000)
    throw new ServiceError(422, 'PARTY_SIZE', 'Enter the number of people.');
  if (![60, 90, 120, 180].includes(minutes)) throw new ServiceError(422, 'DURATION', 'Choose how long you will stay.');
  return { people, minutes };
}

/** Without letters and digits that are read for one another. */
const SIGNS = '23456789ABCDEFGHJKMNPQRSTUVWXYZ';

/**
 * Seven signs out of 31 give about 27.5 billion references, such as "R-7KM2XQ9". One that is
 * already taken, at whichever outlet, is dropped and another is drawn.
 */
function newReference({ records }: Service): string {
  const reference = `R-${Array.from({ length: 7 }, () => SIGNS[randomInt(SIGNS.length)]).join('')}`;
  return records.first('reservations', { where: { public_id: reference } })
    ? newReference({ records } as Service)
    : reference;
}

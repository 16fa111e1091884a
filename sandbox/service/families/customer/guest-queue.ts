/*
 * Tells guests what an outlet offers for ordering, shows how many parties wait in its queue, and
 * hands out queue numbers. An entry stores its business day and the serial its number begins with,
 * and the next number is worked out from the entries that share both. The waiting counts leave out
 * entries of other days through isOfToday, which other code can use too.
 */
import type { Store } from '../../../../src/shared/records';
import { businessDate } from '../../../../src/shared/time/business-date';
import { refuseBlocked } from '../../blocked-contacts';
import type { Row } from '../../demo/demo-business';
import { bodyFields } from '../../request-body';
import { type Family, newRoutes, type Service } from '../../service';
import { notFound, ServiceError } from '../../service-error';
import { orderingRules } from './menu/ordering-rules';
import { publicStore } from './menu/public-menu';

type QueueRules = Row & { active?: boolean; note?: string };
/**
 * The code is the printed form of serial and number, such as "Q-07"; the number is kept apart so
 * that it can be sorted.
 */
type EntryRow = Row & { code: string; number?: number };
type QueueCategoryRow = Row & { name: string; data: { serial: string; min_people: number; max_people: number } };

/** What numbers begin with where an outlet has no kinds of tables. */
const PLAIN_SERIAL = 'Q';

/** Numbers begin anew each business day: who never came yesterday would be taken for somebody of today. */
export function isOfToday({ records, now }: Service, { store_id, create_time, day }: Row & { day?: string }): boolean {
  const outlet = records.get<Store & Row>('stores', store_id ?? 0) ?? {};
  // A stored day wins; an entry without one is dated by its creation time. Both sides are worked
  // out for the same outlet, so they can be compared.
  return (day ?? businessDate(Number(create_time), outlet)) === businessDate(now(), outlet);
}

/** Whether an outlet takes orders now, and its queue: a number is the entry that the register's inbox lists. */
export const guestQueue: Family = service => {
  const { records, now } = service;
  const categoriesOf = (store: number) =>
    records.list<QueueCategoryRow>('queue-categories', { store, sort: 'sort_order' });
  return newRoutes()
    .get('/api/public/store/:publicId/ordering-availability', c => {
      // The two pickup settings are taken out of the rest and regrouped, so other rules do not
      // reach guests.
      const { outlet, delivery, ...rules } = orderingRules(service, publicStore(service, c));
      const pickup = { enabled: rules.pickup_enabled, offline_payment: rules.pickup_offline_payment };
      return { data: { outlet, pickup, delivery } };
    })
    .get('/api/public/store/:publicId/queue', c => {
      const { id: store } = publicStore(service, c);
      // The rules are stored under the outlet's own id. An outlet without such a row counts as
      // closed, with no note.
      const { active = false, note = '' } = records.get<QueueRules>('queue-rules', store) ?? {};
      const categories = categoriesOf(store).map(({ id, name, data: { min_people, max_people } }) => {
        const entries = records.list('queue-entries', { store, where: { status: 'waiting', category_id: id } });
        // Entries still marked as waiting from an earlier day must not lengthen today's queue.
        const waiting = entries.filter(entry => isOfToday(service, entry)).length;
        return { id, name, min_people, max_people, waiting };
      });
      return { data: { active: !!active, note, categories } };
    })
    .post('/api/public/store/:publicId/queue', async c => {
      const outlet = publicStore(service, c);
      const { id: store, company_id } = outlet;
      const { category_id, name, phone, party_size, notes = '' } = await bodyFields(c);
      if (!records.get('queue-rules', store)?.active)
        throw new ServiceError(409, 'QUEUE_CLOSED', 'Queue is not active');
      if (!String(name ?? '').trim() || !String(phone ?? '').trim())
        throw new ServiceError(422, 'MISSING_FIELD', 'Enter your name and phone number.');
      refuseBlocked(service, store, { phone });
      const categories = categoriesOf(store);
      const category = categories.find(({ id }) => id === Number(category_id));
      // With table types set up, the guest must name one of them. Without any, a category_id that
      // is sent has no effect and the entry is stored with null.
      if (categories.length && !category) throw notFound('This table type');
      // Without a table type the serial is "Q" and parties of 1 to 100 are taken.
      const { serial = PLAIN_SERIAL, min_people = 1, max_people = 100 } = category?.data ?? {};
      const people = Number(party_size);
      // Both limits are included: a type for 2 to 4 people takes 2 and 4, but not 5 or 2.5.
      if (!Number.isInteger(people) || people < min_people || people > max_people)
        throw new ServiceError(422, 'PARTY_SIZE', 'Choose a table type for your number of people.');
      const day = businessDate(now(), outlet);
      // The highest number of this day and serial; table types with the same serial share one run
      // of numbers. Nothing is awaited from here until the entry is created, so two guests cannot
      // be given the same number.
      const last = records.first<EntryRow>('queue-entries', { store, where: { day, serial }, sort: '-number' });
      const number = Number(last?.number ?? 0) + 1;
      // The first of the day is 01, after 9 comes 10, and 100 is written in full.
      const ticket = `${serial}-${String(number).padStart(2, '0')}`;
      // Day, serial and number have to be stored along with the code, because the lookup above
      // finds the last entry by them.
      records.create('queue-entries', {
        company_id,
        store_id: store,
        category_id: category?.id ?? null,
        status: 'waiting',
        code: ticket,
        name,
        phone,
        party_size: people,
        notes,
        day,
        serial,
        number,
      });
      c.status(201);
      return { data: { ticket } };
    });
};

/*
 * Runs the booking rules against an in-memory service filled with the demo business. The helpers
 * book and change write a row and pass it through keepBooking in one transaction, then read back
 * what was stored. The tests share one service, so bookings of earlier tests remain, and times or
 * outlets are chosen to keep them apart.
 */
import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { demoBusiness } from './demo/demo-business';
import { openService } from './open-service';
import { keepBooking, type ReservationRow } from './reservations';
import type { Service } from './service';

/**
 * Months count from 0, so this is 5 January, 12:00 UTC, which is 19:00 in Jakarta.
 */
const EVENING = Date.UTC(2027, 0, 5, 12);
const HOUR = 3_600_000;

let service: Service;
let close: () => void;
before(async () => {
  ({ service, close } = await openService(':memory:', demoBusiness()));
});
after(() => close());

const book = (more: Partial<ReservationRow> = {}) =>
  service.records.together(() => {
    const usual = { company_id: 1, store_id: 1, status: 'pending' as const, party_size: 2, reservation_time: EVENING };
    const row = service.records.create('reservations', { ...usual, ...more }) as ReservationRow;
    // The row exists before it is checked, so together must undo it when this throws: the first
    // test relies on a refused booking holding no place.
    keepBooking(service, row);
    return service.records.get<ReservationRow>('reservations', row.id)!;
  });
const change = ({ id }: ReservationRow, fields: Partial<ReservationRow>) =>
  service.records.together(() => {
    const known = service.records.get<ReservationRow>('reservations', id)!;
    // The row as it was goes along, since keepBooking compares status and place with it.
    keepBooking(service, service.records.change('reservations', known, fields) as ReservationRow, known);
    return service.records.get<ReservationRow>('reservations', id)!;
  });

test('a booking has one place, and takes its steps in order', () => {
  const large = { auto_assign_tables: true, party_size: 9, table_category: 'Rombongan' };
  const first = book(large);
  assert.throws(() => book(large), /was just taken/);
  change(first, { status: 'cancelled' });
  const second = book(large);
  // A cancelled booking has no next step, so it can't return although its time is taken by now.
  assert.throws(() => change(first, { status: 'confirmed' }), /Somebody else has changed/);
  change(second, { status: 'confirmed', notes: 'By the window' });

  // The second booking ends at exactly this time, which is no overlap. Half an hour earlier the
  // two would meet.
  const later = book({ ...large, reservation_time: EVENING + HOUR });
  assert.throws(() => change(later, { reservation_time: EVENING + HOUR / 2 }), /was just taken/);
  const small = book({ auto_assign_tables: true, table_category: 'Meja kecil' });
  // Eight guests don't fit the small category, so another one that seats them is tried, and it is
  // full. Five find room in Meja keluarga.
  assert.throws(() => change(small, { party_size: 8 }), /was just taken/);
  assert.equal(change(small, { party_size: 5 }).table_category, 'Meja keluarga');
  assert.throws(() => book({ ...large, table_category: 'Meja kecil' }), /not for so many/);
});

test('the office gives no table to two bookings at a time', () => {
  const table = service.records.first('tables', { store: 1 })!;
  // Three hours on, the bookings of the first test are over; the last ended two hours after
  // EVENING.
  const at = { reservation_time: EVENING + 3 * HOUR, table_id: table.id };
  assert.deepEqual(book(at).table_names, [table.name]);
  assert.throws(() => book(at), /This table is booked/);
  const other = book({ ...at, table_id: null });
  assert.throws(() => change(other, { table_id: table.id }), /This table is booked/);
});

test('a booking for one of several categories gets no table of another one', () => {
  const { records } = service;
  const own = { company_id: 1, store_id: 77 };
  records.create('stores', { id: 77, company_id: 1, name: 'Driving school', timezone: 'Asia/Jakarta' });
  const area = records.create('table-groups', { ...own, name: 'Car C' });
  for (const name of ['Car A (Budi)', 'Car B (Sri)']) records.create('tables', { ...own, name, capacity: 2 });
  records.create('tables', { ...own, name: 'Van', capacity: 4, table_group_id: area.id });
  // Each category seats one guest, so party size can't tell them apart. A capacity of 2 lets a
  // second Car B pass the count of places, and only the lack of a table shows.
  const categories = ['Car A', 'Car B', 'Car C', 'Truck'].map(name => ({
    ...{ name, min_people: 1, max_people: 2, capacity: 2 },
  }));
  records.create('settings', { ...own, scope: 'reservation', key: 'rules', value: { table_categories: categories } });
  const tables = (table_category: string) =>
    book({ ...own, auto_assign_tables: true, party_size: 1, table_category }).table_names ?? [];
  // Car C finds the van by its area's name. Truck matches no table and gets none, though Car A is
  // free, and the second Car B finds its only table taken.
  assert.deepEqual(['Car B', 'Car C', 'Truck', 'Car B', 'Car A'].map(tables), [
    ['Car B (Sri)'],
    ['Van'],
    [],
    [],
    ['Car A (Budi)'],
  ]);
});

test('guests may call where nothing is booked online', () => {
  const rules = service.records.first('settings', { where: { store_id: 1, scope: 'reservation', key: 'rules' } })!;
  // The other rules are kept; only online booking is switched off, which holdTable doesn't look
  // at.
  service.records.change('settings', rules, { value: { ...(rules.value as object), active: false } });
  assert.ok(book({ auto_assign_tables: true, reservation_time: EVENING - 5 * HOUR }).table_id);
});

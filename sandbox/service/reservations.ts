import type {
  GuestAvailability,
  Reservation,
  ReservationAvailability,
  ReservationRules,
  Store,
  Table,
  TableCategory,
  TableGroup,
  Weekday,
} from '../../src/shared/records';
import { addDays } from '../../src/shared/time/calendar-days';
import { DEFAULT_TIME_ZONE, epochAt, wallClock } from '../../src/shared/time/wall-clock';
import type { Row } from './demo/demo-business';
import { isSwitchedOn } from './outlet-settings';
import type { Service } from './service';
import { ServiceError } from './service-error';

export type ReservationRow = Reservation & Row & { public_id?: string };

const MINUTE_MS = 60_000;
const HOUR_MS = 60 * MINUTE_MS;
const DAY_MS = 24 * HOUR_MS;
/** So much ahead of their time, guests are taken for those who booked. */
const EARLY_MS = 15 * MINUTE_MS;
const HOLDS: readonly string[] = ['pending', 'confirmed', 'seated'];

/** The life of a booking. What has ended is booked anew. */
const NEXT: Partial<Record<Reservation['status'], readonly Reservation['status'][]>> = {
  pending: ['confirmed', 'seated', 'cancelled'],
  confirmed: ['seated', 'no_show', 'cancelled'],
  seated: ['completed'],
};

/** What decides whether there is a place. */
const PLACED = ['reservation_time', 'duration_minutes', 'party_size', 'table_category', 'table_id'] as const;

const USUAL: ReservationRules = {
  active: true,
  weekdays: [0, 1, 2, 3, 4, 5, 6],
  advance_days: 14,
  start_time: '09:00',
  end_time: '21:00',
  capacity_per_slot: 10,
};

/** When and for whom an outlet keeps tables. */
export function reservationRules({ records }: Service, store: number): ReservationRules {
  const where = { store_id: store, scope: 'reservation', key: 'rules' };
  return { ...USUAL, ...(records.first('settings', { where })?.value as Partial<ReservationRules> | undefined) };
}

export function takesOnlineBookings(service: Service, store: number): boolean {
  return reservationRules(service, store).active && isSwitchedOn(service, store, 'sales.reservations_enabled');
}

/** Without categories, the outlet as a whole is one. */
function categoriesOf({ table_categories = [], capacity_per_slot }: ReservationRules): TableCategory[] {
  const whole = { name: 'Any table', min_people: 1, max_people: 1000, capacity: capacity_per_slot };
  return table_categories.length ? table_categories : [whole];
}

/** What is left of each category in the hour from that time on. */
export function availabilityAt(service: Service, store: number, time?: number): ReservationAvailability {
  const rules = reservationRules(service, store);
  const held = time === undefined ? [] : heldBetween(service, store, time, time + HOUR_MS);
  return {
    rules: { start_time: rules.start_time, end_time: rules.end_time },
    categories: placesLeft(rules, held, time ?? 0),
  };
}

type PlacesLeft = ReservationAvailability['categories'];

/** What is left of each category for as long as guests would sit there. */
function placesLeft(rules: ReservationRules, held: ReservationRow[], time: number, minutes = 60): PlacesLeft {
  const categories = categoriesOf(rules);
  const arrivals = held.map(row => row.reservation_time).filter(at => at > time && at < time + minutes * MINUTE_MS);
  const sittings = [time, ...arrivals].map(at => held.filter(row => row.reservation_time <= at && endOf(row) > at));
  return categories.map(category => {
    const { name, min_people, max_people, capacity } = category;
    const taken = sittings.map(rows => rows.filter(row => categoryOf(row, categories) === category).length);
    return { name, min_people, max_people, remaining: capacity - Math.max(...taken) };
  });
}

/** A booking without a category takes a place where its guests fit. */
function categoryOf(row: ReservationRow, categories: TableCategory[]): TableCategory | undefined {
  return categories.find(({ name }) => name === row.table_category) ?? categories.find(one => seats(one, row));
}

function seats({ min_people, max_people }: TableCategory, { party_size }: ReservationRow): boolean {
  return party_size >= min_people && party_size <= max_people;
}

function endOf({ reservation_time, duration_minutes }: ReservationRow): number {
  return reservation_time + (duration_minutes || 60) * MINUTE_MS;
}

/** The bookings that keep a table in that time. */
function heldBetween({ records }: Service, store: number, from: number, below: number): ReservationRow[] {
  // The longest begin hours before.
  const where = { reservation_time: { from: from - DAY_MS, below }, status: HOLDS };
  return records.list<ReservationRow>('reservations', { store, where }).filter(row => endOf(row) > from);
}

/** What guests can book on a day, by the outlet's clock. */
export function guestAvailability(
  service: Service,
  { id: store, timezone = DEFAULT_TIME_ZONE }: Store,
  asked: { date: string; people: number; minutes: number },
): GuestAvailability {
  const { date, people, minutes } = asked;
  const rules = reservationRules(service, store);
  const today = wallClock(service.now(), timezone).slice(0, 10);
  const max_date = addDays(today, rules.advance_days)!;
  const weekday = new Date(`${date}T12:00:00Z`).getUTCDay() as Weekday;
  const isBookable = date >= today && date <= max_date && rules.weekdays.includes(weekday);
  const [first, last] = [rules.start_time, rules.end_time].map(clock => epochAt(`${date}T${clock}`, timezone)) as [
    number,
    number,
  ];
  const held = isBookable ? heldBetween(service, store, first, last + minutes * MINUTE_MS) : [];
  const slots: GuestAvailability['slots'] = [];
  for (let time = first; isBookable && time <= last; time += HOUR_MS) {
    if (time <= service.now()) continue;
    const choices = placesLeft(rules, held, time, minutes).map(({ name, remaining, min_people, max_people }) => ({
      ...(rules.table_categories?.length
        ? { key: name, name, table_category: name }
        : { key: 'auto', name: 'Any available table' }),
      min_people,
      max_people,
      remaining: Math.max(0, remaining),
      available: remaining > 0 && people >= min_people && people <= max_people,
    }));
    const clock = (at: number) => wallClock(at, timezone).slice(11, 16);
    slots.push({
      time,
      start: clock(time),
      end: clock(time + minutes * MINUTE_MS),
      choices,
      available: choices.some(({ available }) => available),
    });
  }
  return { today, max_date, weekdays: rules.weekdays, timezone, slots };
}

/** The party that is expected at a table, or sits there: what it orders by phone belongs to its booking. */
export function bookingAt(service: Service, store: number, table: number): ReservationRow | undefined {
  const [now, soon] = [service.now(), service.now() + EARLY_MS];
  const held = heldBetween(service, store, now, soon).filter(row => row.table_id === table);
  return held.find(({ status }) => status === 'seated') ?? held.find(({ status }) => status === 'confirmed');
}

/** Follows what registers and the office write: a booking takes one step after the other, and has a place of its own. */
export function keepBooking(service: Service, row: ReservationRow, before?: ReservationRow): void {
  if (before && before.status !== row.status && !NEXT[before.status ?? 'pending']?.includes(row.status))
    throw new ServiceError(409, 'RESERVATION_CHANGED', 'Somebody else has changed this reservation. Look at it again.');
  if (!HOLDS.includes(row.status)) return;
  if (!before && row.auto_assign_tables) holdTable(service, row);
  else if (!before || PLACED.some(name => row[name] !== before[name])) keepPlace(service, row);
}

function keepPlace(service: Service, row: ReservationRow): void {
  const { records } = service;
  const categories = categoriesOf(reservationRules(service, Number(row.store_id)));
  const known = categories.find(({ name }) => name === row.table_category);
  // More guests may need another kind of table.
  const table_category = known && !seats(known, row) ? categories.find(one => seats(one, row))?.name : known?.name;
  const table = records.get<Table & Row>('tables', row.table_id ?? 0);
  const placed = { table_category: table_category ?? row.table_category, table_names: table ? [table.name] : [] };
  requirePlace(service, records.change('reservations', row, placed) as ReservationRow);
}

/**
 * Refuses what can't be kept, and finds the guests a table that is free while they are there: any, or one of those that
 * the outlet offers online, if it has chosen some.
 */
export function holdTable(service: Service, row: ReservationRow, offered?: number[] | null): void {
  const { records } = service;
  const store = Number(row.store_id);
  const rules = reservationRules(service, store);
  const outlet = records.get<Store & Row>('stores', store);
  const clock = wallClock(row.reservation_time, outlet?.timezone ?? DEFAULT_TIME_ZONE).slice(11, 16);
  if (clock < rules.start_time || clock > rules.end_time)
    throw new ServiceError(422, 'NOT_BOOKABLE', 'No table can be booked for this time.');
  const categories = categoriesOf(rules);
  const category = categoryOf(row, categories);
  if (!category || !seats(category, row))
    throw new ServiceError(422, 'PARTY_SIZE', 'These tables are not for so many people.');
  const taken = requirePlace(service, row).map(({ table_id }) => table_id);
  const free = records
    .list<Table & Row>('tables', { store })
    .filter(
      ({ id, capacity = 4 }) =>
        !taken.includes(id) && capacity >= row.party_size && (!offered?.length || offered.includes(id)),
    )
    .sort((one, other) => (one.capacity ?? 4) - (other.capacity ?? 4));
  const areaOf = ({ table_group_id }: Table) =>
    records.get<TableGroup & Row>('table-groups', table_group_id ?? 0)?.name;
  const own = free.find(table => [table.name, areaOf(table)].some(name => isNamedAfter(name, category)));
  // Where the number of guests doesn't tell the categories apart, any other table may be one of another category.
  const isChoice = !!row.table_category && categories.filter(one => seats(one, row)).length > 1;
  const table = own ?? (isChoice ? undefined : free[0]);
  if (table) records.change('reservations', row, { table_id: table.id, table_names: [table.name] });
}

/** Categories have no tables of their own: "Car B (Sri)" is one of "Car B", "Car 10" none of "Car 1". */
function isNamedAfter(name = '', category: TableCategory): boolean {
  const [whole, start] = [name, category.name].map(text => text.trim().toLowerCase()) as [string, string];
  return !!start && whole.startsWith(start) && !/^[\p{L}\p{N}]/u.test(whole.slice(start.length));
}

/** The other bookings of that time, if they leave a place for this one. */
function requirePlace(service: Service, row: ReservationRow): ReservationRow[] {
  const store = Number(row.store_id);
  const rules = reservationRules(service, store);
  const held = heldBetween(service, store, row.reservation_time, endOf(row));
  const category = categoryOf(row, categoriesOf(rules));
  const left = placesLeft(rules, held, row.reservation_time, row.duration_minutes || 60);
  // The row itself is counted already.
  if (left.some(({ name, remaining }) => name === category?.name && remaining < 0))
    throw new ServiceError(409, 'SLOT_FULL', 'This time was just taken. Choose another one.');
  const others = held.filter(({ id }) => id !== row.id);
  if (row.table_id && others.some(({ table_id }) => table_id === row.table_id))
    throw new ServiceError(409, 'TABLE_TAKEN', 'This table is booked at that time. Choose another one.');
  return others;
}

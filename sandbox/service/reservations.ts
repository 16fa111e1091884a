import type {
  Reservation,
  ReservationAvailability,
  ReservationRules,
  Store,
  Table,
  TableCategory,
} from '../../src/shared/records';
import { wallClock } from '../../src/shared/wall-clock';
import type { Row } from './demo/demo-business';
import type { Service } from './service';
import { ServiceError } from './service-error';

type ReservationRow = Reservation & Row;

const HOUR_MS = 3_600_000;
const HOLDS: readonly string[] = ['pending', 'confirmed', 'seated'];

const USUAL: ReservationRules = {
  ...{ active: true, weekdays: [0, 1, 2, 3, 4, 5, 6], advance_days: 14 },
  ...{ start_time: '09:00', end_time: '21:00', capacity_per_slot: 10 },
};

/** When and for whom an outlet keeps tables. */
export function reservationRules({ records }: Service, store: number): ReservationRules {
  const where = { store_id: store, scope: 'reservation', key: 'rules' };
  return { ...USUAL, ...(records.first('settings', { where })?.value as Partial<ReservationRules> | undefined) };
}

/** Without categories, the outlet as a whole is one. */
function categoriesOf({ table_categories = [], capacity_per_slot }: ReservationRules): TableCategory[] {
  const whole = { name: 'Any table', min_people: 1, max_people: 1000, capacity: capacity_per_slot };
  return table_categories.length ? table_categories : [whole];
}

/** What is left of each category in the hour of that time. */
export function availabilityAt(service: Service, store: number, time?: number): ReservationAvailability {
  const rules = reservationRules(service, store);
  const slot = time === undefined ? undefined : Math.floor(time / HOUR_MS);
  const taken = slot === undefined ? [] : heldIn(service, store, slot);
  return {
    rules: { start_time: rules.start_time, end_time: rules.end_time },
    categories: categoriesOf(rules).map(({ name, min_people, max_people, capacity }) => ({
      ...{ name, min_people, max_people },
      remaining: capacity - taken.filter(({ table_category }) => table_category === name).length,
    })),
  };
}

function heldIn({ records }: Service, store: number, slot: number): ReservationRow[] {
  const from = slot * HOUR_MS;
  const rows = records.list<ReservationRow>('reservations', { store });
  return rows.filter(
    ({ status, reservation_time }) =>
      HOLDS.includes(status) && reservation_time >= from && reservation_time < from + HOUR_MS,
  );
}

/** Refuses what can't be kept, and finds the guests a table that is free in that hour. */
export function holdTable(service: Service, row: ReservationRow): void {
  const { records } = service;
  const store = Number(row.store_id);
  const rules = reservationRules(service, store);
  const outlet = records.get<Store & Row>('stores', store);
  const clock = wallClock(row.reservation_time, outlet?.timezone ?? 'Asia/Jakarta').slice(11, 16);
  if (!rules.active || clock < rules.start_time || clock > rules.end_time)
    throw new ServiceError(422, 'NOT_BOOKABLE', 'No table can be booked for this time.');
  const category = availabilityAt(service, store, row.reservation_time).categories.find(
    ({ name }) => name === row.table_category,
  );
  // The row itself is counted already.
  if (category && category.remaining < 0)
    throw new ServiceError(409, 'SLOT_FULL', 'This time was just taken. Choose another one.');
  const taken = heldIn(service, store, Math.floor(row.reservation_time / HOUR_MS)).map(({ table_id }) => table_id);
  const free = records
    .list<Table & Row>('tables', { store })
    .filter(({ id, capacity = 4 }) => !taken.includes(id) && capacity >= row.party_size)
    .sort((one, other) => (one.capacity ?? 4) - (other.capacity ?? 4))[0];
  if (free) records.change('reservations', row, { table_id: free.id, table_names: [free.name] });
}

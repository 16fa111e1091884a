/*
 * Gives each outlet one row of booking rules and the same eight bookings, told relative to today.
 * Each booking takes its table out of a shrinking list, and the status of today's bookings follows
 * the clock. The rules also supply the name of the table category, which a booking picks by its
 * index.
 */
import type { Reservation, ReservationRules } from '../../../src/shared/records';
import { floorOf } from './floor';
import type { MoreRows } from './more-rows';
import { DAY_MS, HOUR_MS, midnightBefore } from './tills';

const rules: ReservationRules = {
  active: true,
  weekdays: [1, 2, 3, 4, 5, 6, 0],
  advance_days: 14,
  start_time: '09:00',
  end_time: '21:00',
  capacity_per_slot: 10,
  table_categories: [
    { name: 'Meja kecil', min_people: 1, max_people: 2, capacity: 4 },
    { name: 'Meja keluarga', min_people: 3, max_people: 6, capacity: 3 },
    { name: 'Rombongan', min_people: 7, max_people: 20, capacity: 1 },
  ],
};

/** By the day from today and the hour. Those of today whose hour has come are there, or have been. */
const guests: [
  name: string,
  people: number,
  category: number,
  day: number,
  hour: number,
  status: Reservation['status'],
  notes: string,
][] = [
  ['Ibu Melati', 4, 1, 0, 19, 'pending', 'Dekat jendela'],
  ['Bapak Surya', 2, 0, 1, 18, 'pending', ''],
  ['Kantor Cendana', 8, 2, 3, 12, 'confirmed', 'Makan siang kantor, minta menu paket'],
  ['Citra Pelangi', 2, 0, 0, 17, 'confirmed', ''],
  ['Damar Senja', 5, 1, -1, 19, 'no_show', ''],
  ['Elok Samudera', 4, 1, 0, 13, 'confirmed', 'Ulang tahun, kue sudah dititip'],
  ['Fajar Rimba', 2, 0, 0, 10, 'confirmed', ''],
  ['Gita Embun', 3, 1, 1, 16, 'cancelled', 'Hujan deras'],
];
const STAY = 2 * HOUR_MS;

/** Who has booked a table, and by which rules. */
export const reservations: MoreRows = ({ outlets, now }) => ({
  settings: outlets.map(({ outlet: { id, company_id } }) => ({
    id: 900 + id,
    store_id: id,
    company_id,
    scope: 'reservation',
    key: 'rules',
    value: rules,
  })),
  reservations: outlets.flatMap(({ outlet, catalog }) => {
    // Smallest tables first, and among equals the highest id first, so that the search below finds
    // the tightest fit.
    const free = floorOf(outlet, catalog).tables.sort(
      (one, other) => one.capacity! - other.capacity! || other.id - one.id,
    );
    return guests.map(([customer_name, party_size, category, day, hour, status, notes], place) => {
      const smallest = free.findIndex(({ capacity }) => capacity! >= party_size);
      // Taking the table out of the list keeps two bookings of an outlet from sharing one, even on
      // different days or when cancelled. An outlet therefore needs at least eight tables.
      const table = free.splice(smallest, 1)[0]!;
      const reservation_time = midnightBefore(now) + day * DAY_MS + hour * HOUR_MS;
      // At 14:00 the booking for 13:00 is seated, the one for 10:00 is completed since its two
      // hours are over, and the one for 17:00 keeps the status written above. Bookings of other
      // days keep theirs at any hour.
      const hasCome = day === 0 && reservation_time <= now;
      return {
        id: outlet.id * 100 + place,
        store_id: outlet.id,
        company_id: outlet.company_id,
        public_id: `reservation-${outlet.id}-${place}`,
        customer_name,
        party_size,
        status: !hasCome ? status : now < reservation_time + STAY ? 'seated' : 'completed',
        notes,
        customer_phone: `+62 812 5550 10${place}${outlet.id}`,
        reservation_time,
        table_category: rules.table_categories![category]!.name,
        table_id: table.id,
        table_names: [table.name],
        create_time: now - DAY_MS,
      };
    });
  }),
});

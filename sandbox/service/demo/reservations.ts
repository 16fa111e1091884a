import type { Reservation, ReservationRules } from '../../../src/shared/records';
import { floorOf } from './floor';
import type { MoreRows } from './more-rows';
import { DAY_MS, HOUR_MS } from './tills';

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

const guests: [
  name: string,
  people: number,
  category: number,
  hoursAhead: number,
  status: Reservation['status'],
  notes: string,
][] = [
  ['Ibu Melati', 4, 1, 5, 'pending', 'Dekat jendela'],
  ['Bapak Surya', 2, 0, 28, 'pending', ''],
  ['Kantor Cendana', 12, 2, 50, 'confirmed', 'Makan siang kantor, minta menu paket'],
  ['Citra Pelangi', 2, 0, 2, 'confirmed', ''],
  ['Damar Senja', 5, 1, -26, 'no_show', ''],
  ['Elok Samudera', 4, 1, 0, 'seated', 'Ulang tahun, kue sudah dititip'],
  ['Fajar Rimba', 2, 0, -4, 'completed', ''],
  ['Gita Embun', 3, 1, 27, 'cancelled', 'Hujan deras'],
];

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
    const { tables } = floorOf(outlet, catalog);
    return guests.map(([customer_name, party_size, category, hours, status, notes], place) => {
      const table = tables[place + 2]!;
      return {
        id: outlet.id * 100 + place,
        store_id: outlet.id,
        company_id: outlet.company_id,
        public_id: `reservation-${outlet.id}-${place}`,
        customer_name,
        party_size,
        status,
        notes,
        customer_phone: `+62 812 5550 10${place}${outlet.id}`,
        reservation_time: Math.ceil((now + hours * HOUR_MS) / HOUR_MS) * HOUR_MS,
        table_category: rules.table_categories![category]!.name,
        table_id: table.id,
        table_names: [table.name],
        create_time: now - DAY_MS,
      };
    });
  }),
});

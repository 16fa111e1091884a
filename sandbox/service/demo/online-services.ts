/*
 * Produces the demo rows for tipping, delivery, online hours, queueing and blocked guests.
 * `onlineServices` runs one maker per outlet through `each`, starts every row with the ids from
 * `own`, and takes the nested rules from `deliveryRules` and `openingRules`. Nothing is drawn at
 * random: the outlets, their order and `now` decide the result.
 */
import type { DeliveryRules, OnlineOutletRules, Weekday } from '../../../src/shared/records';
import type { MoreRows } from './more-rows';

const WEEK: readonly Weekday[] = [0, 1, 2, 3, 4, 5, 6];

/** When the outlets serve online, how far they deliver, and who queues for what. */
export const onlineServices: MoreRows = ({ outlets, now }) => {
  const each = <Result>(make: (store: (typeof outlets)[number]['outlet'], place: number) => Result): Result[] =>
    outlets.map(({ outlet }, place) => make(outlet, place));
  // Spread first in every row, so that an `id` written after it replaces the store's. Types that
  // keep the store's id hold one row per outlet.
  const own = (store: (typeof outlets)[number]['outlet']) => ({
    id: store.id,
    store_id: store.id,
    company_id: store.company_id,
  });
  // Queue category ids come from the outlet's place: the second outlet gets 11, 12 and 13, which
  // stays unique for up to ten categories an outlet. The party sizes follow on without gap or
  // overlap.
  return {
    settings: each(store => ({
      ...own(store),
      id: 950 + store.id,
      scope: 'sales',
      key: 'customer_tipping_enabled',
      value: true,
    })),
    'delivery-rules': each(store => ({ ...own(store), rules: deliveryRules(store) })),
    'online-outlets': each((store, place) => ({ ...own(store), photos: [], rules: openingRules(place) })),
    'queue-rules': each(store => ({
      ...own(store),
      active: true,
      note: 'We hold your table for 10 minutes after the call.',
    })),
    'queue-categories': each((store, place) =>
      [
        ['A', 'Meja kecil', 1, 2],
        ['B', 'Meja sedang', 3, 5],
        ['C', 'Meja besar', 6, 12],
      ].map(([serial, name, min_people, max_people], sort_order) => ({
        ...own(store),
        id: place * 10 + sort_order + 1,
        name,
        code: serial,
        data: { serial, min_people, max_people },
        sort_order,
      })),
    ).flat(),
    blacklist: each((store, place) => ({
      ...own(store),
      id: place + 1,
      name: '+6281234567890',
      code: '+6281234567890',
      active: true,
      status: 'active',
      create_time: now - 12 * 86_400_000,
      data: { phone: '+6281234567890', email: null, reason: 'Memesan tiga kali tanpa datang.' },
    })),
  };
};

/**
 * Without both coordinates the pickup location is null. The last distance fee reaches 5 km, just
 * as far as `area_km`, so change the two together.
 */
function deliveryRules({
  attendance_latitude,
  attendance_longitude,
}: {
  attendance_latitude?: number | null;
  attendance_longitude?: number | null;
}): DeliveryRules {
  return {
    pickup_location:
      attendance_latitude && attendance_longitude
        ? { latitude: attendance_latitude, longitude: attendance_longitude }
        : null,
    active: true,
    area_km: 5,
    minimum_order_amount: 50_000,
    fee_mode: 'distance',
    opening_hours: [{ id: 'hours-1', start: '09:00', end: '21:00' }],
    distance_fees: [
      { id: 'distance-1', max_km: 2, fee: 8000 },
      { id: 'distance-2', max_km: 5, fee: 15_000 },
    ],
    time_fees: [{ id: 'time-1', start: '00:00', end: '00:00', fee: 10_000 }],
  };
}

/** The first outlet never closes online; the second keeps a week. */
function openingRules(place: number): OnlineOutletRules {
  const hours = { start: '08:00', end: '22:00' };
  // The end is earlier on the clock than the start, so this span runs past midnight into the next
  // day.
  const late = { start: '17:00', end: '02:00' };
  return {
    by_week: place > 0,
    daily_hours: { enabled: place > 0, ...hours },
    table_ids: null,
    days: WEEK.map(day => ({
      day,
      enabled: true,
      ...(day === 6 ? late : hours),
      intervals: [day === 6 ? late : hours],
    })),
    info: {
      food_types: ['Indonesian', 'Coffee Shop'],
      dietary: ['Halal'],
      meal_times: ['Breakfast', 'Lunch', 'Dinner'],
      features: ['Free WiFi', 'Outdoor Seat'],
      price_min: 25_000,
      price_max: 120_000,
      introduction: 'Coffee from all over the islands,\nand home cooking from early in the morning.',
    },
    delivery_hours: null,
  };
}

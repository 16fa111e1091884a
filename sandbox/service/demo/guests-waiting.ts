/*
 * Builds rows of three kinds for the first outlet: order requests, guest notices and queue
 * entries. The notices borrow table names and order numbers from the outlet's open orders, while
 * `requestsOf` looks up dishes in its catalog and a table on its floor. Ids start at 1 within each
 * kind, and times are counted back from `now`, so the rows look recent whenever they are built.
 */
import { businessDate } from '../../../src/shared/time/business-date';
import type { GuestNotice } from '../families/orders/guest-messages';
import type { GuestRequest } from '../live/guest-requests';
import { floorOf } from './floor';
import type { MoreRows, OutletStory } from './more-rows';

const minute = 60_000;

type Asked = [channel: GuestRequest['channel'], guest: string, guests: number, dishes: Record<string, number>];

/** One of each order type. */
const asked: Asked[] = [
  ['dine_in', 'Laras', 2, { 'Es Kopi Susu Nusantara': 2, 'Pisang Goreng Madu': 1 }],
  ['pickup', 'Bagas', 1, { 'Nasi Goreng Kampung': 1 }],
  ['delivery', 'Intan', 1, { 'Croissant Mentega': 2, 'Kopi Tubruk Gayo': 1 }],
];

/** What the first outlet's guests wait for: that somebody accepts their order, comes to their table, or calls them. */
export const guestsWaiting: MoreRows = ({ now, outlets }) => {
  const story = outlets[0]!;
  const store_id = story.outlet.id;
  // Open orders at a table, in the story's order. A notice takes table and number by index, so
  // with fewer than two such orders the later notice gets empty strings.
  const served = story.orders.filter(({ closed_time, table_name }) => !closed_time && table_name);
  const notice = (index: number, kind: GuestNotice['kind'], message: string): GuestNotice => ({
    id: index + 1,
    store_id,
    kind,
    message,
    status: 'pending',
    table_name: served[index]?.table_name ?? '',
    order_number: served[index]?.order_number ?? '',
    create_time: now - (index + 2) * minute,
    acknowledged_time: null,
  });
  /** For each kind of table the numbers count on. */
  const guest = (id: number, category_id: number, serial: string, number: number, name: string, status: string) => ({
    id,
    store_id,
    category_id,
    serial,
    number,
    code: `${serial}-0${number}`,
    day: businessDate(now, story.outlet),
    name,
    status,
    create_time: now - (20 - id * 5) * minute,
  });
  return {
    'qr-requests': requestsOf(story, now),
    'guest-notices': [
      notice(0, 'waiter_call', 'Minta sendok tambahan'),
      notice(1, 'payment_notice', 'Sudah bayar lewat transfer'),
    ],
    'queue-entries': [guest(1, 2, 'B', 7, 'Keluarga Wirya', 'called'), guest(2, 1, 'A', 8, 'Melati', 'waiting')],
  };
};

function requestsOf({ outlet, catalog }: OutletStory, now: number): GuestRequest[] {
  const table = floorOf(outlet, catalog).tables.find(({ name }) => name === 'T2');
  // The index sets both id and age: requests 1, 2 and 3 are 6, 4 and 2 minutes old. A fifth would
  // lie in the future.
  return asked.map(([channel, guest_name, guest_count, dishes], index) => {
    const atTable = channel === 'dine_in' ? table : undefined;
    // A dish that the catalog doesn't have is dropped, so renaming one shortens the order instead
    // of failing.
    const items = Object.entries(dishes).flatMap(([name, quantity]) => {
      const item = catalog.items.find(item => item.name === name);
      return item ? [{ item_id: item.id, name, quantity }] : [];
    });
    return {
      ...{
        id: index + 1,
        store_id: outlet.id,
        company_id: outlet.company_id!,
        public_id: `guest-request-${index + 1}`,
      },
      status: 'pending',
      channel,
      guest_name,
      guest_count,
      items,
      table_id: atTable?.id ?? null,
      table_name: atTable?.name ?? '',
      create_time: now - (6 - index * 2) * minute,
    };
  });
}

/*
 * Stands in for the service by replacing `fetch`, so that a register can load a small outlet from
 * nothing. Before each test the hook builds a session, the answers by path and an empty `asked`
 * list, and resets `state` to match. A request then goes through `answer`, which notes it, looks
 * up its path and turns what it finds into a `Response`. Tests steer this by changing
 * `service.answers` before the page asks.
 */
import { afterEach, beforeEach, mock } from 'node:test';
import { resetOfflineContext } from '../../src/offline/offline-context';
import type { Boot, Resource } from '../../src/shared/records';
import { emptyCartMeta, page, state } from '../../src/shell/state';
import { sessionOf } from './session';

/**
 * A plain object is the whole reply body. A function gets the query and may return a body, a
 * promise or a `Response`.
 */
type Answer = object | ((query: URLSearchParams) => unknown);

/** A service that answers all that a register reads of a small outlet. */
export interface RegisterService {
  /**
   * The same object as `state.boot` and the one in the default access reply, so a change to it
   * shows in both.
   */
  boot: Boot;
  /** By path; a test may put its own in their place. */
  answers: Record<string, Answer>;
  /** The paths that were asked for, with their queries but for the outlet and company. */
  asked: string[];
}

const RIGHTS: Resource[] = [
  ...(['pos', 'orders', 'items', 'categories', 'variants', 'fees', 'toppings', 'members'] as const),
  ...(['reservations', 'seasonal_prices', 'features'] as const),
];

function answersOf(boot: Boot): Record<string, Answer> {
  // Item 2 is seasonal, and its price runs until 1e9 milliseconds from now, about eleven and a
  // half days, so it is current whenever the test runs. `menu-access` names item 1 only.
  const lists = {
    'sales-types': [{ id: 9, name: 'Dine in', channel: 'dine_in', active: 1, status: 'active' }],
    'resources/items': [
      { id: 1, name: 'Kopi susu', sell_price: 20 },
      { id: 2, name: 'Es teler', sell_price: 30, is_seasonal: true },
    ],
    'resources/combos': [{ id: 3, name: 'Paket pagi', sell_price: 40 }],
    'catalog/combo-details': [{ id: 3, items: [{ id: 31, item_id: 1 }], barcodes: [], fee_ids: [5] }],
    'catalog/item-barcodes': [],
    'catalog/item-toppings': [],
    'menu-access': [1],
    orders: [{ id: 101, store_id: 7, status: 'open', paid_total: 0, grand_total: 50, channel: 'dine_in' }],
    'seasonal-prices': [{ id: 81, item_id: 2, price: 25, start_time: 0, end_time: Date.now() + 1e9, active: 1 }],
    'resources/options': [],
    'resources/categories': [],
    'resources/variants': [],
    'resources/fees': [],
    'resources/members': [],
    'resources/reservations': [],
    'features/operation_reasons': [],
  };
  // The short names get their prefix and wrapper here: `orders` becomes `/api/orders` with `{
  // data: [...] }`. Replies of another shape are written out below.
  return {
    ...Object.fromEntries(Object.entries(lists).map(([name, data]) => [`/api/${name}`, { data }])),
    '/api/pos-access': () => ({ bootstrap: boot }),
    '/api/cashier-profile': { data: { behavior: { offline_mode_allowed: true }, printers: {}, print_rules: {} } },
    '/api/cashier-options': { data: { salesSettings: { rules: {} }, paymentMethods: { methods: [] } } },
    '/api/pos-tables': { data: { tables: [{ id: 11, name: 'A1', active: 1 }], table_groups: [], table_count: 1 } },
    '/api/catalog/item-fees': { data: [] },
    '/api/temporary-guest-qr/config': { data: { enabled: true, recent: [] } },
    '/api/attendance/me': { data: null },
    '/api/reservation-availability': { data: { categories: [{ name: 'Teras' }] } },
  };
}

/** Somebody with every right has the register of outlet 7 open, and nothing is loaded, for each test of the `describe`. */
export function useRegisterService(): RegisterService {
  // Filled by the hook, so its fields are there only once a test runs.
  const service = {} as RegisterService;
  beforeEach(() => {
    const all = { read: true, create: true, update: true };
    const permissions = Object.fromEntries(RIGHTS.map(right => [right, all]));
    const boot: Boot = { ...sessionOf({ permissions }), pos_entry: true };
    Object.assign(service, { boot, answers: answersOf(boot), asked: [] });
    // Only the address is looked at. A write gets the same answer as a read of that path, and its
    // method and body aren't kept.
    mock.method(globalThis, 'fetch', (url: string) => answer(service, new URL(url, 'http://localhost')));
    Object.assign(state, { boot, storeId: 7, route: 'pos', posView: 'tables', cache: {}, posData: null, cart: [] });
    state.cartMeta = emptyCartMeta();
  });
  afterEach(() => {
    // Puts the real `fetch` back; otherwise the next test would wrap this mock in another.
    (globalThis.fetch as unknown as { mock: { restore(): void } }).mock.restore();
    resetOfflineContext();
    Object.assign(state, { boot: null, storeId: null, route: 'dashboard', posView: 'sale', cache: {}, cart: [] });
    // Counts on instead of returning to a fixed value, so a number taken during this test no
    // longer matches.
    page.posRenderRequest += 1;
  });
  return service;
}

async function answer({ answers, asked }: RegisterService, { pathname, searchParams }: URL): Promise<Response> {
  // Removed before both the note and the lookup, so a function answer doesn't see them either.
  // `/api/orders?store_id=7&status=open` is noted as `/api/orders?status=open`.
  for (const name of ['store_id', 'company_id']) searchParams.delete(name);
  asked.push(decodeURIComponent(`${pathname}${searchParams.size ? '?' : ''}${searchParams}`));
  // The path must match exactly. One without an answer is already in `asked` when the error is
  // thrown.
  const found = answers[pathname];
  if (!found) throw new Error(`The test gives no answer to ${pathname}.`);
  const reply = await (typeof found === 'function' ? found(searchParams) : found);
  // A `Response` passes through as it is, which lets a test choose the status. Its body can be
  // read only once, so give a function that makes a new one if the path is asked for again.
  return reply instanceof Response ? reply : Response.json(reply);
}

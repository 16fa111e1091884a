/*
 * Gives the tests of the ticket a small menu, cart lines that fit it, and a register page with its
 * state. `useTicket` is called inside a `describe` and hooks in before and after each test;
 * `setTicket` then puts the ticket there that a test needs. The menu is built anew on each call,
 * so what one test changes in it doesn't reach the next.
 */
import { afterEach, beforeEach } from 'node:test';
import { MAIN_PAGE } from '../../../tools/testing/main-page';
import { usePage } from '../../../tools/testing/page-globals';
import { sessionOf } from '../../../tools/testing/session';
import { draw, html } from '../../shared/page/html';
import type { CartLine, CartMeta, Item, Permissions, PosData, Role, Variant } from '../../shared/records';
import { connectSubsystems } from '../../shell/connect-subsystems';
import { $ } from '../../shell/dom';
import { emptyCartMeta, state } from '../../shell/state';

const item = (id: number, name: string, sell_price: number, more: Partial<Item> = {}): Item => ({
  id,
  name,
  sell_price,
  ...more,
});
/**
 * Belongs to item 2 and to the group "Size" unless `more` says otherwise, as "Honey" does with its
 * own group.
 */
const variant = (id: number, name: string, more: Partial<Variant>): Variant => ({
  id,
  item_id: 2,
  name,
  is_for_sale: 1,
  group_name: 'Size',
  ...more,
});

/** For tests of the ticket: a small menu with every kind of price. */
export const menu = (): PosData =>
  ({
    items: [
      item(1, 'Kopi', 20_000, { member_price: 18_000 }),
      item(2, 'Teh', 10_000),
      item(3, 'Rokok', 30_000, { is_non_discounted: 1, member_price: 25_000 }),
      item(4, 'Ikan', 15_000, { is_weighing_item: 1, selling_unit: 'g', quantity_multiplier: 250 }),
      item(5, 'Sate', 5_000, { min_order: 3 }),
    ],
    variants: [
      variant(21, 'Large', { general_price: 14_000, member_price: 12_000 }),
      variant(22, 'Small', { general_price: 9_000 }),
      variant(23, 'Honey', { price_delta: 2_000, group_name: 'Extra' }),
    ],
    options: [],
    toppings: [{ id: 61, item_id: 2, name: 'Jelly', price: 3_000 }],
    combos: [
      {
        id: 7,
        name: 'Paket',
        sell_price: 50_000,
        member_price: 45_000,
        items: [
          { id: 71, item_id: 1, quantity: 1, price_delta: 1_000 },
          { id: 72, item_id: 2, quantity: 2, price_delta: 4_000, group_name: 'Drink', group_mode: 'optional' },
        ],
      },
    ],
    members: [
      { id: 1, name: 'Ayu', phone: '', card_discount_type: 'member_price' },
      { id: 2, name: 'Budi', phone: '', card_discount_type: 'percentage', card_discount_percent: 15 },
      {
        id: 3,
        name: 'Citra',
        phone: '',
        card_discount_type: 'percentage',
        card_discount_percent: 10,
        card_discount_scope: 'selected',
        card_discount_item_ids: [2],
      },
    ],
    fees: [
      { id: 91, name: 'Service', fee_type: 'service', calculation: 'percentage', value: 5, enabled: 1 },
      { id: 92, name: 'Tax', fee_type: 'tax', calculation: 'percentage', value: 10, enabled: 1, is_global: 1 },
    ],
    itemFees: { data: [] },
    salesTypes: [{ id: 1, name: 'Dine In', channel: 'dine_in', active: 1, status: 'active', fee_ids: [91] }],
    salesSettings: { rules: { discount_all_enabled: true } },
    tables: [
      { id: 4, name: 'A3', active: 1 },
      { id: 5, name: 'VIP', active: 1, minimum_spend_enabled: 1, minimum_spend: 100_000 },
    ],
    categories: [],
    tableGroups: [],
    operationReasons: [],
    orders: [],
    cashierProfile: { behavior: {} },
  }) as unknown as PosData;

/**
 * A cart line at the item's plain selling price: `line(1)` is one Kopi at 20,000. What `more`
 * holds wins, also over the price. Variants and member prices aren't worked out here; a test
 * passes the `unitPrice` it wants.
 */
export const line = (id: number, more: Partial<CartLine> = {}): CartLine => {
  // The id has to be one of the menu's items; with another one this throws.
  const { name, sell_price } = menu().items.find(row => row.id === id)!;
  return { item_id: id, name, quantity: 1, unitPrice: sell_price, toppings: [], ...more };
};

interface Register {
  permissions?: Permissions;
  role?: Role;
}

/** A register with its ticket on screen, for each test of the `describe`. */
export function useTicket({ permissions, role = 'staff' }: Register = {}): void {
  usePage(`${MAIN_PAGE}<main id="main-content"></main>`);
  beforeEach(() => {
    connectSubsystems();
    // Emptied before each test, so that no toast or dialog of an earlier one is found or counted.
    for (const id of ['toast-stack', 'modal-root']) draw($(`#${id}`)!, html``);
    // The ticket's panel is painted into this element; without it, painting does nothing.
    draw($('#main-content')!, html`<div id="cart-panel"></div>`);
    const rights = { pos: { read: true }, orders: { create: true, update: true } };
    // Merged by subject, not by single right: passing `{ orders: { create: false } }` replaces the
    // whole entry, and `update` is gone with it.
    const boot = sessionOf({ user: { role }, permissions: { ...rights, ...permissions } });
    Object.assign(state, { boot, storeId: 7, route: 'pos', posView: 'catalog', posData: menu(), cartPreview: null });
    setTicket();
  });
  // Puts the shared state back as it is without a register, since other tests in the same process
  // read the same object.
  afterEach(() => {
    setTicket();
    Object.assign(state, { boot: null, storeId: null, route: 'dashboard', posView: 'sale', posData: null });
    state.offlineMode.active = false;
  });
}

/**
 * Replaces the cart and the whole header; what `meta` leaves out is empty again, except for sales
 * type 1. The order and the id of the edited bill are cleared as well, so a test that extends a
 * bill has to set those two after this call. It changes the state only and paints nothing.
 */
export function setTicket(cart: CartLine[] = [], meta: Partial<CartMeta> = {}): void {
  const cartMeta = { ...emptyCartMeta(), sales_type_id: 1, ...meta };
  Object.assign(state, { cart, cartMeta, order: null, editingOrderId: null });
}

/*
 * Checks `cartForScannedTable` with small carts and menus. Each case expects either the new unit
 * prices, line by line, or the names that the error has to list. The lines start at a unit price
 * of 1, so a price that was not replaced would show.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { GuestCartLine, PublicMenuReply } from '../../shared/records';
import '../../shared/prices/variant-pricing.script';
import { cartForScannedTable } from './cart-at-table';

const line = (fields: Partial<GuestCartLine>): GuestCartLine => ({
  item_id: 1,
  name: 'Soto',
  option_id: null,
  optionName: '',
  variant_ids: [],
  variant_id: null,
  variantName: '',
  quantity: 2,
  minimum: 1,
  unitPrice: 1,
  toppings: [],
  notes: 'hot',
  ...fields,
});
/**
 * Each number is the id of a chosen part, taken once. Without numbers nothing is chosen, and just
 * the fixed parts count.
 */
const combo = (...chosen: number[]) =>
  line({
    item_id: null,
    combo_id: 5,
    name: 'Paket',
    combo_selections: chosen.map(combo_item_id => ({ combo_item_id, quantity: 1 })),
  });
const item = { id: 1, name: 'Soto', sell_price: 30_000, toppings: [{ id: 8, name: 'Telur', price: 5000 }] };
const part = { quantity: 1, price_delta: 0, group_name: '', name: '' };
const pack = {
  id: 5,
  name: 'Paket',
  sell_price: 50_000,
  items: [
    { ...part, id: 1 },
    { ...part, id: 2, group_name: 'Drink', group_mode: 'optional', price_delta: 4000 },
    { ...part, id: 3, group_name: 'Drink', group_mode: 'optional', available: false },
  ],
};
const menu = (items: object[], combos: object[] = [pack]) => ({ items, combos }) as unknown as PublicMenuReply;

describe('a cart that is taken to a table', () => {
  test("gets the table's prices, or names all that can't be had there", () => {
    const telur = { topping_id: 8, name: 'Telur', quantity: 2 };
    // Two Telur at 5,000 lift Soto from 30,000 to 40,000, and part 2 lifts Paket from 50,000 to
    // 54,000. Part 3 is unavailable and part 7 is not in the combo, so both fail. `combo()` fails
    // through its fixed part, which is for delivery alone.
    const cases: [GuestCartLine[], PublicMenuReply, prices: number[] | string][] = [
      [[line({}), line({ toppings: [telur] }), combo(2)], menu([item]), [30_000, 40_000, 54_000]],
      [[line({}), combo(3)], menu([{ ...item, sold_out: true }]), 'Soto, Paket'],
      [[line({})], menu([{ ...item, allowed_channels: ['pickup'] }]), 'Soto'],
      [[line({ variant_id: 3 })], menu([item]), 'Soto'],
      [[line({ option_id: 3 })], menu([item]), 'Soto'],
      [[line({ toppings: [{ ...telur, topping_id: 9 }] })], menu([item]), 'Soto'],
      [[combo()], menu([], [{ ...pack, items: [{ ...part, id: 1, allowed_channels: ['delivery'] }] }]), 'Paket'],
      [[combo(7)], menu([]), 'Paket'],
    ];
    for (const [cart, reply, expected] of cases) {
      // The copy shows that the cart is left as it was, whether the call returns or throws.
      const before = structuredClone(cart);
      if (typeof expected === 'string') {
        const message = `Some cart items are unavailable at this table. Your cart was not changed.: ${expected}`;
        assert.throws(() => cartForScannedTable(cart, reply), { message });
      } else {
        const lines = cartForScannedTable(cart, reply);
        assert.deepEqual(
          lines,
          cart.map((each, place) => ({ ...each, unitPrice: expected[place] })),
        );
      }
      assert.deepEqual(cart, before);
    }
  });
});

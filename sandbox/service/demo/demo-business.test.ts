/*
 * Checks the generated demo data as a whole: references between rows, the arithmetic of orders,
 * repeatability from one day to the next, and pictures. One business is built once and shared by
 * the tests, which only read it. The reference check walks rows recursively, using a table of
 * field names and a helper that picks the right category list.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Order } from '../../../src/shared/records';
import { demoBusiness, type Row } from './demo-business';
import { dishPictureName } from './dish-pictures';
import { demoPicture, pictureName } from './pictures';

/** The list that a field's ids are from. */
const sources: Record<string, string> = {
  company_id: 'companies',
  store_id: 'stores',
  store_ids: 'stores',
  role_profile_id: 'roles',
  item_id: 'items',
  item_ids: 'items',
  combo_id: 'combos',
  parent_category_id: 'categories',
  option_id: 'options',
  variant_id: 'variants',
  variant_ids: 'variants',
  shared_variant_id: 'shared-variants',
  topping_id: 'toppings',
  unit_id: 'units',
  fee_id: 'fees',
  fee_ids: 'fees',
  sales_type_id: 'sales-types',
  parent_sales_type_id: 'sales-types',
  table_id: 'tables',
  table_ids: 'tables',
  table_group_id: 'table-groups',
  member_id: 'members',
  card_type_id: 'member-cards',
  card_type_ids: 'member-cards',
  qualifying_topup_plan_id: 'member-topup-plans',
  qualifying_level_id: 'member-card-levels',
  promotion_id: 'promotions',
  staff_id: 'users',
  created_by: 'users',
};

describe('the demo business', () => {
  const business = demoBusiness({ items: 25, days: 21, now: Date.UTC(2026, 4, 20, 5, 30) });
  const { companies, stores, users, roles, resources, tables } = business;
  // One flat map by list name, so that a reference can be looked up wherever its target lives. If
  // a name were in both resources and tables, the rows from tables would win.
  const lists: Record<string, Row[]> = { companies, stores, users, roles, ...resources, ...tables };
  // A repeated id overwrites its earlier entry, which leaves the map smaller than the list; the
  // first test relies on that.
  const ids = Object.fromEntries(
    Object.entries(lists).map(([name, rows]) => [name, new Map(rows.map(r => [r.id, r]))]),
  );

  test('gives each row of a list its own id, and points only to rows of the same outlet', () => {
    const faults: string[] = [];
    // Descends through nested objects and arrays but keeps passing the outermost row, so an id
    // deep inside an order is still compared with that order's outlet.
    const follow = (list: string, row: Row, value: unknown): void => {
      if (Array.isArray(value)) for (const entry of value) follow(list, row, entry);
      else if (value && typeof value === 'object')
        for (const [field, inner] of Object.entries(value)) {
          // The same field name points to different lists, depending on the list that the row came
          // from.
          const source = field === 'category_id' ? categoriesOf(list) : sources[field];
          // Fields that aren't known references, including a row's own id, are only searched for
          // references further down.
          if (!source) follow(list, row, inner);
          else
            for (const id of [inner ?? []].flat()) {
              const target = ids[source]!.get(id as number);
              // A row without store_id belongs to no single outlet, so it may point to, or be
              // pointed to from, any of them.
              const elsewhere = row.store_id && target?.store_id && target.store_id !== row.store_id;
              if (!target || elsewhere) faults.push(`${list} ${row.id}: ${field} ${id}`);
            }
        }
    };
    for (const [list, rows] of Object.entries(lists)) {
      assert.equal(ids[list]!.size, rows.length, `${list} has an id twice`);
      for (const row of rows) follow(list, row, row);
    }
    assert.deepEqual(faults, []);
  });

  test('has orders whose totals add up', () => {
    const orders = tables.orders as unknown as Order[];
    const sum = (amounts: number[]) => amounts.reduce((total, amount) => total + amount, 0);
    // The checks sit in a loop, which would pass on an empty list.
    assert.ok(orders.length > 300);
    for (const order of orders) {
      const paid = sum(order.payments.filter(payment => payment.status === 'paid').map(payment => payment.amount));
      const charged = sum(order.fees.map(fee => fee.amount));
      // With a subtotal of 50,000, a discount of 5,000, fees of 4,520 and a rounding of -20, the
      // grand total must be 49,500. Orders in any status but completed must have 0 paid. The last
      // entry rejects an order without lines, whose zeros would otherwise agree.
      assert.deepEqual(
        [order.subtotal, order.discount_total, order.grand_total, order.paid_total, order.lines.length > 0],
        [
          sum(order.lines.map(line => line.unit_price * line.quantity)),
          sum(order.lines.map(line => line.promotion_discount_amount ?? 0)),
          order.subtotal - order.discount_total + charged + (order.rounding_adjustment ?? 0),
          order.status === 'completed' ? order.grand_total : 0,
          true,
        ],
        order.order_number,
      );
      assert.equal(paid, order.paid_total, order.order_number);
    }
  });

  test('tells the same story of a day on the day after', () => {
    const yesterday = new Map((tables.orders as unknown as Order[]).map(order => [order.id, order]));
    // Built 27.5 hours later and without the 25 extra products, so neither the clock nor the
    // product count may change an order that is already closed.
    const later = demoBusiness({ days: 21, now: Date.UTC(2026, 4, 21, 9, 0) }).tables.orders as unknown as Order[];
    // Ids found in just one of the two runs are left out, as are orders still open in the later
    // one.
    const shared = later.filter(order => order.closed_time && yesterday.has(order.id));
    assert.ok(shared.length > 300);
    for (const order of shared) assert.deepEqual(order, yesterday.get(order.id));
  });

  test('has a drawing for every picture that it names', () => {
    // Matches only strings that are a picture path and nothing else, at any depth of the rows.
    const named = JSON.stringify(lists).matchAll(/"\/media\/(\d+)"/g);
    const ids = new Set([...named].map(([, id]) => Number(id)));
    assert.ok(ids.size > 40);
    // Dish pictures are numbered from 10,000 in the order of their names, so 10007 is croissant;
    // other numbers fall through to the second lookup.
    assert.deepEqual(
      [...ids].filter(id => !dishPictureName(id) && !demoPicture(pictureName(id))),
      [],
    );
  });
});

const CATEGORIES: Record<string, string> = {
  ingredients: 'ingredient-categories',
  'expense-types': 'bookkeeping-categories',
  'bookkeeping-entries': 'bookkeeping-categories',
};
/**
 * Exact names come first, then names containing "topping", such as item-toppings; the rest, items
 * among them, use the menu's categories.
 */
const categoriesOf = (list: string): string =>
  CATEGORIES[list] ?? (list.includes('topping') ? 'topping-categories' : 'categories');

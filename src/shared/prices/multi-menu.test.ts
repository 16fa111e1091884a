/*
 * Tests what a menu's rules decide: when it is open, what it charges, which products it sells and
 * which base it hangs under. Two helpers build bare sales type rows, and tables of cases run them
 * through the functions. The product test adds to its rule list at the end, so that check must
 * come after its table.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { MultiMenu, SalesType } from '../records';
import { isMenu, type MenuSelection, menuAllows, menuBase, visibleSalesTypes } from './multi-menu';
import { isMenuOpen } from './multi-menu-hours';
import { menuPrices } from './multi-menu-prices';

/**
 * Delivery is the channel unless a case sets another; menuBase goes by it when a menu names no
 * parent.
 */
const row = (id: number, more: Partial<SalesType> = {}) => ({ id, channel: 'delivery', ...more }) as SalesType;
const menu = (rules: Partial<MultiMenu>) => row(9, { multi_menu: rules as MultiMenu });

describe('multi-menus', () => {
  test('open by the clock of the outlet, past midnight for the day before', () => {
    const fridayNight = menu({ weekdays: [5], start_time: '22:00', end_time: '02:00' });
    const tenSharp = menu({ start_time: '10:00', end_time: '10:00' });
    const mondays = menu({ weekdays: [1] });
    // 22 May 2026 is a Friday. At 01:30 on Saturday the minute is 90, within the end's 120, so the
    // day before counts and the menu is open. At 01:30 on Friday that day is Thursday, and it is
    // closed.
    const cases: [SalesType, time: string, open: boolean][] = [
      [fridayNight, '2026-05-22T23:30+07:00', true],
      [fridayNight, '2026-05-23T01:30+07:00', true],
      [fridayNight, '2026-05-22T01:30+07:00', false],
      [fridayNight, '2026-05-23T22:30+07:00', false],
      [tenSharp, '2026-05-22T10:00:59+07:00', true],
      [tenSharp, '2026-05-22T10:01+07:00', false],
      [mondays, '2026-05-25T23:59:59+07:00', true],
      [mondays, '2026-05-26T00:00+07:00', false],
      [row(1, { platform: 'grabfood' }), '2026-05-26T00:00+07:00', true],
    ];
    for (const [type, time, open] of cases) assert.equal(isMenuOpen(type, Date.parse(time)), open, time);
    assert.equal(isMenuOpen(tenSharp, Date.parse('2026-05-22T10:00Z'), 'UTC'), true);
  });

  test('price what they list, and adjust the rest', () => {
    // The member adjustment gives 250 × (1 − 2) = −250, which menuPrices raises to 0. Item 2 is
    // listed twice, and its first rule counts.
    const listed = menu({
      general_adjustment_percent: 10,
      member_adjustment_percent: -200,
      items: [
        { kind: 'item', id: 1, general_price: 0 },
        { kind: 'item', id: 2, general_price: 30, choices: [{ kind: 'variant', id: 7, member_price: 28 }] },
        { kind: 'item', id: 2, general_price: 99 },
      ],
    });
    // Variant 6 has no price, so variant 7 prices the selection. Its rule gives members 28, while
    // the general 30 comes from the product.
    const large = {
      variants: [
        { id: 6, general_price: null },
        { id: 7, general_price: 25 },
      ],
    };
    // Option 7 doesn't match the rule for variant 7, as the kinds must agree too. Item 3 isn't
    // listed: 250 × 1.1 = 275.
    const cases: [id: number, MenuSelection | undefined, general: number, member: number][] = [
      [1, undefined, 0, 0],
      [2, undefined, 30, 0],
      [2, large, 30, 28],
      [2, { option_id: 7 }, 30, 0],
      [3, undefined, 275, 0],
    ];
    for (const [id, selection, general, member] of cases)
      assert.deepEqual(menuPrices({ general: 250 }, listed, 'item', id, selection), { general, member }, `item ${id}`);
    // Without a member price in the catalog, the adjustment starts from the general one: 250 × 1.1
    // = 275.
    const memberFromGeneral = menuPrices({ general: 250 }, menu({ member_adjustment_percent: 10 }), 'combo', 1);
    assert.deepEqual(memberFromGeneral, { general: 250, member: 275 });
    assert.deepEqual(menuPrices({ general: 250 }, row(1), 'item', 1), { general: 250 });
    assert.throws(() => menuPrices({ general: 'free' }, listed, 'item', 3), { code: 'INVALID_AMOUNT' });
  });

  test('sell only the products and choices that they list', () => {
    const items: MultiMenu['items'] = [
      { kind: 'item', id: 1, all_choices: false, choices: [{ kind: 'variant', id: 7 }] },
      { kind: 'item', id: 2 },
    ];
    const short = menu({ all_items: false, items });
    const variant = (id: number): MenuSelection => ({ variants: [{ id, general_price: 5 }] });
    // A listed product is sold when no selection is given, even if its choices are limited.
    const cases: [SalesType, id: number, MenuSelection | undefined, sold: boolean][] = [
      [short, 1, undefined, true],
      [short, 1, variant(7), true],
      [short, 1, variant(8), false],
      [short, 1, { option: { id: 7 } }, false],
      [short, 2, variant(8), true],
      [short, 3, undefined, false],
      [menu({ items }), 3, undefined, true],
      [menu({ all_items: false }), 2, undefined, false],
      [row(1, { platform: 'grabfood' }), 3, undefined, true],
    ];
    for (const [type, id, selection, sold] of cases)
      assert.equal(menuAllows(type, 'item', id, selection), sold, JSON.stringify([type, id, selection]));

    // The cases above have already indexed this same array. Its new length makes itemRule build
    // the index again.
    items.push({ kind: 'item', id: 3 });
    assert.equal(menuAllows(short, 'item', 3), true, 'a product added to the same list');
  });

  test('hang under their base, and hide what the selected one stands in for', () => {
    const rows = [row(1, { channel: 'dine_in' }), row(2), row(3, { platform: 'grabfood' }), row(4)];
    rows.push(row(5, { duplicate_of_sales_type_id: 2 }));
    assert.deepEqual(rows.map(isMenu), [false, false, true, false, false]);
    assert.equal(menuBase(rows[2]!, rows)?.id, 2);
    assert.equal(menuBase(menu({ parent_sales_type_id: 4 }), rows)?.id, 4);
    // Row 3 has a platform, so it is a menu itself and can't be a base.
    assert.equal(menuBase(menu({ parent_sales_type_id: 3 }), rows), null);
    const offered = (selected?: number) => visibleSalesTypes(rows, selected).map(({ id }) => id);
    assert.deepEqual(
      [offered(), offered(5)],
      [
        [1, 2, 3, 4],
        [1, 3, 4, 5],
      ],
    );
  });
});

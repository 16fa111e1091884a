/*
 * Checks which products can be sold, and with which label, for tickets that differ in channel,
 * sales type, table and member. One fixed set of data serves nearly all tests, both as
 * state.posData and through the offline double; a test varies the ticket with ticketOf, the time
 * with clock or an argument, and the product with item. Times are written with +07:00, so that
 * they mean the same moment on any machine.
 */
import assert from 'node:assert/strict';
import { after, before, beforeEach, describe, type TestContext, test } from 'node:test';
import type { CartMeta, Combo, ComboItem, Item, MenuAccess, PosData } from '../../../shared/records';
import { emptyCartMeta, state } from '../../../shell/state';
import { connectDoubles } from '../../../subsystems';
import { menuAccessAllowedForCurrentTicket } from './menu-access';
import { cashierAvailabilityStockDepleted, comboSaleAvailability, itemSaleAvailability } from './sale-availability';

/**
 * `more` goes last and may even replace the id: item(1, { id: 4 }) is item 4 for the lookups,
 * still named "Item 1".
 */
const item = (id: number, more: Partial<Item> = {}) => ({ id, name: `Item ${id}`, is_for_sale: true, ...more }) as Item;
const rules = (access: MenuAccess) => ({ menu_access_json: JSON.stringify(access) });

/**
 * Items 4 and 5 exist here through their options alone; the tests that need them build the items
 * themselves. Of the tables' groups, 42 alone has a list of items.
 */
const data = {
  items: [item(1), item(2, { is_for_sale: 0 }), item(3, rules({ combo_only: true }))],
  options: [
    { id: 11, item_id: 4, name: 'S', general_price: 1, is_for_sale: 1, sale_quantity_limit: { remaining: 0 } },
    { id: 12, item_id: 4, name: 'M', general_price: 2, is_for_sale: 0 },
    { id: 13, item_id: 5, name: 'L', general_price: 3, is_for_sale: 1 },
  ],
  variants: [{ id: 21, item_id: 1, name: 'Off', is_for_sale: 0 }],
  salesTypes: [
    { id: 1, name: 'Dine In', channel: 'dine_in', active: 1, status: 'active' },
    {
      id: 2,
      name: 'Breakfast',
      channel: 'dine_in',
      active: 1,
      status: 'active',
      multi_menu: {
        parent_sales_type_id: 1,
        end_time: '10:00',
        all_items: false,
        items: [
          { kind: 'item', id: 1 },
          { kind: 'item', id: 5, all_choices: false, choices: [{ kind: 'option', id: 13 }] },
          { kind: 'item', id: 4, all_choices: false, choices: [{ kind: 'option', id: 12 }] },
        ],
      },
    },
  ],
  tables: [
    { id: 31, name: 'A1', table_group_id: 41 },
    { id: 32, name: 'B1', table_group_id: 42 },
    { id: 33, name: 'C1', table_group_id: 43, table_group_unavailable: 1 },
  ],
  tableGroups: [{ id: 42, name: 'Bar', menu_restricted: 1, item_ids: [2] }],
  members: [
    { id: 51, name: 'Gold', member_cards: [{ level: { id: 7 } }] },
    { id: 52, name: 'Elsewhere', member_cards: [{ eligible: false, level: { id: 7 } }] },
  ],
} as unknown as PosData;

describe('what can be sold now', () => {
  const trustedClockNow = () => Date.now();
  before(() => connectDoubles({ offline: { offlineData: () => data, trustedClockNow } }));
  beforeEach(() => Object.assign(state, { cartMeta: emptyCartMeta(), route: 'pos', posData: data }));
  after(() => Object.assign(state, { cartMeta: emptyCartMeta(), route: 'dashboard', posData: null }));

  const clock = (t: TestContext, time: string) =>
    t.mock.timers.enable({ apis: ['Date'], now: Date.parse(`${time}+07:00`) });
  const ticketOf = (meta: Partial<Record<keyof CartMeta, unknown>>) =>
    Object.assign(state, { cartMeta: { ...emptyCartMeta(), ...meta } });

  test('follows the rules that the product carries', t => {
    clock(t, '2026-03-02T12:00');
    // Rules, ticket, verdict. "takeaway" and "pickup" count as one channel from either side.
    // Member 52 passes members_only, which asks for any member, but not level 7, as the card isn't
    // eligible; member 51 has that level on a card without such a mark.
    const cases: [MenuAccess | string, Parameters<typeof ticketOf>[0], allowed: boolean][] = [
      ['', {}, true],
      [{ cashier_enabled: false }, {}, false],
      [{ combo_only: true }, {}, false],
      [{ channels: ['takeaway'] }, { channel: 'pickup' }, true],
      [{ channels: ['pickup'] }, { channel: 'takeaway' }, true],
      [{ channels: ['takeaway'] }, {}, false],
      [{ sales_type_ids: [1] }, { sales_type_id: 1 }, true],
      [{ sales_type_ids: [1] }, {}, false],
      [{ members_only: true }, {}, false],
      [{ members_only: true }, { member_id: '52' }, true],
      [{ member_level_ids: [7] }, { member_id: '51' }, true],
      [{ member_level_ids: [7] }, { member_id: '52' }, false],
      ['{broken', {}, true],
    ];
    for (const [access, meta, allowed] of cases) {
      ticketOf(meta);
      const menu_access_json = typeof access === 'string' ? access : JSON.stringify(access);
      const product = item(1, { menu_access_json });
      assert.equal(menuAccessAllowedForCurrentTicket(product), allowed, `${menu_access_json} ${JSON.stringify(meta)}`);
    }
    // "null" parses to no rules at all, and then menu_access_allowed decides.
    assert.equal(
      menuAccessAllowedForCurrentTicket(item(1, { menu_access_json: 'null', menu_access_allowed: false })),
      false,
    );
    // As a component, the item may be one that is sold in combos only: allowComboOnly follows
    // `component` by default.
    assert.equal(menuAccessAllowedForCurrentTicket(item(3, rules({ combo_only: true })), true), true);
  });

  test('follows the menu and the table of the ticket', t => {
    clock(t, '2026-03-02T09:00');
    const allowed = (id: number, more: Partial<Item> = {}) => menuAccessAllowedForCurrentTicket(item(id, more));
    ticketOf({ sales_type_id: 2 });
    // Item 1 is listed whole, and item 5 with option 13, which is on sale. Item 4 is listed with
    // option 12 alone, which is off, so its option 11 doesn't help. Item 9 isn't listed.
    assert.deepEqual(
      [1, 5, 4, 9].map(id => allowed(id)),
      [true, true, false, false],
    );
    assert.equal(allowed(1, rules({ sales_type_ids: [1] })), true, 'as its base may');
    t.mock.timers.setTime(Date.parse('2026-03-02T10:01+07:00'));
    assert.equal(allowed(1), false, 'the menu has closed');

    // Item 1, item 2 and a combo at each table. Group 41 has no list, group 42 lists item 2 alone,
    // and group 43 is unavailable and lets no item through. The combo passes at all three, since a
    // table's list is compared with items alone; comboMenuAccessAllowed checks its parts.
    const tables = ['31', '32', '33'].map(table_id => {
      ticketOf({ table_id });
      return [allowed(1), allowed(2), menuAccessAllowedForCurrentTicket({ id: 1, name: '', _combo: true } as never)];
    });
    assert.deepEqual(tables, [
      [true, true, true],
      [false, true, true],
      [false, false, true],
    ]);
  });

  test('says why not, the plainest reason first', t => {
    clock(t, '2026-03-02T12:00');
    const noon = Date.now();
    const soldOut = { sale_quantity_limit: { remaining: 0 } };
    // Cases with several reasons show the order: sold out goes before restricted, and restricted
    // before off. Item 4 has no choice left, with none remaining of option 11 and option 12 off. A
    // sale period includes both its ends: starting or ending exactly at noon is available, a
    // millisecond off is not. The day is a Monday, so weekdays "6" is closed and "1,2" open; a
    // disabled schedule counts as none.
    const cases: [Partial<Item>, status: string, label: string][] = [
      [{}, 'available', ''],
      [{ ...soldOut, is_for_sale: false, ...rules({ cashier_enabled: false }) }, 'sold_out', 'Sold out'],
      [{ id: 4, option_selection_required: 1 }, 'off', 'No available option'],
      [{ id: 5, option_selection_required: 1 }, 'available', ''],
      [
        { is_for_sale: 0, ...rules({ members_only: true }) },
        'restricted',
        'Not available for this channel or membership',
      ],
      [{ is_for_sale: 0 }, 'off', 'Off'],
      [{ sale_start_time: noon + 1 }, 'scheduled', 'Starts 02-03-2026 12:00:00'],
      [{ sale_end_time: noon - 1 }, 'ended', 'Sale ended'],
      [{ sale_end_time: noon }, 'available', 'Ends 02-03-2026 12:00:00'],
      [{ sale_start_time: noon }, 'available', 'Available now'],
      [{ sale_schedules: [{ enabled: 0, weekdays: '6' }] }, 'available', ''],
      [{ sale_schedules: [{ weekdays: '6' }] }, 'schedule_closed', 'Outside automatic sale schedule'],
      [{ sale_schedules: [{ weekdays: '6' }, { weekdays: '1,2' }] }, 'available', 'Automatic sale active'],
    ];
    for (const [fields, status, label] of cases) {
      const verdict = itemSaleAvailability(item(1, fields));
      assert.deepEqual([verdict.status, verdict.label], [status, label], JSON.stringify(fields));
    }
  });

  test('is nothing without stock, where the outlet does not sell below zero', () => {
    const cap = item(1, { stock_tracking_enabled: 1, stock_quantity: -4 });
    const verdicts = [true, false].map(allow_negative_inventory => {
      Object.assign(state, { cashierProfile: { behavior: { allow_negative_inventory } } });
      return [cap, { ...cap, stock_quantity: 1 }].map(row => itemSaleAvailability(row).status);
    });
    // Put back before the assertion, so that a failure here doesn't change the tests that follow.
    state.cashierProfile = null;
    assert.deepEqual(verdicts, [
      ['available', 'available'],
      ['sold_out', 'available'],
    ]);
  });

  test('keeps to schedules, past midnight for the day before', () => {
    const night = { weekdays: '5', daily_start_time: '22:00', daily_end_time: '02:00' };
    const lunch = { daily_end_time: '14:00' };
    const terrace = { table_group_id: 41 };
    // The first day is a Friday, weekday 5. Its night runs on to Saturday 01:30, while Friday
    // 01:30 belongs to Thursday's night and is closed. The end minute counts in full: 14:00:59 is
    // open, 14:01 closed. Table 31 is in group 41, so it opens the terrace schedule, but not one
    // for table 32.
    const cases: [object, time: string, table: string, open: boolean][] = [
      [night, '2026-05-22T23:00', '', true],
      [night, '2026-05-23T01:30', '', true],
      [night, '2026-05-22T01:30', '', false],
      [night, '2026-05-23T23:00', '', false],
      [lunch, '2026-05-22T14:00:59', '', true],
      [lunch, '2026-05-22T14:01', '', false],
      [terrace, '2026-05-22T14:00', '', false],
      [terrace, '2026-05-22T14:00', '31', true],
      [{ table_ids: [32] }, '2026-05-22T14:00', '31', false],
    ];
    for (const [schedule, time, table_id, open] of cases) {
      ticketOf({ table_id });
      const verdict = itemSaleAvailability(item(1, { sale_schedules: [schedule] }), Date.parse(`${time}+07:00`));
      assert.equal(verdict.available, open, `${JSON.stringify(schedule)} ${time} ${table_id}`);
    }
  });

  test('combos need what is included, and one of each choice', () => {
    const part = (item_id: number, group_name = '', more: Partial<ComboItem> = {}): ComboItem => ({
      id: item_id,
      item_id,
      item_name: `Part ${item_id}`,
      quantity: 1,
      group_name,
      ...more,
    });
    const label = (items: ComboItem[], more: Partial<Combo> = {}) =>
      comboSaleAvailability(data, { id: 1, name: 'Set', sell_price: 1, items, ...more }).label;
    // Parts without a group are all needed, and item 3 passes as a part though it is combo_only.
    // "Drinks" and "drinks " are one group, in which item 1 makes up for item 2, which is off.
    assert.equal(label([part(1), part(3), part(2, 'Drinks'), part(1, 'drinks ')]), '');
    assert.equal(label([part(1)], { is_for_sale: 0 }), 'Not for sale');
    assert.equal(label([part(99)]), 'Not available in this menu');
    assert.equal(label([]), 'No combo items');
    // The label takes the item's own name, not "Part 2"; a group is named trimmed and in lower
    // case.
    assert.equal(label([part(1), part(2)]), 'Item 2 unavailable');
    assert.equal(label([part(1), part(2, 'Drinks ')]), 'drinks choices unavailable');
    assert.equal(label([part(1, '', { variant_id: 21 })]), 'Item 1 unavailable');
    assert.equal(label([part(1, '', { variant_id: 99, variant_delete_time: 5 })]), 'Item 1 unavailable');
    ticketOf({ table_id: '33' });
    // Table 33 lets no item through, so the part is refused although the combo itself passes.
    assert.equal(label([part(1)]), 'Not available in this menu');
  });

  test('an item in sizes is there until the last of them is used up', t => {
    const size = (stock_quantity: number) => ({ id: 61, item_id: 6, stock_tracking_enabled: 1, stock_quantity });
    const offlineData = t.mock.fn(() => ({ ...data, options: [size(0), size(4)] }) as unknown as PosData);
    connectDoubles({ offline: { offlineData, trustedClockNow } });
    Object.assign(state, { cashierProfile: { behavior: { allow_negative_inventory: false } } });
    // The item's own stock is 0 in both runs, so its options alone make the difference: with 4
    // left of one size it sells, with 0 it is sold out.
    const popcorn = item(6, { stock_tracking_enabled: 1, stock_quantity: 0 });
    const before = itemSaleAvailability(popcorn).status;
    offlineData.mock.mockImplementation(() => ({ ...data, options: [size(0)] }) as unknown as PosData);
    assert.deepEqual([before, itemSaleAvailability(popcorn).status], ['available', 'sold_out']);
    state.cashierProfile = null;
    // `before` connects the doubles once for all tests, so the usual one has to be put back here.
    connectDoubles({ offline: { offlineData: () => data, trustedClockNow } });
  });

  test('stock counts only where the outlet keeps to it', () => {
    // With the same empty stock, toppings aren't held to it, a missing setting isn't taken as a
    // ban on negative stock, and an untracked row can't run out.
    const empty = { stock_tracking_enabled: 1, stock_quantity: 0 } as const;
    assert.equal(cashierAvailabilityStockDepleted(empty, 'items', false), true);
    assert.equal(cashierAvailabilityStockDepleted(empty, 'toppings', false), false);
    assert.equal(cashierAvailabilityStockDepleted(empty, 'options', undefined), false);
    assert.equal(cashierAvailabilityStockDepleted({ ...empty, stock_tracking_enabled: 0 }, 'items', false), false);
  });
});

/*
 * Draws lists and charts into a page and compares the text and buttons that come out with what is
 * expected. The helper table puts a fresh session into the shared state, renders one row or none,
 * and returns the host; cells and the local helpers read from there. Because the state and the
 * host are shared, a result has to be read before the next table is drawn. The cases cover cell
 * texts, prices of sizes, permissions, empty lists and the two charts.
 */
import assert from 'node:assert/strict';
import { after, before, describe, test } from 'node:test';
import { usePage } from '../../../../tools/testing/page-globals';
import { sessionOf } from '../../../../tools/testing/session';
import { choicesByItem } from '../../../shared/catalog/dish-prices';
import { draw } from '../../../shared/page/html';
import type { Option, Permissions } from '../../../shared/records';
import { connectSubsystems } from '../../../shell/connect-subsystems';
import { state } from '../../../shell/state';
import { type ResourceTableOptions, renderResourceTable, resourceInsights } from './resource-table';

describe('the list of one kind of record', () => {
  usePage('<div id="host"></div>');
  // Member portraits and the charts are reached through the subsystems, so these have to be
  // connected before the first list is drawn.
  before(connectSubsystems);
  // The state is one object for the whole process; what table has put there is taken out again at
  // the end.
  after(() => Object.assign(state, { boot: null, storeId: null, cache: {} }));

  // Permissions are empty unless given, so a test that does not name a right sees the list as a
  // person without it. A row of null stands for a list without records.
  function table(type: string, row: object | null, permissions: Permissions = {}, more?: ResourceTableOptions) {
    Object.assign(state, { boot: sessionOf({ permissions }), storeId: 7, cache: {} });
    const host = document.getElementById('host')!;
    // The default name is a tag on purpose: a cell that reads "<b>" proves that it was escaped, as
    // a parsed tag would leave no text. A row may bring its own id or name, since it is spread
    // last.
    draw(host, renderResourceTable(type, row ? [{ id: 1, name: '<b>', ...row }] : [], more));
    return host;
  }
  // Buttons are left out. The text of a cell runs together without a gap, so a name and the small
  // line below it read as one, as in "<b>Tax setting".
  const cells = (host: HTMLElement) =>
    [...host.querySelectorAll('tbody td:not(.row-actions)')].map(cell => cell.textContent!.trim());

  test('shows what a row has, and says what it lacks', () => {
    const fee = { fee_type: 'tax', calculation: 'percentage', value: 10, is_global: true, enabled: true };
    const tiers = { level: { name: 'Emas', point_multiplier: 1.5 }, card_name: 'Kartu' };
    // Several rows sit on an edge. Stock of 5 at a threshold of 5 is "Low"; a member without
    // stored value shows Rp0; the unknown zone still stands under the store's name while its local
    // time is a dash. The first "<" in the member's cell comes from the portrait, ahead of the
    // name.
    const cases: [type: string, row: object, shown: string[]][] = [
      ['fees', fee, ['<b>Tax setting', 'Percentage', '10%', 'Global tax', 'Enabled']],
      [
        'fees',
        { fee_type: 'tip', calculation: 'fixed', value: 5000 },
        ['<b>Extra fee', 'Fixed', 'Rp5.000', 'Counted as tip', 'Global charge off — selected item charges still apply'],
      ],
      [
        'vouchers',
        { code: 'HEMAT', discount_type: 'fixed', value: 5000, used_count: 3, usage_limit: 10 },
        ['<b>', 'HEMAT', '—', 'Rp5.000', '3 / 10'],
      ],
      [
        'members',
        { phone: '0812', member_card: tiers, points_balance: 1284, total_spend: 5 },
        ['<<b>', '0812', 'KartuEmas · 1,5× points', '1.284', 'Rp0', 'Rp5'],
      ],
      [
        'ingredients',
        { cost_per_unit: 1, stock_quantity: 5, low_stock_threshold: 5, symbol: 'kg' },
        ['<b>No SKU', 'Uncategorised', 'Kopi Senja Menteng', 'Rp1', '5 kg', '5', 'Low'],
      ],
      [
        'users',
        { role: 'admin_store', store_ids: [], active: 1, email: 'a@b.example' },
        ['<b>', 'Admin Store', 'Auto', 'a@b.example', 'All company stores', 'Active'],
      ],
      [
        'stores',
        { timezone: 'Asia/Nowhere', address: 'Jl. Melati', attendance_enabled: 0 },
        ['1', '<b>Asia/Nowhere', 'Jl. Melati', '—', '—', 'Off', '—', 'Inactive'],
      ],
    ];
    // The type is the message of the assertion, so a failure in the loop tells which kind of list
    // it was.
    for (const [type, row, shown] of cases) assert.deepEqual(cells(table(type, row)), shown, type);
  });

  test('a dish in sizes shows their prices and costs, not those from before', () => {
    // The cake has its own price, member price and cost, all different from those of its sizes. If
    // one of them turns up in the result, the list has read the item where it should read the
    // sizes.
    const size = { item_id: 1, general_price: 85_000, is_for_sale: 0 };
    const cake = { sell_price: 80_000, member_price: 70_000, cogs_per_unit: 9, cogs_source: 'manual' };
    // The first three columns are cut off; general price, member price, cost and status remain.
    const shown = (...options: object[]) =>
      cells(table('items', cake, {}, { choices: choicesByItem(options as Option[]) })).slice(3);
    // Both sizes are off sale, yet their prices are shown as a span. Neither has a member price,
    // so there is a dash and not the 70.000 of the cake itself.
    assert.deepEqual(shown(size, { ...size, general_price: 180_000 }), ['Rp85.000– Rp180.000', '—', '—', 'Sold out']);
    const large = { general_price: 85_000, member_price: 80_000, cost_price: 5000, is_for_sale: 1 };
    // Both sizes sell for 85.000, hence one amount. The member prices run from the 80.000 of the
    // large size to the 85.000 that the other one costs in general.
    const typed = ['Rp85.000', 'Rp80.000– Rp85.000', 'Rp5.000Manual cost', 'On sale'];
    assert.deepEqual(shown(size, { ...size, ...large }), typed);
  });

  test('whether a dish is on sale has nothing to do with the ticket that waits at the register', t => {
    // Put back by this test itself, as the clean-up of the whole group does not cover cartMeta.
    const { cartMeta } = state;
    t.after(() => Object.assign(state, { cartMeta }));
    // A delivery ticket without a table fits neither the dine_in rule nor the schedule for table 5
    // below. If the list looked at the ticket, the first two cases would come out differently. The
    // helper table leaves cartMeta alone, so it holds for the whole loop.
    Object.assign(state, { cartMeta: { ...cartMeta, channel: 'delivery', sales_type_id: 4, table_id: null } });
    const schedule = { table_group_id: 2, table_ids: [5], weekdays: '' };
    const only = (rules: object) => ({ menu_access_json: JSON.stringify(rules) });
    const cases: [row: object, shown: string][] = [
      [only({ channels: ['dine_in'], members_only: true }), 'On sale'],
      [{ sale_schedules: [schedule] }, 'Automatic sale active'],
      [{ sale_schedules: [{ ...schedule, end_time: 1 }] }, 'Outside automatic sale schedule'],
      [{ is_for_sale: 0 }, 'Off'],
    ];
    for (const [row, shown] of cases) assert.equal(cells(table('items', { sell_price: 1, ...row })).at(-1), shown);
  });

  test('items and combos show their own prices', () => {
    const item = cells(table('items', { sell_price: 19_425, cogs_per_unit: 4000, cogs_source: 'recipe' }));
    assert.deepEqual(item.slice(3, 6), ['Rp19.425', '—', 'Rp4.000Recipe ingredients']);
    // A price of null has to give a dash, not Rp0.
    assert.equal(cells(table('items', { sell_price: null }))[3], '—', 'only its sizes have one');
    // The other way round, a member price of 0 is a real price and reads Rp0.
    const combo = cells(table('combos', { sell_price: 45_000, member_price: 0, is_for_sale: false }));
    assert.deepEqual(combo.slice(3), ['Rp45.000', 'Rp0', 'Off']);
  });

  test('offers what the person may do, and nothing else', () => {
    const all = { read: true, create: true, update: true, delete: true };
    // The row has a sell_price for the sake of the item lists; the buttons do not depend on it.
    const buttons = (type: string, permissions: Permissions) =>
      [...table(type, { sell_price: 1 }, permissions).querySelectorAll('.row-actions button')].map(
        button => button.textContent,
      );
    assert.deepEqual(buttons('suppliers', { inventory: { read: true } }), []);
    assert.deepEqual(buttons('suppliers', { inventory: all }), ['Edit', 'Delete']);
    // Two rights meet in one row: "In / out" comes from creating in the inventory, "Edit" from
    // updating ingredients. Full rights on the inventory do not bring a "Delete" for the
    // ingredient.
    assert.deepEqual(buttons('ingredients', { ingredients: { update: true }, inventory: all }), ['In / out', 'Edit']);
    // The wallet button asks for no right here, so it shows even with empty permissions.
    assert.deepEqual(buttons('members', {}), ['Card & wallet']);
    // Even with full rights, items get no "Delete" and combos no "Edit" among these buttons.
    assert.deepEqual(buttons('items', { items: all }), ['Menu access', 'Edit']);
    assert.deepEqual(buttons('combos', { items: all }), ['Delete']);
    assert.equal(table('items', { sell_price: 1 }).querySelector('[data-item-drag], .name button'), null);
  });

  test('says when there is nothing, over its whole width', () => {
    const cell = table('members', null).querySelector('td')!;
    // The six member columns and the one for the buttons make 7; a column added to memberColumns
    // changes this number.
    assert.deepEqual([cell.colSpan, cell.querySelector('strong')!.textContent], [7, 'No members yet']);
    // A type that no list describes gives the general text, even though a row is handed in.
    assert.match(table('planets', {}).textContent!, /Nothing to show/);
  });

  test('charts count those in use, and their kinds', () => {
    // The ids are 0, 1 and 2, so the first row alone has a card; the rows with index 0 and 2 are
    // active.
    const rows = [1, 0, 1].map((active, id) => ({ id, active, member_card: id ? null : { card_name: 'Emas' } }));
    const host = document.getElementById('host')!;
    draw(host, resourceInsights('members', rows));
    const charts = [...host.querySelectorAll('[role="img"]')].map(chart => chart.getAttribute('aria-label'));
    // The kinds come with the largest first: "No Card" leads with 2, although the row with Emas
    // stands before the others.
    assert.deepEqual(charts, ['Active: 2, Inactive: 1', 'No Card: 2, Emas: 1']);
  });
});

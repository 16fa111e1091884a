/*
 * Checks the back office's shared helpers through their results: texts for offers, settings and
 * staff, the low-stock test, copying, usage events and table management. The tests share one page
 * and one state object, so each sets the session or outlet it needs and the hook after it undoes
 * that. Clock, clipboard and fetch are replaced where a result depends on them.
 */
import assert from 'node:assert/strict';
import { afterEach, describe, mock, test } from 'node:test';
import { usePage } from '../../../../tools/testing/page-globals';
import { sessionOf } from '../../../../tools/testing/session';
import { copyValue } from '../../../shared/page/copy-value';
import type { Employee, Promotion } from '../../../shared/records';
import { state } from '../../../shell/state';
import { connectDoubles } from '../../../subsystems';
import { trackingStockIsLow } from '../stock-workspaces';
import { tableManagementContext } from '../store-operations';
import { recordUsage } from '../usage-events';
import { promotionChannelLabel, promotionSelectionLabel, promotionValidityTimestamp, weekdayText } from './offer-texts';
import { apiKeyStatus, salesPlatformLabel } from './setting-texts';
import { employeeNameParts, employeeRoleName, parseRolePermissions, rolePermissionCount } from './staff-texts';

describe("what the back office's pages share", () => {
  usePage('<main id="main-content"></main>');
  // State outlives a test: without this, the outlet and session set by the promotion test would
  // still be there for the usage test, which counts on starting without a session.
  afterEach(() => {
    mock.restoreAll();
    Object.assign(state, { boot: null, storeId: null, operationsTableFilters: undefined });
  });

  test('a role allows nothing when its text is broken', () => {
    // Four ways to end in nothing: a list, null and a string parse but are no records, a lone
    // brace throws, and the empty text is read as an empty record.
    for (const text of ['[1]', 'null', '{', '"x"', ''])
      assert.deepEqual(parseRolePermissions({ permissions_json: text }), {}, text);
    const role = {
      permissions_json: '{"orders":{"read":true,"create":false,"update":1},"pos":{"read":true},"x":[true]}',
    };
    // Two flags count, read of orders and read of pos. The 1 under update is not strictly true,
    // and x holds a list instead of named actions.
    assert.equal(rolePermissionCount(parseRolePermissions(role)), 2);
  });

  test('people have a first name and a role', () => {
    assert.deepEqual(employeeNameParts('  Sari  Dewi   Putri '), { first: 'Sari', last: 'Dewi Putri' });
    // A blank name trims to an empty text, and splitting that gives one empty word, so first is
    // empty rather than undefined.
    assert.deepEqual(employeeNameParts(' '), { first: '', last: '' });
    const sari = { role: 'staff', role_profile_id: 4 } as Employee;
    assert.equal(employeeRoleName(sari, [{ id: 4, name: 'Kasir' }]), 'Kasir');
    // Without a profile of id 4 the plain role is used, with its first letter raised.
    assert.equal(employeeRoleName(sari, []), 'Staff');
  });

  test("a promotion lasts through its last day by the outlet's clocks, and an unchanged day keeps its time", () => {
    Object.assign(state, { boot: sessionOf({ stores: [{ timezone: 'Asia/Makassar' }] }), storeId: 7 });
    // Months count from 0, so 4 is May. Makassar is eight hours ahead of UTC: 04:30 UTC is 12:30
    // there, and 16:00 UTC on the 19th is the midnight that begins the 20th.
    const noon = Date.UTC(2026, 4, 20, 4, 30);
    const midnight = Date.UTC(2026, 4, 19, 16);
    assert.equal(promotionValidityTimestamp('2026-05-20', noon), noon);
    // With keep off the stored 12:30 is dropped although the day is the same, and the start of the
    // day is returned.
    assert.equal(promotionValidityTimestamp('2026-05-20', noon, false, false), midnight);
    // An end is 23:59 plus 59,999 ms, which is the last millisecond before the next midnight.
    assert.equal(promotionValidityTimestamp('2026-05-20', null, true), midnight + 86_400_000 - 1);
    assert.equal(promotionValidityTimestamp('', noon), null);
  });

  test('labels', () => {
    const promotion = { item_selection: 'selected', item_ids: [1, 2], option_ids: [3] } as Promotion;
    assert.equal(promotionSelectionLabel(promotion), '2 item(s) · 1 SKU(s)');
    assert.equal(promotionSelectionLabel({ ...promotion, item_ids: [], option_ids: [] }), 'No items selected');
    assert.equal(
      promotionChannelLabel({ applies_delivery: 1, cashier_only: 1 } as Promotion),
      'Delivery · cashier only',
    );
    // The name toString exists on each plain object by inheritance. It must not be found as a
    // label, so it falls back like the empty platform.
    assert.deepEqual(['', 'custom', 'toString'].map(salesPlatformLabel), [
      'Direct sale',
      'Custom platform',
      'Direct sale',
    ]);
    // Days are put in the order of the week, Monday first, whatever order they were stored in. So
    // 1,2,3,0 gives a run of three, shortened to Mon–Wed, and Sunday apart at the end.
    const weeks = ['0,1,2,3,4,5,6', [1, 2, 3, 0], '6', '', null] as Promotion['weekdays'][];
    assert.deepEqual(weeks.map(weekdayText), ['Mon–Sun', 'Mon–Wed, Sun', 'Sat', '', '']);
    // The clock stands at exactly the second key's expiry, which shows that a key has already
    // expired at that moment.
    mock.method(Date, 'now', () => 1000);
    const keys = [{ active: 0 }, { active: 1, expires_time: 1000 }, { active: 1, expires_time: null }] as const;
    assert.deepEqual(
      keys.map(key => /Revoked|Expired|Active/.exec(apiKeyStatus(key))![0]),
      ['Revoked', 'Expired', 'Active'],
    );
  });

  test('stock is low where somebody counts it and wants to be warned', () => {
    const item = { stock_tracking_enabled: 1, option_selection_required: 1 } as const;
    // The item needs an option to be chosen, so a row for the item itself gives no warning, even
    // at 0.
    assert.equal(trackingStockIsLow({ item, row: { stock_quantity: 0 } }), false);
    assert.equal(trackingStockIsLow({ item, option: {}, row: {} }), true);
    assert.equal(trackingStockIsLow({ item, variant: {}, row: { inventory_warning_enabled: 0 } }), false);
  });

  test('nobody is told of a copy that the device refused', async () => {
    // Both ways of copying fail at first: the clipboard rejects and the old command returns false.
    // Later only the command succeeds, which is enough for the copy to resolve.
    const command = mock.fn(() => false);
    Object.assign(document, { execCommand: command });
    mock.method(navigator.clipboard, 'writeText', () => Promise.reject(new Error('No.')));
    await assert.rejects(copyValue('https://kopi.example'), /could not be copied/);
    command.mock.mockImplementation(() => true);
    await copyValue('https://kopi.example');
  });

  test('use is told with a clean name, and never by a register that works by itself', () => {
    const sent: string[] = [];
    let isLocal = false;
    connectDoubles({ offline: { localFirstEnabled: () => isLocal } });
    // The key is noted before the throw, so sent is filled even though each request fails. The
    // test compares sent without waiting, so the request has to start within recordUsage itself.
    mock.method(globalThis, 'fetch', async (_url: string, { body }: RequestInit) => {
      sent.push(JSON.parse(String(body)).menu_key);
      throw new Error('Offline.');
    });
    // There is no session yet, so this use is missing from the expected list.
    recordUsage('orders');
    state.boot = sessionOf();
    // Each character outside the accepted ones becomes one underscore: three for the blank, the
    // ampersand and the blank, two for the slash and the letter ä.
    recordUsage('menu & stock/ä', 'click');
    recordUsage('x'.repeat(100));
    isLocal = true;
    recordUsage('orders');
    assert.deepEqual(sent, ['menu___stock__', 'x'.repeat(80)]);
  });

  test("tables keep their filters as long as the outlet stays, and a refused download says the service's reason", async () => {
    connectDoubles({ settings: { copyStoreQrUrl: async () => {} } });
    // Makes a new context at each call, so a filter that is still there must have been kept
    // outside the context.
    const outlet = (storeId: number) => {
      state.storeId = storeId;
      return tableManagementContext();
    };
    outlet(7).filters.group = '3';
    assert.equal(outlet(7).filters.group, '3');
    assert.equal(outlet(8).filters.group, '');
    // Taken in this order, one for each download. The first carries a message to show; the second
    // is no JSON, so the general text stands in.
    const replies = [
      Response.json({ error: { message: 'No tables.' } }, { status: 500 }),
      new Response('<', { status: 502 }),
    ];
    mock.method(globalThis, 'fetch', async () => replies.shift()!);
    await assert.rejects(outlet(7).download('/api/tables/export'), /^Error: No tables\.$/);
    await assert.rejects(outlet(7).download('/api/tables/export'), /^Error: Export failed\.$/);
  });
});

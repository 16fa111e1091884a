/*
 * Checks the small functions that decide what the register workspace asks for, keeps and shows:
 * order dates and queries, shift records in the cache, members and their prices. They read one
 * shared state object, so the tests set the store, session and view they need, and the hook
 * afterwards undoes the part that is common to them. What a test sets beyond that it has to reset
 * itself.
 */
import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { registerData } from '../../../tools/testing/register-data';
import { answerRegister } from '../../../tools/testing/register-reads';
import { sessionOf } from '../../../tools/testing/session';
import { connectSubsystems } from '../../shell/connect-subsystems';
import { cachedPosRequest } from '../../shell/request/request-cache';
import { emptyCartMeta, state } from '../../shell/state';
import { currentCashierMembers, keepCashierMembers } from './members/member-view-data';
import { refreshMemberActions } from './members/members-view';
import { cashierOrderHistoryQuery } from './orders/order-history';
import { cashierOrderDateKey, cashierOrderDateLabel } from './orders/order-texts';
import { cashierShiftBelongsTo, cashierShiftCacheKey, clearCashierShiftRecords } from './shifts/shift-records';

describe('helpers of the register workspace', () => {
  usePage('<main id="main-content"></main>');
  beforeEach(() => {
    connectSubsystems();
    state.boot = sessionOf({ permissions: { reports: { read: true } } });
    state.storeId = 7;
    state.cache = {};
  });
  afterEach(() => {
    state.boot = null;
    state.storeId = null;
    state.route = 'dashboard';
    state.posView = 'sale';
  });

  test("an order belongs to the outlet's day", () => {
    const lastOfMonth = Date.parse('2026-01-31T23:30:00+07:00');
    assert.equal(cashierOrderDateKey(lastOfMonth), '2026-01-31');
    // 23:30 at +07:00 is 16:30 UTC; Jayapura is nine hours ahead of UTC, so there it is 01:30 on 1
    // February.
    state.boot!.stores[0]!.timezone = 'Asia/Jayapura';
    assert.equal(cashierOrderDateKey(lastOfMonth), '2026-02-01');
    // A full date key is cut to month and day; other text stays as it is.
    const labels = { '2026-03-07': '03/07', all: 'all', 'a-b': 'a-b' };
    for (const [key, label] of Object.entries(labels)) assert.equal(cashierOrderDateLabel(key), label);
    assert.equal(cashierOrderDateLabel(undefined), '');
  });

  test('the order history is asked for by its filters', () => {
    const filtered = (filter: string) => {
      Object.assign(state, { cashierOrderFilter: filter, cashierOrderStatus: 'completed', cashierOrderSearch: 'a&b' });
      // Takes away the part common to the filters, so what is left is what the filter adds; a
      // difference in the common part would leave the whole query and fail.
      return cashierOrderHistoryQuery().replace(
        'store_id=7&view=pos-history&page=1&page_size=8&date=latest&cashier=all&status=paid&payment=all&q=a%26b',
        '',
      );
    };
    assert.equal(filtered('all'), '');
    assert.equal(filtered('sales_type:12'), '&sales_type_id=12');
    assert.equal(filtered('pickup'), '&channel=pickup');
    assert.equal(filtered('open'), '&flow=open');
    // The hook after each test does not touch these filters.
    Object.assign(state, { cashierOrderFilter: 'all', cashierOrderStatus: 'all', cashierOrderSearch: undefined });
  });

  test('shift records are kept by who may see them, and read again once dropped', async () => {
    assert.equal(cashierShiftCacheKey('current'), 'cashierShiftRecords:7:3:open');
    assert.equal(cashierShiftCacheKey('history'), 'cashierShiftRecords:7:3:all');
    // Without the right to read reports, history narrows to the cashier's own shifts, under a key
    // of its own, so the wider records are not shown from the cache.
    state.boot!.permissions = {};
    assert.equal(cashierShiftCacheKey('history'), 'cashierShiftRecords:7:3:self');
    assert.ok(cashierShiftBelongsTo({ store_id: '7', operator_id: 3 }, { storeId: 7, userId: 3 }));

    // Filled by the promise below, so that the test picks the moment of the late answer.
    let answer = (_: string) => {};
    const read = (key: string, value: Promise<string>) => cachedPosRequest(key, false, () => value);
    await read(cashierShiftCacheKey('current'), Promise.resolve('old'));
    const underWay = read(cashierShiftCacheKey('history'), new Promise(done => (answer = done)));
    await read('orders:7', Promise.resolve('kept'));
    // Comes while the history read is still under way: its late answer must not return to the
    // cache, and orders:7 must survive.
    clearCashierShiftRecords();
    answer('old');
    await underWay;
    assert.deepEqual(state.cache, { 'orders:7': 'kept' });
    assert.equal(await read(cashierShiftCacheKey('current'), Promise.resolve('new')), 'new');
    assert.equal(await read(cashierShiftCacheKey('history'), Promise.resolve('new')), 'new');
  });

  test('members are shown again only to whom they were loaded for', () => {
    keepCashierMembers({ storeId: 7, userId: 3, members: [] });
    // The register's members view is not open yet.
    assert.equal(currentCashierMembers(), undefined);
    state.route = 'pos';
    state.posView = 'members';
    // An empty list is still a loaded list, unlike undefined.
    assert.deepEqual(currentCashierMembers()?.members, []);
    state.storeId = 8;
    assert.equal(currentCashierMembers(), undefined);
  });

  test('after a change to a member everything is read again before the ticket is priced', async t => {
    const member = { id: 12, name: 'Ayu', phone: '', card_discount_type: 'member_price' as const };
    const coffee = { id: 1, name: 'Kopi', sell_price: 20_000, member_price: 18_000 };
    state.boot!.permissions = {
      pos: { read: true },
      orders: { create: true },
      items: { read: true },
      members: { read: true },
    };
    state.posData = registerData({ items: [coffee], members: [], combos: [] } as never);
    Object.assign(state, {
      route: 'pos',
      posView: 'tables',
      cart: [{ item_id: 1, name: 'Kopi', quantity: 1, unitPrice: 20_000, toppings: [] }],
    });
    // The ticket names the member while posData has no members yet; the refresh must fetch them
    // first, or the coffee would stay at 20 000 instead of 18 000.
    state.cartMeta = { ...emptyCartMeta(), member_id: '12' };
    answerRegister(t, {}, { members: [member] } as never);
    await refreshMemberActions('12');
    assert.deepEqual([state.cart[0]!.unitPrice, state.cashierSelectedMemberId], [18_000, 12]);

    // The answer to a gift comes when somebody has gone on to the office.
    const page = document.querySelector('#main-content')!;
    Object.assign(state, { route: 'items', posView: 'members' });
    page.textContent = 'Items';
    // The page now belongs to another route, so the refresh must not draw members over it.
    await refreshMemberActions('12');
    assert.equal(page.textContent, 'Items');
    Object.assign(state, { cashierSelectedMemberId: null, cart: [], cartMeta: emptyCartMeta(), posData: null });
  });
});

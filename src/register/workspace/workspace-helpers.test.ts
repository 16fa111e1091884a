import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, test } from 'node:test';
import { sessionOf } from '../../../tools/testing/session';
import { cachedPosRequest } from '../../shell/request/request-cache';
import { state } from '../../shell/state';
import { connectDoubles } from '../../subsystems';
import { currentCashierMembers, keepCashierMembers, refreshMemberActions } from './members-view';
import { cashierOrderHistoryQuery } from './orders/order-history';
import { cashierOrderDateKey, cashierOrderDateLabel } from './orders/order-texts';
import { cashierShiftBelongsTo, cashierShiftCacheKey, clearCashierShiftRecords } from './shift-records';

describe('helpers of the register workspace', () => {
  beforeEach(() => {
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
    state.boot!.stores[0]!.timezone = 'Asia/Jayapura';
    assert.equal(cashierOrderDateKey(lastOfMonth), '2026-02-01');
    const labels = { '2026-03-07': '03/07', all: 'all', 'a-b': 'a-b' };
    for (const [key, label] of Object.entries(labels)) assert.equal(cashierOrderDateLabel(key), label);
    assert.equal(cashierOrderDateLabel(undefined), '');
  });

  test('the order history is asked for by its filters', () => {
    const filtered = (filter: string) => {
      Object.assign(state, { cashierOrderFilter: filter, cashierOrderStatus: 'completed', cashierOrderSearch: 'a&b' });
      return cashierOrderHistoryQuery().replace(
        'store_id=7&view=pos-history&page=1&page_size=8&date=latest&cashier=all&status=paid&payment=all&q=a%26b',
        '',
      );
    };
    assert.equal(filtered('all'), '');
    assert.equal(filtered('sales_type:12'), '&sales_type_id=12');
    assert.equal(filtered('pickup'), '&channel=pickup');
    assert.equal(filtered('open'), '&flow=open');
    Object.assign(state, { cashierOrderFilter: 'all', cashierOrderStatus: 'all', cashierOrderSearch: undefined });
  });

  test('shift records are kept by who may see them, and read again once dropped', async () => {
    assert.equal(cashierShiftCacheKey('current'), 'cashierShiftRecords:7:3:open');
    assert.equal(cashierShiftCacheKey('history'), 'cashierShiftRecords:7:3:all');
    state.boot!.permissions = {};
    assert.equal(cashierShiftCacheKey('history'), 'cashierShiftRecords:7:3:self');
    assert.ok(cashierShiftBelongsTo({ store_id: '7', operator_id: 3 }, { storeId: 7, userId: 3 }));

    let answer = (_: string) => {};
    const read = (key: string, value: Promise<string>) => cachedPosRequest(key, false, () => value);
    await read(cashierShiftCacheKey('current'), Promise.resolve('old'));
    const underWay = read(cashierShiftCacheKey('history'), new Promise(done => (answer = done)));
    await read('orders:7', Promise.resolve('kept'));
    clearCashierShiftRecords();
    answer('old');
    await underWay;
    assert.deepEqual(state.cache, { 'orders:7': 'kept' });
    assert.equal(await read(cashierShiftCacheKey('current'), Promise.resolve('new')), 'new');
    assert.equal(await read(cashierShiftCacheKey('history'), Promise.resolve('new')), 'new');
  });

  test('members are shown again only to whom they were loaded for', () => {
    keepCashierMembers({ storeId: 7, userId: 3, members: [] });
    assert.equal(currentCashierMembers(), undefined);
    state.route = 'pos';
    state.posView = 'members';
    assert.deepEqual(currentCashierMembers()?.members, []);
    state.storeId = 8;
    assert.equal(currentCashierMembers(), undefined);
  });

  test('after a change to a member everything is read again before the ticket is priced', async () => {
    const steps: unknown[] = [];
    const { cache } = state;
    connectDoubles({
      registerCatalog: { renderPOS: async force => steps.push(`drawn ${force} ${state.cache !== cache}`) },
      ticket: { repriceCart: () => !!steps.push(`priced for ${state.cashierSelectedMemberId}`) },
    });
    await refreshMemberActions('12');
    assert.deepEqual(steps, ['drawn true true', 'priced for 12']);
    state.cashierSelectedMemberId = null;
  });
});

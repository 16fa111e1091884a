/*
 * Hands bills to rememberBill and compares the register's list with the one in the offline
 * snapshot: both must show the same ids and statuses in the same order. State is set up anew
 * before each test and cleared after it.
 */
import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, it } from 'node:test';
import { connectAllBut } from '../../tools/testing/doubles';
import { usePage } from '../../tools/testing/page-globals';
import { registerData, savedOrder } from '../../tools/testing/register-data';
import { sessionOf } from '../../tools/testing/session';
import type { OfflineSnapshot, Order } from '../shared/records';
import { rememberBill } from './known-bills';
import { state } from './state';

describe('a bill that the register hears of', () => {
  usePage();
  const own = savedOrder({ id: -5, offline_client_id: 'c', offline_pending: true, update_time: 9e12 });
  const other = savedOrder({ id: 102 });
  const shown = () =>
    [state.posData!, state.offlineMode.snapshot!.posData].map(({ orders }) =>
      orders.map(({ id, status }) => [id, status]),
    );
  const inBoth = (rows: [number, Order['status']][]) => assert.deepEqual(shown(), [rows, rows]);

  beforeEach(() => {
    connectAllBut({});
    // The copy gets register data of its own, so a change to one list can't pass for a change to
    // both.
    const copy = { storeId: 7, boot: sessionOf(), posData: registerData({ orders: [other, own] }) };
    Object.assign(state, { boot: sessionOf(), storeId: 7, posData: registerData({ orders: [other, own] }) });
    state.offlineMode.snapshot = copy as unknown as OfflineSnapshot;
  });
  afterEach(() => {
    Object.assign(state, { boot: null, storeId: null, posData: null });
    state.offlineMode.snapshot = null;
  });

  it('is in each list once, whatever it was called there, and in what that list was read from', () => {
    const { orders } = state.posData!;
    // Bill 812 takes the place of -5, because their offline ids match although one is "C" and the
    // other "c". It moves to the front.
    rememberBill(savedOrder({ id: 812, offline_client_id: 'C', status: 'paid' }));
    inBoth([
      [812, 'paid'],
      [102, 'open'],
    ]);
    // The very same array must have been changed, since other holders of it would miss a new one.
    assert.equal(state.posData!.orders, orders);
  });

  it("isn't opened again by an answer from before its payment, nor listed in another outlet", () => {
    rememberBill(savedOrder({ id: 102, status: 'paid', update_time: 3000 }));
    // Time 2000 lies before the payment at 3000, so this open state is ignored. Bill 103 belongs
    // to outlet 8 while 7 is shown.
    rememberBill(savedOrder({ id: 102, update_time: 2000 }));
    rememberBill(savedOrder({ id: 103, store_id: 8 }));
    inBoth([
      [102, 'paid'],
      [-5, 'open'],
    ]);
  });
});

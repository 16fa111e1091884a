/*
 * Feeds three fixed orders to orderHistory and compares the ids that come back, in their order.
 * Each case adds its own query to the outlet's time zone, so days are those of Jakarta and not of
 * UTC.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Order } from '../../src/shared/records';
import { orderHistory } from './order-history';

/**
 * Fields in "more" come last and replace the defaults. The cast lets the fixtures leave out what
 * the tests don't need.
 */
const order = (id: number, time: string, more: Partial<Order>) =>
  ({
    id,
    store_id: 1,
    order_number: `A${id}`,
    create_time: Date.parse(time),
    staff_name: 'Sari',
    operator_id: 3,
    payments: [],
    lines: [],
    ...more,
  }) as unknown as Order;

const cash = (amount: number, time: string, more = {}) => ({
  id: amount,
  method: 'cash' as const,
  amount,
  paid_time: Date.parse(time),
  ...more,
});

/**
 * Jakarta is seven hours ahead of UTC: order 1 falls at 23:30 on 1 March, order 2 at 00:30 and
 * order 3 at 01:30 on 2 March. So one UTC date covers two outlet days.
 */
const ORDERS = [
  order(1, '2026-03-01T16:30Z', {
    status: 'paid',
    grand_total: 50,
    paid_total: 50,
    closed_time: Date.parse('2026-03-01T18:00Z'),
    payments: [cash(50, '2026-03-01T18:00Z')],
  }),
  order(2, '2026-03-01T17:30Z', {
    status: 'partially_paid',
    grand_total: 30,
    paid_total: 10,
    payments: [cash(10, '2026-03-01T18:30Z'), cash(5, '2026-03-01T18:30Z', { status: 'refunded' })],
  }),
  order(3, '2026-03-01T18:30Z', { status: 'cancelled', grand_total: 9, paid_total: 0, staff_name: 'Budi' }),
];

describe('replies that the service and the register give alike', () => {
  test('the order list is cut into days of the outlet, filtered and paged', () => {
    const ids = (query: object) =>
      orderHistory(ORDERS, { timezone: 'Asia/Jakarta', ...query }).data.map(({ id }: Order) => id);
    assert.deepEqual(ids({ date: 'latest' }), [3, 2]);
    assert.deepEqual(ids({ date: '2026-03-01' }), [1]);
    assert.deepEqual(ids({ date: 'all', page_size: 2, page: 2 }), [1]);
    assert.deepEqual(ids({ openOnly: true }), [2]);
    assert.deepEqual(ids({ date: 'latest', q: 'a1' }), [1], 'an older receipt');
    assert.deepEqual(ids({ payment: 'partial' }), [2]);
    assert.deepEqual(ids({ cashier: 'Budi', q: 'a3' }), [3]);
    assert.deepEqual(orderHistory(ORDERS, { date: 'latest', timezone: 'Asia/Jakarta' }).meta.cashiers, [
      'Budi',
      'Sari',
    ]);
  });
});

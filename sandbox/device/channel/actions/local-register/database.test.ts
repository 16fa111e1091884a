import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { RegisterWork } from '../work-queue';
import { applyChange, changedSince } from './database';

test('what waits on the tablet is not taken away by the answer to what was sent before it', () => {
  const bill = (dishes: number, more = {}) => ({ id: -5, dishes, ...more }) as never;
  const change = (dishes: number, more = {}) => ({ section: 'data.orders', key: '-5', value: bill(dishes, more) });
  const second = { mutationId: 'second', projection: [change(2)] } as never;
  const work = {
    orders: [],
    mutations: [second],
    watermark: 0,
    databaseOrders: {},
    changes: [],
  } as never as RegisterWork;
  applyChange(work, change(2), { madeHere: true });

  applyChange(work, change(1, { server_id: 805 }), { madeHere: false });
  assert.deepEqual(work.databaseOrders['-5']!.order, bill(2, { server_id: 805, server_order_number: undefined }));
  assert.ok(changedSince(work, change(1), work.watermark));

  work.mutations = [];
  applyChange(work, change(3), { madeHere: false });
  assert.deepEqual(work.databaseOrders['-5']!.order, bill(3));
});

/*
 * Checks that offlineFindOrder returns the stored order object itself, with its gaps filled in
 * place from the order and its member.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Order } from '../shared/records';
import { state } from '../shell/state';
import { offlineFindOrder } from './offline-data';

test('a saved order is found and completed', () => {
  const order = { id: -12, subtotal: 100, tax_total: 10, grand_total: 100, member_id: '5' } as unknown as Order;
  const member = { id: 5, name: 'Laras', member_number: 'M-5' };
  state.posData = { orders: [order], members: [member] } as never;
  assert.equal(offlineFindOrder('-12'), order);
  const { payments, guests, included_tax_total, member_name, member_number } = order;
  // The tax is 100 + 10 - 100 = 10, within the tax total of 10; the member is found although one
  // id is text.
  assert.deepEqual([payments, guests, included_tax_total, member_name, member_number], [[], [], 10, 'Laras', 'M-5']);
  assert.equal(offlineFindOrder(12), undefined);
  state.posData = null;
});

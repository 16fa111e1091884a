/*
 * Checks that a bill is found by its various numbers, in the register's own match and in the
 * sandbox's order history, and that `searchAtService` turns a ticket's number into the order
 * number. The second test fills `state.posData` and a global `NalvoPrint`, and clears both at its
 * end.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { orderHistory } from '../../../../sandbox/replies/order-history';
import { savedOrder } from '../../../../tools/testing/register-data';
import { state } from '../../../shell/state';
import { cashierOrderMatchesSearch, searchAtService } from './order-search';

test('a bill is found by each number that a register or a paper has for it', () => {
  const create_time = Date.UTC(2026, 11, 29, 5);
  const service = 'SO-20261229-501302';
  const device = 'OFF-728FBB2DD139';
  // One bill from two sides: the service's number and the device's swap places between the fields.
  const bills = [
    savedOrder({ create_time, order_number: service, local_order_number: device }),
    savedOrder({ create_time, order_number: device, server_order_number: service }),
  ];
  for (const bill of bills) {
    // The short numbers are the day and five digits: 01302 from 501302, and 82139 from
    // 728FBB2DD139 without its letters.
    for (const text of [service, device, 'No.2026122901302', 'Order No.2026122982139']) {
      assert.ok(cashierOrderMatchesSearch(bill, text.toLowerCase()), text);
      assert.equal(orderHistory([bill], { q: text }).data.length, 1, text);
    }
    assert.ok(!cashierOrderMatchesSearch(bill, 'no.2026122901303'));
  }
});

test('a bill is found by the number that its kitchen ticket got before the service had the order', () => {
  const bill = savedOrder({ order_number: 'SO-20261231-501379', offline_client_id: '735b5cd2-0a1f-4c11-8a62-1f' });
  state.posData = { orders: [savedOrder(), bill] } as never;
  for (const text of ['off-1231-735b5c', '735b5c']) {
    assert.ok(cashierOrderMatchesSearch(bill, text), text);
    assert.equal(searchAtService(text.toUpperCase()), 'SO-20261231-501379');
  }
  assert.ok(!cashierOrderMatchesSearch(bill, 'off-1231-735b5d'));
  assert.equal(searchAtService('Laras'), 'Laras');
  // This bill isn't among the orders in `state`, so only the printed receipt can link the two
  // numbers.
  const paid = { orderNumber: 'SO-20261231-501380', kitchenNumber: 'OFF-1231-F0267C' };
  Object.assign(globalThis, { NalvoPrint: { list: () => [paid] } });
  assert.deepEqual(['f0267c', 'f0267d'].map(searchAtService), [paid.orderNumber, 'f0267d']);
  Reflect.deleteProperty(globalThis, 'NalvoPrint');
  state.posData = null;
});

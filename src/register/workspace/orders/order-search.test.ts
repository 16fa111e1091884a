import assert from 'node:assert/strict';
import { test } from 'node:test';
import { orderHistory } from '../../../../sandbox/replies/order-history';
import { savedOrder } from '../../../../tools/testing/register-data';
import { cashierOrderMatchesSearch } from './order-search';

test('a bill is found by each number that a register or a paper has for it', () => {
  const create_time = Date.UTC(2026, 11, 29, 5);
  const service = 'SO-20261229-501302';
  const device = 'OFF-728FBB2DD139';
  const bills = [
    savedOrder({ create_time, order_number: service, local_order_number: device }),
    savedOrder({ create_time, order_number: device, server_order_number: service }),
  ];
  for (const bill of bills) {
    for (const text of [service, device, 'No.2026122901302', 'Order No.2026122982139']) {
      assert.ok(cashierOrderMatchesSearch(bill, text.toLowerCase()), text);
      assert.equal(orderHistory([bill], { q: text }).data.length, 1, text);
    }
    assert.ok(!cashierOrderMatchesSearch(bill, 'no.2026122901303'));
  }
});

import assert from 'node:assert/strict';
import { randomUUID } from 'node:crypto';
import { describe, test } from 'node:test';
import { expectedTotals } from '../../src/offline/database/expected-totals';
import type { Item, Order } from '../../src/shared/records';
import { useDemoService } from '../../tools/testing/demo-service';
import type { Row } from './demo/demo-business';

describe('what a register told its guests while it heard nothing of the office', () => {
  const demo = useDemoService();
  const { ask } = demo;

  test('holds for as long as the order is that one, whatever was changed or deleted since', async () => {
    const { records } = demo.service;
    for (const row of records.list('promotions')) records.remove('promotions', row);
    const coffee = records.first<Item & Row>('items', { store: 1, where: { name: 'Cappuccino' } })!;
    const order = (device?: object) => ({
      store_id: 1,
      channel: 'dine_in',
      lines: [{ item_id: coffee.id, quantity: 2, variant_ids: [], toppings: [], combo_selections: [] }],
      ...(device && {
        _offline: { device_id: randomUUID(), client_id: randomUUID(), captured_at: Date.now(), ...device },
      }),
    });
    const told: Order = (await ask('POST /api/orders', order())).data;
    const expected = expectedTotals(told);
    const { grand_total } = told;

    const dearer = records.change('items', coffee, { sell_price: 99_000 });
    const changes = [() => undefined, () => records.remove('items', dearer)];
    for (const change of changes) {
      change();
      const placed: Order = (await ask('POST /api/orders', order({ local_first: 1, expected }))).data;
      assert.equal(placed.grand_total, grand_total);
      const pay = { method_key: 'cash', amount: grand_total, tendered_amount: grand_total };
      const paid: Order = (await ask(`POST /api/orders/${placed.id}/payments`, pay)).data;
      assert.deepEqual([paid.status, paid.grand_total], ['completed', grand_total]);
    }
    assert.equal((await ask('POST /api/orders', order())).status, 404, 'anybody else orders from the menu of now');
  });
});

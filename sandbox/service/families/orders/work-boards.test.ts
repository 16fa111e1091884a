/*
 * Checks through the demo service's own routes what the kitchen board shows and how old it says an
 * order is. The tests place orders by request, then shift times directly in the records, since
 * waiting for days isn't possible.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { KitchenOrder } from '../../../../src/orders/boards/board-orders';
import { useDemoService } from '../../../../tools/testing/demo-service';
import type { Row } from '../../demo/demo-business';

const demo = useDemoService();

test('what was paid two days ago has been eaten in a café, but may still wait to be washed in a laundry', async () => {
  const { ask, service } = demo;
  const { records } = service;
  const { id: item_id } = records.first('items', { store: 1, where: { name: 'Cappuccino' } })!;
  const lines = [{ item_id, quantity: 1 }];
  const { data: order } = await ask('POST /api/orders', { store_id: 1, channel: 'dine_in', lines });
  await ask(`POST /api/orders/${order.id}/payments`, { method_key: 'cash', amount: order.grand_total });
  // Asks the board anew at each call, so it sees the records as they were last changed.
  const isOnBoard = async () =>
    ((await ask('GET /api/kitchen/orders?store_id=1')).data as Row[]).some(({ id }) => id === order.id);
  assert.equal(await isOnBoard(), true);

  const paidDaysAgo = (days: number) =>
    records.change('orders', records.get('orders', order.id)!, { closed_time: service.now() - days * 86_400_000 });
  // Two days pass both limits for food: six hours, and the end of the business day.
  paidDaysAgo(2);
  assert.equal(await isOnBoard(), false);
  // The same bill comes back, because a company of another type keeps paid work for 14 days; 20
  // days are too long for that as well.
  records.change('companies', records.get('companies', 1)!, { business_type: 'services' });
  assert.equal(await isOnBoard(), true);
  paidDaysAgo(20);
  assert.equal(await isOnBoard(), false);
});

test('dishes of two tables that join are as late as they were', async () => {
  const { ask, service } = demo;
  const { id: item_id } = service.records.first('items', { store: 1, where: { name: 'Cappuccino' } })!;
  const lines = [{ item_id, quantity: 1 }];
  const place = async () => (await ask('POST /api/orders', { store_id: 1, channel: 'dine_in', lines })).data as Row;
  const [bill, joined] = [await place(), await place()];
  // About 17 minutes ago, far enough from now that a fresh time on the merged order would show.
  const create_time = service.now() - 1_000_000;
  service.records.change('orders', service.records.get('orders', bill.id)!, { create_time });
  // The merge names the version of the source bill that it expects.
  const expected_source_update_time = joined['update_time'];
  await ask(`POST /api/orders/${bill.id}/merge`, { source_order_id: joined.id, expected_source_update_time });
  await ask(`POST /api/orders/${bill.id}/lines`, { lines });
  const board = (await ask('GET /api/kitchen/orders?store_id=1')).data as KitchenOrder[];
  const merged = board.find(({ id }) => id === bill.id)!;
  // One dish from each table and one added later make three lines. Nothing was served yet, so the
  // added dish must not make the order look newer.
  assert.deepEqual([merged.lines.length, merged.create_time], [3, create_time]);
});

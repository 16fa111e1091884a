/*
 * Follows bills through the demo service's order and kitchen routes and checks which quantities
 * the kitchen board lists after each change. The steps on the first bill build on each other, with
 * cooking in between, so their order matters; the payment at the end is tried on a bill of its
 * own.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { KitchenOrder } from '../../src/orders/boards/board-orders';
import type { Order, SplitBills } from '../../src/shared/records';
import { useDemoService } from '../../tools/testing/demo-service';

const demo = useDemoService();

test('after its dishes are done, a bill brings the kitchen what is new, and nothing twice', async () => {
  const { ask, service } = demo;
  const { id: item_id } = service.records.first('items', { store: 1, where: { name: 'Cappuccino' } })!;
  const place = async (...lines: object[]): Promise<Order> => {
    const asked = lines.map(line => ({ item_id, quantity: 2, ...line }));
    return (await ask('POST /api/orders', { store_id: 1, channel: 'pickup', lines: asked })).data;
  };
  const cook = async (id: number) => {
    for (const status of ['preparing', 'ready', 'completed'])
      await ask(`PATCH /api/kitchen/orders/${id}/status`, { status });
  };
  // An order that isn't on the board and one without lines there both give an empty list.
  const onBoard = async (id: number) => {
    const listed: KitchenOrder[] = (await ask('GET /api/kitchen/orders?store_id=1')).data;
    return listed.find(order => order.id === id)?.lines.map(({ quantity }) => quantity) ?? [];
  };
  const change = async (id: number, quantity: number) => {
    const [line] = service.records.get('orders', id)!['lines'] as Order['lines'];
    await ask(`PATCH /api/orders/${id}/lines`, { lines: [{ id: line!.id, quantity }] });
  };

  // Two pieces go to the kitchen at once, and three wait on hold.
  const { id } = await place({}, { quantity: 3, kitchen_hold: true });
  await cook(id);
  // Of the first line's 4 pieces 2 are cooked, so the board has to show 4 - 2 = 2, without the
  // held 3.
  await change(id, 4);
  assert.deepEqual(await onBoard(id), [2], 'more of the same');
  await cook(id);
  await ask(`POST /api/orders/${id}/fire-all`);
  assert.deepEqual(await onBoard(id), [3], 'what was held');
  await cook(id);

  // Read again, because the split is sent the order's current update time and the id of its first
  // line.
  const { lines, update_time } = service.records.get('orders', id) as unknown as Order;
  const part = { expected_update_time: update_time, channel: 'pickup', lines: [{ id: lines[0]!.id, quantity: 1 }] };
  const { source, separated }: SplitBills = (await ask(`POST /api/orders/${id}/split`, part)).data;
  assert.deepEqual([await onBoard(id), await onBoard(separated.id)], [[], []], 'bills that are split');

  // One uncooked piece joins a bill whose dishes are done: only that 1 may show up.
  const next = await place({ quantity: 1 });
  await ask(`POST /api/orders/${id}/merge`, {
    source_order_id: next.id,
    expected_source_update_time: next.update_time,
    expected_target_update_time: source.update_time,
  });
  assert.deepEqual(await onBoard(id), [1], 'bills that are merged');

  const held = await place({}, { quantity: 3, kitchen_hold: true });
  await cook(held.id);
  const { grand_total: amount } = held;
  // Paying the full amount releases the held 3; the 2 that were cooked before must not come back.
  await ask(`POST /api/orders/${held.id}/payments`, { method_key: 'cash', amount, tendered_amount: amount });
  assert.deepEqual(await onBoard(held.id), [3], 'what waited for the payment');
});

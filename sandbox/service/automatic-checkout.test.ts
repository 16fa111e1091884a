/*
 * Checks, against a demo service, when a paid order also becomes completed. It sells the same item
 * with automatic check-out off, then on, then as a delivery, and ends with what the order list and
 * the dashboard make of these sales. The steps share one business, so their order matters.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { useNewBusiness } from '../../tools/testing/demo-service';

describe('automatic check-out', () => {
  const business = useNewBusiness();

  test('a paid order is sold, whether it is completed by that or not; a delivery is completed by its arrival', async () => {
    const { ask } = business;
    const { data: item } = await ask('POST /api/resources/items', { store_id: 1, name: 'Bread', sell_price: 20_000 });
    const sell = async (channel: string, more: object = {}) => {
      const lines = [{ item_id: item.id, quantity: 1, toppings: [] }];
      const { data: order } = await ask('POST /api/orders', { store_id: 1, channel, lines, ...more });
      // The whole outstanding amount is paid at once, so each sale ends up at least paid.
      const payment = { method_key: 'cash', amount: order.outstanding };
      return (await ask(`POST /api/orders/${order.id}/payments`, payment)).data;
    };
    const { data: profile } = await ask('GET /api/cashier-profile?store_id=1');
    // The other behavior settings are sent back as they were read at the start; only the check-out
    // ones differ.
    const choose = (auto_checkout_enabled: boolean) => {
      const auto_checkout_modes = { dine_in: true, delivery: true };
      const behavior = { ...profile.behavior, auto_checkout_enabled, auto_checkout_modes };
      return ask('PUT /api/cashier-profile', { store_id: 1, behavior });
    };
    assert.equal((await choose(false)).status, 200);
    // With the switch off the order stays paid, yet it has its closing time.
    const kept = await sell('dine_in');
    assert.deepEqual([kept.status, !!kept.closed_time], ['paid', true]);
    await choose(true);
    assert.equal((await sell('dine_in')).status, 'completed');

    const delivery = { customer_name: 'Dewi', customer_phone: '+6281234567890', address: 'Jalan Kali Pasir 7' };
    const sent = await sell('delivery', { delivery });
    assert.equal(sent.status, 'paid');
    const steps: string[] = [];
    // The order is read again after each step, to show that only the arrival completes it.
    for (const status of ['assigned', 'picked_up', 'on_the_way', 'delivered']) {
      await ask(`PATCH /api/deliveries/${sent.id}`, { status });
      steps.push((await ask(`GET /api/orders/${sent.id}`)).data.status);
    }
    assert.deepEqual(steps, ['paid', 'paid', 'paid', 'completed']);

    const { data } = await ask('GET /api/orders?store_id=1&flow=paid&page=1&page_size=50');
    // Two dine-in sales and one delivery: completed orders are listed here beside the one that is
    // only paid.
    assert.equal(data.length, 3);
    assert.equal((await ask('GET /api/dashboard?store_id=1')).data.open_orders, 0);
  });
});

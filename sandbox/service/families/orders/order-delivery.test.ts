/*
 * Takes one order from pickup to delivery, back, and to delivery again, and checks on the way what
 * its delivery record holds and whether the delivery board lists it. The steps build on each
 * other, so their order matters.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Order, SalesType } from '../../../../src/shared/records';
import { useDemoService } from '../../../../tools/testing/demo-service';
import type { Row } from '../../demo/demo-business';

const demo = useDemoService();

test('an order that is changed into a delivery is brought, and one that is picked up after all is not', async () => {
  const { ask, service } = demo;
  const typeOf = (kind: string) => {
    const { id, channel } = service.records.first<SalesType & Row>('sales-types', {
      store: 1,
      where: { channel: kind },
    })!;
    return { sales_type_id: id, channel };
  };
  const { id: item_id } = service.records.first('items', { store: 1, where: { name: 'Cappuccino' } })!;
  const order = { store_id: 1, ...typeOf('pickup'), lines: [{ item_id, quantity: 1 }] };
  const { id } = (await ask('POST /api/orders', order)).data;
  const change = async (body: object): Promise<Order> => (await ask(`PATCH /api/orders/${id}`, body)).data;
  const isOnBoard = async () => ((await ask('GET /api/deliveries')).data as Row[]).some(row => row.id === id);

  const typed = { customer_name: 'Rani', customer_phone: '0812', address: 'Jalan Kali 7', province: '', city: '' };
  await change({ ...typeOf('delivery'), delivery: typed });
  assert.equal(await isOnBoard(), true);
  const kept = { postal_code: '10310', delivery_fee: 10_000, latitude: -6.2, longitude: 106.8 };
  // The fee, postal code and position are written straight into the record, as the requests here
  // send only the typed fields.
  service.records.change('orders', service.records.get('orders', id)!, { delivery: { ...typed, ...kept } });
  const { channel } = typeOf('delivery');
  // The same address sent again must leave the kept values alone.
  assert.deepEqual((await change({ notes: 'Ring twice', channel, delivery: typed })).delivery, { ...typed, ...kept });
  // The old position doesn't fit a new address, so latitude and longitude go, while the postal
  // code and the fee of 10,000 stay.
  const moved = await change({ channel, delivery: { ...typed, address: 'Jalan Baru 1' } });
  const { latitude, longitude, ...rest } = kept;
  assert.deepEqual(moved.delivery, { ...typed, ...rest, address: 'Jalan Baru 1' });

  const fetched = await change(typeOf('pickup'));
  assert.deepEqual([fetched.delivery, await isOnBoard()], [null, false]);
  await change({ ...typeOf('delivery'), delivery: typed });
  assert.equal(await isOnBoard(), true, 'they changed their mind again');
});

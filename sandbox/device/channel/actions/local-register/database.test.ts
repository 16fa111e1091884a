/*
 * Checks which version of a record wins when local work, news from the service and a new saved
 * copy meet. The tests run against an IndexedDB held in memory, and all share that one database,
 * so what an earlier test leaves is still there for the next.
 */
import 'fake-indexeddb/auto';
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Order } from '../../../../../src/shared/records';
import { editWork, readWork } from '../register-work';
import { addEntry, refuseEntry, removeEntry } from '../work-queue';
import { findOrder, takeNews, workingOrders, writeChange, writeOrder } from './database';
import { savedCopy } from './saved-copy';

/**
 * Members in more win over the defaults, so a test states only what matters to it.
 */
const bill = (dishes: number, more: object = {}) =>
  ({ id: -5, dishes, status: 'confirmed', create_time: 1, update_time: 1, ...more }) as never as Order;
const news = (order: Order) => ({ section: 'data.orders', key: String(order.id), value: order });
const known = async (id = '-5') => (await readWork(work => findOrder(work, id)))?.order;
/**
 * Puts a whole copy in place: begin gives the generation that the part and the commit must carry.
 * Orders go in as a single part from offset 0.
 */
const saveCopy = async (orders: Order[], watermark: number) => {
  const header = { posData: {}, _local_watermark: watermark } as never;
  const { generation } = await savedCopy.begin({ header, sections: { 'data.orders': orders.length } });
  await savedCopy.part({ generation, section: 'data.orders', offset: 0, rows: orders });
  await savedCopy.commit({ generation });
};

test('what waits on the tablet is taken away by nothing that the service says', async () => {
  await editWork(async work => {
    await addEntry(work, { kind: 'mutation', id: 'second', entry: {} as never, touches: ['data.orders -5'] });
    await writeOrder(work, bill(2));
    // The waiting entry touches this same order, so only the service's names for it are taken
    // over; the 2 dishes stay.
    await takeNews(work, news(bill(1, { server_id: 805 })));
  });
  // The strict comparison needs the undefined member too, since the service's order number is
  // copied even when the news has none.
  assert.deepEqual(await known(), bill(2, { server_id: 805, server_order_number: undefined }));
  await saveCopy([bill(1), bill(9, { id: 7 })], 1000);
  assert.deepEqual(
    [await known(), await known('7')],
    [bill(2, { server_id: 805, server_order_number: undefined }), bill(9, { id: 7 })],
  );

  await editWork(async work => {
    await removeEntry(work, 'mutation', 'second');
    // With nothing waiting any more, update_time 8 is taken and becomes the order's version. The
    // next news has 7, which is less than 8, and changes nothing.
    await takeNews(work, news(bill(3, { update_time: 8 })));
    assert.deepEqual(await takeNews(work, news(bill(1, { update_time: 7 }))), []);
  });
  assert.deepEqual(await known(), bill(3, { update_time: 8 }));
});

test('an order that was refused outlives a new copy, which takes the others away', async () => {
  await editWork(async work => {
    await addEntry(work, { kind: 'order', id: 'lost', entry: {} as never, touches: ['data.orders -6'] });
    await writeOrder(work, bill(4, { id: -6 }));
    await refuseEntry(work, 'order', 'lost');
  });
  // The copy is empty, so orders -5 and 7 of the first test go, and only the refused -6 is left.
  await saveCopy([], 1000);
  assert.deepEqual(
    (await readWork(workingOrders)).map(({ id }) => id),
    [-6],
  );
});

test('a list that the service says as a whole waits for what was done to one of its records here', async () => {
  const section = 'views.registerShifts';
  const served = { section, key: '$', value: [{ id: 55, end_time: null }] };
  const closed = { section, key: '55', value: { id: 55, end_time: 9 } };
  await editWork(async work => {
    await addEntry(work, { kind: 'mutation', id: 'close', entry: {} as never, touches: [`${section} 55`] });
    assert.deepEqual(await takeNews(work, served, work.state.watermark), [], 'it waits');
    // Stands for the moment when the list was read. The write below gets a higher number, so a
    // list of that moment is out of date even after the entry has gone.
    const { watermark } = work.state;
    await writeChange(work, closed);
    await removeEntry(work, 'mutation', 'close');
    assert.deepEqual(await takeNews(work, served, watermark), [], 'it has gone out since the list was read');
    assert.deepEqual(await takeNews(work, served, work.state.watermark), [served]);
  });
});

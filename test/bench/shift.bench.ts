/*
 * Measures how fast the shift view shows its cash on a tablet that is offline and holds 5,000
 * orders. A few paid orders are read while there is a network, then the network is cut and the
 * saved copy is filled with variations of them. After that the views are switched seven times
 * inside the register's frame, and the median is reported. The order matters: reading needs the
 * service, while filling needs what was read.
 */
import type { Order } from '../../src/shared/records';
import { exposeOperations, keepOutletCopy, signIn } from '../register';
import { type Measure, milliseconds, percentile } from './measurement';

const ORDERS = 5000;
const ROUNDS = 7;

/** From the press on "Shift" until the drawer's cash is on the screen, without a network, on a day of many orders. */
const measure: Measure = async ({ sandbox, slowPage }) => {
  const device = await slowPage({ viewport: { width: 1640, height: 900 } });
  await exposeOperations(device);
  await device.goto(sandbox.tabletUrl);
  const register = (await (await device.waitForSelector('#screen')).contentFrame())!;
  // Nobody signs in at two registers, and Sari still sells where the printing was measured.
  await signIn({ sandbox }, register, 'bagus');
  await register.evaluate(keepOutletCopy);
  const paid = await register.evaluate(readPaid);
  await device.locator('#no-network').check();
  await register.locator('[data-offline-status-toggle]').waitFor();
  // The function runs in the page and can't see this module's constants, so the count goes along
  // as an argument.
  await register.evaluate(fillCopy, { count: ORDERS, paid });
  const samples: number[] = [];
  for (let round = 0; round < ROUNDS; round++) samples.push(await register.evaluate(openOnce));
  await device.context().close();
  const figure = milliseconds(percentile(samples, 0.5));
  return [{ what: `Shift to its cash, from a saved copy of ${ORDERS} orders`, figure, target: '300 ms' }];
};

/** With their lines and payments, which a new copy of the outlet doesn't have yet. */
async function readPaid(): Promise<Order[]> {
  const { api, state } = globalThis.operations;
  const list = `/api/orders?store_id=${state.storeId}&flow=paid&page=1&page_size=20`;
  const { data } = await api<{ data: Order[] }>(list);
  // The details are fetched one by one for at most 20 orders; the list's own entries are used for
  // their ids alone.
  return Promise.all(data.map(async ({ id }) => (await api<{ data: Order }>(`/api/orders/${id}`)).data));
}

/** A shift in which all these orders were paid. */
async function fillCopy({ count, paid }: { count: number; paid: Order[] }): Promise<void> {
  const { offline, state } = globalThis.operations;
  const data = state.posData!;
  const { id } = state.boot!.user;
  const now = Date.now();
  // The paid orders are used in turn, each copy a second older than the one before. With 20 of
  // them, index 23 copies paid[3], gets id 1,000,023 and was paid 23 seconds ago. An empty list
  // would fail here.
  data.orders = Array.from({ length: count }, (_, index) => {
    const time = now - index * 1000;
    const order = paid[index % paid.length]!;
    const payments = order.payments.map(payment => ({ ...payment, created_by: id, paid_time: time }));
    const times = { create_time: time, update_time: time, closed_time: time };
    return { ...order, ...times, id: 1_000_000 + index, payments };
  });
  // The shift starts 5,000 seconds ago and the oldest order is 4,999 seconds old, so all of them
  // fall within it.
  const shift = { id: 900, store_id: 1, operator_id: id, opening_cash: 0, start_time: now - count * 1000 };
  data.offlineViews = { binding: offline.offlineSnapshotBinding(), registerShifts: [shift] };
  await offline.persistCurrentOfflineSnapshot();
}

async function openOnce(): Promise<number> {
  const go = (view: string) => document.querySelector<HTMLElement>(`.rail-tool[href="#pos/${view}"]`)!.click();
  const shown = async (selector: string) => {
    const begun = performance.now();
    // Looks once per frame, so a result can be late by about a frame, and gives up after 20
    // seconds.
    while (!document.querySelector(selector)) {
      if (performance.now() - begun > 20_000) throw new Error(`${selector} never came.`);
      await new Promise(requestAnimationFrame);
    }
    return performance.now();
  };
  go('orders');
  await shown('.orders-view');
  // Gives the orders view a second to finish its own work, which would otherwise count towards the
  // shift.
  await new Promise(done => setTimeout(done, 1000));
  const pressed = performance.now();
  go('shift');
  return (await shown('.drawer-cash .total')) - pressed;
}

export default measure;

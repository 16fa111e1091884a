import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Order, RegisterShift } from '../src/shared/records';
import { eventually, useProgram } from './program';
import { askService, openLocalRegister, openRegister } from './register';

const TIP = 3000;
const SHIFTS = '/api/register-shifts?store_id=1&operator_id=all&limit=10';

for (const [end, failures] of [
  ['ends well', 0],
  ['ends with one more failure', 1],
  ['leaves one change that fails each time', Infinity],
] as const)
  describe(`an outage that ${end}`, () => {
    const program = useProgram();
    const read = (id: number) => askService<Order>(program, 'GET', `/api/orders/${id}`);

    test('costs no tip and no payment, nobody pays twice, and the shift has what is in the drawer', async () => {
      await Promise.all([sellThroughIt(openRegister, 'hendra'), sellThroughIt(openLocalRegister, 'sari')]);
    });

    /** Two bills are paid without a network, the first with a tip, and the shift ends. */
    async function sellThroughIt(open: typeof openRegister, person: string): Promise<void> {
      const order = { store_id: 1, channel: 'takeaway', lines: [{ item_id: 1, quantity: 2, variant_ids: [] }] };
      const place = () => askService<Order>(program, 'POST', '/api/orders', order);
      const bills = [(await place()).id, (await place()).id] as const;
      const { device, register } = await open(program, person);
      const send = <Data>(method: string, path: string, fields?: object) =>
        register.evaluate(
          async ({ path, ...options }) => (await globalThis.operations.api<{ data: unknown }>(path, options)).data,
          { method, path, ...(fields && { body: JSON.stringify(fields) }) },
        ) as Promise<Data>;
      const shift = await send<RegisterShift>('POST', '/api/register-shifts', { store_id: 1, opening_cash: 0 });
      await register.waitForFunction(() => !globalThis.operations.offline.offlinePendingCount());

      await device.locator('#no-network').check();
      let taken = 0;
      for (const id of bills) {
        const { update_time } = await send<Order>('GET', `/api/orders/${id}`);
        const charges = { action: 'charges', additional_fee: 0, tip: TIP, expected_update_time: update_time };
        if (id === bills[0]) await send('PATCH', `/api/orders/${id}/checkout-adjustments`, charges);
        const { outstanding: amount } = await send<Order>('GET', `/api/orders/${id}`);
        await send('POST', `/api/orders/${id}/payments`, { method_key: 'cash', amount, tendered_amount: amount });
        taken += Number(amount);
      }
      await send('PATCH', `/api/register-shifts/${shift.id}/close`, { counted_cash: taken });

      let [isOut, left] = [true, failures as number];
      await device.route(/\/(api|auth|health)\b/, async route => {
        const request = route.request();
        const isTip = /checkout-adjustments/.test(request.url() + request.postData()) && request.method() !== 'GET';
        if (isOut || (isTip && left-- > 0)) await route.fulfill({ status: 503, json: {} });
        else await route.fallback();
      });
      await device.locator('#no-network').uncheck();
      const sync = () => register.evaluate(() => globalThis.operations.offline.syncOfflineOrders({ force: true }));
      for (let run = 0; run < 7; run++) await sync();
      isOut = false;
      const statuses = () => Promise.all(bills.map(async id => (await read(id)).status));
      if (left === Infinity) {
        for (let run = 0; run < 3; run++) await sync();
        await eventually(statuses, ['confirmed', 'completed']);
        assert.equal((await send<Order>('GET', `/api/orders/${bills[0]}`)).outstanding, 0, 'paid is paid');
        await register.locator('[data-offline-status-toggle]').getByText('SYNC ISSUE').waitFor();
        left = 0;
      }
      await sync();
      await sync();
      await eventually(statuses, ['completed', 'completed']);
      assert.equal(Number((await read(bills[0])).tip_total), TIP);
      const counted = async () => {
        const shifts = await askService<RegisterShift[]>(program, 'GET', SHIFTS);
        return shifts.find(({ operator_id }) => operator_id === shift.operator_id)?.expected_cash;
      };
      await eventually(counted, taken);
    }
  });

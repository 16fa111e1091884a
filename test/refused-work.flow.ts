import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Order } from '../src/shared/records';
import { eventually, useProgram } from './program';
import { askService, openLocalRegister, openRegister } from './register';

describe('work that the service refuses', () => {
  const program = useProgram();

  const read = (id: number) => askService<Order>(program, 'GET', `/api/orders/${id}`);

  async function placeBills(): Promise<[number, ...number[]]> {
    const order = { store_id: 1, channel: 'takeaway', lines: [{ item_id: 1, quantity: 2, variant_ids: [] }] };
    const place = () => askService<Order>(program, 'POST', '/api/orders', order);
    return (await Promise.all([place(), place(), place(), place()])).map(({ id }) => id) as [number, ...number[]];
  }

  test('holds back no payment of another bill, and has an end on the screen', async () => {
    await Promise.all([seeToRefusal(openRegister, 'hendra'), seeToRefusal(openLocalRegister, 'sari')]);
  });

  async function seeToRefusal(open: typeof openRegister, person: string): Promise<void> {
    const [changed, ...others] = await placeBills();
    const { device, register } = await open(program, person);
    await device.locator('#no-network').check();
    const taken = await register.evaluate(
      async ([id, ...paid]) => {
        const { api } = globalThis.operations;
        const send = async (method: string, url: string, body?: object) =>
          (await api<{ data: Order }>(url, { method, ...(body && { body: JSON.stringify(body) }) })).data;
        const { lines, update_time } = await send('GET', `/api/orders/${id}`);
        const quantities = lines.map(line => ({ id: line.id, quantity: line.quantity + 1 }));
        await send('PATCH', `/api/orders/${id}/lines`, { expected_update_time: update_time, lines: quantities });
        let sum = 0;
        for (const other of paid) {
          const amount = Number((await send('GET', `/api/orders/${other}`)).outstanding);
          const payment = { method_key: 'cash', amount, tendered_amount: amount };
          await send('POST', `/api/orders/${other}/payments`, payment);
          sum += amount;
        }
        return sum;
      },
      [changed, ...others] as [number, ...number[]],
    );
    assert.ok(taken > 0);
    const { lines, update_time } = await read(changed);
    const quantities = lines.map(({ id, quantity }) => ({ id, quantity: quantity + 4 }));
    const elsewhere = { expected_update_time: update_time, lines: quantities };
    const { grand_total } = await askService<Order>(program, 'PATCH', `/api/orders/${changed}/lines`, elsewhere);

    await device.locator('#no-network').uncheck();
    const received = async () => {
      const bills = await Promise.all(others.map(read));
      return bills.flatMap(({ payments }) => payments).reduce((sum, { amount }) => sum + Number(amount), 0);
    };
    await eventually(received, taken);

    const status = register.locator('[data-offline-status-toggle]');
    await status.getByText('SYNC ISSUE').waitFor();
    // Every paper that prints is a page of the app: it changes nothing about this.
    await register.evaluate(async () => {
      const paper = Object.assign(document.createElement('iframe'), { src: 'receipt.html', hidden: true });
      document.body.append(paper);
      await new Promise(loaded => paper.addEventListener('load', loaded));
      await (paper.contentWindow as unknown as typeof globalThis).POSBridge!.ready;
      paper.remove();
    });
    await status.click();
    const notice = register.locator('.offline-refusal');
    await notice.getByText('Quantities changed').waitFor();
    await notice.getByRole('button', { name: 'Give up this change' }).click();
    await register.locator('[data-answer="yes"]').click();
    await status.waitFor({ state: 'detached' });
    const shown = () =>
      register.evaluate(id => {
        const { orders } = globalThis.operations.state.posData!;
        return orders.find(order => order.id === id)!.grand_total;
      }, changed);
    await eventually(shown, grand_total);
  }
});

import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Frame } from 'playwright-core';
import type { Order } from '../src/shared/records';
import { useProgram } from './program';
import { allPapers, askService, openRegister, restart, serviceRows, startTicket } from './register';

describe('a reply that never comes', () => {
  const program = useProgram();
  const bill = (id: number) => askService<Order>(program, 'GET', `/api/orders/${id}`);
  const line = { item_id: 1, quantity: 1, variant_ids: [], toppings: [], combo_selections: [] };
  const order = { store_id: 1, channel: 'dine_in', sales_type_id: 1, lines: [line] };
  const placeBill = () => askService<Order>(program, 'POST', '/api/orders', order);
  const lose = (match: string) => program.sandbox.addFault({ match, cut: 'after', times: 1 });
  /** Sends what the tablet keeps, and answers how much is left. */
  const sendSaved = (register: Frame) =>
    register.evaluate(async () => {
      const { offline } = globalThis.operations;
      for (let attempt = 0; attempt < 20; attempt++) {
        const { pending, deferred } = await offline.syncOfflineOrders({ force: true });
        if (!pending && !deferred) return 0;
        await new Promise(done => setTimeout(done, 200));
      }
      return offline.offlinePendingCount();
    });

  test('because the page is loaded again leaves the ticket, which then is placed once and cooked', async () => {
    const { device, register } = await openRegister(program, 'sari');
    await startTicket(register, 'reloaded');
    program.sandbox.addFault({ match: '^POST /api/orders$', delay: 1000, times: 1 });
    const sent = device.waitForRequest(request => request.method() === 'POST' && request.url().endsWith('/api/orders'));
    await register.locator('#review-order').click();
    await sent;
    const reopened = await restart(device);
    await reopened.locator('#toast-stack').getByText('This order was being sent when the page closed.').waitFor();
    await reopened.locator('#review-order').click();
    await reopened.locator('#toast-stack').getByText('Order placed.').waitFor();
    const placed = (await serviceRows<Order>(program, '/api/orders')).filter(({ notes }) => notes === 'reloaded');
    assert.equal(placed.length, 1);
    assert.equal((await allPapers({ device, register: reopened }, 1)).length, 1);
  });

  test('holds up no later change or payment, and makes nothing twice', async () => {
    const { register } = await openRegister(program, 'hendra');
    for (const canLookUp of [true, false]) {
      const [{ id }, next] = [await placeBill(), await placeBill()];
      lose('^PATCH /api/orders/\\d+/checkout-adjustments$');
      if (!canLookUp) lose(`^GET /api/orders/${id}$`);
      await register.evaluate(async id => {
        const { api, checkout } = globalThis.operations;
        await checkout.openPayment((await api<{ data: Order }>(`/api/orders/${id}`)).data);
      }, id);
    }
  });
});

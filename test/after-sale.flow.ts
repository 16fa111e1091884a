/*
 * Follows a bill past its payment, and a reservation past its booking, on a tablet whose register
 * keeps its own database. Orders are placed through the operations that the page exposes, while
 * payment, refund, reopening and confirming go through the screen. What the register did is then
 * compared with what the service holds, which is only meaningful once `allSent` has seen the queue
 * run empty. The note on an order is the key by which both sides find it.
 */
import { describe, test } from 'node:test';
import type { Frame } from 'playwright-core';
import type { Order } from '../src/shared/records';
import { eventually, useProgram } from './program';
import { openLocalRegister, payInCash, serviceRows } from './register';

describe('after the sale, on a tablet with a register database', () => {
  const program = useProgram();
  // Gives undefined, despite the type, while the service does not have the order yet.
  const served = async (note: string) =>
    (await serviceRows<Order>(program, '/api/orders')).find(({ notes }) => notes === note)!;

  /** Places a ticket to take away, and answers with the number on it. */
  const order = (register: Frame, notes: string) =>
    register.evaluate(async notes => {
      // Runs inside the page, so `notes` has to be passed in, and only the number comes back.
      const { state, ticket } = globalThis.operations;
      const takeaway = ticket.salesTypeRows(state.posData!).find(({ channel }) => channel === 'pickup')!;
      Object.assign(state.cartMeta, { notes, sales_type_id: takeaway.id, channel: 'pickup' });
      state.cart.push({ item_id: 5, name: 'Espresso', quantity: 1, unitPrice: 18_000 });
      await ticket.submitOrder();
      return state.posData!.orders.find(bill => bill.notes === notes)!.order_number;
    }, notes);
  const allSent = (register: Frame) =>
    register.waitForFunction(() => !globalThis.operations.offline.offlinePendingCount());
  const search = async (register: Frame, text: string) => {
    await register.evaluate(text => {
      Object.assign(globalThis.operations.state, { cashierOrderSearch: text, cashierOrderDate: 'all' });
      // Setting a hash that is already there raises no event. The detour makes the second search
      // in a row a change as well.
      location.hash = '#pos/refresh';
      location.hash = '#pos/orders';
    }, text);
  };

  test('the change is shown, both numbers find the bill, and it can be given back or reopened there', async () => {
    const { register } = await openLocalRegister(program, 'hendra');
    await order(register, 'pays cash');
    await register.evaluate(async () => {
      const { state, ticket } = globalThis.operations;
      const bill = state.posData!.orders.find(({ notes }) => notes === 'pays cash')!;
      await ticket.checkoutCurrentTicket(bill.id);
    });
    // Far more than the one espresso at 18 000, so there is change to show.
    await payInCash(register, '500000');
    await register.locator('.change-due').waitFor();
    // At once, it takes no press.
    await eventually(async () => {
      // Presses again until the box is gone, since an early press has no effect. `count` answers
      // at once instead of waiting for an element.
      await register.locator('.change-due').dispatchEvent('click');
      return register.locator('.change-due').count();
    }, 0);
    // Until then the service may lack the order or its payment.
    await allSent(register);
    const { order_number, local_order_number } = await served('pays cash');
    for (const number of [order_number, local_order_number!]) {
      await search(register, number);
      await register.locator('.cashier-reference-actions').getByText('Refund payment').waitFor();
    }
    await register.locator('[data-reopen-order]:not([disabled])').click();
    await register.locator('[name="reason"]').fill('Salah bayar');
    await register.locator('[name="agreed"]').check();
    await register.getByRole('button', { name: 'Admin PIN & reopen' }).click();
    await register.fill('.admin-pin input', '1945');
    // The wait starts together with the click, so a message that shows only briefly is not missed.
    await Promise.all([register.getByText('Order reopened.').waitFor(), register.click('.admin-pin [type="submit"]')]);
    await eventually(async () => (await served('pays cash')).status, 'confirmed');
    // Lists what is paid on every bill with this note. The expected `[0]` therefore also proves
    // that reopening left one bill and no second copy.
    const due = () =>
      register.evaluate(() => {
        const bills = globalThis.operations.state.posData!.orders.filter(({ notes }) => notes === 'pays cash');
        return bills.map(({ paid_total }) => Number(paid_total));
      });
    await eventually(due, [0]);
  });

  test('a reservation can be confirmed where it was made', async () => {
    const { register } = await openLocalRegister(program, 'sari');
    await register.evaluate(() => {
      location.hash = '#pos/reservations';
      // One hour ahead.
      const reservation_time = Date.now() + 3_600_000;
      const guests = { customer_name: 'Bu Ayu', party_size: 2 };
      const body = JSON.stringify({ store_id: 1, ...guests, status: 'pending', reservation_time });
      return globalThis.operations.api('/api/resources/reservations', { method: 'POST', body });
    });
    // Goes from the buttons up to the element around them, which is where the guest's name is
    // looked for. A locator is resolved anew at each use, so it still fits after the status has
    // changed.
    const booked = register.locator('.reservation-actions').locator('..').filter({ hasText: 'Bu Ayu' });
    await booked.getByRole('button', { name: 'Confirm' }).click();
    await register.locator('[data-pos-reservation-filter]', { hasText: 'Wait for arrival' }).click();
    await booked.getByRole('button', { name: 'Arrived' }).waitFor();
  });
});

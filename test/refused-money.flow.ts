/*
 * Takes cash at a register that is cut off, changes the same bills at the service meanwhile, and
 * follows what happens when the network returns. `seat` places bills at free tables, `knows` waits
 * until the register has one, and `takeCash` pays it through the register's own `api`. The order
 * matters throughout: a bill must be known before the network goes, and others must act before it
 * comes back. Payments that still fit are booked; for the rest, somebody chooses on the register's
 * screen until its status mark disappears.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Frame } from 'playwright-core';
import type { Order, PosData } from '../src/shared/records';
import { eventually, useProgram } from './program';
import { askService, openLocalRegister, openRegister, orderOneMore, serviceRows, startTicket } from './register';

describe('cash that was taken without a network, for a bill that others have changed', () => {
  const program = useProgram();
  const lines = [{ item_id: 1, quantity: 2, variant_ids: [] }];

  const read = (id: number) => askService<Order>(program, 'GET', `/api/orders/${id}`);
  // Places one bill with the same lines at each of `count` free tables, in turn. With too few free
  // tables it returns fewer bills, which the callers' casts do not notice.
  async function seat(count: number): Promise<Order[]> {
    const open = (await serviceRows<Order>(program, '/api/orders')).filter(({ closed_time }) => !closed_time);
    // A bill can hold several tables, so the tables of all open bills are gathered into one list.
    const taken = open.flatMap(({ table_ids }) => table_ids ?? []);
    const tables = await serviceRows<PosData['tables'][number]>(program, '/api/resources/tables');
    const free = tables.filter(({ id, active }) => active && !taken.includes(id)).slice(0, count);
    const placed: Order[] = [];
    for (const { id: table_id } of free)
      placed.push(
        await askService<Order>(program, 'POST', '/api/orders', { store_id: 1, channel: 'dine_in', table_id, lines }),
      );
    return placed;
  }
  // Runs inside the register, so that the payment takes the same way as one from its screen. The
  // amount is what the register itself believes is owed, which may differ from the service's; it
  // is returned for comparison.
  const takeCash = (register: Frame, { id }: Order) =>
    register.evaluate(async id => {
      const { api } = globalThis.operations;
      const { data } = await api<{ data: Order }>(`/api/orders/${id}`);
      const amount = data.outstanding ?? data.grand_total;
      const body = JSON.stringify({ method_key: 'cash', amount, tendered_amount: amount });
      await api(`/api/orders/${id}/payments`, { method: 'POST', body });
      return amount;
    }, id);
  // Without a network the register can work only with bills it has already received, so this comes
  // before the cut.
  const knows = (register: Frame, id: number) =>
    register.waitForFunction(id => globalThis.operations.state.posData?.orders.some(bill => bill.id === id), id);

  test('has an end on both kinds of tablet, which see meanwhile what others do', async () => {
    // One after the other, because both look for free tables at the same service and two at once
    // could choose the same ones.
    await settle(openRegister, 'hendra');
    await settle(openLocalRegister, 'sari');
  });

  async function settle(open: typeof openRegister, person: string): Promise<void> {
    const { device, register } = await open(program, person);
    const [paidTwice, merged, target] = (await seat(3)) as [Order, Order, Order];
    // `target` was placed last, so a list that contains it was read after the other two existed.
    await knows(register, target.id);
    await device.locator('#no-network').check();
    await takeCash(register, paidTwice);
    // The added dish exists only on this register. It has to come back as a ticket later, apart
    // from the money taken for it.
    await orderOneMore(register, merged);
    await takeCash(register, merged);

    const { grand_total: amount } = paidTwice;
    // The service now has the full amount by QR, so the cash waiting on the register pays this
    // bill a second time.
    await askService(program, 'POST', `/api/orders/${paidTwice.id}/payments`, {
      method_key: 'qris',
      amount,
      reference: 'QR 1',
    });
    // The update times from the placing are still right here, since nothing the register did has
    // reached the service.
    await askService(program, 'POST', `/api/orders/${target.id}/merge`, {
      source_order_id: merged.id,
      expected_target_update_time: target.update_time,
      expected_source_update_time: merged.update_time,
    });
    await device.locator('#no-network').uncheck();
    const status = register.locator('[data-offline-status-toggle]');
    await status.getByText('SYNC ISSUE').waitFor();
    const [guests] = (await seat(1)) as [Order];
    // A bill placed while the refusals stand still arrives: unsolved work must not stop the
    // register from hearing of others.
    await knows(register, guests.id);

    await status.click();
    // The guests at the merged table have ordered and paid here; nobody guesses where that belongs.
    const press = async (name: string, left: number) => {
      const button = register.locator('.offline-refusal').getByRole('button', { name });
      // The floor may have been drawn anew meanwhile, which closes the details.
      await eventually(async () => {
        // The status opens and closes the details, so it is pressed only while the button cannot
        // be seen.
        if (!(await button.count()) || !(await button.first().isVisible())) await status.click();
        return button.count();
      }, left);
      await button.first().click();
    };
    // Cash was taken for two bills, so two refusals offer this button: two before the first
    // answer, one before the second.
    for (const left of [2, 1]) {
      await press('Give the money back', left);
      await register.locator('[data-answer="yes"]').click();
    }
    await press('Back to a ticket', 1);
    await status.waitFor({ state: 'detached' });
    // The dish added without a network is back in the cart, as a single line.
    assert.equal(await register.evaluate(() => globalThis.operations.state.cart.length), 1, person);
    await register.evaluate(() => globalThis.operations.state.cart.splice(0));
    const { payments, outstanding } = await read(target.id);
    // Both merged bills had the same lines. If each comes to 50 000, then 100 000 is open and
    // nothing is paid: neither the returned cash nor the added dish has reached the target.
    assert.deepEqual([payments.length, outstanding], [0, target.grand_total * 2], person);
    assert.equal((await read(paidTwice.id)).payments.length, 1);
  }

  test('is booked at a price that the office has changed since, and its bill is named until somebody has seen it', async () => {
    const { device, register } = await openRegister(program, 'ratna');
    const [bill] = (await seat(1)) as [Order];
    await knows(register, bill.id);
    await device.locator('#no-network').check();
    // Kept for comparison: this is the price before the fee that is added next.
    const taken = await takeCash(register, bill);
    const charges = { action: 'charges', additional_fee: 5_000, tip: 0 };
    await askService(program, 'PATCH', `/api/orders/${bill.id}/checkout-adjustments`, charges);
    await device.locator('#no-network').uncheck();
    // The cash is booked as taken although the total has grown. With 50 000 taken and a new total
    // of 55 000, the 5 000 of the fee stay open.
    await eventually(async () => (await read(bill.id)).paid_total, taken);
    assert.equal((await read(bill.id)).outstanding, 5_000);
    const status = register.locator('[data-offline-status-toggle]');
    await status.click();
    // This stands among the refusals although the money is booked, and it stays until somebody
    // presses the button.
    const notice = register.locator('.offline-refusal').filter({ hasText: 'costs more at the service' });
    await notice.waitFor();
    await notice.getByRole('button', { name: 'Seen' }).click();
    await status.waitFor({ state: 'detached' });
  });

  test('leads to its own bill, however many others were paid since', async () => {
    const espresso = [{ item_id: 5, quantity: 1, variant_ids: [] }];
    // Bills for pickup need no table, so many can be placed without running out of free ones.
    const place = () =>
      askService<Order>(program, 'POST', '/api/orders', { store_id: 1, channel: 'pickup', lines: espresso });
    const { device, register } = await openRegister(program, 'bagus');
    const bill = await place();
    await knows(register, bill.id);
    await device.locator('#no-network').check();
    await takeCash(register, bill);
    const pay = ({ id, grand_total: amount }: Order) =>
      askService(program, 'POST', `/api/orders/${id}/payments`, { method_key: 'qris', amount, reference: 'QR 1' });
    // Paying the bill in full at the service is what makes the cash on the register one payment
    // too many.
    await pay(bill);
    // Twelve later bills push this one back among those paid, so a list of the latest few might
    // not include it.
    for (let number = 0; number < 12; number++) await pay(await place());
    await device.locator('#no-network').uncheck();
    const status = register.locator('[data-offline-status-toggle]');
    await status.getByText('SYNC ISSUE').waitFor();
    await status.click();
    await register.getByRole('button', { name: 'Open bill' }).click();
    // The rows have to be drawn before it is asked which bill is chosen.
    await register.locator('.orders-row').first().waitFor();
    assert.equal(await register.evaluate(() => globalThis.operations.state.cashierSelectedOrderId), bill.id);
  });

  test('is booked though the dish is no longer on the menu, and an update waits for that', async () => {
    const { device, register } = await openRegister(program, 'dewi');
    const [bill] = (await seat(1)) as [Order];
    await device.locator('#no-network').check();
    await register.evaluate(() => {
      location.hash = '#pos/catalog';
    });
    await register.locator('.product-card').first().waitFor();
    // Taken from the register's own list, which keeps the dish although the service deletes it
    // next.
    const dish = await register.evaluate(() => {
      const { id, name } = globalThis.operations.state.posData!.items[0]!;
      return { id, name };
    });
    await askService(program, 'DELETE', `/api/resources/items/${dish.id}`);
    // What was ordered before a dish was deleted is booked as it is, and the register's clock lags a little.
    await register.waitForFunction(time => globalThis.operations.offline.trustedClockNow() > time, Date.now());
    // The note `eaten` is how this bill is found again, on the register here and at the service
    // below.
    await startTicket(register, 'eaten');
    // Ordering and paying both happen on the register, whose own total is returned to be compared
    // with what is booked in the end.
    const total = await register.evaluate(async () => {
      await globalThis.operations.ticket.submitOrder();
      const bill = globalThis.operations.state.posData!.orders.find(({ notes }) => notes === 'eaten')!;
      const body = JSON.stringify({ method_key: 'cash', amount: bill.grand_total, tendered_amount: bill.grand_total });
      await globalThis.operations.api(`/api/orders/${bill.id}/payments`, { method: 'POST', body });
      return bill.grand_total;
    });
    await device.locator('#no-network').uncheck();
    const status = register.locator('[data-offline-status-toggle]');
    await status.getByText('SYNC ISSUE').waitFor();
    await status.click();
    await register.locator('.offline-refusal').getByText(dish.name).waitFor();
    await register.getByRole('button', { name: 'Sell it as a custom item' }).click();
    await status.waitFor({ state: 'detached' });
    const bills = (await serviceRows<Order>(program, '/api/orders')).filter(({ notes }) => notes === 'eaten');
    const seen = bills.map(({ status, paid_total, lines }) => [status, paid_total, lines[0]!.item_name]);
    // There is one bill, paid in full, and the custom item carries the dish's name, so the paper
    // still says what was eaten.
    assert.deepEqual(seen, [['completed', total, dish.name]]);

    // The device keeps a dish as it was saved: after a restart, nobody would know as what it is sold.
    await knows(register, bill.id);
    await device.locator('#no-network').check();
    await askService(program, 'DELETE', '/api/resources/items/5');
    await register.waitForFunction(time => globalThis.operations.offline.trustedClockNow() > time, Date.now());
    await orderOneMore(register, bill);
    const paid = await takeCash(register, bill);
    await device.locator('#no-network').uncheck();
    await status.getByText('SYNC ISSUE').waitFor();
    await status.click();
    // No limit of times: the choice made on the screen stays unsent until the faults are cleared,
    // which is the state the update has to wait for.
    program.sandbox.addFault({ match: '^POST /api/orders/\\d+/lines$', fail: { status: 503 } });
    // The wait is set up before the click, or a quick answer could pass unnoticed.
    const failed = device.waitForResponse(reply => reply.status() === 503);
    await register.getByRole('button', { name: 'Sell it as a custom item' }).click();
    await failed;
    await device.click('[data-panel=android]');
    await device.click('#offered-version');
    await register.click('[data-install-apk-update]');
    await register.getByText('Waits: saved work is not sent yet').waitFor();
    program.sandbox.clearFaults();
    // With `void` the page hands back no promise, so the test goes on at once and watches the
    // service for the result.
    await register.evaluate(() => void globalThis.operations.offline.syncOfflineOrders({ force: true }));
    await eventually(async () => (await read(bill.id)).paid_total, paid);
    // The banner may go only after the payment has arrived, for until then the update had to wait.
    await register.locator('.pos-apk-update-banner').waitFor({ state: 'detached' });
  });
});

/*
 * Presses the register's payment dialog as a cashier would and then asks the service which
 * payments it holds. Most bills are placed straight through the service, and the tests find their
 * own again by id or by note, since the bills of earlier tests stay in the same program. Faults in
 * the sandbox and Playwright routes cut, stall or delay chosen requests, so that a payment can
 * arrive while its reply does not. The rule behind these cases is that the money is booked once,
 * whatever the register got to hear. Cases that restart the tablet or pull its cable open a
 * register of their own and leave the shared one alone.
 */
import assert from 'node:assert/strict';
import { before, describe, test } from 'node:test';
import type { Frame, Page, Route } from 'playwright-core';
import type { Member, Order } from '../src/shared/records';
import { useProgram } from './program';
import { askService, openCatalogOf, openRegister, payInCash, restart, serviceRows, startTicket } from './register';

describe('taking payments', () => {
  const program = useProgram();
  let device: Page;
  let register: Frame;
  before(async () => {
    ({ device, register } = await openRegister(program, 'sari'));
  });

  const bill = (id: number) => askService<Order>(program, 'GET', `/api/orders/${id}`);
  const toast = (register: Frame, text: string) => register.locator('#toast-stack').getByText(text).waitFor();
  const method = (register: Frame, key: string) => register.locator(`[data-method-key="${key}"]`).click();
  const closed = (register: Frame) => register.locator('#payment-form').waitFor({ state: 'detached' });
  // Presses one key after the other, because they build a number: '5', '00', '00' makes 5, 500,
  // 50000.
  async function keys(register: Frame, ...names: string[]): Promise<void> {
    for (const name of names) await register.locator(`[data-checkout-key="${name}"]`).click();
  }

  /** Notices go after some seconds: on a busy machine, the press may take longer to come back. */
  const payAndHear = (register: Frame, names: string[], text: string) =>
    Promise.all([toast(register, text), keys(register, ...names)]);

  /** A bill of two products, placed at another register. */
  function placeBill(more = {}): Promise<Order> {
    const line = (item_id: number, quantity: number) => ({ item_id, quantity, variant_ids: [], toppings: [] });
    const lines = [line(1, 2), line(2, 3)];
    return askService(program, 'POST', '/api/orders', {
      store_id: 1,
      channel: 'dine_in',
      sales_type_id: 1,
      lines,
      ...more,
    });
  }
  async function openPayment(register: Frame, id: number): Promise<void> {
    // The callback runs inside the page, so it gets the plain id and reads the bill there. `void`
    // lets the call return once the bill is read, without waiting for the promise of the dialog.
    await register.evaluate(async id => {
      const { api, checkout } = globalThis.operations;
      void checkout.openPayment((await api<{ data: Order }>(`/api/orders/${id}`)).data);
    }, id);
  }

  test('a cash sale goes from the ticket to the closed bill and its receipt', async () => {
    await startTicket(register, 'cash sale');
    await register.locator('[data-pos-pay]').first().click();
    await method(register, 'cash');
    // The keys build 1, 100, 10000, 100000, which is the tendered_amount expected below.
    await payAndHear(register, ['1', '00', '00', '0', 'pay'], 'Payment marked done.');
    await closed(register);
    await device.locator('.paper').first().waitFor();
    // The sale was made on the screen and its id is not known here, so the note given to
    // startTicket picks it out.
    const sold = await serviceRows<Order>(program, '/api/orders');
    const { status, payments } = sold.find(({ notes }) => notes === 'cash sale')!;
    assert.deepEqual([status, payments.length, payments[0]!.tendered_amount], ['completed', 1, 100_000]);
  });

  test('two people pay in two ways, and one of them gets the money back', async () => {
    const { id, grand_total } = await placeBill();
    await openPayment(register, id);
    await method(register, 'cash');
    await payAndHear(register, ['5', '00', '00', 'pay'], 'Partial payment recorded.');
    // The second round has to be up before a method is pressed, or the press could still land in
    // the dialog of the first.
    await register.locator('.checkout-round-number').getByText('2').waitFor();
    await method(register, 'qris');
    // No amount is typed, so the payment takes what is left of the bill, grand_total - 50_000.
    await keys(register, 'pay');
    await closed(register);
    const paid = await bill(id);
    assert.deepEqual(
      paid.payments.map(({ method, amount }) => [method, amount]),
      [
        ['cash', 50_000],
        ['qris', grand_total - 50_000],
      ],
    );

    await register.locator(`[data-refund-payment-order="${id}"]`).click();
    // Option 1 is the qris payment: after the refund, the sum outstanding is the part that was
    // paid that way.
    await register.locator('#refund-form [name="payment"]').selectOption({ index: 1 });
    await register.locator('#refund-form [name="operation_reason_id"]').selectOption({ index: 1 });
    await Promise.all([
      toast(register, 'Payment refunded and bill reopened.'),
      register.locator('#confirm-refund').click(),
    ]);
    // The bill goes back from closed to partly paid. The 50,000 in cash stay booked, and the qris
    // part is owed again.
    assert.deepEqual([(await bill(id)).status, (await bill(id)).outstanding], ['partially_paid', grand_total - 50_000]);
  });

  test("a member pays with points, and the rest from the member's card", async () => {
    const { id, grand_total } = await placeBill({ member_id: '1' });
    await openPayment(register, id);
    await register.locator('[data-checkout-action="points"]').click();
    // 20 points are worth 10,000 here, so 500 each. They are booked as points_amount with an
    // amount of 0, and the card then pays grand_total - 10_000.
    await register.locator('.checkout-tender-picker [name="points"]').fill('20');
    await register.locator('.checkout-tender-picker [type="submit"]').click();
    await payAndHear(register, ['pay'], 'Partial payment recorded.');
    await register.locator('.checkout-round-number').getByText('2').waitFor();
    await method(register, 'member_card');
    await register.locator('.card-picker [type="search"]').fill('Anjani');
    await register.locator('[data-card="10"]').click();
    await register.locator('[data-card-key="confirm"]').click();
    // The pay key is pressed after the picker has gone, so that the press meets the dialog with
    // the card already chosen.
    await register.locator('.card-picker').waitFor({ state: 'detached' });
    await keys(register, 'pay');
    await closed(register);
    const { payments } = await bill(id);
    assert.deepEqual(
      payments.map(({ method, amount, points_amount }) => [method, amount, points_amount]),
      [
        ['points', 0, 10_000],
        ['member_card', grand_total - 10_000, 0],
      ],
    );
  });

  test('a bill that another register has closed takes no second payment', async () => {
    const { id, grand_total } = await placeBill();
    await openPayment(register, id);
    await method(register, 'cash');
    // Plays the other register by paying the whole total straight at the service while this dialog
    // stands open with cash chosen.
    await askService(program, 'POST', `/api/orders/${id}/payments`, { method_key: 'qris', amount: grand_total });
    // No key is pressed in between: the dialog has to learn of the closed bill by itself and go
    // away.
    await toast(register, 'This table bill is already closed.');
    await closed(register);
    assert.equal((await bill(id)).payments.length, 1);
  });

  test('a payment whose reply is lost is never taken twice, not even after a reload', async () => {
    const { device, register } = await openRegister(program, 'dewi');
    // The service books the payment and the reply is cut. Without `times` the fault stays on, for
    // the second bill and over the restart too, until clearFaults.
    program.sandbox.addFault({ match: 'POST /api/orders/.*/payments$', cut: 'after' });
    const whole = await placeBill();
    await openPayment(register, whole.id);
    await method(register, 'cash');
    await payAndHear(register, ['pay'], 'The server shows this bill as paid.');

    const part = await placeBill();
    // Hands over the bill as it was when placed, with nothing paid. That a payment was already
    // tried must come from what the register itself remembers.
    const open = (page: Frame) => page.evaluate(bill => void globalThis.operations.checkout.openPayment(bill), part);
    await open(register);
    await method(register, 'cash');
    // Nobody can look what became of it. Before the payment has left, a lost read would have it saved on the tablet.
    const loseReads = (route: Route) => {
      // Added at the moment the payment passes through the route, so the reads before it still
      // work and those after it fail.
      program.sandbox.addFault({ match: '^GET /api/orders/\\d+$', cut: 'before' });
      return route.continue();
    };
    await device.route(`**/orders/${part.id}/payments`, loseReads, { times: 1 });
    await keys(register, '5', '00', '00', 'pay');
    const pending = (page: Frame) => page.getByText('Check this bill’s payment history').waitFor();
    await pending(register);
    await register.locator('#close-pending-payment').click();
    // Opening the bill again must lead back to the open question and not to a fresh choice of
    // methods, where the cashier could take the 50,000 a second time.
    await open(register);
    await pending(register);

    // The restart hands back a new frame, which is used from here on. What it knows of the payment
    // must have been stored on the tablet.
    const reopened = await restart(device);
    await open(reopened);
    await pending(reopened);
    // With the reads working again, the register settles the question without a press. The count
    // of 1 for both bills shows that asking did not pay again.
    program.sandbox.clearFaults();
    await toast(reopened, 'Partial payment recorded.');
    const counts = await Promise.all([whole, part].map(async ({ id }) => (await bill(id)).payments.length));
    assert.deepEqual(counts, [1, 1]);
  });

  test('a part that is only slow to arrive is not taken again meanwhile, and then the rest is asked for', async () => {
    const { register } = await openRegister(program, 'bagus');
    const { id } = await placeBill();
    await openPayment(register, id);
    await method(register, 'cash');
    // Holds the first payment request up for 16 seconds, long enough to press the status check
    // while the service has nothing booked yet.
    program.sandbox.addFault({ match: '^POST /api/orders/\\d+/payments$', delay: 16_000, times: 1 });
    await keys(register, '5', '00', '00', 'pay');
    await register.locator('#check-payment-status').click();
    // The button is enabled again when the check is over. isVisible does not wait, so looking
    // earlier would prove nothing about the answer.
    await register.locator('#check-payment-status:enabled').waitFor();
    assert.equal(await register.locator('#take-unpaid').isVisible(), false);
    // The second round appears when the slow payment has come through after all, with no second
    // press of the pay key.
    await register.locator('.checkout-round-number').getByText('2').waitFor();
    assert.equal((await bill(id)).payments.length, 1);
  });

  test('in a browser, a payment that nobody heard of is found by itself, and then is no longer asked for', async () => {
    const page = await openCatalogOf(program, 'sari');
    const { id, grand_total } = await placeBill();
    await openPayment(page.mainFrame(), id);
    await method(page.mainFrame(), 'cash');
    // Nor can the bill be read when no answer comes.
    let isLost = true;
    // The request does reach the service, and its answer is thrown away. The pattern covers the
    // bill as well as its payments, so reading the bill cannot settle the matter. Once isLost is
    // false, the same handler lets requests pass.
    await page.route(new RegExp(`/api/orders/${id}(/payments)?$`), async route => {
      if (!isLost) return route.fallback();
      await route.fetch();
      return route.abort();
    });
    // Both waits start together. The notice of success may follow soon after the network is back,
    // and a wait begun later could miss it.
    await Promise.all([
      toast(page.mainFrame(), 'Partial payment recorded.'),
      payAndHear(page.mainFrame(), ['5', '00', '00', 'pay'], 'Nobody can tell yet whether this payment arrived.').then(
        () => {
          // Answers get through again only after the register has admitted that it does not know.
          isLost = false;
        },
      ),
    ]);
    await page.locator('.checkout-round-number').getByText('2').waitFor();
    await method(page.mainFrame(), 'cash');
    await keys(page.mainFrame(), 'pay');
    await closed(page.mainFrame());
    const { payments } = await bill(id);
    // The second payment was made without typing an amount. That it equals the rest shows that the
    // first 50,000 were counted.
    assert.deepEqual(
      payments.map(({ amount }) => amount),
      [50_000, grand_total - 50_000],
    );
  });

  test('answers that stop on their way hold a payment up for some seconds, and take it once', async () => {
    const register = (await openCatalogOf(program, 'sari')).mainFrame();
    const { id } = await placeBill();
    // Both faults strike once, so a repeated request of either kind gets its answer.
    for (const match of ['GET /api/cashier-profile$', 'POST /api/orders/.*/payments$'])
      program.sandbox.addFault({ match, cut: 'stall', times: 1 });
    await openPayment(register, id);
    await method(register, 'cash');
    await keys(register, 'pay');
    await closed(register);
    assert.equal((await bill(id)).payments.length, 1);
  });

  test('a cable that is pulled before or during a payment moves the money once', async () => {
    const [first, second] = [await placeBill(), await placeBill()];
    const { device, register } = await openRegister(program, 'ratna');
    const cable = (out: boolean) => device.locator('#no-network').setChecked(out);

    await openPayment(register, first.id);
    await method(register, 'cash');
    // The service has the payment, and its reply is still on the way when the cable goes.
    const isTaken = new Promise<() => Promise<void>>(taken => {
      const keepReply = (route: Route) => route.fetch().then(() => taken(() => route.abort('internetdisconnected')));
      void device.route('**/payments', keepReply, { times: 1 });
    });
    await keys(register, 'pay');
    const loseReply = await isTaken;
    // The cable goes first, so the register is already cut off when it learns that its request
    // failed.
    await cable(true);
    await loseReply();
    await register.getByText('Check this bill’s payment history').waitFor();
    await register.locator('#close-pending-payment').click();

    // The second bill is the plain case: its payment starts without a network and is saved on the
    // tablet.
    await openPayment(register, second.id);
    await method(register, 'cash');
    await payAndHear(register, ['pay'], 'Payment saved on this POS.');
    await cable(false);
    // The saved payment can reach the service only with the cable back. Counting sooner could find
    // the second bill still unpaid.
    await register.locator('.rail-open').waitFor();
    const payments = await Promise.all([first, second].map(async ({ id }) => (await bill(id)).payments.length));
    assert.deepEqual(payments, [1, 1]);
  });

  test('a new ticket is paid at once, though the reply to its order is lost', async () => {
    await startTicket(register, 'paid at once');
    // The order is made, but the register does not hear of it. The fault strikes once, so a repeat
    // is answered, and that repeat must not make a second order.
    program.sandbox.addFault({ match: '^POST /api/orders$', cut: 'after', times: 1 });
    await register.evaluate(() => void globalThis.operations.ticket.checkoutCurrentTicket());
    await payInCash(register);
    await closed(register);
    await register.locator('.rail-open').waitFor();
    const made = (await serviceRows<Order>(program, '/api/orders')).filter(({ notes }) => notes === 'paid at once');
    // Comparing the whole list catches a doubled order as well as a doubled payment.
    assert.deepEqual(
      made.map(({ status, payments }) => [status, payments.length]),
      [['completed', 1]],
    );
  });

  test('members with a percentage pay as much for a custom item without a network as with it', async () => {
    const { device, register } = await openRegister(program, 'hendra');
    const table = await register.evaluate(() => {
      const { tables, orders } = globalThis.operations.state.posData!;
      // A table counts as free when no order without a closed_time lists it. The bill placed below
      // is then the one that opens from the floor.
      return tables.find(({ id }) => !orders.some(order => !order.closed_time && order.table_ids?.includes(id)))!;
    });
    const members = await serviceRows<Member>(program, '/api/resources/members');
    const member_id = members.find(({ card_discount_type }) => card_discount_type === 'percentage')!.id;
    const lines = [{ item_id: 1, quantity: 1, variant_ids: [], toppings: [] }];
    const bill = { store_id: 1, channel: 'dine_in', sales_type_id: 1, table_id: table.id, member_id, lines };
    const { id } = await askService<Order>(program, 'POST', '/api/orders', bill);
    // text-is matches the whole name, so a table called 1 is not confused with table 10.
    const pressTable = () =>
      register.locator('.floor-table', { has: register.locator(`strong:text-is("${table.name}")`) }).click();
    // The floor must show the bill before the cable is pulled, since afterwards the register has
    // to work with what it has already loaded.
    await register.locator('.floor-table.occupied', { hasText: table.name }).waitFor();

    await device.locator('#no-network').check();
    await pressTable();
    await register.getByRole('button', { name: 'Custom item' }).click();
    await register.getByLabel('Item name').fill('Birthday cake');
    await register.getByLabel('Unit price').fill('200000');
    await register.click('#custom-item-save');
    // 200,000 less the member's 10 percent makes 180,000, worked out here without the service.
    await register.locator('.ticket-line', { hasText: 'Birthday cake' }).getByText('Rp180.000').waitFor();
    await register.click('#review-order');
    await pressTable();
    await register.getByRole('button', { name: 'Pay', exact: true }).click();
    await payInCash(register);
    await register.getByText('Payment saved on this POS.').waitFor();

    await device.locator('#no-network').uncheck();
    await register.locator('.rail-open').waitFor();
    const { status: state, paid_total, grand_total } = await askService<Order>(program, 'GET', `/api/orders/${id}`);
    // The sum was taken without a network, and grand_total comes from the service afterwards. Were
    // the two worked out differently, they would not match here.
    assert.deepEqual([state, paid_total], ['completed', grand_total]);
  });
});

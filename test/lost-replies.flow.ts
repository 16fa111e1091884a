/*
 * Delays or cuts off replies to a register and checks that orders, added lines and payments are
 * still booked once. The first test works through the screen and a restart of the page. The second
 * calls the functions at the end of the file, which run inside the page and so can use only their
 * argument and the page's globals. What the register still keeps is sent before the bills are read
 * at the service.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Order } from '../src/shared/records';
import { useProgram } from './program';
import { allPapers, askService, openRegister, restart, serviceRows, startTicket } from './register';

describe('a reply that never comes', () => {
  const program = useProgram();
  const bill = (id: number) => askService<Order>(program, 'GET', `/api/orders/${id}`);
  const line = { item_id: 1, quantity: 1, variant_ids: [], toppings: [], combo_selections: [] };
  const order = { store_id: 1, channel: 'dine_in', sales_type_id: 1, lines: [line] };
  const placeBill = () => askService<Order>(program, 'POST', '/api/orders', order);
  // The service does the work and the reply is lost once, so a repeated request gets its answer.
  const lose = (match: string) => program.sandbox.addFault({ match, cut: 'after', times: 1 });

  test('because the page is loaded again leaves the ticket, which then is placed once and cooked', async () => {
    const { device, register } = await openRegister(program, 'sari');
    await startTicket(register, 'reloaded');
    // A second's delay keeps the request open long enough for the page to be closed in the middle
    // of it.
    program.sandbox.addFault({ match: '^POST /api/orders$', delay: 1000, times: 1 });
    // The wait begins before the click, so that the request can't slip by.
    const sent = device.waitForRequest(request => request.method() === 'POST' && request.url().endsWith('/api/orders'));
    await register.locator('#review-order').click();
    await sent;
    // Found through the device and not through `register`, whose frame goes with the restart. A
    // locator is resolved at each use, so it also finds the toasts of the new page.
    const notices = device.frameLocator('#screen').locator('#toast-stack');
    const told = (text: string) => notices.getByText(text).waitFor();
    const [reopened] = await Promise.all([restart(device), told('This order was being sent when the page closed.')]);
    await Promise.all([told('Order placed.'), reopened.locator('#review-order').click()]);
    const placed = (await serviceRows<Order>(program, '/api/orders')).filter(({ notes }) => notes === 'reloaded');
    assert.equal(placed.length, 1);
    assert.equal((await allPapers({ device, register: reopened }, 1)).length, 1);
  });

  test('holds up no later change or payment, and makes nothing twice', async () => {
    const { register } = await openRegister(program, 'hendra');
    /** A fault, and whether the bill can't be read either; then only the change's name tells that it is the same. */
    const losses = [false, true].flatMap(unread => [
      { match: '^PATCH /api/orders/\\d+/checkout-adjustments$', unread },
      { match: '^POST /api/orders/\\d+/lines$', unread },
    ]);
    for (const { match, unread } of losses) {
      // The second bill has no lost change of its own; its payment shows whether the first one's
      // trouble holds up what comes later.
      const [first, next] = [await placeBill(), await placeBill()];
      const title = `${match} ${unread ? 'and no look-up' : ''}`;
      lose(match);
      if (unread) program.sandbox.addFault({ match: `^GET /api/orders/${first.id}$`, cut: 'before', times: 1 });
      if (match.includes('lines')) await register.evaluate(addToBill, first);
      for (const { id } of [first, next]) await register.evaluate(payAll, id);
      assert.equal(await register.evaluate(sendEverything), 0, title);
      const [paid, other] = [await bill(first.id), await bill(next.id)];
      assert.deepEqual([paid.status, other.status], ['completed', 'completed'], title);
      // Adding to the bill makes 1 + 1 = 2 lines, and the other change leaves 1. A repeat booked
      // twice would show as a third line or a second payment.
      assert.deepEqual([paid.lines.length, paid.payments.length], [match.includes('lines') ? 2 : 1, 1], title);
    }
  });
});

/** On the page: the ticket's one line goes to this bill. */
async function addToBill(bill: Order): Promise<void> {
  const { state, ticket } = globalThis.operations;
  // Both are set before submitOrder, so that the cart is added to this bill and doesn't become a
  // new one.
  Object.assign(state, { order: bill, editingOrderId: bill.id });
  state.cart.push({ item_id: 1, name: 'Es Kopi', quantity: 1, unitPrice: 22_000 });
  await ticket.submitOrder();
}

/** On the page: opens the payment of a bill, and takes all of it in cash. */
async function payAll(id: number): Promise<void> {
  await globalThis.operations.ticket.checkoutCurrentTicket(id);
  const method = document.querySelector<HTMLElement>('[data-method-key="cash"]');
  // The toast usually tells why no payment opened, so its text goes into the error that the test
  // run shows.
  if (!method) throw new Error(`No payment: ${document.querySelector('#toast-stack')!.textContent}`);
  method.click();
  document.querySelector<HTMLElement>('[data-checkout-key="pay"]')!.click();
  // The form leaves the page when the payment is through. Returning earlier would let the next
  // bill's payment begin while this one is still open.
  while (document.querySelector('#payment-form')) await new Promise(done => setTimeout(done, 50));
}

/** On the page: sends what the tablet keeps, and answers how much is left. */
async function sendEverything(): Promise<number> {
  const { offline } = globalThis.operations;
  // Tries up to 20 times with 200 ms between, about 4 seconds besides the syncing itself. Deferred
  // work counts as left too. If some remains, the caller gets the pending count to compare with 0.
  for (let attempt = 0; attempt < 20; attempt++) {
    const { pending, deferred } = await offline.syncOfflineOrders({ force: true });
    if (!pending && !deferred) return 0;
    await new Promise(done => setTimeout(done, 200));
  }
  return offline.offlinePendingCount();
}

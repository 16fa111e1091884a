/*
 * Plays a cashier at the register and a manager in the office against one running program, and
 * checks that work whose answer gets lost is still done a single time. Orders and payments are
 * prepared through the service, the step under test is pressed on the screen, and the outcome is
 * read from the office pages or the service. A fault is set shortly before the press that should
 * meet it.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Order, OrderPayload } from '../src/shared/records';
import { goTo, openOffice } from './office';
import { useProgram } from './program';
import { askService, openRegister, serviceRows } from './register';

describe('orders that are not over yet', () => {
  const program = useProgram();
  // The match is a pattern over method and path, used up by one request. Callers anchor both ends,
  // so that another request on the same order doesn't take the fault first.
  const lose = (match: string) => program.sandbox.addFault({ match, cut: 'after', times: 1 });
  const line = { item_id: 1, quantity: 1, variant_ids: [], toppings: [], combo_selections: [] };

  test('a paid bill is reopened once although the answer got lost, grows, and is paid in another way', async () => {
    const bill: Partial<OrderPayload> = { store_id: 1, channel: 'dine_in', sales_type_id: 1, lines: [line as never] };
    const { id, grand_total } = await askService<Order>(program, 'POST', '/api/orders', bill);
    // Paid to the full grand total, so that the order is a paid one when it is reopened.
    await askService(program, 'POST', `/api/orders/${id}/payments`, { method_key: 'cash', amount: grand_total });
    const { register } = await openRegister(program, 'hendra');
    await goTo(register, '#pos/orders');
    const row = register.locator(`[data-pos-order="${id}"]`);
    await row.click();
    lose(`^POST /api/orders/${id}/reopen$`);
    await register.locator('.cashier-reference-actions [data-reopen-order]').click();
    await register.fill('[name="reason"]', 'Tamu menambah kopi');
    await register.check('[name="agreed"]');
    await register.click('.modal [type="submit"]');
    for (const digit of '1945') await register.click(`[data-pin-key="${digit}"]`);
    // The wait begins together with the press, so a notice that soon goes away again is not
    // missed.
    await Promise.all([
      register.getByText('Order reopened. You can edit the bill and take payment again.').waitFor(),
      register.click('.admin-pin [type="submit"]'),
    ]);

    await askService(program, 'POST', `/api/orders/${id}/lines`, { lines: [line] });
    await register.evaluate(id => globalThis.operations.ticket.checkoutCurrentTicket(id), id);
    await register.click('[data-tender-others]');
    await register.click('[data-key="debit_card"]');
    await register.click('[data-checkout-key="pay"]');
    await register.locator('#payment-form').waitFor({ state: 'detached' });

    const office = await openOffice(program, 'ratna');
    await goTo(office, '#orders/legacy');
    await office.click(`#order-history [data-view-order="${id}"]`);
    const details = office.locator('.order-detail');
    await details.getByText('Paid order reopened').waitFor();
    // A reopening that was carried out again after the lost answer would show up here as a second
    // entry.
    assert.equal(await details.getByText('Paid order reopened').count(), 1);
    const payments = await details.locator('.receipt-row.minor').allInnerTexts();
    // The order matters: the cash payment, its refund, then the card. The s flag lets the dots run
    // across line breaks within a row's text.
    assert.match(payments.join(' '), /Cash.*Refunded.*Debit Card/s);
  });

  test('a request of an earlier system becomes one new bill, also when the answer got lost', async () => {
    const office = await openOffice(program, 'ratna');
    await goTo(office, '#orders');
    const before = (await serviceRows<Order>(program, '/api/orders')).length;
    await office.click('[data-imported-order-requests]');
    await office.locator('[data-review-request]').first().click();
    await office.selectOption('[name="table"]', { label: 'A4' });
    await office.click('#preview-request');
    lose('^POST /api/imported-order-requests/\\d+/review$');
    await Promise.all([
      office.getByText('Request restored as a new bill.').waitFor(),
      office.locator('#restore-request:enabled').click(),
    ]);
    const orders = await serviceRows<Order>(program, '/api/orders');
    // Counts on the service listing the newest order first. A request restored twice would give a
    // difference of 2.
    assert.deepEqual([orders.length - before, orders[0]!.table_name], [1, 'A4']);
  });
});

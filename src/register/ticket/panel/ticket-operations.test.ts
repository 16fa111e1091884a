/*
 * Runs the menu's operations against a painted register and checks the ticket, the messages and
 * the page. Requests get prepared answers, and short waits give work that the operations start
 * without awaiting it time to finish. The last test drives the menu itself through two kinds of
 * repaint.
 */
import assert from 'node:assert/strict';
import { describe, type TestContext, test } from 'node:test';
import { answerRequests, toasts } from '../../../../tools/testing/main-page';
import { answerRegister } from '../../../../tools/testing/register-reads';
import { $ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { line, setTicket, useTicket } from '../ticket.fixture';
import { refreshCart } from './refresh-cart';
import { runTicketOperation, toggleTicketOperations } from './ticket-operations';

describe("the ticket's operations", () => {
  useTicket({ permissions: { items: { read: true } } });

  test('cancel it, and leave one that can be placed', async t => {
    answerRegister(t as TestContext, {});
    // None of these is what a new ticket has, so each one shows whether it was reset.
    setTicket([line(1)], { channel: 'delivery', sales_type_id: 9, member_id: '1', manual_discount_percent: 10 });
    await runTicketOperation('cancel');
    $('#discard-ticket')!.click();
    const { channel, sales_type_id, member_id, manual_discount_percent } = state.cartMeta;
    assert.deepEqual([channel, sales_type_id, member_id, manual_discount_percent], ['dine_in', 1, '', 0]);
    await new Promise(done => setTimeout(done, 20));
    assert.deepEqual([state.cart, toasts()], [[], ['Current ticket cancelled.']]);
    assert.match($('.cashier-catalog .cashier-ticket')!.textContent, /Add items/);
  });

  test("let it go on, at the service's price", async t => {
    answerRequests(t as TestContext, { 'POST /api/orders/preview': { data: { grand_total: 5 } } });
    setTicket([line(1)], { hold_all_items: true });
    await runTicketOperation('release');
    // The release asks for a new price without waiting for it, so the total arrives after the
    // operation has ended.
    await new Promise(done => setTimeout(done, 120));
    assert.equal($('.ticket-total strong')!.textContent, 'Rp5');
  });

  test('send it all; a ticket that is refused goes on without its pause', async () => {
    // Without a sales type the order is refused, but only after the hold has been lifted.
    setTicket([line(1)], { hold_all_items: true, sales_type_id: null });
    refreshCart();
    const isShownPaused = () => !!$('.cashier-ticket [role="status"]');
    assert.ok(isShownPaused());
    await runTicketOperation('fire');
    assert.match(toasts()[0]!, /^Configure an active Sales Type/);
    // The refusal doesn't bring the pause back, neither in the state nor on the page.
    assert.deepEqual([state.cartMeta.hold_all_items, isShownPaused()], [false, false]);
  });

  test('stay open when the price arrives, and close with the next change', async t => {
    answerRequests(t as TestContext, { 'POST /api/orders/preview': { data: { grand_total: 5 } } });
    setTicket([line(1)]);
    refreshCart();
    const button = () => $('.cashier-ticket-actions [data-action="ticket-note"]')!;
    toggleTicketOperations(button());
    const menu = $('.ticket-operations');
    await new Promise(done => setTimeout(done, 120));
    assert.equal($('.ticket-total strong')!.textContent, 'Rp5');
    // The same element has to survive the repaint; a new one that looks alike would fail here.
    assert.ok(menu && $('.ticket-operations') === menu);
    assert.equal(button().getAttribute('aria-expanded'), 'true');
    // An ordinary repaint takes the menu away and must also reset the button.
    refreshCart();
    assert.deepEqual([$('.ticket-operations'), button().getAttribute('aria-expanded')], [null, 'false']);
  });
});

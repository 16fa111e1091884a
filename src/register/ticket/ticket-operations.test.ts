/*
 * Runs whole ticket operations against a drawn register and checks what the cashier ends up with:
 * the header, the cart, the toasts and the total on screen. Each test starts from the page and
 * menu that `useTicket` sets up.
 */
import assert from 'node:assert/strict';
import { describe, type TestContext, test } from 'node:test';
import { connectAllBut } from '../../../tools/testing/doubles';
import { answerRequests, toasts } from '../../../tools/testing/main-page';
import { $ } from '../../shell/dom';
import { state } from '../../shell/state';
import { line, setTicket, useTicket } from './ticket.fixture';
import { runTicketOperation } from './ticket-operations';

describe("the ticket's operations", () => {
  useTicket();

  test('cancel it, and leave one that can be placed', async () => {
    let drawn = 0;
    connectAllBut({ registerCatalog: { renderPOS: async () => void drawn++ } });
    // Each value differs from an empty header, so one that survived the cancelling would show up
    // below. The menu knows sales type 1 alone.
    setTicket([line(1)], { channel: 'delivery', sales_type_id: 9, member_id: '1', manual_discount_percent: 10 });
    await runTicketOperation('cancel');
    $('#discard-ticket')!.click();
    const { channel, sales_type_id, member_id, manual_discount_percent } = state.cartMeta;
    assert.deepEqual([channel, sales_type_id, member_id, manual_discount_percent], ['dine_in', 1, '', 0]);
    assert.deepEqual([state.cart, drawn, toasts()], [[], 1, ['Current ticket cancelled.']]);
  });

  // One Kopi costs 20,000 on the menu, so a total of Rp5 can only come from the answered preview.
  test("let it go on, at the service's price", async t => {
    answerRequests(t as TestContext, { 'POST /api/orders/preview': { data: { grand_total: 5 } } });
    setTicket([line(1)], { hold_all_items: true });
    await runTicketOperation('release');
    // The new total arrives after the operation has already resolved, hence the wait before
    // looking at it.
    await new Promise(done => setTimeout(done, 120));
    assert.equal($('.ticket-total strong')!.textContent, 'Rp5');
  });
});

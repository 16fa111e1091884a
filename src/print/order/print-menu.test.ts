/*
 * Checks which documents an order offers and how the print menu and the invoice dialog behave
 * around it. The first test compares the lists for the register and for the back office directly.
 * The others open real dialogs on a page, with one shared order that the offline double answers
 * for whatever id is asked. Several of them change the state, the address or the open dialog while
 * a call is still waiting, because a late answer must not disturb what the cashier does next.
 */
import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, type TestContext, test } from 'node:test';
import { connectAllBut } from '../../../tools/testing/doubles';
import { answerRequests } from '../../../tools/testing/main-page';
import { usePage } from '../../../tools/testing/page-globals';
import { registerData, savedOrder } from '../../../tools/testing/register-data';
import { sessionOf } from '../../../tools/testing/session';
import { html } from '../../shared/page/html';
import type { Order } from '../../shared/records';
import { modal } from '../../shell/dialogs/dialogs';
import { state } from '../../shell/state';
import { openInvoiceEmail } from './invoice-email';
import { posOrderPrintDocuments } from './order-copies';
import { orderDocuments } from './order-documents';
import { openPrintMenu } from './print-menu';

const PAID = { status: 'completed', paid_total: 36_000 } as const;
const CANCELLED = { status: 'cancelled' } as const;
/**
 * Cancelled as well, but with a change to a line, which gives the kitchen something to be told.
 */
const TAKEN_BACK = { ...CANCELLED, cancellation: { changes: [{ line_id: 1011 }] } };

// Each row changes the unpaid saved order and names the enabled documents in the order in which
// they are listed. Payment turns bill into receipt and adds finance. A kitchen ticket that waits
// for payment or is on hold disappears at the register, but the back office still offers it.
test('what can be printed follows from the order', () => {
  const offered: [Partial<Order>, atTheRegister: string, inTheBackOffice: string][] = [
    [{}, 'bill checker kitchen', 'checker label bill kitchen'],
    [PAID, 'receipt checker finance kitchen', 'checker label receipt finance kitchen'],
    [CANCELLED, '', 'void'],
    [TAKEN_BACK, 'kitchen-cancellation', 'void'],
    [{ kitchen_payment_required: true }, 'bill checker', 'checker label bill kitchen'],
    [{ lines: [{ kitchen_hold: true } as never] }, 'bill checker', 'checker label bill kitchen'],
    [{ channel: 'delivery' }, 'bill checker kitchen', 'checker label bill kitchen delivery'],
    [{ channel: 'pickup' }, 'bill checker kitchen', 'checker label bill kitchen pickup'],
  ];
  for (const [more, atTheRegister, inTheBackOffice] of offered) {
    const order = savedOrder(more);
    // Disabled rows are left out before the types are joined, so a document may be listed and
    // still not count here.
    const types = (rows: { enabled: boolean; type: string }[]) =>
      rows
        .filter(({ enabled }) => enabled)
        .map(({ type }) => type)
        .join(' ');
    assert.equal(types(posOrderPrintDocuments(order)), atTheRegister, JSON.stringify(more));
    assert.equal(types(orderDocuments(order)), inTheBackOffice, JSON.stringify(more));
  }
});

describe('the print menu', () => {
  usePage('<div id="toast-stack"></div><div id="modal-root"></div>');
  let order: Order;

  beforeEach(() => {
    document.querySelector('#toast-stack')!.textContent = '';
    document.querySelector('#modal-root')!.textContent = '';
    // A merged bill: table 11 is its own, and 12 belongs to it too.
    order = savedOrder({ table_id: 11, table_ids: [11, 12] });
    const data = registerData();
    Object.assign(state, { boot: sessionOf(), storeId: 7, route: 'pos', posView: 'tables', posData: data });
    Object.assign(state.offlineMode, { active: true, localFirst: false });
    connectAllBut({
      offline: { offlineFindOrder: () => order, offlineNetworkFailure: () => false },
    });
  });
  afterEach(() => {
    state.offlineMode.active = false;
    Object.assign(state, { boot: null, storeId: null, route: 'dashboard', posView: 'sale', posData: null });
    // A selection or an edited order left over would change which table's code the next test
    // finds.
    Object.assign(state, { cashierPrintSelection: null, editingOrderId: null });
  });
  const toasts = () => document.querySelector('#toast-stack')!.textContent!;
  const codeOfTable = () => document.querySelector<HTMLElement>('[data-print-table-qr]')?.dataset['printTableQr'];

  // The table id is text here, as a form gives it. Only a dine-in ticket without a table is asked
  // for one. Pickup with table 12, and table 99, which gets no code, are told to save the order.
  test('of a ticket that isn’t placed has the code of its table, or says what is missing', async () => {
    await openPrintMenu(null, { channel: 'dine_in', table_id: '12' });
    assert.equal(codeOfTable(), '12');
    for (const [ticket, message] of [
      [{ channel: 'dine_in', table_id: '' }, 'Select a table first.'],
      [{ channel: 'pickup', table_id: 12 }, 'Save the order before printing.'],
      [{ channel: 'dine_in', table_id: 99 }, 'Save the order before printing.'],
    ] as const) {
      await openPrintMenu(null, ticket);
      assert.match(toasts(), new RegExp(message));
    }
  });

  test('of a merged bill has the code of the table that it was opened from', async () => {
    // No order is being edited yet, so the menu falls back on the bill's own table, 11.
    await openPrintMenu(101);
    assert.equal(codeOfTable(), '11');
    // Now the bill is the active one and was opened from table 12, which is among its tables.
    Object.assign(state, { editingOrderId: 101, cashierPrintSelection: { orderId: 101, tableId: 12 } });
    await openPrintMenu(101);
    assert.equal(codeOfTable(), '12');
    // In the list of orders the selection is ignored although it is still set, and the code is
    // that of 11 again.
    state.posView = 'orders';
    await openPrintMenu(101);
    assert.equal(codeOfTable(), '11');
  });

  test('stays closed when the cashier has gone on meanwhile', async () => {
    // Not awaited on purpose. The call runs up to its first wait before it returns, so it has
    // noted the open page before the address changes.
    const opening = openPrintMenu(101);
    location.hash = '#pos/shift';
    await opening;
    assert.equal(document.querySelector('.modal'), null);

    // Here the address stays and another dialog opens meanwhile. That one has to remain on the
    // page.
    const late = openPrintMenu(101);
    modal({ title: 'Payment', body: html`` });
    await late;
    assert.equal(document.querySelector('.modal h2')!.textContent, 'Payment');
  });

  test('an invoice can be sent once the order is paid, first of all to the member', async () => {
    state.order = order;
    await openInvoiceEmail(101);
    assert.match(toasts(), /Complete payment first/);
    // This changes the shared order itself, so state and double see the same paid order. The
    // blanks around the address check that the field gets it trimmed.
    state.order = Object.assign(order, PAID, { member_email: ' laras@example.com ' });
    await openInvoiceEmail(101);
    const field = document.querySelector<HTMLInputElement>('[name=email]')!;
    assert.equal(field.value, 'laras@example.com');
    // The clean-up after each test doesn't reset state.order, so the test does it.
    state.order = null;
  });

  test('an invoice that was sent closes its own dialog and no other', async t => {
    // The reply stays open until answer is called, which leaves time to open another dialog in
    // between.
    let answer = () => {};
    const reply = new Promise<object>(done => {
      answer = () => done({});
    });
    answerRequests(t as TestContext, { 'POST /api/orders/101/receipt/email': () => reply });
    // Sending needs a connection, and the set-up had switched to offline mode.
    state.offlineMode.active = false;
    state.order = Object.assign(order, PAID, { member_email: 'laras@example.com' });
    await openInvoiceEmail(101);
    document.querySelector<HTMLElement>('#send-invoice')!.click();
    modal({ title: 'Payment', body: html`` });
    answer();
    // Lets the promises that wait for the reply run to their end before the page is checked.
    await new Promise(setImmediate);
    assert.match(toasts(), /Invoice queued for laras@example.com/);
    // The notice about the sent invoice appears all the same, but the payment dialog isn't closed
    // with it.
    assert.equal(document.querySelector('.modal h2')!.textContent, 'Payment');
    state.order = null;
  });
});

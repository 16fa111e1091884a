/*
 * Checks the floor of the register and what is pressed on it: tables, the operations of a bill,
 * the sales channel and the choice between bills. The tests call the functions behind those
 * controls, or send the events of a field, and then read the page, the address and the shared
 * `state`. Before each test the page gets a plain old floor and the state a selected bill and an
 * empty ticket. Some redraws are not awaited by the code that starts them, so the tests wait for
 * them with `settle`.
 */
import assert from 'node:assert/strict';
import { after, beforeEach, describe, test } from 'node:test';
import { connectAllBut } from '../../../../tools/testing/doubles';
import { toasts } from '../../../../tools/testing/main-page';
import { usePage } from '../../../../tools/testing/page-globals';
import { registerData, savedOrder } from '../../../../tools/testing/register-data';
import { answerRegister } from '../../../../tools/testing/register-reads';
import { sessionOf } from '../../../../tools/testing/session';
import { draw, html } from '../../../shared/page/html';
import type { PosData } from '../../../shared/records';
import { $, $$ } from '../../../shell/dom';
import { emptyCartMeta, state } from '../../../shell/state';
import { chooseCashierBill } from '../checkout-choices';
import * as ticketDrafts from '../drafts/pos-ticket-drafts';
import { beginTicket } from '../ticket-in-hand';
import { repaintCashierFloor, toggleTableOrderOperations } from './floor-actions';
import { changeTicketChannel } from './order-setup';
import { selectCashierTable } from './ticket-table';

/**
 * Gives redraws that nobody awaits, such as the one after `toggleTableOrderOperations`, 20 ms to
 * finish before the test goes on or ends.
 */
const settle = () => new Promise(done => setTimeout(done, 20));

describe('the floor', () => {
  usePage('<div id="toast-stack"></div><main id="main-content"></main><div id="modal-root"></div>');
  const bill = savedOrder({ id: 31, grand_total: 50, order_number: 'MTG-31' });
  // The inactive type comes first on purpose: taking the first dine-in row would give 2, where a
  // new ticket must get 1.
  const salesTypes = [
    { id: 2, channel: 'dine_in', active: 0, status: 'active', platform: 'breakfast' },
    { id: 1, channel: 'dine_in', active: 1, status: 'active' },
  ];
  // In an order that is wrong both ways: sorted as plain text, T10 would stay before T2.
  const tables = ['T1', 'T10', 'T2'].map((name, index) => ({ id: index + 1, name, active: 1 }));

  beforeEach(() => {
    localStorage.clear();
    globalThis.NalvoTicketDrafts = ticketDrafts;
    connectAllBut({});
    state.boot = sessionOf({ permissions: { pos: { read: true }, orders: { read: true, create: true } } });
    Object.assign(state, {
      storeId: 7,
      route: 'pos',
      posView: 'tables',
      cashierTableOrder: bill,
      editingOrderId: null,
    });
    state.posData = registerData({ tables, salesTypes, orders: [bill], reservations: [] } as never);
    state.cartMeta = emptyCartMeta();
    state.cart = [];
    location.hash = '#pos/tables';
    // `repaintCashierFloor` only patches a floor that is already in the page and returns false
    // without one.
    draw($('#main-content')!, html`<section class="cashier-table-layout">Old</section>`);
    // `toasts()` and the look for an open dialog read these two, so nothing may be left in them
    // from the test before.
    for (const id of ['toast-stack', 'modal-root']) $(`#${id}`)!.textContent = '';
  });
  after(() => {
    Object.assign(state, { boot: null, storeId: null, route: 'dashboard', posView: 'sale', posData: null, cart: [] });
    // `beforeEach` doesn't touch the operations, the fold or the sort order of the tables, so they
    // are cleared here.
    Object.assign(state, { cashierTableOrder: null, cashierTableOperations: null, cashierOlderOrdersOpen: null });
    state.cashierTableNameSort = undefined;
    state.cartMeta = emptyCartMeta();
    globalThis.NalvoTicketDrafts = undefined;
  });

  test('is drawn anew in its place, its tables by name and its old orders as they were left', () => {
    state.cashierTableOrder = null;
    const names = () => $$('.cashier-table-grid strong').map(name => name.textContent);
    assert.ok(repaintCashierFloor());
    assert.deepEqual(names(), ['T1', 'T2', 'T10']);
    const sort = $<HTMLSelectElement>('.cashier-board-head select')!;
    sort.value = 'desc';
    // Setting a value from code fires no event, so the change is sent by hand.
    sort.dispatchEvent(new Event('change'));
    assert.deepEqual(names(), ['T10', 'T2', 'T1']);
    // The new floor is built from the data and has to be sorted before it is patched in; otherwise
    // the chosen order would be lost with every repaint.
    repaintCashierFloor();
    assert.deepEqual([names()[0], $<HTMLSelectElement>('.cashier-board-head select')!.value], ['T10', 'desc']);

    state.cartMeta.channel = 'pickup';
    // A `create_time` of 1 is so long ago that the order lands in the fold for old ones.
    state.posData!.orders = [savedOrder({ channel: 'pickup', create_time: 1 })];
    repaintCashierFloor();
    const older = $<HTMLDetailsElement>('details')!;
    // The handler reads `open` when the event arrives, so it is set first. An open fold is
    // remembered by the store's id, 7, a closed one as null.
    for (const open of [true, false]) {
      older.open = open;
      older.dispatchEvent(new Event('toggle'));
      assert.equal(state.cashierOlderOrdersOpen, open ? 7 : null);
    }
    // The field came with a repaint, so this also shows that it was bound again afterwards.
    const code = $<HTMLInputElement>('#cashier-pickup-code')!;
    code.value = 'K7';
    code.dispatchEvent(new Event('input'));
    assert.equal(state.cartMeta.pickup_code, 'K7');
    // No floor belongs to this view, so the call returns false before it touches the page, and the
    // fold is still the very same element.
    state.posView = 'orders';
    assert.ok(!repaintCashierFloor());
    assert.equal($('details'), older);
  });

  test("the selected bill's operations open and close", async t => {
    answerRegister(t, {});
    state.cashierTableEdit = { orderId: 31, quantities: {} };
    // The id may come as text; both sides are compared as numbers. Opening the operations also
    // ends an edit that was under way.
    toggleTableOrderOperations('31');
    assert.deepEqual([state.cashierTableOperations, state.cashierTableEdit], [31, null]);
    // Bill 32 isn't the selected one, so the call is ignored and 31 stays open.
    toggleTableOrderOperations(32);
    assert.equal(state.cashierTableOperations, 31);
    toggleTableOrderOperations(31);
    assert.equal(state.cashierTableOperations, null);
    await settle();
  });

  test('a free table starts a ticket and opens the catalog', async t => {
    answerRegister(t, {});
    // The table comes as a number but is kept on the ticket as the text '4'.
    await selectCashierTable(4);
    const { channel, table_id, sales_type_id } = state.cartMeta;
    assert.deepEqual([channel, table_id, sales_type_id, location.hash], ['dine_in', '4', 1, '#pos/catalog']);

    // Its menu has closed since.
    state.cart = [{ name: 'Kopi', quantity: 1, unitPrice: 1 }];
    state.cartMeta.sales_type_id = 2;
    // The same table again, now with a line on the ticket: it keeps its line and the inactive type
    // 2 instead of moving to type 1.
    await selectCashierTable('4');
    await settle();
    assert.deepEqual([state.cart.length, state.cartMeta.sales_type_id], [1, 2]);
    assert.ok($('.register-shell'), 'drawn again, as it was open already');

    state.posData!.salesTypes = [];
    await selectCashierTable(5);
    // There are still no sales types, yet the second message is about sending, so that is checked
    // first. Neither attempt moves the ticket from table 4.
    state.submittingOrder = true;
    await selectCashierTable(5);
    state.submittingOrder = false;
    assert.equal(state.cartMeta.table_id, '4');
    assert.deepEqual(toasts(), [
      'Configure an active dine-in Sales Type in back office.',
      'This order is being sent. Change the ticket once it is placed.',
    ]);
  });

  test('a channel that is pressed again changes nothing', async () => {
    const of = (id: number, more = {}) => ({ id, channel: 'pickup', active: 1, status: 'active', ...more });
    // A menu below type 3. The ticket is on this one, so a sales type picked anew for the channel
    // could show as a change.
    const reseller = of(4, { multi_menu: { parent_sales_type_id: 3 } });
    state.posData!.salesTypes = [of(3), reseller] as unknown as PosData['salesTypes'];
    state.cashierTableOrder = null;
    const line = { name: 'Kopi', quantity: 1, unitPrice: 1 };
    // With and without a line, since the two are left in different ways when the channel really
    // changes.
    for (const cart of [[], [line]]) {
      beginTicket({ cart, header: { channel: 'pickup', sales_type_id: 4 } });
      await changeTicketChannel('pickup');
      assert.deepEqual([state.cartMeta.sales_type_id, state.cart === cart], [4, true]);
    }
  });

  test('one of several bills is chosen by number and what is due', () => {
    const chosen: number[] = [];
    // The second bill is overpaid, 60 on a total of 50, and must show 0 as due, not -10. Its
    // negative id has to reach the callback unchanged.
    chooseCashierBill([bill, { ...bill, id: -4, order_number: 'OFF-4', paid_total: 60 }], id => chosen.push(id));
    const choices = $$('.bill-choices button');
    assert.deepEqual(
      choices.map(({ textContent }) => textContent),
      ['MTG-31 · Rp50', 'OFF-4 · Rp0'],
    );
    choices[1]!.click();
    assert.deepEqual([chosen, $('.modal')], [[-4], null]);
  });
});

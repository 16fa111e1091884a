/*
 * Runs the register's table floor on a test page: a test fills the shared `state`, draws the floor
 * from it, presses or calls something, then reads the DOM, the toasts, `location.hash` and `state`
 * again. Bills are loaded through `openTableOrder` and its neighbours, with `answerRegister`
 * supplying the replies by method and path. `state`, `localStorage`, the hash and the global draft
 * module are shared by the tests, so `beforeEach` has to set them up again each time. The few
 * fields it leaves alone are put back by the test that changes them.
 */
import assert from 'node:assert/strict';
import { after, beforeEach, describe, type TestContext, test } from 'node:test';
import { toasts } from '../../../../tools/testing/main-page';
import { usePage } from '../../../../tools/testing/page-globals';
import { registerData, savedOrder } from '../../../../tools/testing/register-data';
import { answerRegister } from '../../../../tools/testing/register-reads';
import { sessionOf } from '../../../../tools/testing/session';
import { hasDedicatedKeypad } from '../../../bridge/keyboard/field-policy';
import { draw, nodesOf } from '../../../shared/page/html';
import { patchElement } from '../../../shared/page/patch';
import type { Order, PosData, Reservation, Table } from '../../../shared/records';
import { connectSubsystems } from '../../../shell/connect-subsystems';
import { $, $$ } from '../../../shell/dom';
import { emptyCartMeta, state } from '../../../shell/state';
import { repaintCashierFloor } from '../../ticket/channel/floor-actions';
import { changeTicketChannel } from '../../ticket/channel/order-setup';
import * as ticketDrafts from '../../ticket/drafts/pos-ticket-drafts';
import { ticketDraftScope } from '../../ticket/drafts/ticket-draft';
import { extendBill, selectBill } from '../../ticket/open-bill';
import { checkoutCurrentTicket } from '../../ticket/placing/checkout-hand-off';
import { beginTicket, endBill } from '../../ticket/ticket-in-hand';
import { editPlacedOrderItems } from '../bill/item-editor';
import { closeTableOrder, leaveView } from '../selected-bill';
import { addItemsToTableOrder } from './add-items-to-bill';
import { openTableOrder } from './open-table-order';
import { startCashierSetupOrder } from './start-order';
import { cashierTableSetup } from './table-floor';

/**
 * In milliseconds, so that it can be added to `Date.now()` directly.
 */
const HOUR = 3_600_000;
/**
 * Collapses whitespace but adds none between neighbouring elements, which is why expected texts
 * run together, as in '6 total3 occupied3 available'. A missing element gives undefined instead of
 * throwing.
 */
const text = (element: Element | null | undefined) => element?.textContent.replace(/\s+/g, ' ').trim();

describe('the table floor', () => {
  usePage('<div id="toast-stack"></div><main id="main-content"></main><div id="modal-root"></div>');
  const salesTypes = [
    { id: 9, name: 'Dine in', channel: 'dine_in', active: 1, status: 'active' },
    { id: 8, name: 'Bungkus', channel: 'pickup', active: 1, status: 'active' },
  ] as PosData['salesTypes'];
  // Name, capacity and id share one number, so table 3 is T3 with a capacity of 3, and the number
  // that ends each expected tile text is easy to match.
  const tables = [1, 2, 3, 4, 5, 6].map(id => ({ id, name: `T${id}`, active: 1, capacity: id }) as Table);
  const write = { read: true, create: true, update: true };

  beforeEach(() => {
    connectSubsystems();
    // Opening a bill has to put away the ticket in hand first, and that needs this global. The
    // test that clears it sees the opening refused.
    globalThis.NalvoTicketDrafts = ticketDrafts;
    localStorage.clear();
    state.boot = sessionOf({ permissions: { orders: write, payments: write, pos: { read: true } } });
    Object.assign(state, { storeId: 7, route: 'pos', posView: 'tables', cache: {}, cart: [], order: null });
    Object.assign(state, { cartMeta: emptyCartMeta(), cashierTableOrder: null, editingOrderId: null });
    Object.assign(state, { cashierTableOperations: null, cashierTableGroup: 'all', cashierPrintSelection: null });
    state.posData = registerData({ tables, salesTypes, orders: [], reservations: [] });
    $('#toast-stack')!.textContent = '';
    // Several tests tell by the hash whether the register moved on to the catalog, so each starts
    // from the floor's own address.
    location.hash = '#pos/tables';
  });
  after(() => {
    globalThis.NalvoTicketDrafts = undefined;
    Object.assign(state, {
      boot: null,
      storeId: null,
      route: 'dashboard',
      posView: 'sale',
      posData: null,
      order: null,
    });
    Object.assign(state, { cashierTableOrder: null, editingOrderId: null, cartMeta: emptyCartMeta() });
  });

  // Draws afresh from the present `state`. A test that changes `state` directly calls this again
  // before it looks at the page.
  const show = () => draw($('#main-content')!, cashierTableSetup(state.posData!));
  // Stands at table 3 unless `more`, which is spread last, says otherwise. With the amounts of
  // `savedOrder` left as they are, Rp36.000 is due.
  const bill = (id: number, more: Partial<Order> = {}) =>
    savedOrder({ id, order_number: `M-${id}`, create_time: Date.now(), table_id: 3, table_ids: [3], ...more });

  test('shows of each table who is there and what is due, the ticket that is being written first', () => {
    // One bill over two tables: 36.000 less the 6.000 paid leaves Rp30.000 due, and both T3 and T4
    // show it. On T3 it leads the older bill 30, whose 36.000 follows as '+ Rp36.000'.
    const merged = bill(31, { table_ids: [3, 4], paid_total: 6000, create_time: 2000 });
    // Nothing is due on it, yet it still occupies T5.
    const free = bill(32, { table_ids: [5], grand_total: 0 });
    // Bill 33 carries table 3 from the defaults of `bill`, but its channel is pickup, so it gets a
    // card and adds nothing to T3.
    state.posData!.orders = [bill(30, { create_time: 1000 }), merged, free, bill(33, { channel: 'pickup' })];
    state.posData!.orders.push(bill(34, { table_id: null, table_ids: [] }));
    // Its table was deleted, or switched off.
    state.posData!.orders.push(bill(35, { table_id: 99, table_ids: [99] }));
    // The reservation one hour ahead marks T6 as reserved; the one 30 hours ahead leaves T1
    // plainly available.
    state.posData!.reservations = [
      { status: 'confirmed', table_id: 6, reservation_time: Date.now() + HOUR },
      { status: 'confirmed', table_id: 1, reservation_time: Date.now() + 30 * HOUR },
    ] as Reservation[];
    // A ticket that is typed but not placed. It marks T2 as unplaced without making the table
    // occupied.
    const meta = { ...emptyCartMeta(), table_id: '2' };
    ticketDrafts.save(localStorage, ticketDraftScope(), { meta, cart: [{ name: 'Kopi', quantity: 3, unitPrice: 1 }] });
    show();
    // T3, T4 and T5 have bills. T1, the reserved T6 and T2 with its unplaced ticket all count as
    // available.
    assert.equal(text($('.table-counts')), '6 total3 occupied3 available');
    const tiles = $$('.floor-table').map(text);
    assert.deepEqual(tiles.slice(0, 5), [
      'T1 ＋ 1',
      'T2 Unplaced3 items 2',
      'T3 Occupied M-31 Rp30.000 due+ Rp36.000 Waiting to pay 3',
      'T4 Occupied M-31 Rp30.000 due Waiting to pay 4',
      'T5 Occupied M-32 Rp0 due 5',
    ]);
    // The spoken label spells out what the tile shows by position or sign: the bare ＋ on T1
    // becomes 'available', and the parts are separated by commas.
    assert.deepEqual(
      $$('.floor-table')
        .slice(0, 4)
        .map(tile => tile.getAttribute('aria-label')),
      [
        'T1, available',
        'T2, available, Unplaced 3 items',
        'T3, occupied, M-31, Rp30.000 due + Rp36.000, Waiting to pay',
        'T4, occupied, M-31, Rp30.000 due, Waiting to pay',
      ],
    );
    // The time depends on when the test runs, so only its form is checked.
    assert.match(tiles[5]!, /^T6 Reserved\d\d:\d\d 6$/);
    assert.ok(hasDedicatedKeypad($('#cashier-guests')), 'no keyboard covers the keys for the number of guests');
    assert.equal($('.floor-table.round strong')!.textContent, 'T6');
    // The open bills that no tile can show: one for pickup, one without a table and one whose
    // table 99 is not on the floor.
    assert.deepEqual(
      $$('.open-order').map(({ dataset }) => ({ ...dataset })),
      [{ posTableOrder: '33' }, { posTableOrder: '34' }, { posTableOrder: '35' }],
    );
    // The saved ticket already stands on the tile of T2, so no separate way to it is offered. Once
    // table 2 is taken out below, the button appears and counts it.
    assert.equal($('[data-pos-open-drafts]'), null);
    state.posData!.tables = tables.filter(({ id }) => id !== 2);
    show();
    assert.match(text($('[data-pos-open-drafts]'))!, /\(1\)/, 'the table is gone, not what was typed for it');
  });

  test('folds away orders that have waited for more than three days', () => {
    state.cartMeta.channel = 'pickup';
    // One millisecond past three days, so the order falls just beyond the limit.
    const old = Date.now() - 72 * HOUR - 1;
    state.posData!.orders = [bill(1, { channel: 'pickup', create_time: old })];
    show();
    assert.deepEqual([$$('.open-order').length, $$('.cashier-table-layout .open-order-grid').length], [1, 1]);
    // An order without a creation time counts as recent: its card M-2 comes before the folded M-1.
    state.posData!.orders.push(bill(2, { channel: 'pickup', create_time: undefined as never }));
    // The same number as `state.storeId` from `beforeEach`; with it the fold is drawn open.
    state.cashierOlderOrdersOpen = 7;
    show();
    assert.equal(text($('.open-order strong')), 'M-2');
    assert.equal($('.open-order')!.getAttribute('aria-label'), null, 'a card is called what stands on it');
    assert.ok($<HTMLDetailsElement>('.older-orders')!.open);
    // `beforeEach` does not reset this field, so the open fold would carry over into later tests.
    state.cashierOlderOrdersOpen = null;
  });

  test('opens a bill at the side, or goes on ordering on it', async t => {
    const order = bill(31, { guest_count: 4, member_id: 5 });
    state.posData!.orders = [order];
    answerRegister(t, { 'GET /api/orders/31': { data: order } });
    await openTableOrder(31);
    assert.equal(text($('.bill-panel h2')), 'A1');
    // Opening a bill at the side also chooses its table, kept as a string in `cartMeta`, and
    // leaves the register on the floor.
    assert.deepEqual([state.cartMeta.table_id, location.hash], ['3', '#pos/tables']);
    await closeTableOrder();
    // Closing the bill redraws the floor by itself, since `show` is not called here. Table 3 still
    // has its open bill, so a new order cannot be started there.
    assert.ok($<HTMLButtonElement>('[data-pos-start-order]')!.disabled, 'no second bill for the same table');

    // With `addItems` the bill becomes the ticket being extended instead of the one at the side.
    // Its guests, member and table move into `cartMeta`, the member's id 5 as '5', and the catalog
    // opens.
    await openTableOrder(31, { addItems: true, tableId: 3 });
    const { channel, table_id, guest_count, member_id } = state.cartMeta;
    assert.deepEqual([channel, table_id, guest_count, member_id], ['dine_in', '3', 4, '5']);
    assert.deepEqual([state.editingOrderId, state.cashierTableOrder, location.hash], [31, null, '#pos/catalog']);
    assert.deepEqual(state.cashierPrintSelection, { orderId: 31, tableId: 3 });
  });

  test('has the next look at the shift begin with the running one', () => {
    state.cashierShiftView = 'history';
    // `leaveView` judges by the view that `state.posView` already names, so the new view has to be
    // set before the call.
    const seenFrom = (posView: string) => {
      state.posView = posView;
      leaveView();
      return state.cashierShiftView;
    };
    // Going to the shift view keeps the history that was chosen; going to the tables sets it back
    // to the current shift.
    assert.deepEqual([seenFrom('shift'), seenFrom('tables')], ['history', 'current']);
  });

  test('leaves a bill that nothing was added to with its view; what was added keeps its table marked', async t => {
    answerRegister(t, {});
    const order = bill(31, { guest_count: 4, grand_total: 90_000, paid_total: 0 });
    state.posData!.orders = [order];
    // Reports the four traces a bill can leave behind, in this order: the order in hand, the bill
    // being extended, the bill at the side and the table of the ticket.
    const goTo = (view: string) => {
      state.posView = view;
      leaveView();
      return [state.order?.id, state.editingOrderId, state.cashierTableOrder?.id, state.cartMeta.table_id];
    };
    // Brings about by hand what opening the bill to add items leaves behind, with the cart still
    // empty.
    extendBill(order);
    Object.assign(state.cartMeta, { table_id: '3', guest_count: 4 });
    assert.deepEqual(goTo('members'), [31, 31, undefined, '3'], 'their member is being looked for');
    assert.deepEqual(goTo('catalog'), [31, 31, undefined, '3']);
    // Back on the floor with nothing added, the bill is let go together with its table, and the
    // guest count returns to 1.
    assert.deepEqual(goTo('tables'), [undefined, null, undefined, '']);
    assert.equal(state.cartMeta.guest_count, 1);
    selectBill(order);
    // A selected bill belongs to the floor: it stays at the side there and is dropped in the list
    // of orders.
    assert.deepEqual(goTo('tables'), [31, null, 31, '']);
    assert.deepEqual(goTo('orders'), [undefined, null, undefined, '']);

    // It was opened to add to it, and changed instead: the change selects it.
    extendBill(order);
    Object.assign(state.cartMeta, { table_id: '3', guest_count: 4 });
    selectBill(order);
    // Now the bill is both extended and selected, and being selected keeps it on the floor despite
    // the empty cart. Only closing it releases the bill and its table.
    assert.deepEqual(goTo('tables'), [31, 31, 31, '3']);
    await closeTableOrder();
    assert.deepEqual(goTo('tables'), [undefined, null, undefined, '']);
    assert.equal(state.cartMeta.guest_count, 1, 'the next guests are counted anew');

    // Guests who order nothing after all keep their ticket until the cashier is back on the floor.
    const guests = { table_id: '5', notes: 'Cepat', manual_discount_percent: 20, member_id: '5', reservation_id: 4 };
    // A ticket with a filled header but no goods and no bill. It survives the visit to the orders
    // and is dropped on the floor.
    Object.assign(state.cartMeta, guests);
    assert.deepEqual(goTo('orders').at(-1), '5');
    assert.deepEqual(goTo('tables').at(-1), '');
    assert.deepEqual([state.cartMeta.notes, state.cartMeta.manual_discount_percent], [undefined, 0]);
    // The cashier is told which of the typed details were lost with the ticket.
    assert.match(toasts().at(-1)!, /Gone with it: Member, Reservation, Discount, Memo$/);

    extendBill(order);
    Object.assign(state, { cart: [{ name: 'Kopi', quantity: 2, unitPrice: 1 }] });
    state.cartMeta.table_id = '3';
    // Two coffees in the cart are enough to keep the ticket on the floor. It is no longer at the
    // side, but T3 shows it as unplaced above the Rp90.000 still due.
    assert.deepEqual(goTo('tables'), [31, 31, undefined, '3']);
    show();
    assert.match(text($('.floor-table.unplaced'))!, /^T3 Unplaced2 itemsRp90\.000 due/);
  });

  test('has what was typed for a bill at that bill, wherever it is by now, and nobody pays without it', async t => {
    // The saved header still says table 5, while bill 31 now stands at table 3. The mark has to
    // follow the bill, so T3 gets it and T5 does not.
    const meta = { ...emptyCartMeta(), table_id: '5' };
    const cart = [{ name: 'Kopi', quantity: 3, unitPrice: 1 }];
    const moved = bill(31);
    const takeAway = bill(32, { channel: 'pickup', table_id: null, table_ids: [] });
    state.posData!.orders = [moved, takeAway];
    for (const editingOrderId of [31, 32])
      ticketDrafts.save(localStorage, ticketDraftScope(), { meta, cart, editingOrderId });
    show();
    assert.deepEqual($$('.floor-table.unplaced').map(text), ['T3 Unplaced3 itemsRp36.000 due 3']);
    const card = $('.open-order')!;
    assert.match(text(card)!, /Unplaced · 3 items/);
    // The card leads on to adding items to bill 32. As both saved tickets have a place on the
    // floor, the button for leftover ones is absent.
    assert.deepEqual([card.dataset['tableOrderAdd'], $('[data-pos-open-drafts]')], ['32', null]);

    answerRegister(t, { 'GET /api/orders/32': { data: takeAway } });
    // Asking to pay brings the saved line back into the cart and continues bill 32, without a
    // payment form. Otherwise the guests could pay while three coffees are still unplaced.
    await checkoutCurrentTicket(32);
    assert.deepEqual([state.editingOrderId, state.cart.length, $('#payment-form')], [32, 1, null]);
    assert.match(toasts()[0]!, /Not everything for this bill is ordered yet/);
  });

  test('takes what the waiter typed for a table to the bill that its guests opened meanwhile', async t => {
    const order = bill(31, { guest_count: 4 });
    state.posData!.orders = [order];
    answerRegister(t, { 'GET /api/orders/31': { data: order } });
    const cart = [{ name: 'Kopi', quantity: 3, unitPrice: 1 }];
    // Typed for table 3 as a new order, before the register knew of bill 31 at the same table.
    const cartMeta = { ...emptyCartMeta(), table_id: '3', sales_type_id: 9, notes: 'Cepat', reservation_id: 71 };
    Object.assign(state, { cart, cartMeta });
    await openTableOrder(31, { addItems: true, tableId: 3 });
    assert.deepEqual([state.editingOrderId, state.cart, state.cartMeta.notes], [31, cart, 'Cepat']);
    await openTableOrder(31, { addItems: true, tableId: 3 });
    // Compares identity, not content: opening the bill that is already being extended must leave
    // the very same cart array in place.
    assert.equal(state.cart, cart, 'back to it');
    // Sent without an answer, it may be that bill itself.
    Object.assign(state, { editingOrderId: null, order: null });
    // The ticket was sent and its outcome is unknown. Joined to bill 31, its goods could be
    // ordered twice, so it stays a ticket of its own.
    state.cartMeta.localPlacement = { clientId: 'c', capturedAt: 1, key: '', sent: true };
    await openTableOrder(31, { addItems: true, tableId: 3 });
    assert.deepEqual([state.editingOrderId, state.cart], [null, cart]);
  });

  test('says on a table that its bill is being opened, unless the guests have left meanwhile', async t => {
    // An occupied tile and a free one carry their table's id in different attributes, and the tile
    // changes from one to the other during this test.
    const sign = () => text($('[data-table-id="3"] .cashier-table-state, [data-pos-table="3"] .cashier-table-state'));
    state.posData!.orders = [bill(31)];
    show();
    const seen: (string | undefined)[] = [];
    // Runs while the request is under way: it notes what the tile says, then removes the bill and
    // repaints the floor, as a refresh would.
    const answer = () => {
      seen.push(sign());
      state.posData!.orders = [];
      patchElement($('.cashier-table-layout')!, nodesOf(cashierTableSetup(state.posData!)).firstElementChild!);
      return { data: bill(31, { status: 'paid' }) };
    };
    answerRegister(t, { 'GET /api/orders/31': answer });
    // The reply says the bill is paid, so it does not open. The tile must then keep the ＋ of the
    // repaint and not get back the text it had before the press.
    await openTableOrder(31, { addItems: true, tableId: 3, button: $<HTMLButtonElement>('[data-table-id="3"]')! });
    assert.deepEqual([...seen, sign()], ['Opening bill…', '＋']);
  });

  test('opens the table that was pressed, although the bill beside it is paid elsewhere; a press that has to wait hears why', async t => {
    state.cashierTableOrder = bill(30);
    // Bill 30 ends while bill 31 is being loaded. That must clear only bill 30 and not cancel the
    // opening under way.
    const answer = () => {
      endBill(bill(30));
      return { data: bill(31) };
    };
    answerRegister(t, { 'GET /api/orders/31': answer });
    await openTableOrder(31);
    assert.equal(state.cashierTableOrder?.id, 31);
    // While an order is being sent, the ticket must not change under it, so each of the four ways
    // to another bill is refused with the same notice.
    state.submittingOrder = true;
    const presses = [() => openTableOrder(32), () => addItemsToTableOrder(32), startCashierSetupOrder];
    for (const press of [...presses, () => editPlacedOrderItems(31)]) {
      // Emptied before each press, so that a notice left by the previous one cannot pass for this
      // one's.
      $('#toast-stack')!.textContent = '';
      await press();
      assert.deepEqual(toasts(), ['This order is being sent. Change the ticket once it is placed.'], String(press));
    }
    // Not reset by `beforeEach`; left on, it would block the bills that later tests open.
    state.submittingOrder = false;
  });

  test('asks which bill when a table has two', async t => {
    state.posData!.orders = [bill(30, { create_time: 1000 }), bill(31, { table_ids: [2, 3] })];
    // Only bill 30 gets an answer here, although the call names bill 31: the choice made in the
    // dialog decides which bill is opened.
    answerRegister(t, { 'GET /api/orders/30': { data: state.posData!.orders[0]! } });
    await openTableOrder(31, { addItems: true, tableId: 3 });
    assert.deepEqual($$('.bill-choices button').map(text), ['M-31 · Rp36.000', 'M-30 · Rp36.000']);
    $$('.bill-choices button')[1]!.click();
    // The click gives no promise to wait for, so the test allows the opening a few milliseconds to
    // finish.
    await new Promise(done => setTimeout(done, 5));
    assert.equal(state.editingOrderId, 30);
  });

  test('keeps the ticket when a bill cannot be opened, or somebody chose another meanwhile', async (t: TestContext) => {
    const paid = bill(31, { status: 'paid' });
    // Another outlet than the `storeId` of 7, so the bill is reported as not found even though the
    // service returned it.
    const elsewhere = bill(32, { store_id: 8 });
    answerRegister(t, {
      'GET /api/orders/31': { data: paid },
      'GET /api/orders/32': { data: elsewhere },
      'GET /api/orders/33': { data: bill(33) },
    });
    // Deliberately not awaited. Raising the counter on the next line acts as a newer choice, so
    // this reply is dropped without a notice, and only the three calls after it leave one.
    const late = openTableOrder(33);
    state.ticketDraftSelectionRequest!++;
    await late;
    await openTableOrder(31);
    await addItemsToTableOrder(31);
    await addItemsToTableOrder(32);
    const untouched = () => [state.cashierTableOrder, state.editingOrderId, state.order];
    assert.deepEqual(untouched(), [null, null, null]);
    assert.deepEqual(toasts(), [
      'This order can no longer receive payment.',
      'This table bill is already closed.',
      'Order not found in this outlet.',
    ]);
    // Without the draft module the ticket cannot be put away. Opening bill 33 would then lose its
    // line, so the ticket stays and the bill is not opened.
    globalThis.NalvoTicketDrafts = undefined;
    state.cart = [{ name: 'Kopi', quantity: 3, unitPrice: 1 }];
    await openTableOrder(33);
    assert.deepEqual([state.cart.length, ...untouched()], [1, null, null, null]);
    assert.match(toasts().at(-1)!, /^Could not save the unplaced ticket/);
  });

  test('a bill that only the device has is synchronized before anything else', () => {
    // A negative id marks the bill here as one the service has not numbered yet.
    const saved = bill(-5, { offline_pending: true });
    state.cashierTableOrder = saved;
    // Asks for the bill's operations to be shown; they must stay hidden all the same while the
    // bill is pending.
    state.cashierTableOperations = -5;
    show();
    assert.ok($('[data-offline-sync-now]') && !$('[data-table-order-operation], [data-table-order-operations]'));
    // Once the pending bill has a client id, payment is offered for it under its negative id.
    saved.offline_client_id = '6f1c2b1e-8a4e-4f0e-9c35-3a6f4a0a9d11';
    show();
    assert.match(text($('[data-table-order-pay="-5"]'))!, /^Pay · Rp36.000$/);
  });

  test('a new order by card leaves the placed bill and keeps what was chosen', async () => {
    state.cartMeta = { ...emptyCartMeta(), channel: 'pickup', sales_type_id: 8, pickup_code: 'K7' };
    state.order = bill(31);
    show();
    const guests = $<HTMLInputElement>('#cashier-guests')!;
    // An order for zero guests is refused, and the register stays on the floor. With 3 the same
    // press goes through.
    guests.value = '0';
    await startCashierSetupOrder();
    assert.equal(location.hash, '#pos/tables');
    guests.value = '3';
    await startCashierSetupOrder();
    const { pickup_code, guest_count, sales_type_id } = state.cartMeta;
    // Bill 31 is let go, while the pickup code, guest count and sales type chosen for the new
    // order remain.
    assert.deepEqual([pickup_code, guest_count, sales_type_id, state.order], ['K7', 3, 8, null]);
    assert.equal(location.hash, '#pos/catalog');

    const line = { item_id: 1, name: 'Sabun', quantity: 1, unitPrice: 4200 };
    // Goods that are not on hold go along into the new order. Goods on hold are saved as a ticket
    // of their own, and the new order starts empty with the hold switched off.
    for (const paused of [false, true]) {
      state.cart = [line];
      state.cartMeta.hold_all_items = paused;
      await startCashierSetupOrder();
      assert.deepEqual(state.cart, paused ? [] : [line], 'who waits keeps their goods to themselves');
    }
    const [kept] = ticketDrafts.read(localStorage, ticketDraftScope());
    assert.deepEqual([kept!.cart.length, state.cartMeta.hold_all_items], [1, false]);

    // The price list of who waits has closed meanwhile.
    Object.assign(state, { cart: [line], cartMeta: { ...state.cartMeta, sales_type_id: 99, hold_all_items: true } });
    show();
    assert.ok(!$<HTMLButtonElement>('[data-pos-start-order]')!.disabled, 'others can be served');
  });

  test('what is typed in the setup while somebody waits is for the next guest', async () => {
    // Setting `value` from code fires no event, so the input event is sent by hand.
    const type = (id: string, typed: string) => {
      const field = $<HTMLInputElement>(`#${id}`)!;
      field.value = typed;
      field.dispatchEvent(new Event('input'));
    };
    const line = { item_id: 1, name: 'Sabun', quantity: 1, unitPrice: 4200 };
    const ani = { channel: 'pickup', sales_type_id: 8, pickup_code: 'Ani', guest_count: 2 } as const;
    // The last entry lists the pickup codes expected on the saved ticket and on the new one. On
    // hold, Ani keeps her code and Beni is the next guest. Without a hold, Beni corrects the code
    // of the ticket in hand, and the new dine-in ticket has none. The typed 3 guests go to the new
    // ticket both times.
    const ways: [waits: object, begin: () => Promise<unknown>, codes: string[]][] = [
      [{ hold_all_items: true }, startCashierSetupOrder, ['Ani', 'Beni']],
      // Until then it was the setup of who has the goods.
      [{}, () => changeTicketChannel('dine_in'), ['Beni', '']],
    ];
    for (const [waits, begin, codes] of ways) {
      // Leaves the draft of this round as the only one, so that `[kept]` cannot pick up the one
      // before.
      localStorage.clear();
      beginTicket({ cart: [line], header: { ...ani, ...waits } });
      show();
      repaintCashierFloor();
      type('cashier-pickup-code', 'Beni');
      type('cashier-guests', '3');
      await begin();
      const [kept] = ticketDrafts.read(localStorage, ticketDraftScope());
      const guests = [kept!.meta, state.cartMeta].map(({ pickup_code, guest_count }) => [pickup_code, guest_count]);
      assert.deepEqual(guests, [
        [codes[0], 2],
        [codes[1], 3],
      ]);
    }

    localStorage.clear();
    // With a table chosen, the setup describes that table's ticket, so the typed 3 guests are
    // saved with it instead of going to the next one.
    beginTicket({ cart: [line], header: { channel: 'dine_in', table_id: '5' } });
    show();
    repaintCashierFloor();
    type('cashier-guests', '3');
    await changeTicketChannel('pickup');
    const [kept] = ticketDrafts.read(localStorage, ticketDraftScope());
    assert.deepEqual([kept!.meta.table_id, kept!.meta.guest_count], ['5', 3], 'its setup names the table');
  });
});

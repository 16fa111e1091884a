/*
 * Presses Order on tickets in the shared state and checks what goes out, what stays in the cart
 * and what the cashier is told. Requests are answered by script, and a device double stands in for
 * the tablet's own store. Most of the cases turn on a lost answer: the ticket keeps its client id
 * in cartMeta.localPlacement, by which, or by the look of the bills, the order is found again
 * instead of being placed twice. The other cases cover merged bills, tickets placed in part,
 * saving on the device, and the screens and dialogs that follow an order. State, toasts and
 * connected doubles are shared by the tests, so beforeEach has to set them anew.
 */
import assert from 'node:assert/strict';
import { after, beforeEach, describe, test } from 'node:test';
import { connectAllBut } from '../../../../tools/testing/doubles';
import { answerRequests, endsWithin, MAIN_PAGE, refused, stalled, toasts } from '../../../../tools/testing/main-page';
import { DEVICE_ID, useOfflineDevice } from '../../../../tools/testing/offline-device';
import { usePage } from '../../../../tools/testing/page-globals';
import { registerData, savedOrder } from '../../../../tools/testing/register-data';
import { until } from '../../../../tools/testing/until';
import { offlineSnapshotBinding } from '../../../offline/copy/snapshot-binding';
import { quoteOrder } from '../../../offline/quote/order-quote';
import { money } from '../../../shared/money/money';
import { html } from '../../../shared/page/html';
import type { CartMeta, Order, OrderPayload } from '../../../shared/records';
import { closeLeftDialog, closeModal, modal } from '../../../shell/dialogs/dialogs';
import { $ } from '../../../shell/dom';
import { emptyCartMeta, state } from '../../../shell/state';
import { enterAdminPin } from '../../approvals/admin-pin.fixture';
import { changeBillHead } from '../bill-head';
import { dropTicket } from '../clear-ticket';
import * as store from '../drafts/pos-ticket-drafts';
import { resumeCashierDraft } from '../drafts/resume-draft';
import { cashierSavedDrafts } from '../drafts/ticket-draft';
import { addToLine } from '../panel/line-quantity';
import { refreshCart } from '../panel/refresh-cart';
import { paintCartPanel } from '../panel/ticket-panel';
import { dropCartPreview } from '../prices/cart-preview';
import { ownNewBill } from './arrived-orders';
import { cartOrderPayload } from './order-payload';
import { placeSeparately, submitOrder } from './order-placement';

/**
 * Serves both as the key of a scripted answer and as the filter on the recorded requests, so the
 * two have to be spelled alike.
 */
const NEW_ORDER = 'POST /api/orders';
/**
 * Tests change quantity, price and choices of a line, so a cart gets a copy of this and not the
 * object itself.
 */
const coffee = { item_id: 1, name: 'Kopi susu', quantity: 1, unitPrice: 18_000 };
/**
 * Id 9 is what startTicket puts into the header. Without a sales type the order is refused before
 * it is sent.
 */
const salesTypes = [{ id: 9, name: 'Dine in', channel: 'dine_in', active: 1, status: 'active', fee_ids: [] }];

describe('placing a ticket', () => {
  usePage(MAIN_PAGE);
  const device = useOfflineDevice();
  const printed: string[] = [];

  // Replaces the whole header, and with it any localPlacement. A ticket started here is therefore
  // a new order, even when the one before it never got an answer.
  function startTicket(header: Partial<CartMeta> = {}): void {
    state.cart = [{ ...coffee }];
    state.cartMeta = { ...emptyCartMeta(), sales_type_id: 9, ...header };
  }

  // Without the bridge a lost order is looked for in the list of GET /api/orders. Tests that don't
  // call this script GET /api/pos/local-identity instead, where the client id settles the matter.
  const workInBrowser = () =>
    connectAllBut({
      offline: { offlineBridgeAvailable: () => false },
      print: { openReceipt: (id, type) => void printed.push(`${type} ${id}`) as never },
    });

  /** One coffee, ordered just now by whoever is signed in. */
  const newBill = (fields: Partial<Order>): Order =>
    savedOrder({
      create_time: Date.now() + 30_000,
      channel: 'dine_in',
      assigned_staff_id: state.boot!.user.id,
      lines: [{ ...savedOrder().lines[0]!, item_id: 1, quantity: 1 }],
      ...fields,
    });
  // Has to be called when the request is answered, not when the answers are set up: submitOrder
  // gives the ticket its client id, and before that there is none to return.
  const identityOf = () => ({
    store_id: state.storeId,
    offline_device_id: DEVICE_ID,
    offline_client_id: state.cartMeta.localPlacement?.clientId,
  });

  beforeEach(() => {
    printed.length = 0;
    connectAllBut({
      print: {
        openReceipt(id, type, now) {
          printed.push(`${type} ${id}`);
          // The title records the address at the moment of opening, which lets a test tell whether
          // the next screen was already there when the labels came up.
          if (type === 'label' && !now) modal({ title: `Labels at ${location.hash}`, body: html`` });
          return null;
        },
      },
    });
    // The tests run one after the other on the same state, and several leave a bill under
    // editingOrderId or another view behind. Left as it is, that would send the next ticket to the
    // wrong bill.
    state.boot!.permissions = { orders: { create: true }, payments: { create: true } };
    const posData = registerData({ salesTypes: salesTypes as never });
    Object.assign(state, { posData, cashierProfile: posData.cashierProfile, posView: 'catalog', editingOrderId: null });
    const binding = offlineSnapshotBinding();
    device.snapshot = { schema: 1, binding, savedAt: 1, storeId: 7, boot: state.boot!, posData };
    startTicket();
    // toasts() would otherwise also return what earlier tests had said, and several checks compare
    // the full list.
    $('#toast-stack')!.textContent = '';
  });
  after(() => {
    Object.assign(state, { cart: [], cartMeta: emptyCartMeta(), posData: null, cashierProfile: null, posView: 'sale' });
    Object.assign(state, { order: null, cashierSelectedOrderId: null });
    Object.assign(state.offlineMode, { active: false, status: null, snapshot: null });
  });

  test('adds nothing to a bill that was refused a change from its ticket, however soon', async t => {
    const bill = savedOrder();
    Object.assign(state, { editingOrderId: bill.id, order: bill });
    const sent = answerRequests(t, { 'GET /api/orders/101': { data: bill } });
    // A tablet is asked for its state first.
    const refreshOfflineModeStatus = async () => new Promise<never>(tell => setTimeout(tell, 20));
    // The change of the bill is not awaited below, so its refusal can land within these 20 ms. By
    // the time the status is known no change is pending any more, and the ticket must still be
    // held back.
    connectAllBut({ offline: { refreshOfflineModeStatus } });
    const refusal = Object.assign(new Error('Too far.'), { status: 422 });
    // The rejection is caught here only to keep it from ending the test as an unhandled one; the
    // cashier still has to see it as a toast.
    changeBillHead(bill, () => Promise.reject(refusal)).catch(() => undefined);
    await submitOrder();
    const added = sent.filter(({ request }) => request.startsWith('POST'));
    // Exactly one toast: the refusal itself is the reason, and the stopped order adds no second
    // message. The dish stays on the ticket.
    assert.deepEqual([added, state.cart.length, toasts()], [[], 1, ['Too far.']]);
  });

  test('says what is missing, and sends nothing', async t => {
    const sent = answerRequests(t, {});
    const delivery = { ...emptyCartMeta().delivery, customer_name: 'Budi' };
    // The delivery case needs a sales type of its own channel, or it could be refused for that
    // instead of for the address. It has a name, Budi, but no address, so one of the two is not
    // enough.
    state.posData!.salesTypes.push({ ...salesTypes[0], id: 8, channel: 'delivery' } as never);
    for (const [header, refusal] of [
      [{ hold_all_items: true }, 'Ticket is paused.'],
      [{ sales_type_id: null }, 'Configure an active Sales Type'],
      [{ sales_type_id: 8, channel: 'delivery', delivery }, 'Recipient name and delivery address'],
    ] as const) {
      startTicket(header);
      await submitOrder();
      assert.match(toasts().at(-1)!, new RegExp(refusal));
    }
    startTicket();
    // A gift is a discount of the full price, which an item marked as non-discounted rules out.
    // The message has to begin with the name of the dish.
    state.cart[0]!.is_gift = true;
    state.posData!.items[0]!.is_non_discounted = 1;
    await submitOrder();
    assert.match(toasts().at(-1)!, /^Kopi susu: /);
    // The menu of this item has neither an option 7 nor a topping 7. Each choice is tried on a
    // fresh line, so that one refusal cannot hide the other.
    for (const choice of [{ option_id: 7 }, { toppings: [{ topping_id: 7, name: 'Oat', price: 1, quantity: 1 }] }]) {
      startTicket();
      Object.assign(state.cart[0]!, choice);
      await submitOrder();
      assert.match(toasts().at(-1)!, /menu has changed.*Kopi susu/, 'the office has deleted what was chosen');
    }
    // Covers all six presses above: three headers, the gift and the two choices. None of them
    // reached the network, and the last ticket still has its line.
    assert.deepEqual([sent, state.cart.length], [[], 1]);
  });

  test('asks an admin again for a price whose approval has run out, by the name of its line', async t => {
    // Only the second line has a price of its own. The refusal below names no line, so the name
    // Teh in the message has to come from the ticket.
    state.cart.push({ ...coffee, name: 'Teh', priceOverride: 9_000, priceApprovalToken: 'old' });
    const sent = answerRequests(t, {
      [NEW_ORDER]: refused(403, 'ADMIN_APPROVAL_EXPIRED', 'No longer'),
      'POST /api/pos/admin-approval': { data: { token: 'new' } },
    });
    await submitOrder();
    assert.match(toasts().at(-1)!, /approve it again: Teh$/);
    assert.match($('.admin-pin')!.textContent, /Teh · Rp/);
    await enterAdminPin('1234');
    // The new token is written to the line some time after the PIN was entered, hence the wait. It
    // replaces the old one on the same line.
    await until(() => state.cart[1]!.priceApprovalToken === 'new');
    assert.equal(sent.filter(({ request }) => request === NEW_ORDER).length, 1, 'nothing goes out without a press');
  });

  test('goes on with the bill into which its own was merged, and never with that of the next guests', async t => {
    // The ticket's bill 101 was closed at 2000 on table 11. Another bill counts as the one it was
    // merged into only if it existed by then, includes table 11 and has a further table as well.
    const closed = savedOrder({ status: 'cancelled', closed_time: 2000, table_id: 11, table_ids: [11] });
    const other = { id: 102, order_number: 'M-102', table_ids: [12, 11], table_names: ['A2', 'A1'], member_id: null };
    // Bill 102 with tables 12 and 11 is followed. Opened at 2001 it belongs to the next guests,
    // with table 12 alone it has nothing to do with table 11, and with table 11 alone nothing
    // points to a merge.
    for (const [more, follows] of [
      [{}, true],
      [{ create_time: 2001 }, false],
      [{ table_ids: [12] }, false],
      [{ table_ids: [11] }, false],
    ] as const) {
      const bill = savedOrder({ ...other, ...more } as Partial<Order>);
      startTicket({ table_id: '11' });
      Object.assign(state, { editingOrderId: 101, order: savedOrder() });
      $('#toast-stack')!.textContent = '';
      // A register's own database hears of one bill after the other.
      const known = [closed];
      // At first the list holds the closed bill alone; bill 102 joins it when the register catches
      // up. A search that read the list without catching up would find nothing to follow.
      connectAllBut({ offline: { catchUpLocalRegister: async () => void known.push(bill) } });
      const sent = answerRequests(t, {
        'POST /api/orders/101/lines': refused(409, 'ANY', 'This bill is closed.'),
        'GET /api/orders/101': { data: closed },
        'GET /api/orders': () => ({ data: known }),
        'GET /api/orders/102': { data: bill },
        'POST /api/pricing-preview': refused(500, 'NONE'),
      });
      await submitOrder();
      assert.match(
        toasts().join(),
        follows ? /merged into M-102 · A2 \+ A1\. Press Order/ : /^The bill is closed\. Your new items stay/,
      );
      // When followed, the ticket now belongs to 102, otherwise to no bill. In both cases its line
      // is still there, waiting for the cashier to press Order.
      assert.deepEqual([state.editingOrderId, state.cart.length], [follows ? 102 : null, 1]);
      // The one request is the refused one to bill 101. Nothing is sent to 102 unasked.
      assert.equal(sent.filter(({ request }) => request.startsWith('POST /api/orders')).length, 1);
    }
  });

  test('is free for the next press, though nobody hears where the guests of its closed bill went', async t => {
    t.mock.timers.enable({ apis: ['setTimeout'] });
    startTicket({ table_id: '11' });
    Object.assign(state, { editingOrderId: 101, order: savedOrder() });
    // The first read says that the bill is paid; any later one hangs, as does the list of bills.
    // The search for a merged bill therefore never gets an answer and has to be given up by time.
    const answers = [{ data: savedOrder({ status: 'paid' }) }];
    answerRequests(t, {
      'POST /api/orders/101/lines': refused(409, 'ANY', 'This bill is closed.'),
      'GET /api/orders/101': () => answers.shift() ?? stalled(),
      'GET /api/orders': stalled,
      'POST /api/pricing-preview': refused(500, 'NONE'),
    });
    // The 20 seconds pass on the mocked clock. If submitOrder waited for the hanging reads without
    // a limit, submittingOrder would stay true and block every further press.
    await endsWithin(t, 20_000, submitOrder());
    assert.deepEqual([state.submittingOrder, state.editingOrderId, state.cart.length], [false, null, 1]);
  });

  test('stays the same order until somebody has heard of it, also when it was changed', async t => {
    let answer: object = refused(504, 'GATEWAY_TIMEOUT', 'The service took too long.');
    // These reads have to stay out of the recorded requests: clients() takes _offline from each
    // body and would fail on one that has none.
    const nothing = { 'POST /api/orders/preview': { data: {} }, 'GET /api/pos/local-identity': { data: null } };
    const sent = answerRequests(t, { [NEW_ORDER]: () => answer }, nothing);
    const clients = () => sent.map(({ body }) => (body as OrderPayload)._offline!.client_id);
    await submitOrder();
    assert.deepEqual(
      [state.cart.length, toasts()],
      [1, ['No answer came. Press Order again: it is placed only once.']],
    );
    // The ticket now differs from what was sent. It must keep its client id all the same, since
    // the first request may have arrived under it.
    addToLine(0);
    await submitOrder();
    answer = { data: savedOrder({ id: 501 }) };
    await submitOrder();
    // Three requests went out, two without an answer and one with; all of them carry one id. The
    // ticket after that brings a second one.
    assert.deepEqual([state.cart.length, new Set(clients()).size], [0, 1]);
    startTicket();
    await submitOrder();
    assert.equal(new Set(clients()).size, 2);
  });

  test('counts when it was taken, not on the day on which it had been refused', async t => {
    let answer: object = refused(409, 'SOLD_OUT', 'Kopi susu is sold out.');
    const sent = answerRequests(t, { [NEW_ORDER]: () => answer });
    await submitOrder();
    const day = 86_400_000;
    // Makes the refused attempt a day old. A 409 is a clear answer, so no order exists under that
    // time and the next attempt has to be stamped anew. With the old stamp, again would be
    // 86,400,000 ms smaller than first, and the check below would fail.
    state.cartMeta.localPlacement!.capturedAt -= day;
    answer = { data: savedOrder({ id: 501 }) };
    await submitOrder();
    const [first, again] = sent.map(({ body }) => (body as OrderPayload)._offline!.captured_at);
    assert.ok(again! >= first!);
  });

  test('whose payment is closed stays under "Pay", and leaves the next ticket nothing', async t => {
    startTicket({ notes: 'Cepat', manual_discount_percent: 20 });
    answerRequests(t, { [NEW_ORDER]: { data: savedOrder() } }, { 'POST /api/orders/preview': { data: {} } });
    const panel = document.body.appendChild(document.createElement('div'));
    panel.id = 'cart-panel';
    t.after(() => panel.remove());
    // The panel is painted once with the dish on it. The count after the order then shows that
    // placing it repainted the panel, and not merely that the cart is empty.
    paintCartPanel();
    const dishes = () => panel.querySelectorAll('.ticket-line').length;
    assert.equal(dishes(), 1);
    await submitOrder({ checkout: true });
    assert.equal(dishes(), 0, 'none looks as if it were still to be ordered');
    closeModal();
    const { notes, manual_discount_percent } = state.cartMeta;
    // The order stays selected, while the note and the 20 percent are gone with the closed
    // payment. Otherwise the next customer would get both.
    assert.deepEqual([state.order?.id, notes, manual_discount_percent], [101, undefined, 0]);
  });

  test('whose payment does not open is said to be placed: its dishes have left the ticket', async t => {
    startTicket({});
    const refusal = refused(409, 'NOT_NOW', 'Not now.');
    // The order itself succeeds; only the read that precedes the payment is refused. The lines
    // have to be gone nevertheless, or a second press would order them again.
    answerRequests(t, { [NEW_ORDER]: { data: savedOrder() }, 'GET /api/cashier-profile': refusal });
    await submitOrder({ checkout: true });
    assert.deepEqual([$('#payment-form'), state.order?.id, state.cart.length], [null, 101, 0]);
    assert.match(toasts().join('\n'), /Not now\.\n.*stays open until checkout/);
  });

  test('makes room for the next customer while its tickets are still looked for', async t => {
    const order = savedOrder({ kitchen_print: { mode: 'unconfigured' } });
    const { POSBridge } = globalThis;
    t.after(() => Object.assign(globalThis, { POSBridge }));
    globalThis.POSBridge = undefined;
    // A kitchen printer and the rule for automatic tickets make the placed order ask for its print
    // plan, and that request never answers here. Were it awaited, submitOrder would not return.
    state.cashierProfile!.printers = { kitchen: [{ id: 'k', type: 'lan', name: 'Dapur' }] } as never;
    state.cashierProfile!.print_rules = { auto_kitchen_ticket_after_approval: true } as never;
    answerRequests(t, { [NEW_ORDER]: { data: order }, 'GET /api/orders/101/kitchen-print-plan': stalled });
    await submitOrder();
    assert.deepEqual([state.submittingOrder, location.hash], [false, '#pos/tables']);
  });

  test('leaves whoever has gone on meanwhile in the view that they chose', async t => {
    // Runs while the order is on its way, so the view changes between the press and the answer.
    // The payment that was asked for must then not open over the messages.
    const goOn = () => {
      state.posView = 'messages';
      location.hash = '#pos/messages';
      return { data: savedOrder() };
    };
    answerRequests(t, { [NEW_ORDER]: goOn }, { 'POST /api/orders/preview': { data: {} } });
    await submitOrder({ checkout: true });
    assert.deepEqual([location.hash, state.cart.length, $('#payment-form')], ['#pos/messages', 0, null]);
    assert.match(toasts().at(-1)!, /stays open until checkout/);
  });

  test('that nobody heard of ends with its last line: what is typed next is another order', async t => {
    let answer: object = refused(504, 'GATEWAY_TIMEOUT', 'The service took too long.');
    const sent = answerRequests(t, { [NEW_ORDER]: () => answer }, { 'POST /api/orders/preview': { data: {} } });
    await submitOrder();
    state.cart.splice(0);
    // Taking the lines out of the array tells nobody; this call is what notices the empty ticket.
    // It ends the unanswered order and warns that it may have arrived.
    refreshCart();
    dropCartPreview();
    assert.match(toasts().at(-1)!, /may have arrived/);
    // The same dish as before, on purpose: equal content must not be taken for the earlier order,
    // and the request needs a client id of its own.
    state.cart.push({ ...coffee });
    answer = { data: savedOrder({ id: 501 }) };
    await submitOrder();
    const orders = sent.filter(({ request }) => request === NEW_ORDER);
    const names = orders.map(({ body }) => (body as OrderPayload)._offline!.client_id);
    assert.deepEqual([new Set(names).size, names.at(-1) === names[0]], [2, false]);
  });

  test('that nobody heard of is not said to be cancelled with its ticket', async t => {
    workInBrowser();
    const busy = refused(503, 'BUSY');
    // Both the order and the list of bills fail, so nobody can tell whether the kitchen has the
    // order. Dropping the ticket has to say just that.
    answerRequests(t, { [NEW_ORDER]: busy }, { 'GET /api/orders': busy, 'POST /api/orders/preview': { data: {} } });
    await submitOrder();
    $('#toast-stack')!.textContent = '';
    dropTicket();
    assert.match(toasts().join(), /may have arrived.* kitchen/);
  });

  test('that had arrived and is then changed goes on as that order', async t => {
    // The tablet has to come first: workInBrowser is not undone between the rounds. The two find
    // the lost order in different ways and also word their first message differently.
    for (const [onTablet, id] of [
      [true, 504],
      [false, 507],
    ] as const) {
      if (!onTablet) workInBrowser();
      startTicket({ table_id: '11' });
      const placed = newBill({ id, table_id: 11 });
      let isCut = true;
      // Looks at isCut on each request, so the same script fails at first and answers later. The
      // data comes from a function because the client id in it doesn't exist yet when the script
      // is written.
      const read = (data: () => unknown) => () => (isCut ? refused(503, 'BUSY') : { data: data() });
      const sent = answerRequests(
        t,
        { [NEW_ORDER]: refused(500, 'INTERNAL_ERROR'), [`POST /api/orders/${id}/lines`]: { data: placed } },
        {
          'POST /api/orders/preview': { data: {} },
          'GET /api/orders': read(() => [placed]),
          'GET /api/pos/local-identity': read(() => ({ ...placed, ...identityOf() })),
        },
      );
      await submitOrder();
      assert.match(
        toasts().at(-1)!,
        onTablet ? /Press Order again: it is placed only once/ : /Look under Orders before you order again/,
      );
      addToLine(0);
      addToLine(0);
      isCut = false;
      await submitOrder();
      const orders = sent.filter(({ request }) => request.startsWith('POST'));
      const quantities = orders.map(({ request, body }) => [request, (body as OrderPayload).lines[0]!.quantity]);
      // One coffee was sent and lost, then two were added, which makes 3 on the ticket. The bill
      // that is found has 1, so 2 go to it as new lines and no second order is made.
      assert.deepEqual(quantities, [
        [NEW_ORDER, 1],
        [`POST /api/orders/${id}/lines`, 2],
      ]);
      assert.deepEqual([state.cart, state.editingOrderId], [[], null]);
      assert.match(toasts().join(), /had arrived before you changed the ticket/);
    }
  });

  test('that arrived late, after it was changed, gets what is new', async t => {
    const first = newBill({ id: 630, table_id: 11 });
    startTicket({ table_id: '11' });
    // The lookup finds nothing, so the order is sent once more with 2 coffees. What comes back is
    // the bill of the first request with 1, and the missing 1 has to follow as a line: 2 - 1 = 1.
    const answers = [refused(503, 'BUSY'), { data: first }];
    const sent = answerRequests(
      t,
      { [NEW_ORDER]: () => answers.shift()!, 'POST /api/orders/630/lines': { data: first } },
      { 'GET /api/pos/local-identity': { data: null }, 'GET /api/promotions': { data: [] } },
    );
    await submitOrder();
    addToLine(0);
    await submitOrder();
    const last = sent.filter(({ request }) => request.startsWith('POST')).at(-1)!;
    assert.deepEqual([last.request, (last.body as OrderPayload).lines[0]!.quantity], ['POST /api/orders/630/lines', 1]);
  });

  test('that arrived before a dish was taken off says so until it is read', async t => {
    workInBrowser();
    startTicket({ table_id: '11' });
    state.cart[0]!.quantity = 2;
    // The bill that arrived has 2 coffees and the ticket now 1. There is nothing to add, and a
    // dish can't be taken back by ordering, so somebody has to be told.
    const placed = newBill({ id: 591, table_id: 11, lines: [{ ...savedOrder().lines[0]!, item_id: 1, quantity: 2 }] });
    let isCut = true;
    const sent = answerRequests(
      t,
      { [NEW_ORDER]: refused(500, 'INTERNAL_ERROR') },
      {
        'POST /api/orders/preview': { data: {} },
        'GET /api/orders': () => (isCut ? refused(503, 'BUSY') : { data: [placed] }),
      },
    );
    await submitOrder();
    state.cart[0]!.quantity = 1;
    isCut = false;
    await submitOrder();
    assert.equal(sent.filter(({ request }) => request === NEW_ORDER).length, 1);
    // A toast would pass unseen; this notice stays on the page until its button is pressed.
    assert.match($('.order-doubt')!.textContent, /had arrived before you changed the ticket/);
    $('.order-doubt .primary')!.click();
    assert.equal($('.order-doubt'), null);
  });

  test('without an answer is placed when its bill is there, and only then', async t => {
    workInBrowser();
    // Only this one fits in time, staff and lines. Each of the next three misses in a single
    // point: it is older than the attempt, belongs to staff member 4, or has no lines.
    const own = newBill({ id: 601 });
    const before = newBill({ id: 602, create_time: 1 });
    const colleagues = newBill({ id: 603, assigned_staff_id: 4 });
    const others = newBill({ id: 604, lines: [] });
    // One match empties the ticket. Two matches, or one without a staff member, leave it as it is
    // and send the cashier to the orders, because a guess could lose the dishes or place them
    // twice.
    for (const [title, bills, left, said] of [
      ['its own', [before, colleagues, others, own], 0, /stays open until checkout/],
      ['none', [before, colleagues, others], 1, /cannot be reached/],
      [
        'one of two',
        [
          { ...own, id: 605 },
          { ...own, id: 606 },
        ],
        1,
        /Look under Orders before/,
      ],
      ['nobody knows whose', [{ ...own, id: 607, assigned_staff_id: null }], 1, /Look under Orders before/],
    ] as const) {
      startTicket({ table_id: '11' });
      $('#toast-stack')!.textContent = '';
      const lost = () => Promise.reject(new TypeError('Failed to fetch'));
      const reads = { 'GET /api/orders': { data: bills }, 'POST /api/orders/preview': { data: {} } };
      const sent = answerRequests(t, { [NEW_ORDER]: lost }, reads);
      await submitOrder();
      const orders = sent.filter(({ request }) => request === NEW_ORDER);
      assert.deepEqual([orders.length, state.cart.length], [1, left], title);
      assert.match(toasts().at(-1)!, said, title);
    }
    // Goes on with the last ticket of the loop, whose fate is open. The press now asks first, and
    // is not awaited here because it ends only once the dialog is answered; a no must leave the
    // line and free the button.
    const pressed = submitOrder();
    await until(() => /may have arrived/.test($('#modal-root')!.textContent));
    $('#modal-root [data-answer="no"], #modal-root .button:not(.primary)')!.click();
    await pressed;
    assert.deepEqual([state.cart.length, state.submittingOrder], [1, false]);
  });

  test('without an answer is looked for among the open bills, and among all once somebody may have closed it', async t => {
    workInBrowser();
    const paid = newBill({ id: 640, status: 'paid' });
    const read: string[] = [];
    t.mock.method(globalThis, 'fetch', async (url: string) => {
      // A request that names no flow is recorded as all. The paid bill is hidden from the open
      // list only, so finding it proves that the wider list was read.
      const flow = url.match(/flow=(\w+)/)?.[1] ?? 'all';
      read.push(flow);
      return Response.json({ data: flow === 'open' ? [] : [paid] });
    });
    // After 1 second only the open bills are read and nothing is found. After 120 seconds the bill
    // may have been paid already, and 640 is found among all.
    const lookAfter = (ms: number) => ownNewBill(paid.lines, { capturedAt: Date.now() - ms });
    assert.equal(await lookAfter(1000), null);
    assert.deepEqual(read, ['open']);
    assert.equal((await lookAfter(120_000))?.id, 640);
  });

  test('ordered again minutes later is looked for from then on', async t => {
    workInBrowser();
    const bill = savedOrder({ id: 620, lines: [] });
    const line = { ...savedOrder().lines[0]!, item_id: 1, quantity: 1 };
    Object.assign(state, { editingOrderId: bill.id, order: bill });
    let arrives = false;
    // The second time the line is stored although the answer is a 503, just as when an answer gets
    // lost on its way back. Its time is that of the second press.
    const lose = () => {
      if (arrives) bill.lines = [{ ...line, create_time: Date.now() }];
      return refused(503, 'BUSY');
    };
    const read = { [`GET /api/orders/${bill.id}`]: () => ({ data: bill }), 'GET /api/promotions': { data: [] } };
    answerRequests(t, { [`POST /api/orders/${bill.id}/lines`]: lose }, read);
    await submitOrder();
    // Puts the first attempt two minutes back. Measured from that stamp the new line would seem to
    // come late; it must still count as this ticket's own, which the empty cart shows.
    state.cartMeta.localPlacement!.capturedAt -= 120_000;
    arrives = true;
    await submitOrder();
    assert.equal(state.cart.length, 0);
  });

  test('that takes long lets the cashier go on, and its answer leaves the next ticket alone', async t => {
    workInBrowser();
    t.mock.timers.enable({ apis: ['setTimeout'] });
    // Without a store for drafts the slow ticket could not be set aside, and there would be
    // nothing for cashierSavedDrafts to list.
    globalThis.NalvoTicketDrafts = store;
    t.after(() => Object.assign(globalThis, { NalvoTicketDrafts: undefined }));
    const passes = (ms: number, isThere: () => unknown) => endsWithin(t, ms, until(isThere));
    for (const fails of [false, true]) {
      startTicket({ table_id: '11' });
      $('#toast-stack')!.textContent = '';
      const answers: (() => void)[] = [];
      // Each request hangs until its entry in answers is called. The test thereby decides which
      // ticket gets its answer first.
      const wait = async () => {
        await new Promise<void>(tell => answers.push(tell));
        return fails
          ? refused(409, 'SOLD_OUT', 'Kopi susu is sold out.')
          : { data: newBill({ id: 700 + answers.length }) };
      };
      const reads = { 'GET /api/orders': { data: [] }, 'POST /api/orders/preview': { data: {} } };
      const sent = answerRequests(t, { [NEW_ORDER]: wait }, reads);
      const first = submitOrder();
      // The request is still open here. The ticket has nevertheless left the cart and the button
      // is free, and its lines are kept as a draft that can't be resumed, since that could order
      // them twice.
      await passes(14_000, () => !state.submittingOrder && !state.cart.length);
      assert.match(toasts().join(), /Go on with the next guest/);
      const [kept] = cashierSavedDrafts();
      assert.equal(await resumeCashierDraft(kept!.id), false, 'it is being sent');

      startTicket({ table_id: '12' });
      const next = submitOrder();
      await passes(2000, () => answers.length === 2);
      // The first answer comes while the second ticket is being sent. That ticket must keep its
      // line and its own submittingOrder; clearing either would touch the wrong guests.
      answers[0]!();
      await endsWithin(t, 2000, first);
      const orders = sent.filter(({ request }) => request === NEW_ORDER);
      assert.deepEqual([state.cart.length, state.submittingOrder, orders.length], [1, true, 2]);
      assert.match(toasts().join(), fails ? /: Kopi susu is sold out/ : /stays open until checkout/);
      // A refused ticket stays among the drafts, so that its dishes can still be ordered; a placed
      // one is removed.
      assert.equal(
        cashierSavedDrafts().some(({ id }) => id === kept!.id),
        fails,
      );
      answers[1]!();
      await endsWithin(t, 2000, next);
      assert.equal(state.submittingOrder, false);
      // The refused round leaves its draft in the storage, where later tests would find it.
      localStorage.clear();
    }
  });

  test('in part, is one order however often it is sent; nothing else goes out meanwhile', async t => {
    const lost = refused(504, 'GATEWAY_TIMEOUT');
    const answers = [lost, { data: savedOrder({ id: 503 }) }];
    // Presses Order in the middle of the separate placement. That press has to end without sending
    // anything: a third request would show up in the count of clients below.
    const place = async () => {
      await submitOrder();
      return answers.shift()!;
    };
    const sent = answerRequests(t, { [NEW_ORDER]: place });
    const part = cartOrderPayload();
    await assert.rejects(placeSeparately(part));
    assert.equal((await placeSeparately(part)).id, 503);
    const clients = sent.map(({ body }) => (body as OrderPayload)._offline?.client_id);
    // Both attempts share one id, which the part keeps apart from the ticket: localPlacement stays
    // undefined, so the rest can still become an order of its own.
    assert.deepEqual([clients.length, new Set(clients).size, state.cartMeta.localPlacement], [2, 1, undefined]);
    assert.ok(clients[0] && !state.submittingOrder);
  });

  test('in part, waits for what became of all of it', async t => {
    const all = newBill({ id: 640 });
    // Repeats the client id of the ticket at the time of the read, which makes the lost order of
    // both dishes known as arrived. Sending the tea separately would then place it a second time,
    // so it is refused.
    const identity = () => ({ data: { ...all, ...identityOf() } });
    const sent = answerRequests(t, { [NEW_ORDER]: refused(503, 'BUSY'), 'GET /api/pos/local-identity': identity });
    state.cart.push({ ...coffee, name: 'Teh', item_id: 2 });
    await submitOrder();
    const { lines, ...header } = cartOrderPayload();
    await assert.rejects(placeSeparately({ ...header, lines: lines.slice(1) }), /may have arrived/);
    assert.equal(sent.filter(({ request }) => request === NEW_ORDER).length, 1);
  });

  test('in part, without an answer, has a bill of its own: the rest goes where it was to go', async t => {
    const tea = { ...coffee, name: 'Teh', item_id: 2 };
    const teaLine = { ...savedOrder().lines[0]!, item_id: 2, quantity: 1 };
    // The lost part is the tea for table 12. It stays on the ticket in the first case and is taken
    // off in the second; in the third the ticket belongs to bill 101.
    for (const [id, takenOff, billId] of [
      [651, false, null],
      [652, true, null],
      [653, true, 101],
    ] as const) {
      workInBrowser();
      startTicket({ table_id: '11' });
      state.cart.push({ ...tea });
      Object.assign(state, { editingOrderId: billId, order: billId && savedOrder() });
      const part = newBill({ id, table_id: 12, table_ids: [12], lines: [teaLine] });
      let isCut = true;
      const read = (data: () => unknown) => () => (isCut ? refused(503, 'BUSY') : { data: data() });
      const sent = answerRequests(
        t,
        {
          // While the line is cut the order fails; later it gives a bill of another number than
          // the part's, 661 for 651. That keeps the rest distinct from the tea.
          [NEW_ORDER]: () => (isCut ? refused(500, 'INTERNAL_ERROR') : { data: savedOrder({ id: id + 10 }) }),
          [`POST /api/orders/${billId ?? id}/lines`]: { data: savedOrder() },
        },
        {
          'POST /api/orders/preview': { data: {} },
          'GET /api/promotions': { data: [] },
          'GET /api/orders': read(() => [part]),
          'GET /api/orders/101': read(savedOrder),
        },
      );
      const { lines, ...header } = cartOrderPayload();
      await assert.rejects(placeSeparately({ ...header, table_id: '12', lines: lines.slice(1) }), /may have arrived/);
      if (takenOff) state.cart.splice(1);
      isCut = false;
      await submitOrder();
      const orders = sent.filter(({ request }) => request.startsWith('POST /api/orders'));
      const items = orders.map(({ request, body }) => [
        request,
        (body as OrderPayload).lines.map(line => line.item_id),
      ]);
      // The coffee goes to bill 101 if the ticket had one, and otherwise becomes a new order. It
      // is never added to the part's bill, and the tea is not sent again even where it still
      // stands on the ticket.
      const rest = billId ? `POST /api/orders/${billId}/lines` : NEW_ORDER;
      assert.deepEqual(items, [
        [NEW_ORDER, [2]],
        [rest, [1]],
      ]);
      assert.equal($('.order-doubt'), null);
    }
  });

  test('goes to the device with the stamp that the lost request had, once', async t => {
    const lost = () => Promise.reject(new TypeError('Failed to fetch'));
    const sent = answerRequests(t, { [NEW_ORDER]: lost });
    // The network is gone and the device refuses as well, so the order is saved nowhere. The line
    // has to stay on the ticket.
    device.before['enqueueOfflineOrder'] = () => {
      throw new Error('This device has no room to save more.');
    };
    await submitOrder();
    assert.deepEqual([state.cart.length, device.orders.length], [1, 0]);
    delete device.before['enqueueOfflineOrder'];
    await submitOrder();
    const { _offline } = sent[0]!.body as OrderPayload;
    assert.equal(_offline!.device_id, DEVICE_ID);
    // The stamp on the device equals that of the first request, which may have arrived after all.
    // With a new one, the same order could later be entered twice.
    assert.deepEqual(
      device.orders.map(({ payload }) => payload._offline),
      [_offline],
    );
    const [bill] = state.posData!.orders;
    assert.deepEqual([bill!.offline_client_id, state.cart.length], [_offline!.client_id, 0]);
    assert.equal(state.offlineMode.active, true);

    // Somebody wanted to pay, and finds the floor.
    startTicket();
    await submitOrder({ checkout: true });
    assert.match(
      toasts().join(),
      /OFF-\S+: The bill is saved on this POS\. It can be paid as soon as the network is back/,
    );
    // beforeEach does not reset this flag, and the next test would start offline.
    state.offlineMode.active = false;
  });

  test('for a bill waits on the device, too, when the line is dead but not cut', async t => {
    t.mock.timers.enable({ apis: ['setTimeout'] });
    // The bill's new lines have to be priced without the service, so the pricing that the device
    // uses is put in place, and the bill goes into the snapshot as well as into the state.
    globalThis.KuvoLocalPricing = { quote: quoteOrder, money };
    t.after(() => Reflect.deleteProperty(globalThis, 'KuvoLocalPricing'));
    const bill = savedOrder();
    state.posData!.orders = [bill];
    device.snapshot!.posData.orders = [bill];
    Object.assign(state, { editingOrderId: bill.id, order: bill });
    // Never answers and fails only when its signal is aborted. The order gets to the device only
    // if the code itself sets a limit; 60 seconds on the mocked clock have to be enough for all of
    // it.
    const silence = (_: string, { signal }: RequestInit) =>
      new Promise((_, fail) => signal!.addEventListener('abort', () => fail(signal!.reason)));
    t.mock.method(globalThis, 'fetch', silence);
    await endsWithin(t, 60_000, submitOrder());
    // Lines for an existing bill are kept as a mutation of it, not among the new orders.
    assert.deepEqual([device.mutations.length, state.cart.length, state.submittingOrder], [1, 0, false]);
    state.offlineMode.active = false;
  });

  test('whose lines wait on the device leads to its own bill, not to the one that was looked at before', async t => {
    const bill = savedOrder({ offline_pending: true });
    // Bill 7 was the one looked at before. A pending bill leads to the orders instead of the
    // payment, and there the selection has to move to the bill just ordered.
    Object.assign(state, { editingOrderId: bill.id, order: bill, cashierSelectedOrderId: 7 });
    answerRequests(t, { [`POST /api/orders/${bill.id}/lines`]: { data: bill } });
    await submitOrder({ checkout: true });
    assert.deepEqual([location.hash, state.cashierSelectedOrderId], ['#pos/orders', bill.id]);
  });

  test('shows the labels, then the birthday, over the screen that comes next; the payment follows the labels', async t => {
    const { print_rules, behavior } = state.cashierProfile!;
    Object.assign(print_rules, { auto_item_label_after_place: true, ticket_print_preview: true });
    Object.assign(behavior, { birthday_prompt_enabled: true });
    history.replaceState(null, '', '#pos/catalog');
    answerRequests(t, { [NEW_ORDER]: { data: savedOrder({ id: 504, member_birthday_today: true } as never) } });
    const title = () => $('#app-modal-title')?.textContent;
    await submitOrder();
    // The title shows that the address had changed before the labels opened. Had they come first,
    // the change of screen could have closed them.
    assert.equal(title(), 'Labels at #pos/tables');
    // Stands for the arrival of the next screen, which clears away dialogs of the one that was
    // left. The labels belong to the new screen and must survive it.
    closeLeftDialog();
    assert.equal(title(), 'Labels at #pos/tables', 'the screen has come');
    closeModal();
    assert.match(title()!, /^A birthday member/);
    closeModal();

    startTicket();
    await submitOrder({ checkout: true });
    assert.match(title()!, /^Labels/);
    closeModal();
    // The payment opens some time after the labels are closed, so it is looked for up to 50 times,
    // 5 ms apart. The assertion below fails if it never comes.
    for (let tries = 0; tries < 50 && !$('#payment-form'); tries++) await new Promise(done => setTimeout(done, 5));
    assert.ok($('#payment-form'));
    closeModal();
  });

  test('its header serves the payment, and none of it but the channel serves the next customer', async t => {
    answerRequests(t, { [NEW_ORDER]: { data: savedOrder({ id: 502 }) } });
    const personal = { table_id: '11', member_id: '5', manual_discount_percent: 10, notes: 'Ulang tahun' };
    startTicket(personal);
    await submitOrder({ checkout: true });
    // While the payment is open the cart is empty but the header still stands, because the payment
    // uses it.
    assert.deepEqual([state.cart.length, state.cartMeta.notes, state.order!.id], [0, 'Ulang tahun', 502]);
    assert.ok($('#payment-form'));
    closeModal();
    // Table, member, discount and note are all gone after closing; what remains is an empty header
    // with sales type 9.
    assert.deepEqual(state.cartMeta, { ...emptyCartMeta(), sales_type_id: 9 });

    // Somebody began another ticket while the payment was open.
    startTicket(personal);
    await submitOrder({ checkout: true });
    // The header has been replaced under the open payment. Closing it may clear only the header it
    // was opened with, or table 12 of the new guests would be lost.
    startTicket({ table_id: '12' });
    closeModal();
    assert.equal(state.cartMeta.table_id, '12');
  });
});

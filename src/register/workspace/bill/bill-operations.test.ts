/*
 * Works a placed bill through the register's own dialogs and operations on a test page: firing,
 * returning, revising, merging, splitting, changing its head and telling the kitchen. Each test
 * sets the replies of the service, presses the real controls, and then compares the requests sent,
 * the toasts, the shared `state` and the recorded print calls. Page and `state` are shared by all
 * tests, so `beforeEach` fills them anew before each one. What that leaves alone, such as the cart
 * and the offline mode, has to be put back by the test that changes it.
 */
import assert from 'node:assert/strict';
import { after, beforeEach, describe, type TestContext, test } from 'node:test';
import { connectAllBut } from '../../../../tools/testing/doubles';
import { answerRequests, refused, toasts } from '../../../../tools/testing/main-page';
import { usePage } from '../../../../tools/testing/page-globals';
import { registerData, savedOrder } from '../../../../tools/testing/register-data';
import { answerRegister } from '../../../../tools/testing/register-reads';
import { sessionOf } from '../../../../tools/testing/session';
import { workLive } from '../../../offline/offline-mode';
import { trustedClockNow } from '../../../offline/trusted-clock';
import { draw, html } from '../../../shared/page/html';
import type { CashierProfile, Order, PosData, PrinterDevice, SplitBills } from '../../../shared/records';
import { closeModal, modal } from '../../../shell/dialogs/dialogs';
import { $, $$ } from '../../../shell/dom';
import { emptyCartMeta, state } from '../../../shell/state';
import { printPaid } from '../../checkout/payment/paid-bill';
import { printKitchenRevision } from '../../deeds/kitchen-change-tickets';
import { finishUnheardDeeds, forgetSent, noteSent } from '../../deeds/sent-deeds';
import { beginTicket } from '../../ticket/ticket-in-hand';
import { closeTableOrder } from '../selected-bill';
import { runPlacedOrderOperation } from './bill-operations';
import { placedOrderItemsEditable } from './editable-items';
import { finishUnheardRelease } from './fire-bill';
import { followShownBill } from './follow-shown-bill';
import { openPlacedOrderItems } from './item-editor';
import { revisePlacedOrder, sendLineRevision } from './line-revision';
import { requestSplit } from './split-bill';

/**
 * Clicks and submits start work whose promise the test never gets. Five milliseconds of real time
 * let the prepared replies run through before the assertions look.
 */
const settle = () => new Promise(done => setTimeout(done, 5));

describe('a placed bill', () => {
  usePage('<div id="toast-stack"></div><main id="main-content"></main><div id="modal-root"></div>');
  // One text for each print call: the type, the printer and the line ids, as in "kitchen on Dapur:
  // 1,2".
  let calls: string[] = [];
  let ownPrinter: PrinterDevice | undefined;
  // Two portions at 10,000, so 20,000 for the line. Dish and line share their number unless `more`
  // says otherwise, which lets a test name either by the same id.
  const line = (id: number, more = {}) => ({
    id,
    item_id: id,
    item_name: `Menu ${id}`,
    quantity: 2,
    unit_price: 10_000,
    line_total: 20_000,
    ...more,
  });
  const panel = () => $('.bill-panel')?.textContent.replace(/\s+/g, ' ') ?? '';
  // The number of the bill in the cancellation dialog, or undefined while that is not open. Tests
  // use it to see that an operation turned into cancelling the whole bill.
  const cancelled = () => $('.cancellation-dialog')?.textContent.match(/M-\d+/)?.[0];
  // Version 77 with two lines, the second held back from the kitchen. Each call makes a new
  // object, so a test can alter one copy without touching another.
  const bill = (more: Partial<Order> = {}) =>
    savedOrder({ lines: [line(1), line(2, { kitchen_hold: 1 })], update_time: 77, ...more });

  beforeEach(() => {
    calls = [];
    ownPrinter = undefined;
    // Null is what a browser returns for a blocked pop-up. A ticket that needs a window therefore
    // shows up as a toast about pop-ups.
    globalThis.open = () => null;
    // The printer is looked up through a function, so a test may set `ownPrinter` after this has
    // been connected.
    connectAllBut({
      devices: { registerKitchenPrinter: () => ownPrinter },
      print: {
        // Prefers the route id over the printer's name. A call that gives neither is recorded as
        // "on undefined", and one without line ids ends after the colon.
        openReceipt: (_id, type, _auto, _popup, lines = [], { routeId, printerName } = {}) => {
          calls.push(`${type} on ${routeId ?? printerName}: ${lines.join()}`);
          return null;
        },
      },
    });
    const write = { read: true, create: true, update: true };
    state.boot = sessionOf({ permissions: { pos: write, orders: write, payments: write } });
    const types = [
      { id: 9, name: 'Dine in', channel: 'dine_in', active: 1, status: 'active' },
      { id: 8, name: 'Bungkus', channel: 'pickup', active: 1, status: 'active' },
      { id: 7, name: 'Antar', channel: 'delivery', active: 1, status: 'active' },
    ];
    const posData = registerData({
      salesTypes: types as PosData['salesTypes'],
      operationReasons: [],
      orders: [bill()],
    });
    // A second object beside the one in `posData.orders`. The floor's list and the bill on screen
    // are equal but separate, so a test can tell whether a change has reached both.
    const cashierTableOrder = bill();
    Object.assign(state, { storeId: 7, route: 'pos', posView: 'tables', posData, cartMeta: emptyCartMeta() });
    Object.assign(state, { cashierTableOrder, order: cashierTableOrder, cashierTableOperations: 101 });
    // Toasts are compared as whole lists, so those of the previous test must be gone, and so must
    // a dialog it left open.
    for (const id of ['toast-stack', 'main-content', 'modal-root']) $(`#${id}`)!.textContent = '';
  });
  // Puts the shared globals back to their resting values, so nothing of this bill stays behind
  // once the suite is done.
  after(() => {
    Reflect.deleteProperty(globalThis, 'open');
    Object.assign(state, {
      boot: null,
      storeId: null,
      route: 'dashboard',
      posView: 'sale',
      posData: null,
      order: null,
    });
    Object.assign(state, { cashierTableOrder: null, cashierTableOperations: null, cashierProfile: null });
  });

  test('is fired: the register prints, unless kitchen tickets are off', async t => {
    ownPrinter = { id: 'k', name: 'Dapur', type: 'usb' };
    const print_rules = { auto_kitchen_ticket_after_approval: true };
    state.cashierProfile = { ...state.posData!.cashierProfile, print_rules };
    state.posData!.cashierProfile = state.cashierProfile;
    const fired = (more = {}) => ({ data: bill({ lines: [line(1), line(2)], update_time: 78, ...more }) });
    const FIRE = 'POST /api/orders/101/fire-all';
    for (const mode of ['device', 'skipped']) {
      // This bill has a different number in each round and is found only in the newly answered
      // floor. Seeing it on the board proves that the floor was read after firing.
      const elsewhere = bill({ id: 102, table_id: 12, table_ids: [12], order_number: `M-${mode}` });
      const reply = fired({ fired_kitchen_print: { mode }, fired_kitchen_line_ids: [2] });
      answerRegister(t, { [FIRE]: reply }, { orders: [reply.data, elsewhere] });
      await runPlacedOrderOperation('fire', 101);
      assert.match(panel(), /M-101/);
      assert.match($('.cashier-table-board')!.textContent, new RegExp(`M-${mode}`), 'the floor was read again');
    }
    assert.deepEqual(calls, ['kitchen on Dapur: 2']);
    assert.deepEqual([state.cashierTableOrder!.update_time, state.cashierTableOperations], [78, null]);
    assert.match(toasts()[1]!, /auto-print is off/);

    calls = [];
    // This reply names neither a print mode nor the fired lines, and the ticket then carries both
    // lines of the bill.
    const sent = answerRegister(t, { [FIRE]: fired() });
    // Both calls start before either has its answer. The second must not send another request or
    // print another ticket.
    await Promise.all([runPlacedOrderOperation('fire', 101), runPlacedOrderOperation('fire', 101)]);
    assert.deepEqual([sent.length, calls], [1, ['kitchen on Dapur: 1,2']], 'an impatient second press');
  });

  test('has its tickets once, whatever becomes of held dishes whose release nobody has heard of', async t => {
    ownPrinter = { id: 'k', name: 'Dapur', type: 'usb' };
    const print_rules = { auto_kitchen_ticket_after_approval: true };
    state.cashierProfile = { ...state.posData!.cashierProfile, print_rules };
    const sent = noteSent('release', 101, { held: [2] });
    t.after(() => forgetSent(sent));
    let now = bill({ lines: [line(1)], update_time: 78 });
    // The reply is a function that reads `now` on each request, so assigning a new bill below
    // changes what the service says next.
    answerRegister(t, { 'GET /api/orders/101': () => ({ data: now }) });
    await finishUnheardRelease(sent);
    assert.deepEqual(calls, [], 'taken off, or moved to another bill');

    const released = { released_kitchen_print: { mode: 'device' }, released_kitchen_line_ids: [2] };
    now = bill({ status: 'paid', lines: [line(1), line(2)], update_time: 79 });
    await printPaid({ ...now, ...released }, true);
    await finishUnheardRelease(sent);
    assert.deepEqual(calls, ['kitchen on Dapur: 2'], 'released by the payment');
  });

  // Confirms three times in the same dialog: with nothing ticked, with both ticked and with one.
  // The first two are refused before anything is sent and leave the dialog open, so the same
  // checkboxes serve again.
  test('gives back some of its items, but not all', async t => {
    const told = { type: 'change' as const, changes: [{ line_id: 1, delta: -2 }] };
    const reply = bill({ lines: [line(2)], kitchen_print: { mode: 'queued' }, kitchen_revision: told });
    const sent = answerRegister(t, { 'PATCH /api/orders/101/lines': { data: reply } });
    await runPlacedOrderOperation('return', 101);
    const [first, second] = $$<HTMLInputElement>('.bill-choice input');
    $('#return-items')!.click();
    first!.checked = second!.checked = true;
    $('#return-items')!.click();
    assert.deepEqual(toasts(), ['Select at least one item.', 'Use Cancel order to cancel the entire table.']);
    second!.checked = false;
    $('#return-items')!.click();
    await settle();
    const lines = [
      { id: 1, quantity: 0 },
      { id: 2, quantity: 2 },
    ];
    // The request carries the version that was on screen, 77, and both lines: 0 for the returned
    // one and the old 2 for the other. The reason is null because the register has no operation
    // reasons to choose from.
    assert.deepEqual(sent[0]!.body, { expected_update_time: 77, operation_reason_id: null, lines });
    assert.equal($('.modal'), null);
    assert.equal(state.posData!.orders[0]!.kitchen_revision, undefined, 'the next change would tell it again');
  });

  // The edited copy still has version 77 and is marked as pending, while the floor already holds
  // 79. The newer version may be named only if the floor's lines match those the edit began from.
  // Otherwise 77 must go out, so that the service can notice the difference.
  test('takes other quantities that were begun before this register had sent its own saved work', async t => {
    const sent = answerRegister(t, { 'PATCH /api/orders/101/lines': { data: bill() } });
    // Places one variant of the bill on the floor, sends the same revision and returns the version
    // it named. `pop` takes the request off the list, so each call reads its own.
    const versionFor = async (more: Partial<Order>) => {
      state.posData!.orders = [bill({ update_time: 79, ...more })];
      await sendLineRevision(bill({ offline_pending: true }), [{ id: 1, quantity: 3 }], null);
      return (sent.pop()!.body as { expected_update_time: number }).expected_update_time;
    };
    assert.equal(await versionFor({}), 79);
    assert.equal(await versionFor({ lines: [line(1), line(2, { quantity: 5 })] }), 77, 'somebody changed it too');
    assert.equal(
      await versionFor({ lines: [line(11, { item_id: 1 }), line(2)] }),
      77,
      'its lines have other names by now',
    );
    assert.equal(await versionFor({ lines: undefined as never }), 77, 'only the floor has told of it, in short');
  });

  test('ends as after a payment when a return leaves what was paid', async t => {
    ownPrinter = { id: 'k', name: 'Dapur', type: 'usb' };
    const print_rules = { auto_kitchen_ticket_after_approval: true, auto_customer_bill_after_checkout: true };
    state.cashierProfile = { ...state.posData!.cashierProfile, print_rules };
    // Set only so that the assertion can see it emptied afterwards.
    state.cartMeta.member_id = '5';
    const released = { released_kitchen_print: { mode: 'device' }, released_kitchen_line_ids: [2] };
    const data = bill({ status: 'completed', lines: [line(2)], ...released });
    answerRegister(t, { 'PATCH /api/orders/101/lines': { data } });
    await runPlacedOrderOperation('return', 101);
    $$<HTMLInputElement>('.bill-choice input')[0]!.checked = true;
    $('#return-items')!.click();
    await settle();
    assert.deepEqual([state.cashierTableOrder, state.order, state.cartMeta.member_id], [null, null, '']);
    // The kitchen ticket comes before the receipt. The receipt's call names neither a printer nor
    // lines, which is why its text looks unfinished.
    assert.deepEqual(calls, ['kitchen on Dapur: 2', 'receipt on undefined: ']);
    assert.match(toasts().join(), /M-101: Payment marked done/);
  });

  // While the register works from its own database or offline, the service cannot refuse in time,
  // so the stock known here has to decide. The check looks at what is added and also at the parts
  // of a set.
  test('gets no more of what has sold out, where the service would hear of it too late', async t => {
    const { offlineMode } = state;
    t.after(() => {
      offlineMode.active = false;
    });
    const sent = answerRegister(t, {});
    const items = [1, 2, 3].map(id => ({ ...state.posData!.items[0]!, id, name: `Menu ${id}` }));
    Object.assign(state.posData!, { items });
    items[0]!.sale_quantity_limit = { remaining: 2 };
    items[2]!.is_for_sale = false;
    const order = bill({ lines: [line(1), line(2, { combo_items: [{ id: 5, item_id: 3, quantity: 1 }] })] });
    const to = (...quantities: number[]) => quantities.map((quantity, index) => ({ id: index + 1, quantity }));
    // Goes through both situations in turn: first a database of its own with offline mode off,
    // then no database with offline mode on.
    for (const ownsDatabase of [true, false]) {
      connectAllBut({ offline: { localFirstEnabled: () => ownsDatabase } });
      offlineMode.active = !ownsDatabase;
      await assert.rejects(sendLineRevision(order, to(5, 2), null), /^Error: Menu 1: only 2 left\.$/);
      await assert.rejects(sendLineRevision(order, to(2, 3), null), /^Error: Menu 3 is sold out\.$/, 'a part of a set');
    }
    // The refusals must come before any request goes out.
    assert.deepEqual(sent, []);
  });

  test('is changed once when the reply is lost, and the kitchen hears of it', async t => {
    const sent = answerRegister(t, {
      'PATCH /api/orders/101/lines': () => Promise.reject(new TypeError('Failed to fetch')),
      // A colleague has changed another dish since.
      'GET /api/orders/101': { data: bill({ update_time: 78, lines: [line(2, { quantity: 5 })] }) },
    });
    await runPlacedOrderOperation('return', 101);
    $<HTMLInputElement>('.bill-choice input')!.checked = true;
    $('#return-items')!.click();
    await settle();
    // The pop-up message shows that a kitchen ticket was attempted, since windows are blocked
    // here. Both lists are sorted because the order of the two toasts does not matter.
    const told = ['Selected items cancelled.', 'Allow pop-ups so the kitchen change ticket can print.'];
    const changes = sent.filter(({ request }) => request.startsWith('PATCH'));
    assert.deepEqual([changes.length, toasts().sort()], [1, told.sort()]);
    assert.equal(state.cashierTableOrder!.update_time, 78);
  });

  // Neither the change nor the reading after it gets through, so the register cannot know yet
  // whether the kitchen needs a ticket. It must wait, and settle the matter when
  // `finishUnheardDeeds` runs with the line restored.
  test('that was changed while the line was dead tells the kitchen later, unless others have changed it since', async t => {
    ownPrinter = { id: 'k', name: 'Dapur', type: 'usb' };
    const print_rules = { auto_kitchen_ticket_after_approval: true };
    state.cashierProfile = { ...state.posData!.cashierProfile, print_rules };
    const lines = [line(1, { quantity: 3 }), line(2)];
    for (const [minutes, expected] of [
      [0, ['kitchen on Dapur: 1']],
      [5, []],
    ] as const) {
      calls = [];
      // While this is true the bill cannot be read either. The reply checks it on each request, so
      // setting it to false restores the line without new routes.
      let isCut = true;
      const now = bill({ lines, update_time: trustedClockNow() + minutes * 60_000 });
      answerRegister(t, {
        'PATCH /api/orders/101/lines': () => Promise.reject(new TypeError('Failed to fetch')),
        'GET /api/orders/101': () => (isCut ? refused(503, 'BUSY') : { data: now }),
      });
      await revisePlacedOrder(bill(), lines, null, 'Done.');
      await settle();
      // Printing at this point would be a guess, as the change may never have arrived.
      assert.deepEqual(calls, []);
      isCut = false;
      await finishUnheardDeeds();
      assert.deepEqual(calls, expected);
    }
  });

  // The first attempt hangs, and the same change is sent again and accepted with its ticket. When
  // the first attempt finally fails, the bill it reads already shows the change, and it must not
  // print a second ticket for it.
  test('that is changed anew because no answer comes tells the kitchen once', async t => {
    ownPrinter = { id: 'k', name: 'Dapur', type: 'usb' };
    const print_rules = { auto_kitchen_ticket_after_approval: true };
    state.cashierProfile = { ...state.posData!.cashierProfile, print_rules };
    state.posData!.cashierProfile = state.cashierProfile;
    const lines = [line(1, { quantity: 3 }), line(2)];
    const told = { type: 'change' as const, changes: [{ line_id: 1, delta: 1 }] };
    const accepted = { data: bill({ lines, update_time: 78, kitchen_revision: told }) };
    let cut = () => {};
    // A request that stays open until the test calls `cut`, which then fails it as a broken
    // connection would.
    const unheard = new Promise((_, fail) => (cut = () => fail(new TypeError('Failed to fetch'))));
    // Handed out in order: the first request gets the open promise, the second the accepted bill.
    const answers = [unheard, accepted];
    answerRegister(t, { 'PATCH /api/orders/101/lines': () => answers.shift(), 'GET /api/orders/101': accepted });
    const first = revisePlacedOrder(bill(), lines, null, 'Done.');
    await settle();
    // Replaces whatever the first attempt has on screen, so the second one starts while something
    // else is shown.
    draw($('#modal-root')!, html`<p>Another dialog</p>`);
    await revisePlacedOrder(bill(), lines, null, 'Done.');
    cut();
    await first;
    // Removes the note of this revision, which would otherwise be there for later tests that
    // finish unheard deeds.
    forgetSent({ kind: 'revision', id: 101 });
    assert.deepEqual(calls, ['kitchen on Dapur: 1']);
  });

  // No printer belongs to the register here, so a ticket would need a browser window. For a
  // network printer the service prints and no window may open; for a USB printer one has to.
  test('whose reply is lost has its kitchen ticket once: in a browser, the service prints on the network', async t => {
    const opened: boolean[] = [];
    globalThis.open = () => {
      opened.push(true);
      return null;
    };
    const lines = [line(1, { quantity: 3 }), line(2)];
    // The count of windows runs on across both rounds, so "lan" has to come first: none after it,
    // then one after "usb".
    for (const type of ['lan', 'usb']) {
      const kitchen = [{ id: 'k', name: 'Dapur', type }];
      state.cashierProfile = { printers: { kitchen }, print_rules: {} } as unknown as CashierProfile;
      answerRegister(t, {
        'PATCH /api/orders/101/lines': () => Promise.reject(new TypeError('Failed to fetch')),
        'GET /api/orders/101': { data: bill({ update_time: 78, lines }) },
      });
      await revisePlacedOrder(bill(), lines, null, 'Done.');
      await settle();
      assert.equal(opened.length, type === 'lan' ? 0 : 1, type);
    }
  });

  // The change itself is accepted, and only the reading of the tables afterwards fails, once by a
  // refusal and once by a broken connection. Reporting that failure would make the cashier believe
  // the change was not saved, so both rounds together leave just "Done."
  test('that was changed is told as changed only, whatever the reading after it says', async t => {
    const reply = bill({ update_time: 78, kitchen_print: { mode: 'queued' } });
    for (const failure of [
      refused(409, 'NOT_NOW', 'Not now.'),
      () => Promise.reject(new TypeError('Failed to fetch')),
    ]) {
      answerRegister(t, { 'PATCH /api/orders/101/lines': { data: reply }, 'GET /api/pos-tables': failure });
      await revisePlacedOrder(bill(), [line(1), line(2)], null, 'Done.');
    }
    assert.deepEqual(toasts(), ['Done.']);
  });

  // Two refusals with different consequences. The first says the bill is out of date, so the
  // version read afterwards replaces it both on screen and in the floor's list, and a second toast
  // tells the cashier so.
  test('that another register has changed is shown as it is now', async (t: TestContext) => {
    const fresh = bill({ update_time: 99, lines: [line(1), line(3)] });
    answerRegister(t, {
      'PATCH /api/orders/101/lines': refused(409, 'ORDER_CHANGED', 'This bill changed.'),
      'GET /api/orders/101': { data: fresh },
    });
    await runPlacedOrderOperation('cancel-hold', 101);
    assert.deepEqual([state.cashierTableOrder!.update_time, state.posData!.orders[0]!.update_time], [99, 99]);
    assert.deepEqual(toasts(), ['This bill changed.', 'The bill was changed elsewhere and is up to date again.']);

    // This refusal is about the table. The bill read after it is still version 99, so only the
    // service's own words are expected.
    answerRegister(t, {
      'PATCH /api/orders/101': refused(409, 'TABLE_OCCUPIED', 'This table has an open bill.'),
      'GET /api/orders/101': { data: fresh },
    });
    await runPlacedOrderOperation('change', 101);
    $<HTMLFormElement>('#bill-change-form')!.requestSubmit();
    await settle();
    // Skips the two toasts of the first half.
    assert.deepEqual(toasts().slice(2), ['This table has an open bill.']);
  });

  // The floor has version 80 while 77 is on screen, so the full bill is fetched and shown. Once it
  // is gone from the floor and the service calls it completed, it must leave the screen.
  test('follows what the floor learns of it, and is put away once it is paid elsewhere', async t => {
    const longer = bill({ update_time: 80, lines: [line(1), line(2), line(3)] });
    state.posData!.orders = [longer];
    const sent = answerRegister(t, { 'GET /api/orders/101': { data: longer } });
    await followShownBill(state.posData!);
    // Called a second time with the same floor: the shown bill is already up to date, so the count
    // of requests must stay at one.
    await followShownBill(state.posData!);
    assert.deepEqual([state.cashierTableOrder, state.order, sent.length], [longer, longer, 1]);
    answerRegister(t, { 'GET /api/orders/101': { data: bill({ status: 'completed' }) } });
    // An empty floor alone does not tell why the bill is missing. The answer for 101 says that it
    // is completed.
    await followShownBill({ ...state.posData!, orders: [] });
    assert.deepEqual([state.cashierTableOrder, state.order], [null, null]);
  });

  // A negative id stands for a bill made on the register itself. Without a local database there is
  // nowhere to read it from, and the shown object must stay exactly the same; with one, version 80
  // is taken from there.
  test('follows the register’s own database, if that made it', async t => {
    let hasDatabase = false;
    const longer = bill({ id: -5, update_time: 80, lines: [line(1), line(2), line(3)] });
    const readInteractiveLocalPosData = async () => ({ order: longer }) as never;
    connectAllBut({ offline: { localFirstEnabled: () => hasDatabase, readInteractiveLocalPosData } });
    const shown = bill({ id: -5 });
    Object.assign(state, { cashierTableOrder: shown, order: shown, route: 'orders' });
    // No bill is prepared on the service's side, so a newer version can only have come from the
    // local database.
    answerRegister(t, {});
    await followShownBill({ ...state.posData!, orders: [longer] });
    assert.equal(state.cashierTableOrder, shown);
    hasDatabase = true;
    await followShownBill({ ...state.posData!, orders: [longer] });
    assert.equal(state.cashierTableOrder?.update_time, 80);
  });

  // Going live must replace the pending copy by the service's bill. The first half keeps its id
  // and takes version 90, and the pending mark is gone with the old copy.
  test('that the device changed, or made, is the service’s again once that has it', async t => {
    const delivered = bill({ id: 109, update_time: 90 });
    answerRegister(t, {
      'GET /api/orders/101': { data: bill({ update_time: 90 }) },
      'GET /api/orders/109': { data: delivered },
    });
    state.order = state.cashierTableOrder = bill({ offline_pending: true });
    await workLive();
    await settle();
    assert.deepEqual([state.order.update_time, state.cashierTableOrder.offline_pending], [90, undefined]);
    // A bill made offline gets a new id from the service. This table leads from -9 to 109, so the
    // register must ask for 109 and show that one.
    state.offlineMode.mappings = { orders: { '-9': 109 } };
    state.order = state.cashierTableOrder = bill({ id: -9, offline_pending: true });
    await workLive();
    await settle();
    assert.deepEqual([state.order.id, state.cashierTableOrder.id], [109, 109]);
    // The offline mode is shared, so the mapping must not reach the next test.
    state.offlineMode.mappings = {};
  });

  // Taking off the held items would leave this bill without any line, so the operation opens the
  // dialog for cancelling it as a whole instead.
  test('with nothing but held items is cancelled as a whole', async () => {
    state.cashierTableOrder = bill({ lines: [line(2, { kitchen_hold: 1 })] });
    await runPlacedOrderOperation('cancel-hold', 101);
    assert.equal(cancelled(), 'M-101');
    closeModal();
    // Bill 102 is not the one on screen. The first dialog is closed beforehand, so one found now
    // could only come from this call.
    await runPlacedOrderOperation('cancel-hold', 102);
    assert.equal(cancelled(), undefined);
  });

  // Follows the form from one sales type to another. A delivery requires an address but no table,
  // and a bill turned into a pickup is sent without a table and leaves the floor.
  test('leaves the floor when it is taken away, and a delivery needs an address', async t => {
    const sent = answerRegister(t, { 'PATCH /api/orders/101': { data: bill({ channel: 'pickup', table_id: null }) } });
    await runPlacedOrderOperation('change', 101);
    const field = (name: string) => $<HTMLInputElement>(`#bill-change-form [name="${name}"]`)!;
    // Setting a value from code fires no event, so the change is sent by hand. It has to bubble,
    // because the listener that shows and hides fields sits on the form.
    const choose = (id: string) => {
      field('sales_type_id').value = id;
      field('sales_type_id').dispatchEvent(new Event('change', { bubbles: true }));
    };
    choose('7');
    assert.deepEqual([field('address').required, field('table_id').required], [true, false]);
    assert.equal(field('customer_name').value, 'Laras');
    choose('8');
    $<HTMLFormElement>('#bill-change-form')!.requestSubmit();
    await settle();
    // The memo is sent as well but does not matter here, so it is left out of the comparison.
    const { notes: _notes, ...body } = sent[0]!.body as Record<string, unknown>;
    const expected = { expected_update_time: 77, channel: 'pickup', sales_type_id: 8, table_id: null, guest_count: 1 };
    assert.deepEqual(body, expected);
    // A pickup has no place on the floor, so the bill is put away and the ticket beside it starts
    // empty.
    assert.deepEqual([state.cashierTableOrder, state.order, state.cartMeta.table_id], [null, null, '']);

    // And back again: the floor shows the table.
    state.cashierTableOrder = bill({ channel: 'pickup', table_id: null });
    // The ticket also begins as a pickup, so the assertion below can see it change together with
    // the bill.
    state.cartMeta.channel = 'pickup';
    answerRegister(t, { 'PATCH /api/orders/101': { data: bill() } });
    await runPlacedOrderOperation('change', 101);
    choose('9');
    field('table_id').value = String(state.posData!.tables[0]!.id);
    $<HTMLFormElement>('#bill-change-form')!.requestSubmit();
    await settle();
    // The ticket keeps its table as text, while the bill has a number.
    assert.deepEqual([state.cartMeta.channel, state.cartMeta.table_id], ['dine_in', String(bill().table_id)]);
  });

  // The source is read again before merging. The floor knows version 5, the service answers 6, and
  // 6 must be named, together with 77 for the bill that takes it over.
  test('takes over the bill of another table, naming both versions', async t => {
    const other = bill({ id: 102, order_number: 'M-102', table_names: ['A2', 'A3'], update_time: 5 });
    // Three bills, of which only one may be offered: 101 is the target itself, and 103 already has
    // money on it.
    state.posData!.orders = [bill(), { ...bill({ id: 103 }), paid_total: 1 }, other];
    const sent = answerRegister(t, {
      'GET /api/orders/102': { data: { ...other, update_time: 6 } },
      'POST /api/orders/101/merge': { data: { target: bill({ table_ids: [11, 12] }) } },
    });
    await runPlacedOrderOperation('merge', 101);
    assert.deepEqual(
      $$('#merge-form option').map(({ textContent }) => textContent),
      ['A2 + A3 · M-102 · Rp36.000'],
    );
    $<HTMLFormElement>('#merge-form')!.requestSubmit();
    await settle();
    const versions = { expected_target_update_time: 77, expected_source_update_time: 6 };
    // The second request is the merge, as the first one was the reading of bill 102.
    assert.deepEqual(sent[1]!.body, { source_order_id: 102, ...versions });
    assert.deepEqual(toasts(), ['M-102 merged into M-101.']);
    // Bill 102 now lives on in 101 and must disappear from the floor at once, while 103 stays.
    assert.deepEqual(
      state.posData!.orders.map(({ id }) => id),
      [101, 103],
    );
  });

  // Without the global checkout split, the register shows a form of its own. It is submitted three
  // times: with nothing ticked, with a quantity of 0 and with 1.5 of the two portions. Only the
  // last may reach the service.
  test("is split without the checkout's screen as well", async t => {
    const bills = { source: bill(), separated: bill({ id: 104, order_number: 'M-104' }) };
    const sent = answerRegister(t, { 'POST /api/orders/101/split': { data: bills } });
    await runPlacedOrderOperation('split', 101);
    const form = $<HTMLFormElement>('#split-form')!;
    form.requestSubmit();
    const tick = $<HTMLInputElement>('[type="checkbox"]', form)!;
    const quantity = $<HTMLInputElement>('[name="quantity"]', form)!;
    assert.ok(quantity.disabled);
    // A click rather than setting `checked`, because it also fires the events by which the
    // quantity field is enabled.
    tick.click();
    quantity.value = '0';
    form.requestSubmit();
    quantity.value = '1.5';
    form.requestSubmit();
    await settle();
    // Both bills keep the member of the original one.
    const members = { source_member_id: 5, separated_member_id: 5 };
    const lines = [{ id: 1, quantity: 1.5 }];
    assert.deepEqual(sent[0]!.body, { expected_update_time: 77, table_id: null, ...members, lines });
    assert.deepEqual(toasts().slice(0, 2), [
      'Select at least one item.',
      'Enter a valid quantity for every selected item.',
    ]);
  });

  // A split that got no answer may still have been carried out. Keeping it on the device to be
  // sent later could split the bill twice, so it has to fail here, even though the offline store
  // is there and willing.
  test('never has its split wait on the tablet as well, while that may only be slow', async t => {
    const kept: string[] = [];
    // Notes any address that would be kept for later; the test passes only if this list stays
    // empty.
    const queueOfflineApiMutation = async (url: string) => void kept.push(url);
    connectAllBut({
      offline: { offlineBridgeAvailable: () => true, activateOfflineMode: async () => true, queueOfflineApiMutation },
    });
    const other = bill({ id: 102 });
    const lost = () => Promise.reject(new TypeError('Failed to fetch'));
    answerRequests(t, { 'POST /api/orders/102/split': lost, 'GET /api/orders/102': { data: other } });
    const body = JSON.stringify({ lines: [{ id: 1, quantity: 1 }] });
    await assert.rejects(requestSplit(other, '/api/orders/102/split', { method: 'POST', body }));
    assert.deepEqual(kept, []);
  });

  test('is split, and who may take money goes on to the payment of the new bill', async t => {
    let complete: ((bills: SplitBills) => unknown) | undefined;
    const separated = bill({ id: 104, order_number: 'M-104' });
    answerRegister(t, { 'PATCH /api/orders/104/checkout-adjustments': { data: separated } });
    // Keeps the callback the register passes in, so the test can decide when the split is
    // finished.
    const open = (context: { onComplete: typeof complete }) => (complete = context.onComplete);
    globalThis.NalvoCheckoutSplit = { open, quantityStep: () => 1 } as never;
    const { permissions } = state.boot!;
    // In the first round `create` is missing and no payment dialog is found, so both sides of the
    // comparison are undefined. In the second round both are true.
    for (const payments of [{ read: true }, { read: true, create: true }]) {
      state.boot!.permissions = { ...permissions, payments };
      state.cashierTableOrder = bill();
      await runPlacedOrderOperation('split', 101);
      await complete!({ source: bill({ grand_total: 16_000 }), separated });
      assert.match(panel(), /M-104/);
      assert.equal($('.modal:has(#payment-form)')?.textContent.includes('M-104'), payments.create);
      // The new bill 104 is now the one on screen, and the old one has its lowered total of 16,000
      // in the floor's list.
      assert.deepEqual([state.cashierTableOrder!.id, state.posData!.orders[0]!.grand_total], [104, 16_000]);
    }

    // "Back" leaves the screen while the service is at it.
    closeModal();
    // The cashier moves on to the catalog and starts a new ticket before the split is done. Its
    // completion must neither empty that cart nor open a dialog over it.
    state.cashierTableOrder = bill();
    await runPlacedOrderOperation('split', 101);
    location.hash = '#pos/catalog';
    t.after(() => {
      location.hash = '';
      state.cart = [];
    });
    beginTicket({ cart: [{ item_id: 1, name: 'Teh', quantity: 1, unitPrice: 5000 }] });
    await complete!({ source: bill({ grand_total: 15_000 }), separated });
    assert.deepEqual([state.cart.length, !!$('.modal')], [1, false]);
    // The floor and the toast still have to tell of the split, as it did take place.
    assert.ok(state.posData!.orders.some(({ grand_total }) => grand_total === 15_000));
    assert.match(toasts().at(-1)!, /Separate bill M-104 created/);
    globalThis.NalvoCheckoutSplit = undefined;
  });

  // The dot is read according to the unit: for grams it separates thousands, giving 1250, and for
  // kilograms it is a decimal point, giving 1.25. Reading both alike would make one of them wrong
  // by a factor of a thousand.
  test('has weights corrected as they were typed: "1.250" g are more than a kilo', async t => {
    const sent = answerRegister(t, { 'PATCH /api/orders/101/lines': { data: bill() } });
    openPlacedOrderItems(bill({ lines: [line(1, { sale_unit: 'g' }), line(2, { sale_unit: 'kg' })] }));
    const form = $<HTMLFormElement>('#placed-items-form')!;
    for (const quantity of $$<HTMLInputElement>('[name="quantity"]', form)) quantity.value = '1.250';
    form.requestSubmit();
    await settle();
    assert.deepEqual((sent[0]!.body as { lines: object }).lines, [
      { id: 1, quantity: 1250 },
      { id: 2, quantity: 1.25 },
    ]);
  });

  // Changes both rows in one form before saving. The form sends nothing while no quantity differs,
  // and the save button changes its wording as soon as every line stands at 0.
  test('has its quantities edited together', async t => {
    const sent = answerRegister(t, { 'PATCH /api/orders/101/lines': { data: bill() } });
    openPlacedOrderItems(state.cashierTableOrder!);
    const form = $<HTMLFormElement>('#placed-items-form')!;
    const [first, second] = $$<HTMLInputElement>('[name="quantity"]', form);
    // Presses a button in the given row: "1" and "-1" are steps, and "remove" sets the quantity to
    // 0.
    const press = (row: number, step: string) =>
      $$<HTMLButtonElement>('.placed-item', form)[row]!.querySelector<HTMLElement>(`[data-step="${step}"]`)!.click();
    form.requestSubmit();
    press(0, 'remove');
    // Already at 0 after the removal, so a further step down must not make it negative.
    press(0, '-1');
    // In floating point 1.1 minus 1 is 0.10000000000000009. The field must show 0,1, with the
    // decimal comma used on screen.
    second!.value = '1.1';
    press(1, '-1');
    assert.equal(second!.value, '0,1');
    press(1, 'remove');
    const button = $('#save-placed-items')!;
    assert.deepEqual([first!.value, button.textContent], ['0', 'Cancel order']);
    press(1, '1');
    assert.deepEqual([second!.value, button.textContent], ['1', 'Save changes']);
    // Keeps the text node of the button. The change event repeats the same wording and must leave
    // this very node in place: leaving a field by pressing the button fires such an event, and
    // replacing the node in the middle of a press could lose the click.
    const pressed = button.firstChild;
    second!.dispatchEvent(new Event('change', { bubbles: true }));
    assert.ok(button.firstChild === pressed);
    form.requestSubmit();
    await settle();
    assert.deepEqual((sent[0]!.body as { lines: object }).lines, [
      { id: 1, quantity: 0 },
      { id: 2, quantity: 1 },
    ]);
    assert.deepEqual(toasts(), ['No changes to save.', 'Order items updated.']);

    // With every line removed, saving leads to cancelling the whole bill instead of sending a
    // revision with nothing but zeros.
    openPlacedOrderItems(state.cashierTableOrder!);
    for (const control of $$('[data-step="remove"]')) control.click();
    $<HTMLFormElement>('#placed-items-form')!.requestSubmit();
    assert.equal(cancelled(), 'M-101');
  });

  // The changed bill comes back without its two promotions. One offer has ended for good, and the
  // cashier must be told what that costs. The other is still running and could apply again once
  // the bill grows, so it is not mentioned.
  test('that is changed after a happy hour says what it loses, but not of an offer that it is too small for now', async t => {
    const offer = { enabled: 1, auto_apply: 1, applies_outlet: 1 } as const;
    // Offer 5 ended long ago, with an end time of 1. Offer 6 has no end but needs 1,000,000, which
    // this bill does not reach.
    const offers = [
      { ...offer, id: 5, name: 'Pagi Hemat', valid_to: 1 },
      { ...offer, id: 6, name: 'Paket Besar', minimum_spend: 1_000_000 },
    ];
    // The row's own id differs from the id of the offer, 95 against 5, so looking up an offer by
    // the wrong one finds nothing.
    const promotions = offers.map(({ id, name }) => ({ id: id + 90, promotion_id: id, name, discount_amount: 13_800 }));
    answerRegister(t, {
      'PATCH /api/orders/101/lines': { data: bill({ promotions: [], update_time: 78 }) },
      'GET /api/promotions': { data: offers },
    });
    await revisePlacedOrder(bill({ promotions }), [{ id: 1, quantity: 1 }], null, 'Order items updated.');
    await settle();
    assert.deepEqual(toasts().toSorted(), [
      'Order items updated.',
      'Pagi Hemat has ended. This bill loses its Rp13.800.',
    ]);
  });

  test('has stickers for what it got on top, and for nothing else', async t => {
    const stickers: unknown[] = [];
    connectAllBut({
      print: {
        openReceipt: (_id, type, _auto, _popup, _lines, { orderSnapshot } = {}) => {
          if (type === 'label') stickers.push(orderSnapshot!.lines.map(({ id, quantity }) => [id, quantity]));
          return null;
        },
      },
    });
    const changes = [
      { line_id: 1, delta: 3 },
      { line_id: 3, delta: -1 },
    ];
    const lines = [line(1, { quantity: 5 }), line(2), line(3, { quantity: 1 })];
    const kitchen_revision = { type: 'change' as const, changes };
    const reply = bill({ lines, kitchen_revision, kitchen_print: { mode: 'queued' } });
    answerRegister(t, { 'PATCH /api/orders/101/lines': { data: reply } });
    // With the rule off the first round must print no stickers. The single entry at the end
    // therefore belongs to the second round.
    for (const auto_item_label_after_place of [false, true]) {
      const print_rules = { auto_item_label_after_place };
      state.cashierProfile = { ...state.posData!.cashierProfile, print_rules };
      openPlacedOrderItems(state.cashierTableOrder!);
      $('[data-step="1"]')!.click();
      $<HTMLFormElement>('#placed-items-form')!.requestSubmit();
      await settle();
    }
    assert.deepEqual(stickers, [[[1, 3]]]);
  });

  // The kitchen's plan is held back on purpose. The ticket panel must already show the new total
  // of 77,000 while that request is still open, so a slow kitchen step does not leave old figures
  // on screen.
  test('stands on the ticket as it was edited before the kitchen has its tickets', async t => {
    const changes = [{ line_id: 1, item_id: 1, delta: 1 }];
    const more = {
      grand_total: 77_000,
      kitchen_revision: { type: 'change', changes },
      update_time: 78,
    } as Partial<Order>;
    let answerPlan = () => {};
    // Stays open until `answerPlan` is called below.
    const plan = new Promise<object>(done => (answerPlan = () => done({ data: { enabled: true, jobs: [] } })));
    answerRegister(t, {
      'PATCH /api/orders/101/lines': { data: bill(more) },
      'POST /api/orders/101/kitchen-revision-plan': () => plan,
    });
    // A window that opens, unlike the blocked one of the other tests, so that printing gets as far
    // as asking for the plan.
    globalThis.open = () => ({ closed: false, close: () => {} }) as Window;
    Object.assign(state, { editingOrderId: 101, posView: 'catalog' });
    draw($('#main-content')!, html`<div id="cart-panel"></div>`);
    openPlacedOrderItems(state.order!);
    $('[data-step="1"]')!.click();
    $<HTMLFormElement>('#placed-items-form')!.requestSubmit();
    await settle();
    assert.match($('#cart-panel .existing-order')!.textContent, /77\.000/);
    assert.equal($('#cart-panel .line-choices'), null, 'a dish without choices has no empty line below it');
    // Lets the waiting print work end within this test instead of running into the next one.
    answerPlan();
    await settle();
    state.editingOrderId = null;
  });

  // The cashier turns to something else while the change is under way. The reply may update the
  // floor's list, but not the chosen bill, the ticket's table or the dialog that is open by then.
  test('that the cashier has left keeps out of what they are doing when its change arrives', async t => {
    const other = bill({ id: 102, table_id: 12, table_ids: [12] });
    // Runs inside the reply, so the switch happens exactly between sending the request and
    // receiving its answer. It closes the old dialog, chooses another bill or none, and opens a
    // payment.
    const leaveFor = (chosen: Order | null, reply: Order) => () => {
      closeModal();
      Object.assign(state, { cashierTableOrder: chosen, order: chosen });
      state.cartMeta = { ...emptyCartMeta(), table_id: '12' };
      modal({ title: 'Payment', body: html`` });
      return { data: reply };
    };
    const shown = () => [state.cashierTableOrder, state.order, state.cartMeta.table_id, $('.modal h2')?.textContent];
    // Firing sends its request directly, while the change of the head goes out only once its form
    // is submitted.
    const changes: [operation: string, request: string, form?: string][] = [
      ['fire', 'POST /api/orders/101/fire-all'],
      ['change', 'PATCH /api/orders/101', '#bill-change-form'],
    ];
    // Eight cases: two operations, with another bill or none chosen, and with a reply that stays
    // at the table or leaves it. The last matters because a bill that leaves the floor would
    // normally clear the ticket.
    for (const [operation, request, form] of changes)
      for (const chosen of [other, null])
        for (const channel of ['dine_in', 'pickup'] as const) {
          // Starts each case from the same shown bill, since the one before has moved away from
          // it.
          state.cashierTableOrder = state.order = bill();
          answerRegister(t, { [request]: leaveFor(chosen, bill({ channel, update_time: 78 })) });
          await runPlacedOrderOperation(operation, 101);
          if (form) $<HTMLFormElement>(form)!.requestSubmit();
          await settle();
          assert.deepEqual(shown(), [chosen, chosen, '12', 'Payment'], `${operation} ${channel}`);
          assert.equal(state.posData!.orders[0]!.update_time, 78);
        }
  });

  // The open ticket adds to bill 102 while bill 101 is edited beside it. Saving 101 must not put
  // it in the place of 102, or the dishes in the cart would end up on the wrong bill.
  test('is changed beside a ticket that adds to another bill, and that one keeps its own', async t => {
    answerRegister(t, { 'PATCH /api/orders/101/lines': { data: bill({ update_time: 78 }) } });
    const other = bill({ id: 102 });
    const cart = [{ name: 'Kopi', quantity: 1, unitPrice: 1 }];
    Object.assign(state, { cart, editingOrderId: 102, order: other, cashierTableOrder: null });
    openPlacedOrderItems(bill());
    $('[data-step="1"]')!.click();
    $<HTMLFormElement>('#placed-items-form')!.requestSubmit();
    await settle();
    assert.deepEqual([state.order, state.cashierTableOrder, toasts()], [other, null, ['Order items updated.']]);
    // Closing the floor's bill must not take away the one the ticket adds to either.
    await closeTableOrder();
    assert.equal(state.order, other);
    Object.assign(state, { cart: [], editingOrderId: null });
  });

  test('keeps its quantities once money or stock has moved', () => {
    // The first case is the plain bill, which may be edited. Each of the others differs from it in
    // one respect: money received, a payment on record, stock already deducted, an id made on the
    // device, a store other than 7, or no lines.
    const cases: [Partial<Order>, boolean][] = [
      [{}, true],
      [{ paid_total: 1 }, false],
      [{ payments: [{ status: 'paid' }] as Order['payments'] }, false],
      [{ inventory_deducted: true }, false],
      [{ id: -4 }, false],
      [{ store_id: 8 }, false],
      [{ lines: [] }, false],
    ];
    for (const [more, editable] of cases)
      assert.equal(placedOrderItemsEditable(bill(more)), editable, JSON.stringify(more));
  });

  // A pending bill has no plan from the service, so the register works out the tickets from its
  // printer settings. A change follows the rule for automatic tickets, but a cancellation is
  // printed even with that rule off.
  test('tells the kitchen by itself while the service is away', async () => {
    const plan = { name: 'Dapur', type: 'builtin' };
    // The first printer gives a ticket with both lines and then one for each line; the second
    // takes dish 2 only. That makes four calls: 1,2, then 1, then 2, and 2 again on the other
    // printer.
    const kitchen = [
      { ...plan, id: 'all', print_separately: true, print_total_order: true },
      { ...plan, id: 'second', item_ids: [2] },
    ];
    const profile = (auto_kitchen_ticket_after_approval: boolean) =>
      ({ printers: { kitchen }, print_rules: { auto_kitchen_ticket_after_approval } }) as unknown as CashierProfile;
    const changes = [1, 2].map(id => ({ line_id: id, item_id: id, delta: -1 }));
    const change = bill({ offline_pending: true, kitchen_revision: { type: 'change', changes } });
    state.posData!.cashierProfile = profile(true);
    await printKitchenRevision(change, null);
    assert.deepEqual(calls, ['kitchen on all: 1,2', 'kitchen on all: 1', 'kitchen on all: 2', 'kitchen on second: 2']);
    calls = [];
    state.posData!.cashierProfile = profile(false);
    await printKitchenRevision(change, null);
    assert.deepEqual(calls, []);
    await printKitchenRevision({ ...change, kitchen_revision: { type: 'cancellation', changes } }, null);
    assert.equal(calls[0], 'kitchen-cancellation on all: 1,2');
  });

  // Distinguishes two failures of the plan. If the connection is gone, the register prints by
  // itself and says nothing. If the service refuses, it must not print on its own, and the cashier
  // is told the reason.
  test('tells the kitchen by itself when the line is cut right after a change', async t => {
    const kitchen = [{ id: 'all', name: 'Dapur', type: 'usb' }];
    const print_rules = { auto_kitchen_ticket_after_approval: true };
    state.cashierProfile = { printers: { kitchen }, print_rules } as unknown as CashierProfile;
    state.posData!.cashierProfile = state.cashierProfile;
    Object.assign(globalThis, { POSBridge: { isAvailable: true }, NalvoPrint: {} });
    t.after(() => Object.assign(globalThis, { POSBridge: undefined, NalvoPrint: undefined }));
    const kitchen_revision = { type: 'change' as const, changes: [{ line_id: 1, item_id: 1, delta: -1 }] };
    // Replaced halfway through, so the same route first fails to connect and then refuses.
    let answer: () => unknown = () => Promise.reject(new TypeError('Failed to fetch'));
    answerRegister(t, { 'POST /api/orders/101/kitchen-revision-plan': () => answer() as object });
    await printKitchenRevision(bill({ kitchen_revision }), null);
    assert.deepEqual([calls, toasts()], [['kitchen on all: 1'], []]);
    answer = () => refused(403, 'FORBIDDEN', 'Not for you.');
    await printKitchenRevision(bill({ kitchen_revision }), null);
    assert.deepEqual(
      [calls.length, toasts()],
      [1, ['Order saved. Kitchen ticket could not be prepared. Not for you.']],
    );
  });

  // With a kitchen printer of its own, the register needs no plan from the service. A change and a
  // cancellation go to the same printer and differ only in the type of ticket.
  test("tells the kitchen of changes on the register's own printer, where that prints its tickets", async () => {
    ownPrinter = { id: 'k', name: 'Dapur', type: 'usb' };
    state.cashierProfile = { print_rules: { auto_kitchen_ticket_after_approval: true } } as CashierProfile;
    const changes = [{ line_id: 1, delta: -1 }];
    for (const type of ['change', 'cancellation'] as const)
      await printKitchenRevision(bill({ kitchen_revision: { type, changes } }), null);
    assert.deepEqual(calls, ['kitchen on Dapur: 1', 'kitchen-cancellation on Dapur: 1']);
  });

  // Two jobs need two windows with different names, because opening the same name again would
  // replace the first ticket by the second. Further rounds cover a failed ticket, a plan that is
  // switched off and blocked pop-ups.
  test('in a browser, prints each kitchen ticket in a window of its own', async t => {
    const selection = { type: 'change' as const, changes: [{ line_id: 1, delta: -1 }] };
    const jobs = ['bar', 'dapur'].map(route_id => ({ route_id, selection }));
    const windows: { name: string; sent: unknown[]; closed: boolean }[] = [];
    window.open = (_address, name) => {
      const opened = { name: name!, sent: [] as unknown[], closed: false };
      const page = {
        location: {
          pathname: '/receipt.html',
          // Going to an address counts as loading at once. Assigning to `location` as a whole
          // would not be noticed, only setting its `href`.
          set href(_address: string) {
            Object.assign(opened, { document: { readyState: 'complete' } });
          },
        },
        document: { readyState: 'complete' },
        postMessage: (message: { data: unknown }) => opened.sent.push(message.data),
        close: () => (opened.closed = true),
      };
      windows.push(opened);
      // Returns the recorded object itself, so that closing the window or sending to it can be
      // seen in `windows`. The setter survives the copying, because `Object.assign` takes over
      // `location` as a reference.
      return Object.assign(opened, page) as unknown as Window;
    };
    const order = bill({ kitchen_revision: selection });
    const plan = (data: object) => ({
      'POST /api/orders/101/kitchen-revision-plan': { data },
      'GET /api/orders/101/receipt': { data: 'ticket' },
    });
    answerRegister(t, plan({ enabled: true, jobs }));
    await printKitchenRevision(order, null);
    await new Promise(done => setTimeout(done, 60));
    assert.deepEqual(
      windows.map(({ name, sent }) => [name, sent]),
      [
        ['nalvo-kitchen-change', ['ticket']],
        ['nalvo-kitchen-change-2', ['ticket']],
      ],
    );
    // Marks both windows as gone, so the next round starts with new ones at positions 2 and 3.
    for (const opened of windows) opened.closed = true;

    // The first ticket fails and the second arrives. Only the window without a ticket may close,
    // and the failure is reported once.
    const replies = [refused(500, 'FAILED', 'No ticket.'), { data: 'ticket' }];
    answerRegister(t, { ...plan({ enabled: true, jobs }), 'GET /api/orders/101/receipt': () => replies.shift()! });
    await printKitchenRevision(order, null);
    assert.deepEqual(
      [windows[2]!.closed, windows[3]!.closed, toasts()],
      [true, false, ['Order saved. Kitchen ticket could not be prepared. No ticket.']],
    );
    $('#toast-stack')!.textContent = '';
    windows[3]!.closed = true;

    // The window is opened before the plan is known, so with printing switched off it has to be
    // closed again, without a message.
    answerRegister(t, plan({ enabled: false, jobs: [] }));
    await printKitchenRevision(order, null);
    assert.deepEqual([windows[4]!.closed, toasts()], [true, []]);
    // From here on pop-ups are blocked. The cashier is asked to allow them, as the ticket cannot
    // be shown.
    window.open = () => null;
    await printKitchenRevision(order, null);
    assert.deepEqual(toasts(), ['Allow pop-ups so the kitchen change ticket can print.']);
  });
});

/*
 * Checks which kitchen tickets come out, and what the cashier is told, when a placed order is
 * printed by the service's plan, by the register's own plans or on its own kitchen printer. The
 * tests answer the requests themselves, and openReceipt only writes a short text into `printed`,
 * to be compared together with the toasts. They share the global `state`, which beforeEach fills
 * anew. It resets neither offlineMode nor the dishes already told of, so each test has to mind
 * those itself.
 */
import assert from 'node:assert/strict';
import { after, beforeEach, describe, test } from 'node:test';
import { connectAllBut } from '../../../tools/testing/doubles';
import { answerRequests, refused, toasts } from '../../../tools/testing/main-page';
import { usePage } from '../../../tools/testing/page-globals';
import { registerData, savedOrder } from '../../../tools/testing/register-data';
import { sessionOf } from '../../../tools/testing/session';
import type { CashierProfile, Order, PrinterDevice, PrintPlan } from '../../shared/records';
import { $ } from '../../shell/dom';
import { state } from '../../shell/state';
import { billPrintKey, checkoutBillsPrinted } from '../checkout/printed-bills';
import { placedCopies } from '../ticket/placing/placed-order-prints';
import { printAfterDeed } from './deed-prints';
import { reserveKitchenPrintWindow } from './kitchen-print-routes';
import { printPlacedKitchenLines } from './placed-kitchen-print';

/**
 * The query of the real request, such as option_routes=1, has no part in this key.
 */
const PLAN = 'GET /api/orders/101/kitchen-print-plan';
const missing = (...names: string[]) =>
  `${names.join(', ')} · No kitchen printer is assigned to these items. The order is saved.`;

describe('printing a placed order', () => {
  usePage('<div id="toast-stack"></div>');
  const printed: string[] = [];
  let ownPrinter: PrinterDevice | undefined;

  const plan = (id: string, more: Partial<PrintPlan> = {}) => ({ id, name: id, type: 'usb', ...more }) as PrintPlan;
  const setUp = (kitchen: PrintPlan[], profile: Partial<CashierProfile> = {}) => {
    const printers = { lobby: [plan('till')], kitchen, label: [] };
    const print_rules = { auto_kitchen_ticket_after_approval: true };
    // What `profile` has replaces a whole field: `print_rules: {}` takes the kitchen rule away as
    // well.
    state.cashierProfile = { behavior: {}, printers, print_rules, ...profile };
  };

  beforeEach(() => {
    printed.length = 0;
    ownPrinter = undefined;
    connectAllBut({
      devices: { registerKitchenPrinter: () => ownPrinter, registerReceiptPrinter: () => undefined },
      print: {
        // An entry reads type, order, 'now', lines, then plan or printer. Empty parts drop out, so
        // a ticket of the whole order shows no lines: 'kitchen 101 now bar'.
        openReceipt: (id, type, now, _popup, lines = [], { routeId, printerName } = {}) => {
          printed.push([type, id, now && 'now', lines.join('+'), routeId ?? printerName].filter(Boolean).join(' '));
          return null;
        },
      },
    });
    Object.assign(state, { boot: sessionOf(), storeId: 7, route: 'pos', posData: registerData() });
    setUp([plan('grill')]);
    $('#toast-stack')!.textContent = '';
  });
  after(() => {
    Object.assign(state, { boot: null, storeId: null, route: 'dashboard', posData: null, cashierProfile: null });
    state.offlineMode.active = false;
  });

  const printLines = (...lineIds: number[]) => printAfterDeed({ id: 101 }, { lineIds });

  test('the service says where; a brief outage is asked about again, a refusal is told', async t => {
    // The job for the bar lacks line_ids, which papersOf takes as the whole order.
    const jobs = { data: { jobs: [{ route_id: 'grill', line_ids: [1] }, { route_id: 'bar' }] } };
    // The first deed uses two answers: 503 is a brief outage, so readPlan asks once more and gets
    // the jobs. The second deed gets the 400, which isn't asked about again. That makes three
    // requests.
    const answers = [refused(503, 'AWAY'), jobs, refused(400, 'NO_PLAN', 'No plan.')];
    const sent = answerRequests(t, { [PLAN]: () => answers.shift()! });
    await printLines(1);
    assert.deepEqual(printed, ['kitchen 101 now 1 grill', 'kitchen 101 now bar']);
    await printLines(1);
    assert.deepEqual(toasts(), ['Order saved. Kitchen ticket could not be prepared. No plan.']);
    assert.equal(sent.length, 3);
  });

  test('each plan has its ticket, whole, also beside another one of the same printer', async t => {
    setUp(['food', 'drinks'].map((id, place) => plan(id, { printer_id: 'grill', category_ids: [place + 1] })));
    const tickets = { food: [1011], drinks: [1011, 2] };
    const jobs = Object.entries(tickets).map(([route_id, line_ids]) => ({ route_id, line_ids }));
    // 500 isn't among the brief outages, so the second round asks just once and then goes by the
    // register's own plans.
    const answers = [{ data: { jobs } }, refused(500, 'DOWN')];
    answerRequests(t, { [PLAN]: () => answers.shift()! });
    const [line] = savedOrder().lines;
    const meal = { ...line!, item_id: null, combo_id: 3 };
    const bill = savedOrder({ lines: [meal, { ...line!, id: 2, category_id: 2 }] });
    const each = ['kitchen 101 now 1011 food', 'kitchen 101 now 1011+2 drinks'];
    for (const _way of ['by the service', 'by itself']) {
      await printAfterDeed(bill, { lineIds: [1011, 2] });
      assert.deepEqual(printed.splice(0), each);
    }
  });

  test('while the service can’t say where, the register goes by its own plans', async t => {
    answerRequests(t, { [PLAN]: refused(500, 'DOWN') });
    const bill = savedOrder();
    await printAfterDeed(bill, { lineIds: [1011] });
    assert.deepEqual([printed, toasts()], [['kitchen 101 now 1011 grill'], []]);
  });

  test('the kitchen gets its ticket when the cashier has gone on to the office meanwhile', async t => {
    answerRequests(t, {
      [PLAN]: () => {
        // The page changes while the answer is on its way. That must not count as another owner,
        // or ticketsOfService would drop the jobs.
        state.route = 'dashboard';
        return { data: { jobs: [{ route_id: 'grill', line_ids: [1011] }] } };
      },
    });
    await printAfterDeed(savedOrder(), { lineIds: [1011] });
    assert.deepEqual(printed, ['kitchen 101 now 1011 grill']);
  });

  test('nothing prints for an outlet that the cashier has left, or where nobody wants it', async t => {
    const sent = answerRequests(t, {
      [PLAN]: () => {
        // Another outlet does count: the owner check after the reply fails, and the job is
        // dropped.
        state.storeId = 8;
        return { data: { jobs: [{ route_id: 'grill' }] } };
      },
    });
    await printLines(1);
    // Without the rule findTickets returns before it asks, so the count of requests stays at 1.
    setUp([plan('grill')], { print_rules: {} });
    await printLines(1);
    assert.deepEqual([printed, sent.length], [[], 1]);
  });

  test('without the service the register finds the plans, the whole order last', async () => {
    state.offlineMode.active = true;
    const lines = [1, 2, 3].map(id => ({
      id,
      item_id: id,
      item_name: `Dish ${id}`,
      quantity: 1,
      unit_price: 1,
      line_total: 1,
    }));
    state.posData!.orders = [savedOrder({ lines: [...lines, { ...lines[0]!, id: 4, kitchen_hold: true }] })];
    setUp([plan('grill', { print_separately: true, print_total_order: true }), plan('bar', { item_ids: [2] })]);
    await printLines(1, 2, 3, 4);
    // print_separately gives a ticket for each line and print_total_order one more with all of
    // them, which jobsOfPlan asks to have last.
    const each = ['1', '2', '3', '1+2+3'].map(ids => `kitchen 101 now ${ids} grill`);
    assert.deepEqual(printed.splice(0), [...each, 'kitchen 101 now 2 bar']);

    setUp([plan('bar', { item_ids: [2] })]);
    await printLines(1);
    await printLines(1);
    assert.deepEqual(toasts(), [missing('Dish 1')]);
    $('#toast-stack')!.textContent = '';
    // Dish 1 was named before and dish 2 goes to the bar, which leaves only dish 3 as news.
    // Clearing the toasts doesn't clear what page.unprintedDishes remembers.
    await printLines(1, 2, 3);
    await printLines(1);
    assert.deepEqual([printed, toasts()], [['kitchen 101 now 2 bar'], [missing('Dish 3')]]);
    state.offlineMode.active = false;
  });

  test('a dish that the service sends to no printer is named once, also when others print again', async t => {
    const [line] = savedOrder().lines;
    const bill = savedOrder({ lines: [line!, { ...line!, id: 2, item_name: 'Klepon' }] });
    answerRequests(
      t,
      { [PLAN]: { data: { jobs: [{ route_id: 'grill', line_ids: [1011] }] } } },
      { 'GET /api/orders/101': { data: bill } },
    );
    for (const _time of ['first', 'second']) {
      await printLines(1011, 2);
      // ticketsOfService doesn't wait for the bill from which it takes the names, so the toast may
      // come after the tickets.
      await new Promise(done => setTimeout(done, 5));
    }
    const ticket = 'kitchen 101 now 1011 grill';
    assert.deepEqual([printed, toasts()], [[ticket, ticket], [missing('Klepon')]]);
  });

  test('dishes that are held print nothing, and nobody is told to set up printers for them', async () => {
    state.offlineMode.active = true;
    // Notices are remembered by outlet. Nothing has been told in this one yet, so the silence
    // isn't due to an earlier notice.
    state.storeId = 8;
    const bill = savedOrder();
    const held = { ...bill, lines: bill.lines.map(line => ({ ...line, kitchen_hold: true })) };
    state.posData!.orders = [held];
    for (const printer of [undefined, { id: 'k', name: 'Dapur', type: 'usb' } as PrinterDevice]) {
      ownPrinter = printer;
      await printAfterDeed(held, { lineIds: [1011] });
    }
    // What had its stickers before gets none when a held dish joins it.
    state.cashierProfile!.print_rules.auto_item_label_after_place = true;
    const lines = [...bill.lines, { ...bill.lines[0]!, id: 1012, kitchen_hold: true }];
    // Under another mode the empty list would stand for every line of the bill. 'held' makes
    // newLines return none and counts the tickets as done.
    await printPlacedKitchenLines({ ...bill, lines, kitchen_print: { mode: 'held', line_ids: [] } }, null);
    assert.deepEqual([printed, toasts()], [[], []]);
    state.offlineMode.active = false;
  });

  test("an outlet without plans prints on the register's own kitchen printer, each line once", async () => {
    ownPrinter = { id: 'k', name: 'Dapur', type: 'usb' };
    // 3 is taken once and 0 is dropped, while -2 stays: an id only has to be a safe integer other
    // than 0.
    await printLines(3, 3, 0, -2);
    assert.deepEqual(printed, ['kitchen 101 now 3+-2 Dapur']);
  });

  test('a browser opens the window ahead only where it will print by itself', t => {
    const opened: unknown[] = [];
    globalThis.open = (_address, name) => {
      opened.push(name);
      return null;
    };
    t.after(() => Reflect.deleteProperty(globalThis, 'open'));
    reserveKitchenPrintWindow();
    setUp([plan('grill', { type: 'lan' })]);
    reserveKitchenPrintWindow();
    assert.deepEqual(opened, ['nalvo-kitchen-pending']);
  });

  test('a bill and its checker copy print once, until the bill changes', () => {
    const rules = { auto_cashier_bill_after_place: true, auto_order_bill_after_place: true };
    setUp([], { print_rules: rules, checker_mode: true });
    const bill = savedOrder();
    const copies = (order: Order, hold = false) => placedCopies(order, hold);
    // A held order gets no copies and isn't noted as printed either: the next call still gives
    // both.
    assert.deepEqual(copies(bill, true), []);
    assert.deepEqual([copies(bill), copies(bill)], [['bill', 'checker'], []]);
    assert.ok(checkoutBillsPrinted.has(billPrintKey(bill)));
    assert.deepEqual(copies({ ...bill, grand_total: 1 }), ['bill', 'checker']);
    for (const other of [{ status: 'paid' }, { store_id: 8 }] as const)
      assert.deepEqual(copies({ ...bill, ...other }), []);
    // The layout can switch the checker copy off. The total has to change once more here, as a
    // bill that has printed would give nothing.
    state.posData!.offlineViews!.receiptProfile = { layout: { templates: { lobby: { checker: false } } } };
    assert.deepEqual(copies({ ...bill, grand_total: 2 }), ['bill']);
  });
});

/*
 * Follows a placed order to the printers, with the service, the devices and openReceipt replaced
 * by doubles. A ticket that would open becomes a short text in `printed`, so the tests compare
 * texts for what printed and toasts for what the cashier was told. Some tickets outlive their
 * page: they rest as rows in the page's storage until finishDuePrints takes them up. beforeEach
 * renews the session, the profile and the register's data, but neither the kept rows nor the
 * offline mode, so a test that touches those has to tidy up itself.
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
import { pageStorage } from '../../shell/page-storage';
import { state } from '../../shell/state';
import { billPrintKey, checkoutBillsPrinted } from '../checkout/printed-bills';
import { placedCopies } from '../ticket/placing/placed-order-prints';
import { finishDuePrints } from './deed-prints';
import { countDuePrints } from './due-prints';
import { printKitchenRoutes, reserveKitchenPrintWindow } from './kitchen-print-routes';
import { printForKitchen, printPlacedKitchenLines } from './placed-kitchen-print';

const PLAN = 'GET /api/orders/101/kitchen-print-plan';
const MISSING = 'No kitchen printer is assigned to these items. The order is saved.';

describe('printing a placed order', () => {
  usePage('<div id="toast-stack"></div>');
  const printed: string[] = [];
  let ownPrinter: PrinterDevice | undefined;

  const plan = (id: string, more: Partial<PrintPlan> = {}) => ({ id, name: id, type: 'usb', ...more }) as PrintPlan;
  // The profile is spread last, so what it names replaces the default whole: `{ print_rules: {} }`
  // takes away the automatic ticket.
  const setUp = (kitchen: PrintPlan[], profile: Partial<CashierProfile> = {}) => {
    const printers = { lobby: [plan('till')], kitchen, label: [] };
    const print_rules = { auto_kitchen_ticket_after_approval: true };
    state.cashierProfile = { behavior: {}, printers, print_rules, ...profile };
  };

  beforeEach(() => {
    printed.length = 0;
    ownPrinter = undefined;
    connectAllBut({
      devices: { registerKitchenPrinter: () => ownPrinter, registerReceiptPrinter: () => undefined },
      print: {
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

  test('the service says where; a brief outage is asked about again, a refusal is not', async t => {
    const jobs = { data: { jobs: [{ route_id: 'grill', line_ids: [1] }, { route_id: 'bar' }] } };
    // Used up in turn: the first call takes the 503 and the jobs, the second the 400, which makes
    // three requests in all.
    const answers = [refused(503, 'AWAY'), jobs, refused(400, 'NO_PLAN', 'No plan.')];
    const sent = answerRequests(t, { [PLAN]: () => answers.shift()! });
    assert.equal((await printKitchenRoutes(101, [1]))?.length, 2);
    assert.deepEqual(printed, ['kitchen 101 now 1 grill', 'kitchen 101 now bar']);
    await assert.rejects(printKitchenRoutes(101), { message: 'No plan.' });
    assert.equal(sent.length, 3);
  });

  test('a ticket whose page went away before the service said where is printed by the next page, once', async t => {
    const jobs = { data: { jobs: [{ route_id: 'grill', line_ids: [1011] }] } };
    // No answer ever comes, so the ticket stays in the hand of this page and its row stays kept.
    answerRequests(t, { [PLAN]: () => new Promise(() => {}) });
    void printForKitchen(savedOrder(), [1011]);
    await new Promise(done => setTimeout(done, 20));
    const storage = pageStorage();
    const kept = storage.getItem('kuvo.kitchen-tickets-due')!;
    // The ids in hand live on in the module, and takeDuePrints skips them. A new id makes the row
    // look like one from another page.
    storage.setItem('kuvo.kitchen-tickets-due', kept.replace(/"id":"[^"]+"/, '"id":"of another page"'));
    answerRequests(t, { [PLAN]: jobs });
    // In outlet 8 the row has another owner and must stay untouched.
    state.storeId = 8;
    finishDuePrints();
    state.storeId = 7;
    for (let page = 0; page < 2; page++) {
      finishDuePrints();
      await new Promise(done => setTimeout(done, 20));
    }
    assert.deepEqual(printed, ['kitchen 101 now 1011 grill']);
  });

  test('a page that goes away as the service says where leaves the ticket to the next one, whole', async t => {
    t.mock.timers.enable({ apis: ['setTimeout'] });
    answerRequests(t, {
      [PLAN]: () => {
        // The ticket was noted before the service was asked, so the listener is there and the page
        // counts as leaving when the jobs arrive.
        dispatchEvent(new Event('beforeunload'));
        return { data: { jobs: [{ route_id: 'grill', line_ids: [1011] }] } };
      },
    });
    await printForKitchen(savedOrder(), [1011]);
    assert.deepEqual([printed, countDuePrints()], [[], 1]);
    // Ends the leaving state, which would otherwise last into the tests that follow, as the mocked
    // timer goes with this test.
    t.mock.timers.tick(2000);
    pageStorage().removeItem('kuvo.kitchen-tickets-due');
  });

  test('a ticket is tried again until it is known where to print, and given up with a word after an hour', async t => {
    t.mock.timers.enable({ apis: ['Date', 'setTimeout'], now: 9e12 });
    const jobs = { data: { jobs: [{ route_id: 'grill', line_ids: [1011] }] } };
    // Several turns of the unmocked setImmediate let the promises between two timers settle.
    const pass = async (ms: number) => {
      t.mock.timers.tick(ms);
      for (let round = 0; round < 5; round++) await new Promise(setImmediate);
    };
    // Stands for what the page before kept: its id is in nobody's hand, and its owner is the
    // person with the outlet. It replaces all rows kept so far.
    const left = (id: string, time: number) => {
      const ticket = {
        id,
        orderId: 101,
        lineIds: [1011],
        orderNumber: 'M-101',
        owner: `${state.boot!.user.id}.7`,
        time,
      };
      pageStorage().setItem('kuvo.kitchen-tickets-due', JSON.stringify([ticket]));
      finishDuePrints();
    };
    const { cashierProfile } = state;
    // Without a profile printDue never answers true, so the first try ends in the wait of ten
    // seconds.
    state.cashierProfile = null;
    left('early', 9e12);
    await pass(0);
    state.cashierProfile = cashierProfile;
    answerRequests(t, { [PLAN]: refused(500, 'DOWN') });
    await pass(10_000);
    assert.deepEqual([printed, countDuePrints()], [[], 1]);
    answerRequests(t, { [PLAN]: jobs });
    await pass(10_000);
    assert.deepEqual([printed, countDuePrints()], [['kitchen 101 now 1011 grill'], 0]);
    // The clock stands 20 seconds past 9e12, which makes the ticket 3,720,000 ms old, over the
    // limit of 3,600,000. finish looks at the age first, so it is given up without asking for the
    // plan.
    left('old', 9e12 - 3_700_000);
    await pass(0);
    assert.match(toasts().join(), /never got its ticket of M-101/);
    assert.equal(countDuePrints(), 0);
  });

  test('while the service can’t say where, the register goes by its own plans', async t => {
    answerRequests(t, { [PLAN]: refused(500, 'DOWN') });
    const bill = savedOrder();
    // The bill brings its lines, and only with them can printAfterDeed turn to printByOwnPlans. As
    // that prints, no failure is told.
    await printForKitchen(bill, [1011]);
    assert.deepEqual([printed, toasts()], [['kitchen 101 now 1011 grill'], []]);
  });

  test('the kitchen gets its ticket when the cashier has gone on to the office meanwhile', async t => {
    answerRequests(t, {
      [PLAN]: () => {
        state.route = 'dashboard';
        return { data: { jobs: [{ route_id: 'grill', line_ids: [1011] }] } };
      },
    });
    await printForKitchen(savedOrder(), [1011]);
    assert.deepEqual(printed, ['kitchen 101 now 1011 grill']);
  });

  test('nothing prints for an outlet that the cashier has left, or where nobody wants it', async t => {
    const sent = answerRequests(t, {
      [PLAN]: () => {
        state.storeId = 8;
        return { data: { jobs: [{ route_id: 'grill' }] } };
      },
    });
    assert.equal(await printKitchenRoutes(101), null);
    setUp([plan('grill')], { print_rules: {} });
    // Without the rule the result is an empty list rather than null, and the count of 1 shows that
    // the service wasn't asked again.
    assert.deepEqual([await printKitchenRoutes(101), printed, sent.length], [[], [], 1]);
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
    // grill takes every dish, one ticket each and then all three together; bar takes only item 2.
    setUp([plan('grill', { print_separately: true, print_total_order: true }), plan('bar', { item_ids: [2] })]);
    await printKitchenRoutes(101);
    const each = ['1', '2', '3', '1+2+3'].map(ids => `kitchen 101 now ${ids} grill`);
    assert.deepEqual(printed.splice(0), [...each, 'kitchen 101 now 2 bar']);

    setUp([plan('bar', { item_ids: [2] })]);
    await printKitchenRoutes(101, [1]);
    await printKitchenRoutes(101, ['1']);
    assert.deepEqual(toasts(), [MISSING]);
    $('#toast-stack')!.textContent = '';
    await printKitchenRoutes(101);
    await printKitchenRoutes(101, [1]);
    assert.deepEqual([printed, toasts()], [['kitchen 101 now 2 bar'], [MISSING, MISSING]]);
    state.offlineMode.active = false;
  });

  test('a dish that the service sends to no printer is named, also beside others that print', async t => {
    const [line] = savedOrder().lines;
    const bill = savedOrder({ lines: [line!, { ...line!, id: 2, item_name: 'Klepon' }] });
    answerRequests(
      t,
      { [PLAN]: { data: { jobs: [{ route_id: 'grill', line_ids: [1011] }] } } },
      { 'GET /api/orders/101': { data: bill } },
    );
    await printKitchenRoutes(101, [1011, 2]);
    await new Promise(done => setTimeout(done, 5));
    assert.deepEqual([printed, toasts()], [['kitchen 101 now 1011 grill'], [MISSING]]);
  });

  test('dishes that are held print nothing, and nobody is told to set up printers for them', async () => {
    state.offlineMode.active = true;
    state.storeId = 8;
    const bill = savedOrder();
    const held = { ...bill, lines: bill.lines.map(line => ({ ...line, kitchen_hold: true })) };
    state.posData!.orders = [held];
    for (const printer of [undefined, { id: 'k', name: 'Dapur', type: 'usb' } as PrinterDevice]) {
      ownPrinter = printer;
      await printForKitchen(held, [1011]);
    }
    // What had its stickers before gets none when a held dish joins it.
    state.cashierProfile!.print_rules.auto_item_label_after_place = true;
    const lines = [...bill.lines, { ...bill.lines[0]!, id: 1012, kitchen_hold: true }];
    await printPlacedKitchenLines({ ...bill, lines, kitchen_print: { mode: 'held', line_ids: [] } }, null);
    assert.deepEqual([printed, toasts()], [[], []]);
    state.offlineMode.active = false;
  });

  test("an outlet without plans prints on the register's own kitchen printer, each line once", async () => {
    ownPrinter = { id: 'k', name: 'Dapur', type: 'usb' };
    // Strings count as numbers, a repeated line prints once and 0 is dropped, while -2 stays: [3,
    // '3', 0, -2] becomes [3, -2].
    const jobs = await printKitchenRoutes(101, [3, '3', 0, -2]);
    assert.deepEqual([jobs, printed], [[{ line_ids: [3, -2], printer_name: 'Dapur' }], ['kitchen 101 now 3+-2 Dapur']]);
    assert.deepEqual(await printKitchenRoutes(101), []);
  });

  test('a browser opens the window ahead only where it will print by itself', t => {
    const opened: unknown[] = [];
    globalThis.open = (_address, name) => {
      opened.push(name);
      return null;
    };
    t.after(() => Reflect.deleteProperty(globalThis, 'open'));
    // The usb plan of beforeEach opens the window; the lan plan after it opens none, hence one
    // name in the list.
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
    // An order on hold gets no copies and isn't noted as printed, or the next call would answer
    // nothing.
    assert.deepEqual(copies(bill, true), []);
    assert.deepEqual([copies(bill), copies(bill)], [['bill', 'checker'], []]);
    assert.ok(checkoutBillsPrinted.has(billPrintKey(bill)));
    assert.deepEqual(copies({ ...bill, grand_total: 1 }), ['bill', 'checker']);
    for (const other of [{ status: 'paid' }, { store_id: 8 }] as const)
      assert.deepEqual(copies({ ...bill, ...other }), []);
    state.posData!.offlineViews!.receiptProfile = { layout: { templates: { lobby: { checker: false } } } };
    // The new total keeps the bill from counting as printed; only the checker copy is missing, as
    // its template is off.
    assert.deepEqual(copies({ ...bill, grand_total: 2 }), ['bill']);
  });
});

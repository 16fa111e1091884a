/*
 * Runs the print tasks screen on a small test page, with a fake service and a fake list of local
 * jobs. The tests steer both through shared variables, which the fakes read at the moment they are
 * called, so a test may set them after the screen was made. `asked` collects the requests for the
 * tests that count them. Before each test the variables are reset and a new screen is made, and
 * `open` then draws the host, mounts the screen and waits for the reply.
 */
import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { sessionOf } from '../../../tools/testing/session';
import { draw } from '../../shared/page/html';
import type { ListedPrintJob } from '../queue/print-job';
import { PrintTasksScreen, printTasksHost } from './pos-print-tasks';
import type { PrintTask } from './print-task-rows';
import type { PrintTasksContext } from './print-tasks-context';

/**
 * The fake service sends rows without a `source`, yet the screen is expected to mark them as
 * 'Server LAN'.
 */
type ServerTask = Partial<Omit<PrintTask, 'source'>>;

/**
 * The printer's name and its plan's name differ on purpose: a job with route_id 'bar' is expected
 * to read 'Minuman', not 'Bar'.
 */
const PLANS = { lobby: [], label: [], kitchen: [{ id: 'bar', name: 'Bar', plan_name: 'Minuman', type: 'lan' }] };

describe('the print tasks screen', () => {
  usePage('<main></main><div id="modal-root"></div>');
  let screen: PrintTasksScreen;
  let context: PrintTasksContext;
  let asked: string[];
  let server: ServerTask[];
  let jobs: Partial<ListedPrintJob>[];
  let rights: Record<string, boolean>;
  let fails: boolean;

  beforeEach(() => {
    [asked, server, jobs, fails] = [[], [], [], false];
    rights = { orders: true, items: true };
    location.hash = '#pos/print-tasks';
    // Notes the request before it may fail, so failed ones count too. The counts in the reply are
    // fixed and do not follow `server`: the tabs can say there are waiting jobs while the list has
    // none.
    const api = async (address: string, { method = 'GET', body = '' } = {}) => {
      asked.push(`${method} ${address} ${body}`.trim());
      if (fails) throw new Error('No answer.');
      if (address.includes('routing'))
        return {
          data: [
            { name: 'Teh', kind: 'item', coverage: 'assigned', routes: [{ name: 'Minuman', type: 'lan' }] },
            { name: 'Roti', kind: 'item', coverage: 'unassigned', routes: [] },
          ],
          meta: { unassigned: 1, plans: 1 },
        };
      return { data: server, meta: { counts: { pending: 2, printing: 1, failed: 1 } } };
    };
    const state = {
      boot: sessionOf(),
      storeId: 7,
      route: 'pos',
      posView: 'print-tasks',
      offlineMode: { active: false },
      cashierProfile: { printers: PLANS },
    };
    context = {
      state,
      api,
      toast: () => {},
      modal: () => {},
      closeModal: () => {},
      can: (right: string) => rights[right],
      tr: String,
      dateTime: String,
    } as never;
    // Reads `jobs` on each call, so replacing the array in a test is enough.
    globalThis.NalvoPrint = { list: () => jobs } as never;
    screen = new PrintTasksScreen(context);
  });
  // The global would otherwise outlive the test that set it.
  afterEach(() => {
    Reflect.deleteProperty(globalThis, 'NalvoPrint');
  });

  // Waiting for setImmediate lets the promises of the fake service settle, so the reply has been
  // drawn when this returns.
  async function open(): Promise<void> {
    draw(document.querySelector('main')!, printTasksHost());
    screen.mount();
    await new Promise(setImmediate);
  }
  const texts = (selector: string) =>
    [...document.querySelectorAll(selector)].map(({ textContent }) => textContent!.replace(/\s+/g, ' ').trim());
  const press = async (selector: string) => {
    document.querySelector<HTMLElement>(selector)!.click();
    await new Promise(setImmediate);
  };

  test('joins what this register printed with what the service did, newest first', async () => {
    const outputs = [
      { printer_name: 'Dapur', segment_key: 'combined', status: 'sent' },
      { printer_name: 'Bar', segment_key: 'combined', status: 'failed', error: 'No paper' },
    ];
    server = [
      { id: 1, order_id: 5, type: 'kitchen', status: 'failed', create_time: 1, can_retry: true, outputs },
      { id: 2, order_id: 6, order_number: 'S-6', type: 'bill', status: 'sent', create_time: 3, route_id: 'bar' },
    ];
    // Job 'b' has already been retried as 'c', so it stays in the history but is left out of the
    // failed jobs. Job 'd' is a kitchen ticket that needs a selection, which is expected to show
    // as a change ticket.
    jobs = [
      { id: 'a', orderId: 7, type: 'label', status: 'interrupted', time: 2, orderNumber: '', offline: true },
      { id: 'b', orderId: 8, type: 'kitchen', status: 'failed', time: 4, orderNumber: 'S-8', retriedBy: 'c' },
      {
        id: 'd',
        orderId: 9,
        type: 'kitchen',
        status: 'interrupted',
        time: 0,
        orderNumber: '',
        requiresSelection: true,
      },
    ];
    location.hash = '#pos/print-tasks/history';
    await open();
    // The times run 4, 3, 2, 1, 0 from top to bottom, with local and server jobs mixed. A job
    // without an order number goes by '#' and its order id.
    assert.deepEqual(texts('.print-task h3'), [
      'S-8 · Kitchen ticket',
      'S-6 · Pre-payment bill',
      '#7 · Item labels',
      '#5 · Kitchen ticket',
      '#9 · Change ticket',
    ]);
    assert.deepEqual(texts('.print-task .badge'), ['Failed', 'Sent', 'Interrupted', 'Failed', 'Interrupted']);
    assert.match(texts('.print-task')[1]!, /Minuman · Server LAN/);
    assert.match(texts('.print-task')[3]!, /Details · 1\/2 Sent/);
    // Waiting is 2 pending plus 1 printing from the service. Failed is 1 from the service plus the
    // local jobs 'a' and 'd'. Routing has no number, as its coverage is not loaded on this tab.
    assert.deepEqual(texts('[data-task-tab]'), ['Waiting 3', 'Failed 3', 'History', 'Kitchen routing']);

    await press('[data-task-tab=failed]');
    assert.deepEqual(texts('.print-task h3'), ['#7 · Item labels', '#5 · Kitchen ticket', '#9 · Change ticket']);
    assert.match(texts('.print-task')[0]!, /Reloaded offline tickets cannot be retried here/);
    assert.match(texts('.print-task')[2]!, /Kitchen changes can’t be retried here/);
    // Only the job for order 5 offers a retry; the two local ones explain why they cannot be
    // retried.
    assert.equal(document.querySelectorAll('[data-task-retry]').length, 1);
  });

  test('a ticket from before the service knew its order has the number and the table of now', async () => {
    jobs = [{ id: 'a', orderId: -7, type: 'kitchen', status: 'interrupted', time: 2, orderNumber: 'OFF-1231-43EC48' }];
    // What the job and this order have in common is 43EC48: the end of the offline number and, in
    // lower case, the start of offline_client_id.
    const order = { order_number: 'SO-1309', table_name: 'A5', offline_client_id: '43ec48aa-1' };
    Object.assign(context.state, { posData: { orders: [order] } });
    location.hash = '#pos/print-tasks/failed';
    await open();
    assert.deepEqual(texts('.print-task h3'), ['SO-1309 · A5 · OFF-1231-43EC48 · Kitchen ticket']);
  });

  test('finds jobs by order, printer and plan, and leaves the typing alone', async () => {
    server = [
      { id: 1, order_id: 5, type: 'bill', status: 'pending', awaiting_payment: true, create_time: 1 },
      { id: 2, order_id: 6, type: 'kitchen', status: 'printing', create_time: 2, route_id: 'bar' },
    ];
    await open();
    assert.deepEqual(texts('.print-task .badge'), ['Printing', 'Awaiting payment']);
    const search = document.querySelector<HTMLInputElement>('#task-search')!;
    search.focus();
    // The row itself holds only the route id 'bar'; the match comes from the plan name 'Minuman'
    // that this id leads to.
    search.value = 'minu';
    search.dispatchEvent(new Event('input', { bubbles: true }));
    assert.deepEqual(texts('.print-task h3'), ['#6 · Kitchen ticket']);
    // A click from code does not move the focus, so the search field is still in use while the
    // refresh redraws.
    await press('#task-refresh');
    // A keyboard loses the word it is at when the field is taken out of the page.
    assert.ok(document.activeElement === search && document.querySelector('#task-search') === search);
    assert.equal(texts('.print-task').length, 1);
    // Another outlet means another owner, so mounting clears the search and both jobs are listed
    // again.
    Object.assign(context.state, { storeId: 8 });
    await open();
    assert.equal(texts('.print-task').length, 2);
  });

  test('reads again every ten seconds, also after a press on a tab, but not while somebody types', async t => {
    // setImmediate is left real, since `open` waits on it.
    t.mock.timers.enable({ apis: ['setInterval', 'setTimeout'] });
    screen.follow();
    await open();
    // Puts the focus on an element, lets ten seconds pass and counts the requests made in that
    // time.
    const readsWhileOn = (id: string) => {
      document.getElementById(id)!.focus();
      asked = [];
      t.mock.timers.tick(10_000);
      return asked.length;
    };
    assert.deepEqual([readsWhileOn('task-tab-failed'), readsWhileOn('task-search')], [1, 0]);
  });

  test('takes no button from under a finger, and shows at once what was pressed', async t => {
    t.mock.timers.enable({ apis: ['setTimeout', 'setInterval'] });
    server = [{ id: 1, order_id: 5, type: 'kitchen', status: 'failed', create_time: 1, can_retry: true }];
    location.hash = '#pos/print-tasks/failed';
    screen.follow();
    await open();
    const retry = () => document.querySelector('[data-task-retry]');
    // Uses `pressed`, which is declared on the next line; this works because nothing calls
    // `finger` before then.
    const finger = (type: string) => pressed.dispatchEvent(new MouseEvent(type, { bubbles: true }));
    const pressed = retry()!;
    // The reply to this refresh arrives while the finger is down, and the event below asks for a
    // redraw as well. Neither may replace the button until the finger is up and a short wait has
    // passed.
    document.getElementById('task-refresh')!.click();
    finger('pointerdown');
    dispatchEvent(new Event('nalvo-print-jobs-changed'));
    await new Promise(setImmediate);
    assert.ok(retry() === pressed);
    finger('pointerup');
    t.mock.timers.tick(60);
    assert.ok(retry() !== pressed);

    finger('pointerdown');
    finger('pointerup');
    // A press on a tab draws directly instead of waiting like a background update, so the failed
    // job is gone without any tick of the clock.
    document.getElementById('task-tab-waiting')!.click();
    assert.equal(retry(), null);
    t.mock.timers.tick(60);
  });

  test('shows which products no kitchen plan takes, to those who may see products', async () => {
    location.hash = '#pos/print-tasks/routing';
    await open();
    // The service sends Teh first; Roti comes out on top because it is unassigned.
    assert.deepEqual(texts('td strong'), ['Roti', 'Teh']);
    assert.equal(texts('#task-tab-routing')[0], 'Kitchen routing 1');
    // The address still asks for the routing tab, so this covers a user who gets there by link
    // without the right to see products.
    rights.items = false;
    asked = [];
    await open();
    assert.deepEqual(texts('.empty'), ['Routing access unavailable']);
    assert.ok(asked.every(address => !address.includes('routing')));
  });

  test('without the service it lists what this register knows', async () => {
    jobs = [{ id: 'a', orderId: 7, type: 'bill', status: 'printing', time: 2 }];
    fails = true;
    await open();
    assert.deepEqual([texts('[role=alert]'), texts('.print-task').length], [['No answer.'], 1]);
    // Offline the screen does not even ask, so the earlier error disappears and the count is that
    // of the local job alone.
    context.state.offlineMode.active = true;
    asked = [];
    await open();
    assert.deepEqual([asked, texts('[role=alert]'), texts('#task-tab-waiting')], [[], [], ['Waiting 1']]);
  });

  test('a reply for another outlet is dropped', async () => {
    server = [{ id: 1, order_id: 5, type: 'bill', status: 'pending', create_time: 1 }];
    draw(document.querySelector('main')!, printTasksHost());
    screen.mount();
    // The outlet changes after the request went out and before its reply is handled, so the owner
    // no longer matches the one that was mounted.
    context.state.storeId = 8;
    await new Promise(setImmediate);
    assert.deepEqual(texts('.print-task'), []);
  });
});

/*
 * Drives the print queue with a fake printer and reads the outcome from its list, its history and
 * the storage. `newPage` makes a queue whose jobs stay in `printed` until the test ends them, and
 * `seekPrinters` holds searches for printers open in the same way. Calling `newPage` again without
 * clearing the storages stands for a reload. A job appears in `printed` only when its turn has
 * come, so the `end` calls have to follow the order of the line.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { receiptData } from '../document/receipt.fixture';
import type { Found, LiveJob, PrintJob } from './print-job';
import { createPrintQueue, type PrintQueue } from './print-queue';

const SARI = { userId: 7, storeId: 2 };
const CHECKED = { paperChecked: true };

describe('the queue of print jobs', () => {
  usePage();
  let queue: PrintQueue;
  /** What stands in the printer, in order, each with the way to end it. */
  let printed: (LiveJob & { end: (error?: string) => Promise<void> })[];

  function newPage(): PrintQueue {
    printed = [];
    return createPrintQueue(
      job =>
        new Promise(done => {
          const end = async (error: string | null = null) => {
            done(error);
            // The queue goes on in microtasks after `done`. `setImmediate` comes after them, so
            // whoever awaits `end` already finds the next job in `printed`.
            await new Promise(setImmediate);
          };
          // A shallow copy: `data` can still be checked here after the queue has cleared it on a
          // sent job, while `record` is shared and shows later changes.
          printed.push({ ...job, end });
        }),
    );
  }

  beforeEach(() => {
    localStorage.clear();
    queue = newPage();
  });

  const statuses = () => queue.list().map(({ status }) => status);

  test('prints one job after another, in the order in which they came', async () => {
    queue.configure(SARI);
    const ids = [5, 6, 7].map(order => queue.enqueue(order, 'bill'));
    assert.match(ids[1]!, /^local-\d+-2-[0-9a-f]+$/);
    // The list is newest first, so the job in the printer comes last. It began within `enqueue`
    // itself, with nothing to await.
    assert.deepEqual(statuses(), ['pending', 'pending', 'printing']);
    await printed[0]!.end();
    await printed[1]!.end('Out of paper');
    assert.deepEqual(
      printed.map(({ record }) => record.orderId),
      [5, 6, 7],
    );
    assert.deepEqual(statuses(), ['printing', 'failed', 'sent']);
    assert.deepEqual(
      queue.history.map(({ orderId, error }) => [orderId, error]),
      [
        [6, 'Out of paper'],
        [5, null],
      ],
    );
  });

  const listed = () => queue.list().map(({ orderId, type, status }) => `${orderId} ${type} ${status}`);
  /** Each search for printers, with the way to end it. */
  function seekPrinters() {
    const searches: { job: PrintJob; end: (found: Found | Error) => Promise<void> }[] = [];
    queue.init!({
      find: job =>
        new Promise((tell, fail) => {
          const end = async (found: Found | Error) => {
            if (found instanceof Error) fail(found);
            else tell(found);
            await new Promise(setImmediate);
          };
          searches.push({ job, end });
        }),
      renew: ({ orderId }) => (orderId < 0 ? receiptData('bill') : undefined),
    });
    queue.configure(SARI);
    return searches;
  }

  test('what a page had not begun prints in the next one of its tab; what may have printed waits for somebody', async () => {
    queue.configure(SARI);
    const selection = { type: 'change' as const, changes: [{ line_id: 1 }] };
    for (const order of [5, 6, -6]) queue.enqueue(order, 'bill');
    queue.enqueue(7, 'kitchen', undefined, { selection });
    queue.enqueue(8, 'kitchen', undefined, { search: 'lines', lineIds: [81] });
    // Making a queue reads nothing yet; that happens once an owner is configured or listed. The
    // first of these two pages therefore leaves the stored jobs as they were.
    for (let reload = 0; reload < 2; reload++) queue = newPage();
    const search = seekPrinters();
    assert.deepEqual(listed(), [
      '8 kitchen pending',
      '7 kitchen interrupted',
      '-6 bill pending',
      '6 bill pending',
      '5 bill interrupted',
    ]);
    for (let times = 0; times < 2; times++) queue.resume!(() => {});
    for (let job = 0; job < 2; job++) await printed[job]!.end();
    assert.deepEqual(
      printed.map(({ record, data }) => [record.orderId, !!data]),
      [
        [6, false],
        [-6, true],
      ],
    );
    assert.deepEqual(
      search.map(({ job }) => job.lineIds),
      [[81]],
    );
    // The tab's id is kept there. With a new one, job 8 no longer counts as waiting in this tab,
    // though it was still pending in the storage.
    sessionStorage.clear();
    queue = newPage();
    queue.configure(SARI);
    assert.equal(listed()[0], '8 kitchen interrupted');
  });

  test('tickets print in the place of the job that has found their printers', async () => {
    const searches = seekPrinters();
    queue.enqueue(5, 'kitchen', undefined, { search: 'lines' });
    queue.enqueue(5, 'receipt');
    // A job stays pending while its printers are looked for, yet it holds its place: the receipt
    // behind it doesn't begin.
    assert.deepEqual(listed(), ['5 receipt pending', '5 kitchen pending']);
    await searches[0]!.end({
      print() {
        for (const routeId of ['grill', 'bar']) queue.enqueue(5, 'kitchen', undefined, { routeId });
      },
    });
    for (let job = 0; job < 3; job++) await printed[job]!.end();
    assert.deepEqual(
      printed.map(({ record }) => record.routeId),
      ['grill', 'bar', null],
    );
    // Two tickets and the receipt: the job that only searched is deleted once its tickets are
    // enqueued.
    assert.equal(queue.list().length, 3);
  });

  test('what has not printed when its dishes move to other bills prints there', async () => {
    const search = seekPrinters();
    queue.enqueue(5, 'kitchen', undefined, { lineIds: [51, 52], routeId: 'grill' });
    await printed[0]!.end('No paper');
    queue.enqueue(5, 'label', undefined, { lineIds: [52], search: 'lines' });
    const to = (orderId: number, lineId: number) => ({ orderId, orderNumber: `S-${orderId}`, lineId });
    queue.follow!((order, line) => (order === 5 && line === 52 ? [to(6, 61)] : undefined));
    queue.follow!((order, line) => (order === 6 && line === 61 ? [to(6, 61), to(7, 71)] : undefined));
    await search[0]!.end({ print: () => assert.fail('its dish is elsewhere') });
    assert.deepEqual(
      search.slice(1).map(({ job }) => [job.orderId, job.lineIds]),
      [
        [6, [61]],
        [7, [71]],
      ],
    );
    for (const { end } of search.slice(1)) await end({ print() {} });
    // The failed job has its printer but also three places. Its repetition therefore prints
    // nothing itself and enqueues one ticket for each bill, all with the route `grill`.
    queue.retry(queue.list().find(({ type }) => type === 'kitchen')!.id, undefined, CHECKED);
    await new Promise(setImmediate);
    for (const job of [1, 2, 3]) await printed[job]!.end();
    assert.deepEqual(
      printed.slice(1).map(({ record }) => [record.orderNumber, record.lineIds, record.routeId]),
      [
        ['', [51], 'grill'],
        ['S-6', [61], 'grill'],
        ['S-7', [71], 'grill'],
      ],
    );
  });

  test('printers that nobody can tell are looked for again for a while; then the job waits with its reason', async t => {
    // Only `setTimeout` is mocked, since `end` needs the real `setImmediate`.
    t.mock.timers.enable({ apis: ['setTimeout'] });
    const searches = seekPrinters();
    const told: unknown[] = [];
    const id = queue.enqueue(5, 'kitchen', (_message, _kind, reason) => told.push(reason), { search: 'lines' });
    queue.enqueue(6, 'bill');
    for (let search = 0; search < 12; search++) {
      assert.equal(queue.list()[1]!.status, 'pending');
      await searches[search]!.end({ reason: 'No line.' });
      assert.equal(printed.length, 1);
      // After the first fruitless search the bill behind goes ahead and stands in the printer. It
      // has to end, or the job that comes back after five seconds would never get its turn.
      if (!search) await printed[0]!.end();
      t.mock.timers.tick(5000);
    }
    const { status, error, canRetry } = queue.list()[1]!;
    assert.deepEqual([status, error, canRetry, told, searches.length], ['failed', 'No line.', true, ['No line.'], 12]);
    assert.ok(queue.retry(id, undefined, CHECKED));
    // An error fails the job at its first search, where a reason would have led to another one.
    // The repeated job counts its searches anew.
    await searches[12]!.end(new Error('Refused.'));
    assert.equal(queue.list()[0]!.error, 'Refused.');
  });

  test('a page that goes away begins nothing; one that stays goes on', async t => {
    t.mock.timers.enable({ apis: ['setTimeout'] });
    queue.configure(SARI);
    dispatchEvent(new Event('beforeunload'));
    queue.enqueue(5, 'bill');
    assert.deepEqual(statuses(), ['pending']);
    // The timer set on `beforeunload` clears `leaving` after 2000 ms and starts the line itself;
    // no further `enqueue` is needed.
    t.mock.timers.tick(2000);
    assert.deepEqual(statuses(), ['printing']);
  });

  test('repeats what a device printed with the data of now', async () => {
    queue.configure(SARI);
    const at = (host: string) => receiptData('kitchen', { profile: { printer_device: { host } } });
    const id = queue.enqueue(-5, 'kitchen', undefined, { data: at('10.0.0.1'), renewData: () => at('10.0.0.2') });
    await printed[0]!.end('No answer');
    assert.ok(queue.retry(id, undefined, CHECKED));
    assert.deepEqual(
      printed.map(({ data }) => data!.profile!.printer_device!.host),
      ['10.0.0.1', '10.0.0.2'],
    );
  });

  test('tells whoever asked of a failure, and keeps the beginning of its text', async () => {
    const told: string[] = [];
    queue.configure(SARI);
    queue.enqueue(5, 'kitchen', (message, kind) => told.push(kind, message));
    await printed[0]!.end('x'.repeat(5000));
    assert.deepEqual(told, ['error', `kitchen print failed: ${'x'.repeat(5000)} Open Print tasks to check and retry.`]);
    // The notice carries all 5000 characters; only the record, which goes into the storage, is cut
    // to 1000.
    assert.equal(queue.list()[0]!.error!.length, 1000);
  });

  test('what waits for somebody else or another outlet is not printed; what is in the printer ends', async () => {
    queue.configure(SARI);
    queue.enqueue(5, 'bill');
    queue.enqueue(6, 'bill');
    queue.enqueue(7, 'bill', undefined, { storeId: 3 });
    // Interrupts order 6, which waits for the former outlet. Order 5 is in the printer and isn't
    // touched; order 7 belongs to the new outlet and stays in line.
    queue.configure({ userId: 7, storeId: 3 });
    await printed[0]!.end();
    assert.equal(printed[1]!.record.orderId, 7);
    const [second, first] = queue.list(SARI);
    assert.deepEqual([first!.status, second!.status], ['sent', 'interrupted']);
    assert.match(second!.error!, /user or outlet changed/);
    // Enqueued for the former outlet after the change, so `configure` can't catch it. It is
    // interrupted when its turn comes.
    queue.enqueue(8, 'bill', undefined, SARI);
    await printed[1]!.end();
    assert.deepEqual([printed.length, queue.list(SARI)[0]!.status], [2, 'interrupted']);
  });

  test('without a known owner it prints, but keeps nothing', async () => {
    queue.enqueue(5, 'bill');
    assert.equal(printed.length, 1);
    assert.equal(localStorage.length, 0);
  });

  test('a job is repeated once, with all that it printed, after a look at the paper', async () => {
    queue.configure(SARI);
    const data = receiptData('receipt');
    const id = queue.enqueue(-5, 'receipt', undefined, { data, orderNumber: 'S-1', lineIds: [-6], routeId: 'bar' });
    // Still printing, so there is nothing to repeat yet. The refusals below each lack one other
    // condition: the look at the paper, the right owner, and a job not yet repeated.
    assert.equal(queue.retry(id, undefined, CHECKED), false);
    await printed[0]!.end('Out of paper');
    assert.equal(queue.retry(id), false);
    assert.equal(queue.retry(id, undefined, CHECKED, { userId: 8, storeId: 2 }), false);
    const again = queue.retry(id, undefined, CHECKED);
    assert.equal(queue.retry(id, undefined, CHECKED), false);
    const { record, data: repeated } = printed[1]!;
    assert.equal(repeated, data);
    assert.deepEqual([record.id, record.orderNumber, record.lineIds, record.routeId], [again, 'S-1', [-6], 'bar']);
    assert.deepEqual(
      queue.list().map(({ retriedBy }) => retriedBy),
      [null, again],
    );
  });

  test('after a reload, what was under way counts as interrupted; only what the service knows can be repeated', async () => {
    queue.configure(SARI);
    const selection = { type: 'change' as const, changes: [{ line_id: 1 }] };
    queue.enqueue(5, 'bill');
    queue.enqueue(-6, 'bill', undefined, { data: receiptData('bill') });
    queue.enqueue(7, 'kitchen', undefined, { selection });
    await printed[0]!.end();
    queue.enqueue(8, 'bill');
    // The key ends in user 7 and outlet 2. Records are stored without `data` and `selection`, so
    // neither dishes nor changed lines may show up in the text.
    assert.doesNotMatch(localStorage.getItem('nalvo.print-jobs.7.2')!, /Es Kopi|line_id/);

    const told: string[] = [];
    for (let reload = 0; reload < 2; reload++) {
      // Another tab doesn't go on with what this one had waiting.
      sessionStorage.clear();
      queue = newPage();
      // The rail counts failures before anybody can be told.
      queue.list(SARI);
      // `list` has already read the jobs, so the queue must remember the news until a `notify`
      // comes. The second reload finds them stored as interrupted and tells nobody again.
      queue.configure(SARI, message => told.push(message));
    }
    assert.deepEqual(told, ['Printing was interrupted. Open Print tasks to check and retry.']);
    assert.deepEqual(
      queue.list().map(({ orderId, status, canRetry }) => [orderId, status, canRetry]),
      [
        [8, 'interrupted', true],
        [7, 'interrupted', false],
        [-6, 'interrupted', false],
        [5, 'sent', false],
      ],
    );
    assert.equal(printed.length, 0);
    assert.ok(queue.retry(queue.list()[0]!.id, undefined, CHECKED));
  });

  test('a stored list that is not one counts as empty', () => {
    // Broken JSON, an object instead of a list, and a list whose entries each fail: no object, an
    // unknown status, another owner. Each text needs a new page, because a queue reads an owner's
    // jobs once.
    for (const text of ['{', '{"a":1}', '[null,{"id":"x","status":"lost"},{"id":"y","status":"sent","userId":9}]']) {
      localStorage.setItem('nalvo.print-jobs.7.2', text);
      assert.deepEqual(newPage().list(SARI), []);
    }
  });

  test('forgets the oldest of more than 100 jobs, never one that waits', async () => {
    queue.configure(SARI);
    queue.enqueue(1, 'bill');
    for (let order = 2; order <= 130; order++) queue.enqueue(order, 'bill');
    // The list shows 100, but all 130 are still held, as only ended jobs are dropped. Once all
    // have ended, orders 31 to 130 remain.
    assert.equal(queue.list().length, 100);
    for (let order = 1; order <= 130; order++) await printed[order - 1]!.end();
    assert.equal(printed.length, 130);
    assert.deepEqual([queue.list().length, queue.list().at(-1)!.orderId], [100, 31]);
    assert.equal(queue.history.length, 50);
  });
});

/*
 * Checks what the Android app adds around the register: customer displays, delayed reads,
 * permissions, scanning, files and stored work. `device` is the page that plays the tablet, and
 * `register` is the frame inside it that runs the program. Most tests call `POSBridge` within the
 * register and work the device's controls from outside, so a call that needs an answer from the
 * device is started without `await` and collected afterwards. The last two tests fill the app's
 * storage and compare what it kept.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Frame } from 'playwright-core';
import type { CustomerDisplayInput } from '../src/bridge/customer-display/customer-snapshot';
import type { QueuedMutation, QueuedOrder } from '../src/shared/records';
import { useProgram } from './program';

const OUTLET = 'kopi-nusantara-menteng';
/**
 * The tests spread this and change only the stage and the amounts. The markup in the name is there
 * to be shown as plain text.
 */
const BILL = {
  stage: 'checkout',
  store_name: 'Kopi Nusantara',
  lines: [{ name: 'Es Kopi <b>Susu</b>', quantity: 2, line_total: 44_000 }],
  total: 44_000,
  due: 44_000,
};

/** Publishes as the register's screens do. */
function publish(register: Pick<Frame, 'evaluate'>, bill: CustomerDisplayInput): Promise<unknown> {
  // The function runs in the page and sees nothing of this module, so the outlet and the bill go
  // in as arguments.
  return register.evaluate(
    ([outlet, data]) => {
      const page = globalThis as typeof globalThis & { session?: ReturnType<typeof start> };
      const start = () => globalThis.NalvoScreenManager!.createCustomerSession(window, message => alert(message));
      // Kept on the page's global object, so that later calls continue the same session. A reload
      // drops it.
      page.session ??= start();
      page.session.update(outlet, {}, data);
      // Returning the promise makes `publish` wait until the session has flushed the bill.
      return page.session.flush();
    },
    [OUTLET, bill] as const,
  );
}

describe('the Android app around the register', () => {
  const program = useProgram();

  test('a second window shows the bill while it is paid, and the slides afterwards', async () => {
    const register = await program.desktop();
    await register.goto(`${program.sandbox.browserUrl}/app`);
    // Listening starts before the window is opened, or the event could pass unnoticed.
    const opened = register.waitForEvent('popup');
    await register.evaluate(
      outlet =>
        void globalThis.NalvoScreenManager!.openDisplay(window, { purpose: 'customer_review', storePublicId: outlet }),
      OUTLET,
    );
    const display = await opened;
    const poster = display.locator('.slide.poster img');
    await poster.waitFor();
    await publish(register, { ...BILL, stage: 'cart' });
    // A bill that is still in the cart does not replace the slides; the checkout stage does.
    assert.ok(await poster.isVisible());
    await publish(register, BILL);
    // Matches the tags as literal text, which would fail if the name were inserted as HTML.
    await display.getByText('Es Kopi <b>Susu</b>').waitFor();
    assert.equal(await display.locator('.bill-due strong').textContent(), 'Rp44.000');
    // 20 000 of the 44 000 is paid, so 24 000 stays due.
    await publish(register, { ...BILL, stage: 'partial', paid: 20_000, due: 24_000 });
    await display.getByText('Payment in progress').first().waitFor();
    await publish(register, { ...BILL, stage: 'paid', due: 0 });
    await poster.waitFor();
  });

  test('the tablet opens the page on its second screen and tells it of each bill', async () => {
    const { device, register } = await program.tablet();
    await register.locator('#login-form').waitFor();
    // Published before the second screen is opened, so the display must also show a bill that is
    // older than itself.
    await publish(register, BILL);
    await device.click('#second-screen button');
    const display = device.frameLocator('#second-screen iframe');
    await display.locator('.bill-due').waitFor();
    await publish(register, { ...BILL, due: 30_000 });
    await display.getByText('Rp30.000').waitFor();
  });

  test('the app helps out when the page waits too long for the service', async () => {
    const { register } = await program.tablet();
    await register.fill('[name=email]', 'sari@kopinusantara.example');
    await register.fill('[name=password]', 'kopi-nusantara');
    await register.click('#login-form [type=submit]');
    // Until the register has its whole menu, it could be its own read that is delayed.
    await register.click('[data-pos-table]');
    await register.locator('.product-card').first().waitFor();
    // Delays one request only, so a second one for the same path is answered without the 6
    // seconds.
    program.sandbox.addFault({ match: '^GET /api/resources/categories$', delay: 6_000, times: 1 });
    const [names, took] = await register.evaluate(async () => {
      const started = performance.now();
      const reply = await globalThis.POSBridge!.fetchPosCloudRead('/api/resources/categories?store_id=1');
      return [(await reply.json()).data.map(({ name }: { name: string }) => name), performance.now() - started];
    });
    assert.ok(names.includes('Kopi'));
    // Over a second shows that the page's own request was given time first; under 5.9 seconds
    // shows that the delayed reply was not waited for.
    assert.ok(took > 1_000 && took < 5_900, `${took} ms`);
  });

  test('a permission that Android refuses is explained, and leads to its settings', async () => {
    const { device, register } = await program.tablet();
    await register.locator('#login-form').waitFor();
    await device.click('[data-panel=android]');
    await device.click('#allow-camera');
    // Not awaited yet, because the explanation has to be seen on the screen meanwhile. The refusal
    // is turned into its code inside the page, as a plain value that `evaluate` can hand back.
    const scan = register.evaluate(() =>
      globalThis.POSBridge!.startBarcodeScan().catch((failure: { code: string }) => failure.code),
    );
    await register.getByText('Camera barcode scanner').waitFor();
    assert.equal(await scan, 'PERMISSION_REQUIRED');
    await register.click('[data-permissions=continue]');
    await device.click('#permission-question [value=deny]');
    await register.getByText('One or more permissions are still denied.').waitFor();
    await device.click('[data-panel=output]');
    await register.click('[data-permissions=settings]');
    // The same control as before the first scan. After this second click a scan gets through to
    // the camera.
    await device.click('#allow-camera');
    await register.click('[data-permissions=later]');

    // Stays open until the scanner form below is submitted, so awaiting it here would block the
    // test.
    const scanned = register.evaluate(() => globalThis.POSBridge!.startBarcodeScan());
    await device.fill('#scanner [name=code]', '899100');
    await device.locator('#camera').waitFor();
    await device.click('#scanner [type=submit]');
    assert.deepEqual(await scanned, { value: '899100', source: 'camera' });
  });

  test('the app keeps a report as a file', async () => {
    const { device, register } = await program.tablet();
    await register.locator('#login-form').waitFor();
    await register.evaluate(() => globalThis.POSBridge!.saveFile(new Blob(['a;b']), 'sales.csv'));
    // Awaited only after the click, but set up before it, so that the download cannot be missed.
    const download = device.waitForEvent('download');
    await device.click('text=sales.csv');
    assert.equal((await download).suggestedFilename(), 'sales.csv');
  });

  test('saved work keeps its order, and outlives the page and refusals', async () => {
    const { device, register } = await program.tablet();
    await register.locator('#login-form').waitFor();
    // Holds just the fields that this test needs, hence the cast.
    const order = (clientId: string, id: number) =>
      ({ clientId, capturedAt: id, payload: { store_id: 1 }, localOrder: { id, lines: [] } }) as unknown as QueuedOrder;
    const change = (mutationId: string) =>
      ({
        mutationId,
        capturedAt: 1,
        storeId: 1,
        request: { method: 'PATCH', path: '/api/orders/1', body: {} },
      }) satisfies QueuedMutation;
    await register.evaluate(
      async ([orders, changes]) => {
        const bridge = globalThis.POSBridge!;
        // Orders go in one after another, changes all at once. Both lists repeat their first
        // entry, which must be kept only once and in its first place.
        for (const entry of orders) await bridge.enqueueOfflineOrder(entry);
        await Promise.all(changes.map(entry => bridge.enqueueOfflineMutation(entry)));
        // A failed entry stays in storage with its failure, while the resolved order `b` leaves
        // it.
        await bridge.failOfflineOrder('a', 'No such table.');
        await bridge.failOfflineMutation('m1', 'Too late.');
        await bridge.resolveOfflineOrder('b');
      },
      [
        [order('a', -1), order('b', -2), order('a', -1)],
        [change('m1'), change('m2'), change('m1')],
      ] as const,
    );
    await device.reload();
    // The reload replaced the frame, so `register` can no longer be used and the new one is looked
    // up.
    const again = (await (await device.waitForSelector('#screen')).contentFrame())!;
    await again.locator('#login-form').waitFor();
    const kept = await again.evaluate(async () => {
      const bridge = globalThis.POSBridge!;
      const { orders, status } = await bridge.getOfflineOrders();
      const { mutations } = await bridge.getOfflineMutations();
      return [
        orders!.map(entry => entry.clientId),
        mutations!.map(entry => [entry.mutationId, entry.sequence]),
        status!,
      ];
    });
    const [orders, mutations, status] = kept as [string[], [string, number][], Record<string, number>];
    // `m1` keeps sequence 1 although it was queued twice and then failed.
    assert.deepEqual(
      [orders, mutations],
      [
        ['a'],
        [
          ['m1', 1],
          ['m2', 2],
        ],
      ],
    );
    const counts = ['pendingOrders', 'pendingMutations', 'pendingOperations', 'failedOrders', 'failedMutations'];
    // Failed entries still count as pending: order `a` makes 1, `m1` and `m2` make 2, together 3
    // operations, with one failure of each kind.
    assert.deepEqual(
      counts.map(name => status[name]),
      [1, 2, 3, 1, 1],
    );

    await device.click('[data-panel=input]');
    // Makes the next write fail, and the caller must learn of it by the code.
    await device.selectOption('#next-fault', 'STORAGE_FULL');
    const refusal = await again.evaluate(
      entry => globalThis.POSBridge!.enqueueOfflineMutation(entry).catch((failure: { code: string }) => failure.code),
      change('m3'),
    );
    assert.equal(refusal, 'STORAGE_FULL');
  });

  test("the register's database keeps what was changed here over older news", async () => {
    const { device, register } = await program.tablet();
    await register.locator('#login-form').waitFor();
    await device.click('[data-panel=android]');
    await device.click('#own-database');
    const outcome = await register.evaluate(async () => {
      const bridge = globalThis.POSBridge!;
      const row = (id: number, more = {}) => ({ id, store_id: 1, status: 'open', create_time: id, ...more }) as never;
      // Writes a whole snapshot: `begin` announces the number of rows in each section and gives a
      // generation, the parts carry that generation, and `commit` ends it.
      const save = async (items: number, orders: unknown[], watermark: number) => {
        const header = { storeId: 1, boot: { user: { id: 3 } }, _local_watermark: watermark, posData: {} } as never;
        const sections = { 'data.items': items, 'data.orders': orders.length };
        const { generation } = await bridge.localPosData({ action: 'begin', header, sections });
        const rows = Array.from({ length: items }, (_, index) => ({ id: index + 1 }));
        const part = { action: 'part', generation } as const;
        // With 41 items the first part holds 40 rows and the second holds 1, at offset 40.
        await bridge.localPosData({ ...part, section: 'data.items', offset: 0, rows: rows.slice(0, 40) });
        await bridge.localPosData({ ...part, section: 'data.items', offset: 40, rows: rows.slice(40) });
        await bridge.localPosData({ ...part, section: 'data.orders', offset: 0, rows: orders });
        return bridge.localPosData({ action: 'commit', generation });
      };
      const page = async (offset: number) =>
        (await bridge.localPosData({ action: 'page', section: 'data.items', offset, limit: 40 })).rows!.length;
      const working = async () =>
        (await bridge.localPosData({ action: 'orders', working: true, offset: 0, limit: 40 })).orders!.map(
          ({ id }) => id,
        );

      const before = await bridge.localPosData({ action: 'manifest' });
      // Order 7 sits at table 4 and is open. Order 8 is paid, so it is not among the working
      // orders.
      const status = await save(41, [row(7, { table_id: 4 }), row(8, { status: 'paid' })], 0);
      const pages = [await page(0), await page(40)];
      // Read before the orders below are queued, so that these are newer than the watermark.
      const { revision: watermark } = await bridge.localPosData({ action: 'watermark' });
      const entry = (id: number, more = {}) => ({
        clientId: `c${id}`,
        capturedAt: 1,
        payload: { store_id: 1 } as never,
        localOrder: row(id, { create_time: 9, offline_pending: true, ...more }),
      });
      await bridge.enqueueOfflineOrder(entry(-1));
      // Asks for table 4, which order 7 already holds, and the answer names that order as the
      // conflict.
      const joined = await bridge.enqueueOfflineOrder({ ...entry(-2, { table_id: 4 }), sharedTablePlacement: true });
      const news = (id: number) => ({
        section: 'data.orders',
        key: String(id),
        value: row(id, { status: 'cancelled' }),
      });
      // Both say cancelled. Order -1 was queued here after the watermark, so its news is passed
      // over, and only the key 7 is reported as applied.
      const changes = [news(-1), news(7)];
      const applied = await bridge.localPosData({ action: 'remote-changes', changes, watermark });
      // This snapshot does not know order -1 and has the old watermark. The order must survive it,
      // while 7 is open again, which gives the working orders -1 and 7.
      await save(41, [row(7)], watermark);
      return {
        available: [before.available, status.localDatabase, status.snapshotAvailable, status.userId],
        pages,
        joined: joined.tableConflict?.order.id,
        applied: applied.changes!.map(({ key }) => key),
        working: await working(),
      };
    });
    assert.deepEqual(outcome, {
      available: [false, 1, true, 3],
      pages: [40, 1],
      joined: 7,
      applied: ['7'],
      working: [-1, 7],
    });
  });
});

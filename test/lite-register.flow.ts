/*
 * Plays a main register and a lite one on linked tablets, cutting the internet, the local network
 * or a whole device, and checks that each order and payment reaches the service once. Orders are
 * made in the registers' own pages, and the service's rows are read after the queues have emptied.
 * The tests depend on their order: the first opens the lite register, the second replaces the main
 * one and closes the lite one, and the third works beside that replacement. Notes on the orders
 * serve as names, because an order's id differs between registers and service.
 */
import assert from 'node:assert/strict';
import { before, describe, test } from 'node:test';
import type { Frame, Page } from 'playwright-core';
import type { Order } from '../src/shared/records';
import { eventually, type Tablet, useProgram } from './program';
import { exposeOperations, keepOutletCopy, payInCash, placeOrder, restart, serviceRows, signIn } from './register';

describe('a lite register and its main register', () => {
  const program = useProgram();
  // The switch is on the page around the register, so it is set on the device and not in the
  // register's frame.
  const noNetwork = (device: Page, off: boolean) => device.locator('#no-network').setChecked(off);

  /** A tablet with a register database, which finds the others of its outlet. */
  async function openLinked(person: string): Promise<Tablet> {
    const { device } = await program.tablet(exposeOperations);
    for (const feature of ['own-database', 'links-registers']) {
      // Clicked from within the page, which works for a box that isn't in view; the wait below
      // accepts one that is merely attached.
      await device.locator(`#${feature}`).evaluate((box: HTMLInputElement) => box.click());
      await device.locator(`#${feature}:checked`).waitFor({ state: 'attached' });
    }
    await device.reload();
    // The frame is looked up after the reload, since a frame from before it would be gone.
    const register = (await (await device.waitForSelector('#screen')).contentFrame())!;
    await signIn(program, register, person);
    return { device, register };
  }
  const worksByItself = async (register: Frame) => {
    await register.evaluate(keepOutletCopy);
    // Asking for the copy isn't enough: the tests go on once the register says that it works from
    // it.
    await register.waitForFunction(() => globalThis.operations.state.offlineMode.localFirst);
  };
  // Shared by the tests below. A restarted or replaced register must be put back here, or later
  // steps would talk to a frame that is gone.
  let main: Tablet;
  let lite: Tablet;
  before(async () => {
    main = await openLinked('sari');
    await worksByItself(main.register);
  });

  const untilMainIs = (register: Frame, reachable: boolean) =>
    register.evaluate(async wanted => {
      // Asks twice a second and has no limit of its own. An answer counts when it is ready and
      // agrees with what is wanted, so this serves for losing the main register as well as for
      // finding it.
      for (;;) {
        const answer = await globalThis.operations.offline.refreshZazaVevoPresence({ force: true });
        if (answer?.ready && answer.mainReachable === wanted) return;
        await new Promise(done => setTimeout(done, 500));
      }
    }, reachable);
  const allSent = (register: Frame) =>
    register.waitForFunction(
      () => {
        const { offline } = globalThis.operations;
        // Each look, one a second, also prompts the queue, so sending doesn't wait for the
        // register's own next attempt.
        void offline.queueLocalSync(0, { wake: true });
        return offline.offlinePendingCount() === 0;
      },
      undefined,
      { polling: 1000, timeout: 120_000 },
    );
  const place = async (register: Frame, notes: string[]) => {
    for (const note of notes) await placeOrder(register, note);
  };

  test('sell through each other without the internet, and the lite one alone; the service has it all once', async () => {
    lite = await openLinked('hendra');
    await worksByItself(lite.register);
    // What it heard of while it worked by itself, it knows by the service's number.
    await place(main.register, ['before']);
    const bills = () =>
      lite.register.evaluate(() =>
        globalThis.operations.state.posData!.orders.flatMap(({ id, notes }) => (notes === 'before' ? [id] : [])),
      );
    // The list has one entry for each such bill, so [true] also says that there is exactly one: a
    // missing bill gives [] and a doubled one gives two entries.
    await eventually(async () => (await bills()).map(id => id > 0), [true]);
    await lite.register.evaluate(() => {
      location.hash = '#pos/settings/peers';
    });
    await lite.register.click('[data-device-mode]');
    await lite.register.fill('[name="pin"]', '1945');
    await lite.register.click('.modal [type="submit"]');
    await lite.register.getByText('Terhubung ke POS utama').waitFor({ timeout: 60_000 });
    // The same bill now has a negative id: as a lite register, this one knows it by a local number
    // and no longer by the service's.
    await eventually(async () => (await bills()).map(id => id < 0), [true]);

    // With both off the internet, the orders below can reach the main register through the local
    // network alone.
    for (const { device } of [main, lite]) await noNetwork(device, true);
    await place(lite.register, ['lite 1', 'lite 2', 'lite 3']);
    const paid = await main.register.evaluate(async () => {
      const { api, state } = globalThis.operations;
      const bills = () => state.posData!.orders.filter(({ notes }) => notes?.startsWith('lite '));
      while (bills().length < 3) await new Promise(done => setTimeout(done, 100));
      // Pays the first two bills in the order in which the main register holds them. Which two
      // these are isn't fixed, so their notes are handed back and the rest of the test goes by
      // them.
      for (const { id } of bills().slice(0, 2)) {
        const { data: bill } = await api<{ data: Order }>(`/api/orders/${id}`);
        const cash = { method_key: 'cash', amount: bill.outstanding, tendered_amount: bill.outstanding };
        await api(`/api/orders/${id}/payments`, { method: 'POST', body: JSON.stringify(cash) });
      }
      return bills().flatMap(({ notes, payments }) => (payments.length ? [notes] : []));
    });
    assert.equal(paid.length, 2);

    // The last one only the main register has, and the lite one takes its money all the same.
    const bill = await lite.register.evaluate(known => {
      const { orders } = globalThis.operations.state.posData!;
      location.hash = '#pos/orders';
      // With "lite 1" and "lite 2" paid, this finds "lite 3".
      const { id, notes } = orders.find(({ notes }) => notes?.startsWith('lite ') && !known.includes(notes))!;
      return { id, notes: notes! };
    }, paid);
    await lite.register.click(`[data-pos-order="${bill.id}"]`);
    await lite.register.click(`[data-pay-order="${bill.id}"]`);
    await payInCash(lite.register);
    // The payment taken on the lite register has to arrive here before the main one is shut off,
    // or it would be missing from what is compared later.
    await main.register.waitForFunction(
      id => globalThis.operations.state.posData!.orders.find(order => order.id === id)?.payments.length,
      bill.id,
    );
    paid.push(bill.notes);

    // Leaving the page takes the main register away altogether, so "lite 4" is placed with neither
    // it nor the internet in reach.
    await main.device.goto('about:blank');
    await untilMainIs(lite.register, false);
    await place(lite.register, ['lite 4']);

    await noNetwork(lite.device, false);
    await main.device.goto(program.sandbox.tabletUrl);
    await noNetwork(main.device, false);
    // The page was loaded anew, so the device stays and its register frame is replaced.
    main = { ...main, register: await restart(main.device) };
    await Promise.all([allSent(main.register), allSent(lite.register)]);
    const served = (await serviceRows<Order>(program, '/api/orders')).filter(({ notes }) => notes?.startsWith('lite '));
    assert.deepEqual(served.map(({ notes }) => notes).sort(), ['lite 1', 'lite 2', 'lite 3', 'lite 4']);
    // Exactly one payment is asked for, so a bill paid twice would drop out just like an unpaid
    // one. "lite 4" was not paid, which leaves three.
    const withPayments = served.filter(({ payments }) => payments.length === 1).map(({ notes }) => notes);
    assert.deepEqual(withPayments.sort(), paid.sort());

    // What the lite one does alone reaches the service through the main one, which then has to know it too.
    const noLocalNetwork = main.device.locator('#no-local-network');
    // The main register keeps its internet but can't be reached from the lite one, which has no
    // internet either: the new status has to wait in the lite one's queue.
    await noLocalNetwork.setChecked(true);
    await noNetwork(lite.device, true);
    await untilMainIs(lite.register, false);
    const note = (status: string) =>
      lite.register.evaluate(async status => {
        const { api, state } = globalThis.operations;
        const bill = state.posData!.orders.find(({ notes }) => notes === 'lite 4')!;
        await api(`/api/orders/${bill.id}/status`, { method: 'PATCH', body: JSON.stringify({ status }) });
      }, status);
    await note('ready');
    // The local network returns while the lite register is still without internet, so the way
    // through the main one is the one left.
    await noLocalNetwork.setChecked(false);
    await untilMainIs(lite.register, true);
    await allSent(lite.register);
    await main.register.waitForFunction(() => {
      const { orders } = globalThis.operations.state.posData!;
      return orders.find(({ notes }) => notes === 'lite 4')?.status === 'ready';
    });

    // The main one never had that order: it asks the service for the one that the lite one sent.
    await noNetwork(lite.device, false);
    await note('served');
    const statuses = async () =>
      (await serviceRows<Order>(program, '/api/orders')).flatMap(({ notes, status }) =>
        notes === 'lite 4' ? [status] : [],
      );
    await eventually(statuses, ['served']);
  });

  test('go on with a bill whose main register was replaced, and the new one sends all that it gets', async () => {
    await place(main.register, ['begun before']);
    await allSent(main.register);
    const begun = () =>
      lite.register.evaluate(() => {
        const bill = globalThis.operations.state.posData!.orders.find(({ notes }) => notes === 'begun before');
        // Waits until the lite register has the service's number beside its own negative one. The
        // main register is closed right after this and could no longer pass it on.
        return !!bill?.server_id && bill.id < 0;
      });
    await eventually(begun, true);
    await main.device.close();
    await untilMainIs(lite.register, false);
    main = await openLinked('bagus');
    await worksByItself(main.register);
    await untilMainIs(lite.register, true);

    await lite.register.evaluate(async () => {
      const { api, state } = globalThis.operations;
      const { id, lines } = state.posData!.orders.find(({ notes }) => notes === 'begun before')!;
      // The line was sold with quantity 1. Changing it to 3 on the lite register shows below
      // whether the new main one sends on a change to a bill that it didn't begin.
      const more = { lines: [{ id: lines[0]!.id, quantity: 3 }] };
      await api(`/api/orders/${id}/lines`, { method: 'PATCH', body: JSON.stringify(more) });
    });
    await place(main.register, ['sold after']);
    await allSent(main.register);
    const served = (await serviceRows<Order>(program, '/api/orders')).filter(({ notes }) =>
      ['begun before', 'sold after'].includes(notes ?? ''),
    );
    // The pairs are sorted as text, so "begun before,3" comes ahead of "sold after,1".
    assert.deepEqual(served.map(({ notes, lines }) => [notes, Number(lines[0]!.quantity)]).sort(), [
      ['begun before', 3],
      ['sold after', 1],
    ]);
    await lite.device.close();
  });

  test('a tablet whose role needs a cashier works beside the main register only, and in its own name', async () => {
    const { register } = await openLinked('laras');
    await register.locator('.floor-table').first().waitFor();

    const person = () => register.evaluate(() => globalThis.operations.state.boot!.user.id);
    // Taken before the refresh, to see that new data doesn't put another person in the waiter's
    // place.
    const waiter = await person();
    await register.click('[data-pos-refresh]');
    await register.waitForFunction(() => !globalThis.operations.state.offlineMode.dataRefreshInFlight);
    assert.equal(await person(), waiter);
    // Once it works from its own copy, tables that were taken before still are.
    await register.waitForFunction(() => globalThis.operations.state.offlineMode.localFirst);
    const taken = await main.register.locator('.floor-table.occupied').count();
    // With no table taken the next check would compare nothing with nothing, and pass on an empty
    // floor.
    assert.ok(taken);
    await register.waitForFunction(known => document.querySelectorAll('.floor-table.occupied').length === known, taken);

    // Cut off from the main register, this tablet has to show its status dialog instead of selling
    // on by itself.
    await main.device.locator('#no-local-network').setChecked(true);
    await register.locator('dialog#zazavevo-status').waitFor();
  });
});

/*
 * Tests a register that sells from its own database: through a day offline, a slow or refusing
 * service, a changed role, restarts in the middle of work, and a large menu. Orders are made by
 * functions that run on the register's page, allSent then waits for the queue to empty, and
 * compareBothSides sets the register's orders against the service's. The tests of the first block
 * share one device and run in order. Each marks its orders by the first word of their notes, which
 * keeps the orders of earlier tests out of its comparison.
 */
import assert from 'node:assert/strict';
import { before, describe, test } from 'node:test';
import type { Frame, Page } from 'playwright-core';
import type { Order } from '../src/shared/records';
import { eventually, type Program, useProgram } from './program';
import { askService, openLocalRegister, openRegister, placeOrder, restart, serviceRows } from './register';

describe('a register that works from its own database', () => {
  // With a usual past, the device is busy with its copy for long enough to be seen.
  const program = useProgram({ days: 21 });
  // Kept apart because a restart keeps the device and gives a new register frame, which has to be
  // stored here for the tests that follow.
  let device: Page;
  let register: Frame;

  before(async () => {
    ({ device, register } = await openLocalRegister(program, 'hendra'));
  });

  test('a day without a network arrives whole, while another register sells on', async () => {
    const other = await openRegister(program, 'sari');
    await device.locator('#no-network').check();
    // Left running on the page while the other register sells below, so both sides gain orders at
    // the same time.
    const selling = register.evaluate(sellForADay, { mark: 'here', orders: 60 });
    for (let number = 0; number < 10; number++) await placeOrder(other.register, `there ${number}`);
    await selling;
    // It would read each order that arrives.
    await other.device.context().close();
    await device.locator('#no-network').uncheck();
    await allSent(register);
    // An empty queue says that the register's own orders have left; the catch-up brings in those
    // of the other one.
    await register.evaluate(() => globalThis.operations.offline.catchUpLocalRegister());
    // 60 orders from here, 10 from there, and the 2 bills that splitting made.
    await compareBothSides(program, register, ['here', 'there', 'Split'], 72);
    assert.deepEqual(program.sandbox.changedTotals(), []);
  });

  test('dishes that follow each other stay on the bill, however slow the service is', async () => {
    // Holds up new orders and the register's commands for three seconds each, so that the next
    // dish is added before the service has answered for the last.
    const slow = { match: '^POST /api/(orders|pos/local-command)$', delay: 3000 };
    program.sandbox.addFault(slow);
    const counts = await register.evaluate(async () => {
      const { offline, state, ticket } = globalThis.operations;
      const bill = () => state.posData!.orders.find(({ notes }) => notes === 'two dishes');
      const seen = new Set<number>();
      // Looks every 10 ms, since a dish that vanished and came back would be gone from view for a
      // short while.
      const watch = setInterval(() => seen.add(bill()?.lines.length ?? 0), 10);
      const order = async (item_id: number, name: string) => {
        // The first dish finds no bill and makes one; the two that follow are added to it.
        if (bill()) Object.assign(state, { order: bill(), editingOrderId: bill()!.id });
        state.cart.push({ item_id, name, quantity: 1, unitPrice: 18_000 });
        await ticket.submitOrder();
      };
      const sales_type_id = ticket.salesTypeRows(state.posData!)[0]!.id;
      Object.assign(state.cartMeta, { notes: 'two dishes', sales_type_id });
      await order(5, 'Espresso');
      await order(3, 'Cappuccino');
      await order(4, 'Caffè Latte');
      while (offline.offlinePendingCount()) await new Promise(done => setTimeout(done, 50));
      clearInterval(watch);
      return [...seen];
    });
    program.sandbox.clearFaults();
    // The set keeps counts in the order in which they first appeared: 0, 1, 2, 3 passes, and 0, 1,
    // 3, 2 does not.
    assert.deepEqual(counts, counts.toSorted());
    assert.equal(counts.at(-1), 3);
    await compareBothSides(program, register, ['two'], 1);
  });

  test('a bill with a coupon takes one more dish, which only the service can price, and its payment', async () => {
    const served = async () => {
      return (await serviceRows<Order>(program, '/api/orders')).find(({ notes }) => notes === 'coupon')!;
    };
    await register.evaluate(async () => {
      const { state, ticket } = globalThis.operations;
      const { id: sales_type_id } = ticket.salesTypeRows(state.posData!)[0]!;
      Object.assign(state.cartMeta, { notes: 'coupon', sales_type_id });
      state.cart.push({ item_id: 5, name: 'Espresso', quantity: 4, unitPrice: 18_000 });
      await ticket.submitOrder();
    });
    await allSent(register);
    // The coupon is given straight to the service, so the bill must have arrived there first, and
    // the request carries the time of its latest change.
    const { id, update_time: expected_update_time } = await served();
    const coupon = { action: 'coupon', code: 'HALO15', expected_update_time };
    await askService(program, 'PATCH', `/api/orders/${id}/checkout-adjustments`, coupon);
    await register.evaluate(async () => {
      const { api, offline, state, ticket } = globalThis.operations;
      const bill = () => state.posData!.orders.find(({ notes }) => notes === 'coupon')!;
      // The dish must go on the bill with its coupon, so the register first catches up until its
      // own copy has one.
      while (!bill().coupons?.length) await offline.catchUpLocalRegister();
      Object.assign(state, { order: bill(), editingOrderId: bill().id });
      state.cart.push({ item_id: 3, name: 'Cappuccino', quantity: 1, unitPrice: 28_000 });
      await ticket.submitOrder();
      // Read after the dish was added, so that the payment covers it too.
      const { outstanding: amount } = bill();
      const cash = { method: 'POST', body: JSON.stringify({ method_key: 'cash', amount, tendered_amount: amount }) };
      await api(`/api/orders/${state.cashierSelectedOrderId}/payments`, cash);
    });
    await allSent(register);
    await compareBothSides(program, register, ['coupon'], 1);
    const { lines, status, coupons } = await served();
    assert.deepEqual([lines.length, status, coupons?.length], [2, 'completed', 1]);
  });

  test('what its person may do follows their role, also after a restart', async () => {
    const mayRefund = () => register.evaluate(() => globalThis.operations.state.boot!.permissions.payments?.update);
    const roles = await serviceRows<{ id: number; name: string; permissions_json: string }>(
      program,
      '/api/resources/roles',
    );
    // The old permissions are kept as text, to be put back at the end for the tests that follow.
    const { id, permissions_json } = roles.find(({ name }) => name === 'Supervisor')!;
    const payments = { read: true, create: true, update: false };
    // Changes the payment rights alone; the others are carried over as they are.
    const without = JSON.stringify({ ...JSON.parse(permissions_json), payments });
    await askService(program, 'PATCH', `/api/resources/roles/${id}`, { permissions_json: without });
    await eventually(mayRefund, false);
    register = await restart(device);
    // Asked at once, without waiting for it to come true: the register must not start with the old
    // right and lose it later.
    assert.equal(await mayRefund(), false);
    await askService(program, 'PATCH', `/api/resources/roles/${id}`, { permissions_json });
  });

  test('what the service refuses holds up nothing else, and the cashier sees it', async () => {
    await device.locator('#no-network').check();
    // Sold first so that it is first in the queue. The fault strikes one time, and it has to meet
    // this order and not one of the four behind it.
    await register.evaluate(sellForADay, { mark: 'refused', orders: 1 });
    await register.evaluate(sellForADay, { mark: 'fine', orders: 4 });
    const fail = { status: 422, code: 'SOLD_OUT', message: 'This is sold out.' };
    program.sandbox.addFault({ match: '^POST /api/orders$', fail, times: 1 });
    await device.locator('#no-network').uncheck();
    // The count of waiting work comes down to nothing although one order was refused, so a refusal
    // must not be counted as still to be sent.
    await allSent(register);
    await compareBothSides(program, register, ['fine'], 4);
    await Promise.all([
      register.getByText('This is sold out.').waitFor(),
      register.locator('[data-offline-status-toggle]').click(),
    ]);
    // It is on the menu again.
    await register.locator('[data-offline-sync-now]').click();
    await register.locator('[data-offline-status-toggle]').waitFor({ state: 'detached' });
    // It stands there only for what was refused: what had waited behind it is still on its way.
    await allSent(register);
    // Sent again, the refused order must be there a single time, with the changes that were made
    // after it.
    await compareBothSides(program, register, ['refused'], 1);
  });

  test('an app that is killed loses no order and makes none twice', async () => {
    const order = (notes: string) => {
      const { state, ticket } = globalThis.operations;
      Object.assign(state.cartMeta, { notes, sales_type_id: ticket.salesTypeRows(state.posData!)[0]!.id });
      state.cart.push({ item_id: 5, name: 'Espresso', quantity: 1, unitPrice: 18_000 });
      // Not awaited, so that the call returns while the order is still being placed, and the
      // restart can cut it off there.
      void ticket.submitOrder();
    };
    await register.evaluate(order, 'killed at once');
    register = await restart(device);
    await register.evaluate(finishTicket);

    program.sandbox.addFault({ match: '^POST /api/orders$', cut: 'after', times: 1 });
    await register.evaluate(order, 'killed unheard');
    // The service already has the order, but its answer was cut. The register is killed at this
    // point, not knowing whether the order arrived, and may not send it as a second one.
    while (!(await notesOfOpen(program)).includes('killed unheard')) await device.waitForTimeout(50);
    register = await restart(device);

    await register.evaluate(order, 'killed while copied');
    await register.evaluate(() => {
      // Starts the copy without waiting for its end, since the restart has to fall in the middle
      // of it.
      void globalThis.operations.offline.provisionLocalRegister(null, { manual: true });
    });
    // It stands there for less time than a locator takes between two looks.
    await register.waitForFunction(() => document.body.textContent!.includes('Saving data on this POS'));
    register = await restart(device);
    await allSent(register);
    // Three orders with this mark, one for each kill; one made twice would give four.
    await compareBothSides(program, register, ['killed'], 3);
  });
});

const ITEM = 109_000;

describe('a large menu', () => {
  const program = useProgram({ items: 10_000 });

  test('one new price is read alone, and holds for the next ticket', async () => {
    const { register } = await openLocalRegister(program, 'hendra');
    const read: string[] = [];
    // Listens from here on, so the reading done while the register opened doesn't count.
    register.page().on('request', request => {
      const { pathname, searchParams } = new URL(request.url());
      if (pathname.startsWith('/api/resources/')) read.push(`${pathname} ${searchParams.get('ids')}`);
    });
    await askService(program, 'PATCH', `/api/resources/items/${ITEM}`, { sell_price: 77_000 });
    const total = await register.evaluate(async item_id => {
      const { offline, state, ticket } = globalThis.operations;
      const item = () => state.posData!.items.find(({ id }) => id === item_id)!;
      // A busy machine may answer too late; the register then goes on with what it knows, and asks again.
      while (Number(item().sell_price) !== 77_000) {
        await offline.catchUpLocalRegister();
        await new Promise(done => setTimeout(done, 50));
      }
      const { name } = item();
      Object.assign(state.cartMeta, { sales_type_id: ticket.salesTypeRows(state.posData!)[0]!.id });
      // The price in the cart is 0 on purpose: a subtotal of 77,000 can then come from the item's
      // new price alone.
      state.cart.push({ item_id, name, quantity: 1, unitPrice: 0 });
      await ticket.submitOrder();
      return Number(state.posData!.orders.find(({ lines }) => lines[0]?.item_id === item_id)!.subtotal);
    }, ITEM);
    assert.equal(total, 77_000);
    // One read for one id. Reading the menu again, or asking twice, would add entries.
    assert.deepEqual(read, [`/api/resources/items ${ITEM}`]);
  });
});

async function notesOfOpen(program: Program): Promise<(string | undefined)[]> {
  return (await askService<Order[]>(program, 'GET', '/api/orders?store_id=1&flow=open')).map(({ notes }) => notes);
}

/** On the page: places the ticket that was on its way when the app was killed. */
async function finishTicket(): Promise<void> {
  const { state, ticket } = globalThis.operations;
  const isPlaced = () => state.posData?.orders.some(({ notes }) => notes === 'killed at once');
  // After the restart either the ticket is back in the cart or its order was already placed. Until
  // one of the two shows, it is too early to decide.
  while (!state.cart.length && !isPlaced()) await new Promise(done => setTimeout(done, 20));
  // Submitted when the cart has something in it; an order that was already placed is left alone.
  if (state.cart.length) await ticket.submitOrder();
}

/** On the page: places orders, adds to them, splits two and takes cash for every other one. */
async function sellForADay({ mark, orders }: { mark: string; orders: number }): Promise<void> {
  const { api, state, ticket } = globalThis.operations;
  state.cashierProfile!.print_rules.auto_kitchen_ticket_after_approval = false;
  const as = (method: string, body: object) => ({ method, body: JSON.stringify(body) });
  // Of 60 orders, 20 get a second dish (0, 3, 6 up to 57), the first 2 are split, and the 30 with
  // even numbers are paid.
  for (let number = 0; number < orders; number++) {
    const notes = `${mark} ${number}`;
    // While a promotion may apply, no bill can be split without the service.
    const promotion_disabled = number < 2;
    const { id: sales_type_id } = ticket.salesTypeRows(state.posData!)[0]!;
    Object.assign(state.cartMeta, { notes, sales_type_id, promotion_disabled });
    state.cart.push({ item_id: 5, name: 'Espresso', quantity: 2, unitPrice: 18_000 });
    await ticket.submitOrder();
    // Found by its notes, so a mark must not be used for two rounds on the same register.
    const bill = state.posData!.orders.find(order => order.notes === notes)!;
    const address = `/api/orders/${bill.id}`;
    if (number % 3 === 0) {
      Object.assign(state, { order: bill, editingOrderId: bill.id });
      state.cart.push({ item_id: 3, name: 'Cappuccino', quantity: 1, unitPrice: 28_000 });
      await ticket.submitOrder();
    }
    if (number < 2) {
      // Read anew because number 0 has just got another dish: the split needs the current lines
      // and the time of the latest change.
      const { data: now } = await api<{ data: Order }>(address);
      const { channel, sales_type_id, update_time: expected_update_time, lines } = now;
      const place = { channel, sales_type_id, table_id: null, separated_member_id: null, source_member_id: null };
      // Moves one of the two Espressos to a new bill and leaves the other, so neither bill ends up
      // empty.
      const split = { ...place, lines: [{ id: lines[0]!.id, quantity: 1 }], expected_update_time };
      await api(`${address}/split`, as('POST', split));
    }
    if (number % 2) continue;
    // Read again, since a split lowers what is still owed on this bill.
    const { data: now } = await api<{ data: Order }>(address);
    const cash = { method_key: 'cash', amount: now.outstanding, tendered_amount: now.outstanding };
    await api(`${address}/payments`, as('POST', cash));
  }
}

async function allSent(register: Frame): Promise<void> {
  await register.waitForFunction(
    () => {
      const { offline } = globalThis.operations;
      // Prompts the queue at each look, once a second for up to two minutes, so a pause between
      // the register's own attempts doesn't hold up the test.
      void offline.queueLocalSync(0, { wake: true });
      return offline.offlinePendingCount() === 0;
    },
    undefined,
    { polling: 1000, timeout: 120_000 },
  );
}

/** Each order once, with the same lines, payments and totals. */
async function compareBothSides(program: Program, register: Frame, marks: string[], count: number): Promise<void> {
  // Leaves out ids and times, which may differ between the two sides, and takes "paid" and
  // "completed" as the same. Totals are turned into numbers, so "18000" and 18000 are equal.
  const shape = ({ notes, status, lines, payments, subtotal, grand_total, paid_total }: Order) =>
    JSON.stringify([
      notes,
      ['paid', 'completed'].includes(status),
      lines.map(({ item_id, quantity }) => [item_id, quantity]),
      payments.map(({ amount }) => amount),
      [subtotal, grand_total, paid_total].map(Number),
    ]);
  // Goes by the first word: "here 12" belongs to "here". An order without notes gives an empty
  // word.
  const isMarked = ({ notes }: Order) => marks.includes((notes ?? '').split(' ')[0]!);
  const served = (await serviceRows<Order>(program, '/api/orders')).filter(isMarked);
  // The filter is written out again because a function of the test can't be reached from the page.
  const kept = await register.evaluate(
    marks =>
      globalThis.operations.state.posData!.orders.filter(({ notes }) => marks.includes((notes ?? '').split(' ')[0]!)),
    marks,
  );
  // Sorted, because the two sides may list orders differently. Doubles are kept, so an order that
  // one side has twice shows up as a difference.
  assert.deepEqual(kept.map(shape).sort(), served.map(shape).sort());
  // Two sides that lack the same order would still be equal; the count finds that.
  assert.equal(served.length, count);
}

/*
 * Follows one tablet through losing the network, refused orders, lost replies, an expired session
 * and a change of cashier. The cases share the tablet and run in order; one that restarts the
 * device stores the new frame in it, since the old one is dead. The usual course is to cut the
 * network, place orders with a telling note, reconnect, wait for .rail-open and count that note at
 * the service. The last case leaves another cashier signed in, so a case added after it would
 * start with that one.
 */
import assert from 'node:assert/strict';
import { before, describe, test } from 'node:test';
import type { Frame, Page } from 'playwright-core';
import type { Order } from '../src/shared/records';
import { eventually, type Tablet, useProgram } from './program';
import { openRegister, placeOrder, restart, serviceRows, signIn } from './register';

describe('selling without a network', () => {
  const program = useProgram();
  /** Each case leaves it with a network, and with nothing that waits. */
  let tablet: Tablet;
  before(async () => {
    tablet = await openRegister(program, 'sari');
  });

  // Passing true ticks the box and so cuts the network; false brings it back.
  const noNetwork = (device: Page, off: boolean) => device.locator('#no-network').setChecked(off);
  const status = (register: Frame) => register.locator('[data-offline-status-toggle]');

  // Asks the service itself, so it also works while the device is cut off. The note must match
  // exactly: 'refused' does not count 'after the refused'.
  const ordersWith = async (note: string) =>
    (await serviceRows<Order>(program, '/api/orders')).filter(({ notes }) => notes === note);

  test('what the service told just before still holds: a taken table is taken, a paid bill is paid', async () => {
    const { device, register } = tablet;
    // Both writes happen while the network is still there. The bill is one without any payment,
    // paid in full, and the table is one that no open order holds, so the answers offline can be
    // told from what was there before.
    const told = await register.evaluate(async () => {
      const { api, state } = globalThis.operations;
      const post = async (path: string, body: object) =>
        (await api<{ data: Order }>(path, { method: 'POST', body: JSON.stringify(body) })).data;
      const { orders, tables } = state.posData!;
      const open = orders.filter(({ closed_time }) => !closed_time);
      const bill = open.find(({ paid_total }) => !paid_total)!;
      const amount = bill.grand_total;
      await post(`/api/orders/${bill.id}/payments`, { method_key: 'cash', amount, tendered_amount: amount });
      const free = tables.find(({ id }) => !open.some(({ table_ids }) => table_ids?.includes(id)))!;
      const lines = [{ item_id: 1, quantity: 1 }];
      const placed = await post('/api/orders', { store_id: 1, channel: 'dine_in', table_id: free.id, lines });
      return { paid: bill.id, placed: placed.id, table: free.id };
    });
    const known = (screen: Frame) =>
      screen.evaluate(async ({ paid, placed }) => {
        const { api, state } = globalThis.operations;
        const read = async (id: number) => (await api<{ data: Order }>(`/api/orders/${id}`)).data;
        const bills = [await read(paid), await read(placed)] as const;
        // The mode is read after both requests, so it is the one the register is in once they have
        // been answered.
        return [state.offlineMode.active, bills[0].status, bills[1].table_id];
      }, told);
    await noNetwork(device, true);
    assert.deepEqual(await known(register), [true, 'completed', told.table]);
    // After a restart nothing is left in memory, so the same answers must now come from what the
    // device has stored.
    tablet = { device, register: await restart(device) };
    assert.deepEqual(await known(tablet.register), [true, 'completed', told.table]);
    await noNetwork(device, false);
    await tablet.register.locator('.rail-open').waitFor();
  });

  test('the register starts without the service, sells on, and hands everything over when the network is back', async () => {
    const { device } = tablet;
    await noNetwork(device, true);
    const register = await restart(device);
    await status(register).getByText('OFFLINE').waitFor();
    // The returned client id is compared at the end with the one on the service's orders, which
    // ties the order there to the sale made here.
    const client = await placeOrder(register, 'started offline');
    // The same note on purpose: two sales that look alike must arrive as two, not be merged into
    // one.
    await placeOrder(register, 'started offline');
    await status(register).getByText('2').waitFor();

    // A second restart with both orders still waiting shows that the queue itself is kept on the
    // device.
    const again = await restart(device);
    tablet = { device, register: again };
    await status(again).getByText('2').waitFor();
    assert.equal((await ordersWith('started offline')).length, 0);
    await noNetwork(device, false);
    await again.locator('.rail-open').waitFor();
    const taken = await ordersWith('started offline');
    assert.equal(taken.length, 2);
    assert.ok(taken.some(order => order.offline_client_id === client));
  });

  test('a sale whose reply is lost is there once; one that is refused for good stays, and the cashier sees it', async () => {
    const { device, register } = tablet;
    // With the next answer to this, the register would find back by itself.
    program.sandbox.addFault({ match: '^POST /api/pos/presence$', cut: 'before' });
    // Only the first attempt is cut, so the one after it gets through. The count of one below
    // shows that sending the order again adds no second.
    program.sandbox.addFault({ match: '^POST /api/orders$', cut: 'after', times: 1 });
    await placeOrder(register, 'reply lost');
    await status(register).getByText('OFFLINE').waitFor();
    await status(register).click();
    await register.locator('.rail-open').waitFor();
    // The presence fault has no limit of times, so it would stay in force for the rest of the
    // case.
    program.sandbox.clearFaults();
    assert.equal((await ordersWith('reply lost')).length, 1);

    await noNetwork(device, true);
    await placeOrder(register, 'refused');
    await placeOrder(register, 'after the refused');
    const fail = { status: 422, code: 'ITEM_SOLD_OUT', message: 'This item is sold out.' };
    // Used up by the first order in the queue. The second then goes through, which shows that a
    // refused order does not block those behind it.
    program.sandbox.addFault({ match: '^POST /api/orders$', fail, times: 1 });
    await noNetwork(device, false);
    await status(register).getByText('SYNC ISSUE').waitFor();
    assert.equal((await ordersWith('after the refused')).length, 1);
    // With the fault spent, a click on the status sends the refused order again, and this time it
    // is taken.
    await status(register).click();
    await register.locator('.rail-open').waitFor();
    assert.equal((await ordersWith('refused')).length, 1);
  });

  test('a change that the service refuses holds up no sale, and arrives once the service takes it', async () => {
    const { device, register } = tablet;
    await noNetwork(device, true);
    const book = (name: string) =>
      register.evaluate(customer_name => {
        const body = JSON.stringify({ store_id: 1, customer_name, party_size: 2 });
        return globalThis.operations.api('/api/resources/reservations', { method: 'POST', body });
      }, name);
    await book('Bu Ayu');
    await book('Pak Dodi');
    const fail = { status: 409, code: 'TABLE_OCCUPIED', message: 'This table is taken.' };
    // Once refused, it comes another way.
    program.sandbox.addFault({ match: '^POST /api/(resources/reservations|pos/local-command)$', fail });
    await noNetwork(device, false);
    await status(register).getByText('SYNC ISSUE').waitFor();
    // Sold while two refused bookings are still waiting.
    await placeOrder(register, 'sold meanwhile');
    await status(register).click();
    await register.locator('.offline-popover').getByText('This table is taken.').first().waitFor();
    const syncNow = register.getByRole('button', { name: 'Try sync now' });
    // The wait is set up along with the click, so that the message cannot come and go unseen.
    await Promise.all([register.getByText('The service refused a saved change.').waitFor(), syncNow.click()]);
    assert.equal((await ordersWith('sold meanwhile')).length, 1);

    program.sandbox.clearFaults();
    await syncNow.click();
    // The status disappears only when nothing is left to send, so the bookings can be read after
    // this.
    await status(register).waitFor({ state: 'detached' });
    const bookings = await serviceRows<{ customer_name: string }>(program, '/api/resources/reservations');
    // Comparing whole lists also catches a booking that arrived twice or in the wrong order.
    assert.deepEqual(
      bookings.map(({ customer_name }) => customer_name).filter(name => /Ayu|Dodi/.test(name)),
      ['Bu Ayu', 'Pak Dodi'],
    );
  });

  test('an order that the service refuses for good lets its employee sign out, and waits for their return', async () => {
    const { device, register } = tablet;
    await noNetwork(device, true);
    await placeOrder(register, 'refused for good');
    // Set before the network returns, so that the first attempt to send already meets it.
    program.sandbox.addFault({ match: '^POST /api/orders$', fail: { status: 422, code: 'ITEM_SOLD_OUT' } });
    await noNetwork(device, false);
    await status(register).getByText('SYNC ISSUE').waitFor();
    await register.evaluate(() => {
      location.hash = '#pos/settings';
    });
    await register.click('#register-sign-out');
    // Backing out of the question must leave the register as it was, still in offline mode with
    // the order waiting; only the second round confirms.
    await register.click('[data-sign-out-cancel]');
    assert.ok(await register.evaluate(() => globalThis.operations.state.offlineMode.active), 'staying changes nothing');
    await register.click('#register-sign-out');
    await Promise.all([
      register.getByText('Refused orders stay on this POS.').waitFor(),
      register.click('[data-sign-out-confirm]'),
    ]);

    // From here on the service takes the order, so signing in again as the same employee is all
    // that it should need.
    program.sandbox.clearFaults();
    await signIn(program, register, 'sari');
    await register.locator('.rail-open').waitFor();
    // Waits until the register itself counts no pending orders, since the service is asked right
    // afterwards.
    await register.waitForFunction(() => globalThis.operations.state.offlineMode.status?.pendingOrders === 0);
    assert.equal((await ordersWith('refused for good')).length, 1);
  });

  test('an expired session keeps the sales, and signing in again sends them', async () => {
    const { device, register } = tablet;
    await noNetwork(device, true);
    await placeOrder(register, 'session expired');
    // The cookie goes while the device is cut off, so the register finds out only when it tries to
    // send after reconnecting.
    await device.context().clearCookies({ name: 'kuvo_session' });
    await noNetwork(device, false);
    await status(register).click();
    await register.locator('[data-offline-sync-now]').click();
    await register.locator('#login-form').waitFor();
    // The login form came up in place of a finished sync. Signing in as the same cashier sends the
    // waiting sale, and it must be there just once.
    await signIn(program, register, 'sari');
    await register.locator('.rail-open').waitFor();
    assert.equal((await ordersWith('session expired')).length, 1);
  });

  test('the next cashier gets a copy too, though the one before opened the lock with a PIN', async () => {
    const { device, register } = tablet;
    const settings = () =>
      register.evaluate(() => {
        location.hash = '#pos/settings';
      });
    await settings();
    // Locks and unlocks with a PIN before the sign-out, so that the next cashier takes over a
    // device where one has been used.
    await register.click('#register-lock');
    await register.fill('#pos-unlock-pin', '2468');
    await register.getByRole('button', { name: 'Unlock POS' }).click();
    // The settings can be worked again only once the lock screen is gone.
    await register.locator('#pos-lock-screen').waitFor({ state: 'detached' });
    await settings();
    await register.click('#register-sign-out');
    await register.click('[data-sign-out-confirm]');

    await signIn(program, register, 'hendra');
    const owner = () => register.evaluate(async () => (await globalThis.POSBridge!.getOfflineModeStatus()).userId);
    // The copy is made some time after signing in. Cutting the network before it carries the new
    // cashier's user id would test the sale without a copy of their own.
    await eventually(owner, 3);
    await noNetwork(device, true);
    await placeOrder(register, 'by the next cashier');
    await status(register).getByText('1').waitFor();
    await noNetwork(device, false);
    await register.locator('.rail-open').waitFor();
    assert.equal((await ordersWith('by the next cashier')).length, 1);
  });
});

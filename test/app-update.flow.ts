/*
 * Plays the arrival of a newer Android app around a register at work, and a browser register's
 * refresh button. The tests press controls on the simulated device to offer or refuse a version,
 * and act in the register that runs in a frame inside it. An update counts as done when that frame
 * has navigated, shows its shell again and reports version 2.0.0. The cases cover an idle install,
 * a stopped install, and an install while a refused order is still on the tablet.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Frame } from 'playwright-core';
import type { Order } from '../src/shared/records';
import { eventually, type Tablet, useProgram } from './program';
import { openLocalRegister, openRegister, placeOrder, serviceRows } from './register';

describe('an update of the Android app', () => {
  const program = useProgram();

  // Signs in by hand through the form and leaves the device on its Android panel, where the
  // controls for offering and refusing a version are clicked.
  async function workingTablet(person: string): Promise<Tablet> {
    const { device, register } = await program.tablet();
    await register.fill('#login-form [name=email]', `${person}@kopinusantara.example`);
    await register.fill('#login-form [name=password]', 'kopi-nusantara');
    await register.click('#login-form [type=submit]');
    await register.locator('.register-shell').waitFor();
    await device.click('[data-panel=android]');
    return { device, register };
  }
  const installedVersion = (register: Frame) =>
    register.evaluate(async () => (await globalThis.POSBridge!.getAppUpdateStatus()).installedVersion);

  /** What is done brings the newer app, with which the register starts anew. */
  async function updates(register: Frame, act: () => Promise<void>): Promise<void> {
    // The wait has to begin before the act, or a quick restart would be over before anybody
    // listened. The promise is awaited only afterwards.
    const restarted = register.waitForNavigation();
    await act();
    await restarted;
    await register.locator('.register-shell').waitFor();
    assert.equal(await installedVersion(register), '2.0.0');
  }

  test('installs itself once the register was left alone, but not over an open question', async () => {
    const { device, register } = await workingTablet('sari');
    // Only what starts from here on goes by this clock.
    await device.context().clock.install();
    // The reload makes the register's page start under the installed clock, so its timers move
    // with fastForward. Both promises start together so that the navigation is not missed.
    await Promise.all([register.waitForNavigation(), register.evaluate(() => location.reload())]);
    await register.locator('.register-shell').waitFor();
    await register.evaluate(() => {
      location.hash = 'pos/settings';
    });
    // The sign-out question is left open on purpose: while it stands, the install button is
    // disabled and no waiting may start the update.
    await register.click('#register-sign-out');
    await register.locator('[data-sign-out-cancel]').waitFor();
    await device.click('#offered-version');
    await register.locator('.pos-apk-update-banner').waitFor();
    assert.ok(await register.locator('[data-install-apk-update]').isDisabled());
    // Three minutes on the simulated clock pass at once. The same jump installs the update further
    // down, so here only the open question can hold it back.
    await device.context().clock.fastForward('03:00');
    assert.equal(await installedVersion(register), '1.9.0');

    await register.click('[data-sign-out-cancel]');
    await register.evaluate(() => {
      location.hash = 'pos';
    });
    // The button becoming enabled shows that the register is free again; only then is the clock
    // moved.
    await register.locator('[data-install-apk-update]:enabled').waitFor();
    await updates(register, () => device.context().clock.fastForward('03:00'));
  });

  test('can be tried again after Android has stopped it', async () => {
    const { device, register } = await workingTablet('hendra');
    await device.click('#update-refused');
    await device.click('#offered-version');
    await register.click('text=Install update & restart');
    await register.getByText('Android stopped this update.').waitFor();
    // The same control is pressed a second time to take the refusal back, so that the next try
    // goes through.
    await device.click('#update-refused');
    await updates(register, () => register.click('text=Try installing again'));
    assert.equal(await register.locator('.pos-apk-update-banner').count(), 0);
  });

  for (const [kind, open, person] of [
    ['a tablet', openRegister, 'bagus'],
    ['one with a register database', openLocalRegister, 'ratna'],
  ] as const)
    test(`comes to ${kind} while an order is refused, and each sale is there once`, async () => {
      const { device, register } = await open(program, person);
      const fail = { status: 409, code: 'ITEM_SOLD_OUT', message: 'This item is sold out.' };
      const noNetwork = device.locator('#no-network');
      await device.click('[data-panel=android]');
      await noNetwork.setChecked(true);
      await placeOrder(register, `refused ${person}`);
      await register.evaluate(async () => {
        const { api, state } = globalThis.operations;
        // Takes an order with a positive id and something left to pay, and pays exactly what is
        // outstanding. Without a network this payment is saved on the tablet beside the placed
        // order.
        const { id, outstanding: amount } = state.posData!.orders.find(({ id, outstanding }) => id > 0 && outstanding)!;
        const body = JSON.stringify({ method_key: 'cash', amount, tendered_amount: amount });
        await api(`/api/orders/${id}/payments`, { method: 'POST', body });
      });
      // The fault is set before the network returns, so the saved order is refused at its first
      // sending. It stays in place through the update and is cleared only afterwards.
      program.sandbox.addFault({ match: '^POST /api/orders$', fail });
      await noNetwork.setChecked(false);
      await register.getByText('SYNC ISSUE').waitFor();

      await device.click('#offered-version');
      await updates(register, () => register.click('[data-install-apk-update]'));
      const isOffline = () => register.evaluate(() => globalThis.operations.state.offlineMode.active);
      // A refused order that still waits must not keep the restarted register in offline mode.
      assert.equal(await isOffline(), false, 'it hears of what others do');
      program.sandbox.clearFaults();
      await placeOrder(register, `after ${person}`);
      await register.evaluate(() => globalThis.operations.offline.syncOfflineOrders({ force: true }));
      // Lists the notes of this person's orders without removing duplicates, so a sale sent twice
      // would show as an extra entry. Sorting puts "after" before "refused", whatever order the
      // service answers in.
      const sold = async () => {
        const notes = (await serviceRows<Order>(program, '/api/orders')).map(order => order.notes ?? '');
        return notes.filter(note => note.endsWith(person)).sort();
      };
      await eventually(sold, [`after ${person}`, `refused ${person}`]);
    });

  test('the refresh button brings a browser’s register to a new start, and a second press changes nothing', async () => {
    const page = await program.desktop();
    const data = { email: 'hendra@kopinusantara.example', password: 'kopi-nusantara' };
    // The page's request object shares its cookies with the page, so the register opens already
    // signed in.
    await page.request.post(`${program.sandbox.browserUrl}/auth/login`, { data });
    await page.goto(`${program.sandbox.browserUrl}/app#pos`);
    const refresh = page.locator('[data-action="refresh-pos-page"]');
    await refresh.waitFor();
    // One health request is answered 500 ms late, which leaves room for the second press while the
    // first is still being handled.
    program.sandbox.addFault({ match: '^GET /health', delay: 500, times: 1 });
    await refresh.click();
    await refresh.locator('svg').click();
    await page.waitForURL(/_pos_refresh=\d+/);
    await refresh.waitFor();
  });
});

/*
 * Follows the cash of a shift through the register's screen, its history and the service, with and
 * without a network. Staff clients made by `clientOf` act on the service from outside the
 * register, while the other helpers work the register's own pages. The tests share one program, so
 * each uses a cashier of its own for the shift under test, and `shiftsOf` leaves out shifts from
 * before this suite. The last test is run for two kinds of register and compares their offline
 * figure with the service's at several moments.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Frame, Page } from 'playwright-core';
import type { Order, RegisterShift, ShiftSummary } from '../src/shared/records';
import { cashOf } from '../src/shared/shifts/drawer-cash';
import { holdRequests, type Tablet, useProgram } from './program';
import { askService, openCatalogOf, openLocalRegister, openRegister } from './register';

describe("a cashier's shift", () => {
  const program = useProgram();

  /** The service as somebody of the staff asks it elsewhere. */
  async function clientOf(person: string) {
    // The login and the later calls go through the same request context, which keeps the session's
    // cookies. Each client therefore stays one person.
    const { request } = await program.desktop();
    const data = { email: `${person}@kopinusantara.example`, password: 'kopi-nusantara' };
    await request.post(`${program.sandbox.browserUrl}/auth/login`, { data });
    return async <Data>(method: string, path: string, body?: object): Promise<Data> => {
      const reply = await request.fetch(program.sandbox.browserUrl + path, { method, ...(body && { data: body }) });
      // A refused call fails the test here with the service's own answer, so callers only get the
      // data of a successful reply.
      assert.ok(reply.ok(), `${method} ${path}: ${await reply.text()}`);
      return (await reply.json()).data;
    };
  }

  type Client = Awaited<ReturnType<typeof clientOf>>;

  const openBills = async (ask: Client) => ask<Order[]>('GET', '/api/orders?store_id=1&flow=open');

  /** Pays a part of an open bill, and answers the payment's id. */
  async function pay(ask: Client, amount: number, method_key = 'cash'): Promise<number> {
    // The bill must owe more than the amount, not just as much, so it is still open after the
    // payment. With no such bill the next line throws.
    const bill = (await openBills(ask)).find(({ outstanding }) => Number(outstanding) > amount)!;
    const paid = await ask<Order>('POST', `/api/orders/${bill.id}/payments`, { method_key, amount });
    return paid.payments.at(-1)!.id;
  }

  const figure = (register: Page | Frame, label: string) =>
    register.locator('.drawer-cash > div', { hasText: label }).locator('dd').first();
  // The label has to match exactly here, whereas `figure` takes any block that contains its text.
  const row = (register: Page | Frame, label: string) =>
    register.locator('.report-rows > div', { has: register.getByText(label, { exact: true }) }).locator('dd');

  async function openShift(register: Page | Frame, digits: string): Promise<void> {
    // `startShift` is done once the start button has gone. Waiting for the estimate as well means
    // that the drawer of the new shift is on the screen.
    await startShift(register, digits);
    await figure(register, 'Estimated cash').waitFor();
  }

  async function startShift(register: Page | Frame, digits: string): Promise<void> {
    await showShift(register);
    for (const digit of digits) await register.locator(`[data-shift-cash-key="${digit}"]`).click();
    await register.locator('[data-shift-cash-start]').click();
    await register.locator('[data-shift-cash-start]').waitFor({ state: 'detached' });
  }

  async function showShift(register: Page | Frame): Promise<void> {
    // Setting the hash to what it already is changes nothing, so the tables are shown first and
    // the shift page is entered anew. Callers use this to see payments made since it was last
    // drawn.
    await register.evaluate(() => {
      location.hash = '#pos/tables';
    });
    await register.locator('.cashier-table-layout').waitFor();
    await register.evaluate(() => {
      location.hash = '#pos/shift';
    });
    await register.locator('[data-shift-cash-start], [data-shift-cash-end]').first().waitFor();
  }

  async function closeShift(register: Page | Frame, counted: string, note = ''): Promise<void> {
    // `counted` is typed digit by digit, unlike in `closeAsProposed`, which leaves the proposed
    // amount as it is. The start button coming back shows that the shift has ended.
    await register.locator('[data-shift-cash-end]:not([disabled])').click();
    for (const digit of counted) await register.locator(`[data-rupiah-key="${digit}"]`).click();
    await register.fill('[name="note"]', note);
    await register.getByRole('button', { name: 'Close shift' }).click();
    await register.locator('#pos-shift-handover').waitFor({ state: 'detached' });
    await register.locator('[data-shift-cash-start]').waitFor();
  }

  /** Pays for something out of the drawer. */
  async function spend(register: Frame, amount: string): Promise<void> {
    await register.evaluate(() => {
      location.hash = '#pos/bookkeeping';
    });
    const form = register.locator('.ledger-form');
    for (const digit of amount) await form.locator(`[data-rupiah-key="${digit}"]`).click();
    await form.locator('[name="payment_method_key"]').selectOption('cash');
    await form.locator('[name="account"]').selectOption('miscellaneous');
    await form.locator('[name="payer_name"]').fill('Toko Gas');
    await form.locator('[name="memo"]').fill('Gas');
    // The message is awaited from before the click, so it is seen even if it doesn't stay long.
    await Promise.all([
      register.getByText('Expense recorded.').waitFor(),
      form.getByRole('button', { name: 'Confirm' }).click(),
    ]);
  }

  // The newest shift comes first: callers take the first entry as the current or last one.
  const shiftsOf = async (ask: Client) =>
    (await ask<RegisterShift[]>('GET', '/api/register-shifts?store_id=1&limit=5')).filter(
      ({ start_time }) => start_time > started,
    );
  const started = Date.now();

  test('the drawer, the screen and the history agree on what one person took, gave back and spent', async () => {
    const [hendra, sari] = [await clientOf('hendra'), await clientOf('sari')];
    // Hendra's shift has to be open before he takes the 27.000 that Sari gives back later.
    await hendra('POST', '/api/register-shifts', { store_id: 1, opening_cash: 0 });
    const ofHendra = await pay(hendra, 27_000);

    const register = await openCatalogOf(program, 'sari');
    await openShift(register, '300000');
    await pay(sari, 98_500);
    await pay(sari, 54_000, 'qris');
    await sari('POST', `/api/payments/${ofHendra}/refund`, {});
    await sari('POST', '/api/members/1/topups', { store_id: 1, amount: 100_000, member_card_account_id: 10 });
    const gas = { store_id: 1, entry_type: 'expenditure', amount: 25_000, payment_method_key: 'cash' };
    await sari('POST', '/api/pos/bookkeeping/entries', gas);

    await showShift(register);
    // 300.000 at the start + 98.500 in cash + 100.000 topped up - 27.000 refunded - 25.000 for gas
    // = 446.500. The 54.000 by QRIS never enters the drawer.
    await figure(register, 'Estimated cash').getByText('Rp446.500').waitFor();
    await closeShift(register, '441500', 'Kembalian kurang');
    await register.locator('[data-cashier-shift-view="history"]').click();
    await row(register, 'Variance').getByText('-Rp5.000').waitFor();
    assert.equal(await row(register, 'Closing note').textContent(), 'Kembalian kurang');

    const [closed] = await shiftsOf(sari);
    // 441.500 counted against 446.500 expected leaves -5.000.
    assert.deepEqual([closed!.expected_cash, closed!.cash_variance], [446_500, -5000]);
    const [other] = await shiftsOf(hendra);
    const url = `/api/register-shift-summary?store_id=1&start_time=${other!.start_time}`;
    // The refund came out of Sari's drawer, so what Hendra took stays 27.000.
    assert.equal((await hendra<{ cash_revenue: number }>('GET', url)).cash_revenue, 27_000);
  });

  test('is closed without the network, and by one close although the replies get lost', async () => {
    const { device, register } = await openRegister(program, 'bagus');
    const bagus = await clientOf('bagus');
    // The request reaches the service but its reply is cut off, once. The register can't tell this
    // from a request that never arrived, and trying again must not open a second shift.
    program.sandbox.addFault({ match: '^POST /api/register-shifts$', cut: 'after', times: 1 });
    await openShift(register, '100000');
    program.sandbox.addFault({ match: '/close$', cut: 'after', times: 1 });
    await closeShift(register, '100000');
    // One shift, with nothing after it, shows that neither the opening nor the close was carried
    // out twice.
    const [first, ...others] = await shiftsOf(bagus);
    assert.deepEqual([others.length, first!.counted_cash], [0, 100_000]);

    await openShift(register, '50000');
    await pay(bagus, 10_000);
    await showShift(register);
    // 50.000 at the start and the 10.000 that was paid outside this register.
    await figure(register, 'Estimated cash').getByText('Rp60.000').waitFor();
    await spend(register, '25000');
    await device.getByLabel('No network').check();
    // Only the device has lost its network; this client still reaches the service.
    const [bill] = await openBills(bagus);
    // Paid through the register's own `api`, so that it is the register that has to keep the
    // payment until it can be sent.
    await register.evaluate(async id => {
      const body = JSON.stringify({ method_key: 'cash', amount: 5000 });
      await globalThis.operations.api(`/api/orders/${id}/payments`, { method: 'POST', body });
    }, bill!.id);
    await showShift(register);
    // 60.000 - 25.000 spent while connected + 5.000 paid without the network.
    await figure(register, 'Estimated cash').getByText('Rp40.000').waitFor();
    await closeShift(register, '39000');
    await register.locator('[data-cashier-shift-view="history"]').click();
    await row(register, 'Expected cash').getByText('Rp40.000').waitFor();
    await row(register, 'Variance').getByText('-Rp1.000').waitFor();

    await device.getByLabel('No network').uncheck();
    await register.locator('.rail-open').waitFor();
    const [second] = await shiftsOf(bagus);
    // The service arrives at the same figures from what was sent afterwards, as the register did
    // alone.
    assert.deepEqual([second!.expected_cash, second!.counted_cash, second!.cash_variance], [40_000, 39_000, -1000]);
    const waiting = await register.evaluate(
      async () => (await globalThis.POSBridge!.getOfflineModeStatus()).pendingOperations,
    );
    assert.equal(waiting, 0);
  });

  /** Guests order by themselves, and somebody pays for them at the register. */
  const place = () =>
    askService<Order>(program, 'POST', '/api/orders', {
      ...{ store_id: 1, channel: 'pickup' },
      lines: [{ item_id: 5, quantity: 1, variant_ids: [] }],
    });
  async function sell(register: Frame, bills: Order[]): Promise<void> {
    // Bills are paid in full and one at a time, through the register's `api`, with or without a
    // network.
    for (const { id, grand_total: amount } of bills)
      await register.evaluate(
        async ([id, amount]) => {
          const body = JSON.stringify({ method_key: 'cash', amount, tendered_amount: amount });
          await globalThis.operations.api(`/api/orders/${id}/payments`, { method: 'POST', body });
        },
        [id, amount] as const,
      );
  }
  const allIsSent = (register: Frame) =>
    register.waitForFunction(() => {
      // An empty queue alone is not enough: offline mode must have ended and no sync may still be
      // running.
      const { offline, state } = globalThis.operations;
      return !offline.offlinePendingCount() && !state.offlineMode.active && !state.offlineMode.syncPromise;
    });

  /** What the service expects in the drawer is what the register expects without it. */
  async function agree({ device, register }: Tablet, ask: Client): Promise<void> {
    // The service is asked while the network is there, and the register's estimate is read after
    // it is cut. The device is left without a network, so whoever needs it next has to uncheck the
    // box.
    const [shift] = await shiftsOf(ask);
    const url = `/api/register-shift-summary?store_id=1&start_time=${shift!.start_time}`;
    const { expected_cash } = cashOf(shift!, await ask<ShiftSummary>('GET', url), 0);
    await device.getByLabel('No network').check();
    await showShift(register);
    await figure(register, 'Estimated cash')
      .getByText(`Rp${expected_cash.toLocaleString('id-ID')}`)
      .waitFor();
  }

  async function closeAsProposed(register: Frame): Promise<void> {
    await register.locator('[data-shift-cash-end]:not([disabled])').click();
    await register.getByRole('button', { name: 'Close shift' }).click();
    await register.locator('#pos-shift-handover').waitFor({ state: 'detached' });
    await register.locator('[data-shift-cash-start]').waitFor();
  }

  for (const [kind, open, person] of [
    ['a copy of the outlet', openRegister, 'dewi'],
    ['a register database', openLocalRegister, 'ratna'],
  ] as const)
    test(`has as much in the drawer without the network as with it, by ${kind}`, async () => {
      // Each `splice` takes bills off the front, so none is paid twice. The steps below use 2, 2,
      // 3, 1 and 1 of the ten.
      const bills = await Promise.all(Array.from({ length: 10 }, place));
      const tablet = await open(program, person);
      const { device, register } = tablet;
      const ask = await clientOf(person);
      const isLocal = open === openLocalRegister;
      const copyAnew = () =>
        register.evaluate(async isLocal => {
          const { offline, registerCatalog } = globalThis.operations;
          await (isLocal
            ? offline.provisionLocalRegister(null, { manual: true })
            : registerCatalog.posData(true, true));
        }, isLocal);
      await openShift(register, '100000');
      // Two bills are paid before the shift page is shown again and two after, so the estimate
      // can't rest only on what that page last read.
      await sell(register, bills.splice(0, 2));
      await showShift(register);
      await sell(register, bills.splice(0, 2));
      await allIsSent(register);
      await copyAnew();
      await agree(tablet, ask);

      await spend(register, '5000');
      // `agree` left the network off, so the expense and these three payments wait in the
      // register.
      await sell(register, bills.splice(0, 3));
      // The outlet is copied again while they are still on their way.
      const comeIn = await holdRequests(device, 'POST', /\/payments$/);
      await device.getByLabel('No network').uncheck();
      if (isLocal) await copyAnew();
      comeIn();
      await allIsSent(register);
      await agree(tablet, ask);

      // Still without a network: one shift is closed and the next one started before the service
      // hears of either.
      await closeAsProposed(register);
      await startShift(register, '50000');
      // Nobody looks at the shift when the network comes back.
      await register.getByRole('link', { name: 'Cashier', exact: true }).click();
      await sell(register, bills.splice(0, 1));
      // Listening starts before the network returns. A local register waits for no such request:
      // `isTold` is then false, and awaiting it goes straight on.
      const isTold = !isLocal && device.waitForResponse(reply => reply.url().includes('/api/register-shift-summary'));
      await device.getByLabel('No network').uncheck();
      await allIsSent(register);
      await isTold;
      // Newest first: the open shift has no variance yet, and the one closed with the proposed
      // amount has 0. Anything else would mean that a payment was counted in the wrong shift or
      // that a shift was sent twice.
      assert.deepEqual(
        (await shiftsOf(ask)).map(({ cash_variance }) => cash_variance ?? null),
        [null, 0],
      );
      await agree(tablet, ask);
      await device.getByLabel('No network').uncheck();
      // This last sale is made with the network on, and the estimate is compared again after a
      // fresh copy.
      await sell(register, bills.splice(0, 1));
      await allIsSent(register);
      await copyAnew();
      await agree(tablet, ask);
    });
});

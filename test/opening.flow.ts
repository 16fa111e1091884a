/*
 * Opens the register in real pages and checks what a person sees when answers are slow, fail or
 * are refused, when tabs share a lock, when the outlet changes halfway, and when a tablet has no
 * network. holdRequests keeps requests back until the function it returns is called, while faults
 * spoil answers at the service. The tests share one program; the last group changes the profile of
 * outlet 1 and hands one tablet from its first test to its second, so their order matters.
 */
import assert from 'node:assert/strict';
import { afterEach, before, describe, test } from 'node:test';
import type { Frame, Page } from 'playwright-core';
import type { CashierProfile, Table } from '../src/shared/records';
import { holdRequests, useProgram } from './program';
import { askService, exposeOperations, openRegister } from './register';

describe('opening the register', () => {
  const program = useProgram();
  afterEach(() => program.sandbox.clearFaults());

  /** A browser in which somebody is signed in, at the register or where the address leads. */
  async function signedIn(person: string, address = '#pos', opened?: Page): Promise<Page> {
    // A caller passes its own page to hold requests before the first load, or to open a second tab
    // in the same browser context.
    const page = opened ?? (await program.desktop());
    await exposeOperations(page);
    const data = { email: `${person}@kopinusantara.example`, password: 'kopi-nusantara' };
    // Requests made through page.request share their cookies with the page, so the sign-in already
    // counts when the address is opened.
    await page.request.post(`${program.sandbox.browserUrl}/auth/login`, { data });
    await page.goto(`${program.sandbox.browserUrl}/app${address}`);
    return page;
  }

  const title = (page: Page, text: string) => page.locator(`.cashier-worktop h1:text-is("${text}")`).waitFor();
  const settled = (page: Page) => page.locator('#main-content[aria-busy="false"]').waitFor();
  const products = (page: Page | Frame) => page.locator('#product-grid .product-card').first().waitFor();

  test('a slow service shows the floor first; one that stumbles is asked again; one that refuses lets nobody further', async () => {
    const page = await program.desktop();
    const sendItems = await holdRequests(page, 'GET', /^\/api\/resources\/items$/);
    // Held apart from the items, so that the tables can be let go alone and the floor be seen
    // while there is still nothing to sell.
    const sendTables = await holdRequests(page, 'GET', /^\/api\/pos-tables$/);
    await signedIn('hendra', '#pos', page);
    await page.locator('.pos-loading-status:not([hidden])').waitFor();
    sendTables();
    await title(page, 'New order');
    await settled(page);
    assert.equal(await page.evaluate(() => globalThis.operations.state.posData!.items.length), 0);
    assert.equal(await page.locator('.rail-tool[href="#pos/seasonal"]').count(), 0);
    sendItems();
    await page.locator('.rail-tool[href="#pos/seasonal"]').waitFor();
    await page.unrouteAll();

    // Fails once only, so the next try gets through, and the cashier should see neither an error
    // nor a toast.
    program.sandbox.addFault({ match: '^GET /api/pos-access$', fail: { status: 502, code: '' }, times: 1 });
    await page.evaluate(() => {
      location.hash = '#pos/catalog';
    });
    await products(page);
    assert.equal(await page.locator('.route-error, .toast').count(), 0);

    // Who loses the access while working is told, and gets no further.
    const fail = { status: 403, code: 'FORBIDDEN', message: 'Your shift has ended.' };
    // Has no times, unlike the fault above: asking again is refused as well, until the faults are
    // cleared before the retry.
    program.sandbox.addFault({ match: '^GET /api/pos-access$', fail });
    await page.locator('.rail-tool[href="#pos/orders"]').click();
    await page.locator('.route-error:has-text("Your shift has ended.")').waitFor();
    program.sandbox.clearFaults();
    await page.locator('#retry-current-view').click();
    await page.locator('.orders-board').waitFor();
  });

  test('a lock holds in all tabs of a browser, and one PIN opens them', async () => {
    const office = await signedIn('hendra', '#dashboard');
    // A new page in the same context is another tab of the same browser, with the same cookies and
    // storage.
    const register = await signedIn('hendra', '#pos/settings', await office.context().newPage());
    const lock = (page: Page, state: 'visible' | 'detached') => page.locator('#pos-lock-screen').waitFor({ state });
    await register.click('[data-register-lock]');
    await lock(office, 'visible');
    for (const digit of '3141') await register.click(`#pos-lock-screen [data-pin-key="${digit}"]`);
    await register.click('#pos-unlock-form [type="submit"]');
    await lock(office, 'detached');
  });

  test('an outlet that is chosen while another one loads is the one that opens', async () => {
    const page = await signedIn('ratna', '#dashboard');
    await page.locator('[data-login-outlet="1"]').click();
    await settled(page);
    const letGo = await holdRequests(page, 'GET', /^\/api\/(pos-tables|resources\/items)$/);
    await page.evaluate(() => {
      location.hash = '#pos/catalog';
    });
    await page.locator('.pos-loading-status:not([hidden])').waitFor();
    await page.locator('#store-switcher').selectOption('2', { force: true });
    // The answers are let go only once outlet 2 is chosen, so those for the first outlet come too
    // late. The pause of a second further down gives them time to overwrite the newer data, if
    // they could.
    await page.waitForFunction(() => globalThis.operations.state.storeId === 2);
    letGo();
    await products(page);
    await page.waitForTimeout(1000);
    const { storeId, items, tables } = await page.evaluate(() => {
      const { storeId, posData } = globalThis.operations.state;
      // Each outlet appears once, so items from the chosen one alone give [2], and a single
      // leftover would add another number.
      const items = [...new Set(posData!.items.map(({ store_id }) => store_id))];
      return { storeId, items, tables: posData!.tables.map(({ id }) => id) };
    });
    const own = await askService<{ tables: Table[] }>(program, 'GET', '/api/pos-tables?store_id=2');
    assert.deepEqual([storeId, items, tables], [2, [2], own.tables.map(({ id }) => id)]);
  });

  describe('at a counter, which opens with the menu,', () => {
    let device: Page;
    before(async () => {
      const profile = await askService<CashierProfile>(program, 'GET', '/api/cashier-profile?store_id=1');
      const behavior = { ...profile.behavior, business_model: 'quick_service' };
      // The profile is saved before the register opens, as the tablet has to start with it. The
      // other settings of behavior are sent back as they were read.
      await askService(program, 'PUT', '/api/cashier-profile', { store_id: 1, behavior });
      device = (await openRegister(program, 'sari')).device;
    });

    test('a tablet without any network opens every view, and updates its data once it is back', async () => {
      await device.locator('#no-network').check();
      await device.reload();
      const register = (await (await device.waitForSelector('#screen')).contentFrame())!;
      await register.locator('[data-offline-status-toggle]:has-text("OFFLINE")').waitFor();
      const headed = (name: string) => `.cashier-worktop h1:text-is("${name}")`;
      const views = {
        catalog: headed('Menu'),
        orders: '.orders-board',
        reservations: headed('Reservations'),
        attendance: headed('Attendance'),
      };
      for (const [view, sign] of Object.entries(views)) {
        await register.evaluate(address => {
          location.hash = address;
        }, `#pos/${view}`);
        await register.locator(sign).waitFor();
        await register.locator('#main-content[aria-busy="false"]').waitFor();
        assert.equal(await register.locator('.route-error').count(), 0, view);
      }
      await device.locator('#no-network').uncheck();
      await register.locator('.rail-open').waitFor();
      // The wait for the toast starts before the click, so a message that shows only briefly is
      // not missed.
      await Promise.all([
        register.locator('.toast:has-text("Cashier data updated.")').waitFor(),
        register.locator('[data-pos-refresh]').click(),
      ]);
    });

    test('a tablet sells what the office has changed while it was off', async () => {
      // Storage belongs to the browser context and outlives the page, so the next page starts with
      // what this tablet kept.
      await device.close();
      await askService(program, 'PATCH', '/api/resources/items/1', { name: 'Kopi Pagi' });
      const next = await device.context().newPage();
      await exposeOperations(next);
      await next.goto(device.url());
      const register = (await (await next.waitForSelector('#screen')).contentFrame())!;
      await products(register);
      // The products may first appear under the old name, so this waits for the new one rather
      // than checking once.
      await register.waitForFunction(() => globalThis.operations.state.posData!.items[0]!.name === 'Kopi Pagi');
    });
  });
});

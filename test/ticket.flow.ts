/*
 * Fills tickets by tapping through the catalogue as a cashier does, and checks the quantities,
 * prices and messages that the register shows. Each test opens a catalogue of its own and uses the
 * same small helpers to add products and read the ticket. Where a tap would not do, a test reaches
 * into the page's global operations, to set the state or to wait for the service's price.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Page } from 'playwright-core';
import { eventually, useProgram } from './program';
import { openCatalogOf, searchProducts } from './register';

describe('the ticket', () => {
  const program = useProgram();

  const openCatalog = (person: string) => openCatalogOf(program, person);
  const lines = (page: Page) => page.locator('.ticket-line');
  const toast = (page: Page, text: string) => page.locator('.toast', { hasText: text }).waitFor();
  // The flag is the name of a checkbox in the product's dialog, ticked with force, that is,
  // without waiting until it could be clicked. It returns once product cards are in view again, so
  // calls can follow one another.
  async function add(page: Page, name: string, flag?: string): Promise<void> {
    await searchProducts(page, name);
    await page.locator('.product-card', { hasText: name }).first().tap();
    if (flag) await page.locator(`[name="${flag}"]`).check({ force: true });
    await page.getByRole('button', { name: 'Add to order' }).tap();
    await page.locator('.product-card').first().waitFor();
  }
  const total = (page: Page) => page.locator('.ticket-total strong').textContent();
  /** The service's price of the ticket is the one that stands. */
  const priced = (page: Page) => page.waitForFunction(() => globalThis.operations.state.cartPreview?.data);

  test('takes equal lines as one, gifts for nothing, and lines down to their minimum', async () => {
    // The admin raises the minimum at the service before the cashier's catalogue is opened, so
    // that the register starts out with it.
    const admin = await program.desktop();
    const data = { email: 'ratna@kopinusantara.example', password: 'kopi-nusantara' };
    await admin.request.post(`${program.sandbox.browserUrl}/auth/login`, { data });
    const items = await admin.request.get(`${program.sandbox.browserUrl}/api/resources/items?store_id=1`);
    const { data: rows } = (await items.json()) as { data: { id: number; name: string }[] };
    const { id } = rows.find(({ name }) => name === 'Americano')!;
    await admin.request.patch(`${program.sandbox.browserUrl}/api/resources/items/${id}`, { data: { min_order: 3 } });

    const page = await openCatalog('sari');
    await add(page, 'Espresso');
    await add(page, 'Espresso');
    await add(page, 'Espresso', 'is_gift');
    await add(page, 'Americano');
    const quantities = page.locator('.ticket-line .stepper-value');
    // The two plain espressos fold into one line of 2. The gift is the same product but stays a
    // line of its own with 1, and the Americano starts at its minimum of 3.
    await eventually(() => quantities.allTextContents(), ['2', '1', '3']);
    assert.match((await lines(page).nth(1).textContent())!, /Gift · Free.*FREE/s);

    // Lines count from 0, so 2 is the Americano. It goes from 3 to 4 and back to 3; one more step
    // down would pass the minimum, so the register asks about removing the line instead.
    await page.tap('[data-cart-inc="2"]');
    await eventually(() => quantities.nth(2).textContent(), '4');
    await page.tap('[data-cart-dec="2"]');
    await eventually(() => quantities.nth(2).textContent(), '3');
    await page.tap('[data-cart-dec="2"]');
    await page.getByRole('heading', { name: 'Remove product' }).waitFor();
    await page.tap('.modal-close');
    // Closing the dialog removes nothing. The next press has to ask again, and only a reason
    // together with Continue takes the line away.
    assert.equal(await lines(page).count(), 3);
    await page.tap('[data-cart-dec="2"]');
    await page.selectOption('.modal [name="reason"]', { label: 'Salah input' });
    await Promise.all([
      toast(page, 'Product removed from ticket.'),
      page.getByRole('button', { name: 'Continue' }).tap(),
    ]);
    await eventually(() => lines(page).count(), 2);
  });

  test('comes to less with a discount, for which there is a reason', async () => {
    const page = await openCatalog('hendra');
    await add(page, 'Espresso');
    // Without this wait, the total read next might be the register's own estimate and not the
    // service's price.
    await priced(page);
    const before = await total(page);
    await page.tap('[data-action="ticket-discount"]');
    for (const key of '50') await page.tap(`[data-key="${key}"]`);
    await page.getByRole('button', { name: 'Apply discount' }).tap();
    await page.selectOption('.modal [name="reason"]', { label: 'Pelanggan tetap' });
    await Promise.all([
      toast(page, 'Whole-order discount applied.'),
      page.getByRole('button', { name: 'Apply discount' }).tap(),
    ]);
    // Read without waiting for the service. Once its price is there, the total must be the same,
    // so the cashier never sees the amount jump.
    const own = await total(page);
    await priced(page);
    assert.equal(await total(page), own);
    // Keeps the digits only, so 'Rp9.000' becomes 9000. The rounding below allows for the
    // hundreds: 24.900 halved is 12.450, cut to 12.400, and 24900 / 12400 is about 2.008, which
    // still rounds to 2.
    const amount = (text: string | null) => Number(text!.replace(/\D/g, ''));
    // Both are rounded down to hundreds.
    assert.equal(Math.round(amount(before) / amount(own)), 2);
    assert.equal(await page.locator('[data-action="ticket-discount"] span').textContent(), '50%');
  });

  test("takes another price with an admin's PIN, and settings open for as long as an approval holds", async () => {
    const page = await openCatalog('sari');
    // Types the PIN digit by digit on the pad and approves; it serves the price and the settings
    // alike, and expects the pad to be open or about to open.
    const enter = async (pin: string) => {
      for (const digit of pin) await page.tap(`.admin-pin [data-pin-key="${digit}"]`);
      await page.getByRole('button', { name: 'Approve' }).tap();
    };
    await add(page, 'Espresso');
    await page.tap('[data-cart-price="0"]');
    for (const key of ['9', '0', '0', '0']) await page.tap(`[data-key="${key}"]`);
    await page.tap('#confirm-price');
    // A wrong PIN leaves the pad open with an error. The test waits until the closed pad is gone,
    // so that the next digits cannot land on the old one.
    await enter('1111');
    await page.locator('.admin-pin-error', { hasText: 'This is not the PIN of an admin.' }).waitFor();
    await page.keyboard.press('Escape');
    await page.locator('.admin-pin').waitFor({ state: 'detached' });
    await page.tap('#confirm-price');
    await Promise.all([toast(page, 'Espresso price changed for this order.'), enter('1945')]);
    assert.match((await lines(page).textContent())!, /This order only.*Rp9\.000/s);

    // The service still decides on the PIN; only the expiry in its answer is replaced, by five
    // seconds from now. The route is set after the price was approved, so it touches the approval
    // for the settings alone.
    await page.route('**/api/pos/admin-approval', async route => {
      const reply = await route.fetch();
      const { data } = await reply.json();
      await route.fulfill({ response: reply, json: { data: { ...data, expires_time: Date.now() + 5000 } } });
    });
    const editable = () => page.evaluate(() => globalThis.operations.ticket.posSettingsEditable());
    // Not awaited yet, because the PIN is entered while this call is running in the page.
    const unlocked = page.evaluate(() => globalThis.operations.ticket.unlockPosSettings());
    await enter('1945');
    await unlocked;
    assert.equal(await editable(), true);
    // Nothing is pressed here: the approval has to lapse by time alone.
    await page.waitForFunction(() => !globalThis.operations.ticket.posSettingsEditable());
  });

  test('can wait, be split, and add to a bill that is placed', async () => {
    const page = await openCatalog('hendra');
    await add(page, 'Espresso');
    await add(page, 'Cappuccino');
    // The hold is written straight into the state, so the panel has to be painted before the
    // button can show it. With every item held there is nothing to review, until the menu releases
    // them.
    await page.evaluate(() => {
      const { state, ticket } = globalThis.operations;
      state.cartMeta.hold_all_items = true;
      ticket.paintCartPanel();
    });
    assert.equal(await page.locator('#review-order').isDisabled(), true);
    const openMenu = () => page.tap('.cashier-ticket-actions [data-action="ticket-note"]');
    await openMenu();
    await page.tap('[data-ticket-operation="release"]');
    await eventually(() => page.locator('#review-order').isDisabled(), false);

    await openMenu();
    await page.tap('[data-ticket-operation="split"]');
    // The last choice is the Cappuccino, added second, so the Espresso is what stays on the
    // ticket.
    await page.locator('.ticket-line-choice').last().tap();
    await Promise.all([
      toast(page, 'created. Find it in Orders.'),
      page.getByRole('button', { name: 'Create separate bill' }).tap(),
    ]);
    await eventually(() => lines(page).count(), 1);
    assert.match((await lines(page).textContent())!, /Espresso/);

    // Finds the split bill by its single Cappuccino line and makes it the order being edited. The
    // Espresso still in the cart then counts as the 1 new item, while the Cappuccino is shown as
    // already placed.
    await page.evaluate(async () => {
      const { api, state, ticket } = globalThis.operations;
      type Bills = { data: NonNullable<typeof state.order>[] };
      const { data } = await api<Bills>('/api/orders?store_id=1&flow=open');
      const bill = data.find(({ lines }) => lines.length === 1 && lines[0]!.item_name === 'Cappuccino')!;
      Object.assign(state, { order: bill, editingOrderId: bill.id });
      ticket.refreshCart();
    });
    await page.locator('.ticket-head h2', { hasText: /^Add to SO-/ }).waitFor();
    await page.locator('.placed-line', { hasText: 'Cappuccino' }).waitFor();
    await page.locator('.ticket-total', { hasText: /^1 new/ }).waitFor();
  });
});

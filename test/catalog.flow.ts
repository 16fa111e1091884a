/*
 * These tests sell from the register's catalog by touch: they search, open editors, build combos
 * and check which lines reach the ticket. Some reach into the page's `operations` state, to change
 * data at a chosen moment or to read what the screen does not show. Where timing matters, raw
 * touch events are sent through a DevTools session, because the usual tap waits for the page to be
 * ready.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { setTimeout } from 'node:timers/promises';
import type { Locator, Page } from 'playwright-core';
import { eventually, useProgram } from './program';
import { openCatalogOf, searchProducts } from './register';

describe('selling from the catalog', () => {
  const program = useProgram();

  const openCatalog = (person: string) => openCatalogOf(program, person);
  const card = (page: Page, name: string) => page.locator('#product-grid .product-card', { hasText: name });
  const toast = (page: Page, text: string) => page.locator('.toast', { hasText: text }).waitFor();
  const lines = (page: Page) => page.locator('.ticket-line-name').allTextContents();

  test('a product is found by its name, by the pinyin of its Chinese name and by its barcode', async () => {
    const page = await openCatalog('sari');
    await page.tap('[data-pos-category="recommended"]');
    // The beginning of the name, the whole pinyin, and the first letters of its syllables (xiang
    // cun chao fan gives `xccf`) must each put the dish first. A category is chosen beforehand and
    // must not get in the way.
    for (const typed of ['nasi goreng kamp', 'xiangcunchaofan', 'xccf']) {
      await searchProducts(page, typed);
      // Sets that contain the dish come after it.
      await page.locator('.product-card:first-child', { hasText: 'Nasi Goreng Kampung' }).waitFor();
    }

    // Without the blur the field would still have the focus, and the redraw could keep the text
    // for that reason alone.
    await page.locator('#pos-search').blur();
    await page.evaluate(() => globalThis.operations.registerCatalog.renderPOS(false, false, true));
    assert.equal(await page.inputValue('#pos-search'), 'xccf', 'a change elsewhere takes no search away');
    await page.locator('.product-card:first-child', { hasText: 'Nasi Goreng Kampung' }).waitFor();

    // The code is read from the loaded data, so the test holds whatever barcode the product has.
    const barcode = await page.evaluate(() => {
      const { items } = globalThis.operations.state.posData!;
      return items.find(({ name }) => name === 'Keripik Tempe')!.barcode!;
    });
    await searchProducts(page, 'nothing has this code');
    await Promise.all([toast(page, 'No item matches this barcode.'), page.press('#pos-search', 'Enter')]);
    await searchProducts(page, barcode);
    await page.press('#pos-search', 'Enter');
    await page.getByText('Barcode matched').waitFor();
    // A match empties the field, ready for the next scan. The item is not on the ticket yet: it
    // still has to be added in the editor.
    assert.equal(await page.inputValue('#pos-search'), '');
    await page.getByRole('button', { name: 'Add to order' }).tap();
    await page.locator('.ticket-line-name', { hasText: 'Keripik Tempe' }).waitFor();
  });

  test('the menu of the next guest shows of which category its products are', async () => {
    const page = await openCatalog('sari');
    const last = page.locator('[data-pos-category]').last();
    await last.tap();
    await page.tap('.rail-tool[href="#pos/tables"]');
    await page.tap('[data-pos-table]');
    await page.locator('.product-card').first().waitFor();
    // The catalog has been left for the tables and opened again. The chosen button must not end
    // below its container's lower edge; one pixel is allowed for fractions in the layout.
    const isInSight = await last.evaluate(
      button => button.getBoundingClientRect().bottom <= button.parentElement!.getBoundingClientRect().bottom + 1,
    );
    assert.ok(isInSight);
  });

  test('an item that is sold out while its editor is open stays off the ticket', async () => {
    const page = await openCatalog('sari');
    await searchProducts(page, 'espresso');
    await card(page, 'Espresso').first().tap();
    await page.getByRole('region', { name: 'Customize Espresso' }).waitFor();
    // The limit drops to 0 in the page's own data after the editor has opened, so the check has to
    // happen when the item is added, not only when its card is tapped.
    await page.evaluate(() => {
      const espresso = globalThis.operations.state.posData!.items.find(({ name }) => name === 'Espresso')!;
      espresso.sale_quantity_limit = { remaining: 0 };
    });
    await Promise.all([toast(page, 'Espresso · Sold out'), page.getByRole('button', { name: 'Add to order' }).tap()]);
    assert.ok(await card(page, 'Espresso').first().isDisabled());
    assert.deepEqual(await lines(page), []);
  });

  test('who taps twice to open or close an editor presses nothing else with it', async () => {
    const page = await openCatalog('sari');
    const touches = await page.context().newCDPSession(page);
    // The place is measured once, so the second tap lands on the same point even if something else
    // lies there by then. For a control at x 100 that is 200 wide, that is x 240, at half its
    // height.
    const tapTwice = async (control: Locator) => {
      const { x, y, width, height } = (await control.boundingBox())!;
      const touchPoints = [{ x: x + 0.7 * width, y: y + height / 2 }];
      // A finger doesn't wait for a busy page.
      const sent: Promise<unknown>[] = [];
      // The sends are not awaited one by one: a page busy with the first tap would hold back the
      // second. They go out about 80 ms apart, and are all awaited at the end so that a failure
      // still shows.
      for (let tap = 0; tap < 2; tap++) {
        sent.push(touches.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints }));
        sent.push(touches.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] }));
        await setTimeout(80);
      }
      await Promise.all(sent);
    };
    await searchProducts(page, 'espresso');
    // Cards move until all that don't match have gone.
    await card(page, 'Gayo').waitFor({ state: 'detached' });
    // The grid must have come to rest, since `tapTwice` measures the card only once.
    await page.locator('[data-pos-catalog-rest]').waitFor({ state: 'detached' });
    await tapTwice(card(page, 'Espresso').first());
    await page.getByRole('region', { name: 'Customize Espresso' }).waitFor();
    // The second tap falls into the editor that the first one opened, and must not add the item.
    assert.deepEqual(await lines(page), []);
    // Pay lies below it.
    await tapTwice(page.getByRole('button', { name: 'Add to order' }));
    // Two taps on the button must give one line, not two.
    await eventually(async () => (await lines(page)).length, 1);
    // Either flag being set would mean that the second tap had gone through to the button below
    // and begun to order or to pay.
    const pays = await page.evaluate(() => {
      const { submittingOrder, checkoutOpening } = globalThis.operations.state;
      return !!submittingOrder || !!checkoutOpening;
    });
    assert.ok(!pays);
  });

  test('a combo takes as many choices as it has room for, and one component can be changed later', async () => {
    const page = await openCatalog('hendra');
    await searchProducts(page, 'paket berdua');
    await card(page, 'Paket Berdua').tap();
    const builder = page.getByRole('dialog', { name: 'Paket Berdua' });
    const confirm = builder.getByRole('button', { name: 'Confirm' });
    const tile = (name: string) => builder.locator('.combo-tile', { hasText: name });
    await tile('Sate Ayam Madura').tap();
    await tile('Rawon Surabaya').tap();
    // Two dishes fill the group, so the third is refused with a message and takes no other's
    // place. Confirming stays impossible until the drinks are chosen as well.
    await Promise.all([toast(page, 'Group is full.'), tile('Bakso Malang').tap()]);
    assert.ok(await confirm.isDisabled());
    // The same tile can be tapped twice, and each tap takes up one of the two places.
    await tile('Es Teh Leci').tap();
    await tile('Es Teh Leci').tap();
    await confirm.tap();
    const price = (amount: string) => page.locator('.ticket-line-price', { hasText: amount }).waitFor();
    await price('Rp141.000');

    // Tapping a component on the ticket opens the builder at that component. It has to be removed
    // first to make room for another dish.
    await page.locator('.ticket-component', { hasText: 'Rawon Surabaya' }).tap();
    await builder.getByRole('heading', { name: 'Rawon Surabaya' }).waitFor();
    await builder.locator('[data-combo-action="remove"]').tap();
    await tile('Nasi Goreng Kampung').tap();
    await confirm.tap();
    // The exchange takes 6.000 off, from 141.000 to 135.000, and the line is changed in place:
    // there is still just one.
    await price('Rp135.000');
    assert.equal(await page.locator('.ticket-line').count(), 1);
  });

  test('every press sells what it began on, while other products take the place again and again', async () => {
    const page = await openCatalog('sari');
    await searchProducts(page, 'air mineral');
    const found = page.locator('.product-card:first-child', { hasText: 'Air Mineral' });
    await found.waitFor();
    const box = (await found.boundingBox())!;
    const [x, y] = [box.x + 40, box.y + 40];
    await page.evaluate(() => {
      const { registerCatalog, state } = globalThis.operations;
      state.cashierProfile!.behavior.print_label = false;
      const pressed: string[] = [];
      Object.assign(globalThis, { pressed });
      // This notes which product lies under the finger at the moment the press begins. The list is
      // kept on `globalThis` so that a later `evaluate` can read it.
      document.addEventListener('pointerdown', event => {
        pressed.push((event.target as Element).closest<HTMLElement>('.product-card')!.dataset['addItem']!);
      });
      const search = document.querySelector<HTMLInputElement>('#pos-search')!;
      let count = 0;
      // The search flips every 7 ms between two products that both take the first place. A press
      // lasts 20 ms, so the card under it is usually replaced two or three times before it ends.
      setInterval(() => {
        search.value = count++ % 2 ? 'air mineral' : 'tumbler';
        registerCatalog.refreshPosProductGrid();
      }, 7);
    });
    const touches = await page.context().newCDPSession(page);
    for (let tap = 0; tap < 15; tap++) {
      await touches.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [{ x, y }] });
      await page.waitForTimeout(20);
      await touches.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
    }
    await page.mouse.move(x, y);
    for (let click = 0; click < 15; click++) await page.mouse.click(x, y, { delay: 20 });
    // 15 touches and 15 mouse clicks make 30 presses, each of which has to sell one piece.
    await page.waitForFunction(
      () => globalThis.operations.state.cart.reduce((sum, { quantity }) => sum + Number(quantity), 0) >= 30,
    );
    // One too many would come right after.
    await page.waitForTimeout(500);

    const { pressed, sold } = await page.evaluate(() => ({
      pressed: (globalThis as unknown as { pressed: string[] }).pressed,
      sold: globalThis.operations.state.cart.map(({ item_id, quantity }) => [String(item_id), quantity]),
    }));
    assert.equal(pressed.length, 30);
    // This counts the presses per product, for instance `['7', 14]` and `['9', 16]`. The ids in
    // the dataset are strings, which is why the cart's ids are turned into strings too. Both lists
    // are sorted, as their order does not matter.
    const counts = [...new Set(pressed)].map(id => [id, pressed.filter(other => other === id).length]);
    assert.deepEqual(sold.sort(), counts.sort());
  });
});

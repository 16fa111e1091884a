/*
 * Plays a guest who reads the menu on a phone and fills a cart, and checks the prices, courses and
 * names on screen. Each guest gets a page whose context is closed at the end, so no cart or stored
 * menu reaches the next one. Where a test needs the menu to change under the guest, it makes the
 * change through the service's API while the page stays open.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Page } from 'playwright-core';
import type { Item, Promotion } from '../src/shared/records';
import { openMenuAsGuest, send } from './guests';
import { eventually, useProgram } from './program';
import { askService, serviceRows } from './register';

describe('a guest reads the menu on a phone', () => {
  const program = useProgram();
  const open = (address: string) => openMenuAsGuest(program, address);

  /** Finds a dish by its name, and taps it. */
  async function tapDish(page: Page, name: string): Promise<void> {
    await page.fill('#guest-search', name);
    await page.getByRole('button', { name: `Add ${name}` }).tap();
  }

  // Fills the cart with a dish with a topping and a combo with a choice. The dialog locator serves
  // both, as it is looked up at each use. The last dialog has to be gone before callers read the
  // total.
  async function orderLunch(page: Page): Promise<void> {
    await tapDish(page, 'Nasi Rendang Padang');
    const dialog = page.getByRole('dialog');
    await dialog.locator('.topping', { hasText: 'Extra telur' }).tap();
    await dialog.getByRole('button', { name: 'Add to order' }).tap();
    await tapDish(page, 'Paket Makan Siang');
    await dialog.locator('.choice', { hasText: 'Nasi Rendang Padang' }).tap();
    await dialog.getByRole('button', { name: 'Add combo' }).tap();
    await dialog.waitFor({ state: 'detached' });
  }

  const total = (page: Page, amount: string) => page.locator('#guest-cart-total', { hasText: amount }).waitFor();

  test('what it comes to follows the table', async () => {
    const atTable = await open('kopi-nusantara-menteng?table=menteng-a4');
    await orderLunch(atTable);
    await total(atTable, 'Rp139.755');
    await atTable.context().close();

    // The same lunch in another place: only the table in the address differs, and the total rises
    // from 139,755 to 146,410, by 6,655.
    const inRoom = await open('kopi-nusantara-menteng?table=menteng-vip1');
    await orderLunch(inRoom);
    await total(inRoom, 'Rp146.410');
    await inRoom.locator('#guest-table-minimum', { hasText: 'Rp500.000' }).waitFor();
    await inRoom.context().close();
  });

  test('the bar has drinks and snacks alone', async () => {
    const page = await open('kopi-nusantara-kemang?table=kemang-bar1');
    // Drops the first two entries, then reduces each of the others to its name: the arrow is
    // removed and only the first line is kept, so "↳ Panas" with a second line below it becomes
    // "Panas".
    const courses = async () =>
      (await page.locator('#guest-categories [data-category]').allInnerTexts())
        .slice(2)
        .map(course => course.replace('↳ ', '').split('\n')[0]!);
    await eventually(courses, ['Kopi', 'Panas', 'Dingin', 'Teh', 'Camilan', 'Minuman Segar']);
    await page.context().close();
  });

  test('dishes are called by their names in the language that the guest changes to', async () => {
    const page = await open('kopi-nusantara-menteng');
    await page.locator('.dish h3').first().waitFor();
    const languages = page.locator('.language-switcher');
    const { width, height } = (await languages.boundingBox())!;
    // Where its arrow is.
    await languages.tap({ position: { x: width - 12, y: height / 2 }, trial: true });
    await languages.selectOption('zh-CN');
    await page
      .locator('.dish h3', { hasText: /^\p{Script=Han}/u })
      .first()
      .waitFor();
    await page.locator('[data-add-combo]').first().click();
    const choices = page.locator('.combo-group legend', { hasText: /^\p{Script=Han}/u });
    await choices.first().waitFor();
    await page.context().close();
  });

  test('without the service the menu seen last stands, and the cart gets the new price', async () => {
    const page = await open('kopi-nusantara-menteng');
    // The menu must have been stored before the service is cut off, or the reload would have
    // nothing to show.
    await page.waitForFunction(() => Object.keys(localStorage).some(key => key.startsWith('kuvo.public-menu')));
    // Has no number of times, so it holds until the faults are cleared. It matches the public menu
    // alone, and the price change below still reaches the service.
    program.sandbox.addFault({ match: '^GET /api/public/store/[^/]+/menu$', cut: 'before' });
    const items = await serviceRows<Item>(program, '/api/resources/items');
    const { id } = items.find(({ name }) => name === 'Klepon')!;
    await askService(program, 'PATCH', `/api/resources/items/${id}`, { sell_price: 16_000 });

    await page.reload();
    await page.locator('#customer-catalog-refresh', { hasText: 'Reconnecting in the background' }).waitFor();
    await tapDish(page, 'Klepon');
    // Still the total at the old price, although the service already has the new one.
    await total(page, 'Rp18.500');
    program.sandbox.clearFaults();
    // Raises the browser's event for a returning network by hand. The total then moves to 19,600,
    // which is 1,100 more.
    await page.evaluate(() => dispatchEvent(new Event('online')));
    await total(page, 'Rp19.600');
    await page.locator('#customer-catalog-refresh').waitFor({ state: 'detached' });
    // The search text is still there, so the new menu was taken in without disturbing what the
    // guest was doing.
    assert.equal(await page.locator('#guest-search').inputValue(), 'Klepon');
    await page.context().close();
  });

  test('whoever orders after an offer has ended hears of it first', async () => {
    // If no item matches, the default yields id 0 instead of an error on taking the id from
    // undefined.
    const [{ id: item } = { id: 0 }] = (await serviceRows<Item>(program, '/api/resources/items')).filter(
      ({ name }) => name === 'Klepon',
    );
    const offer = { name: 'Happy Hour', marketing_plan: 'item_percentage', discount_type: 'percentage', value: 20 };
    const terms = { scope: 'item', item_selection: 'selected', item_ids: [item], applies_outlet: true };
    const promotion = { ...offer, ...terms, store_id: 1, enabled: true, auto_apply: true };
    await askService(program, 'POST', '/api/promotions', promotion);
    const { id } = (await serviceRows<Promotion>(program, '/api/promotions')).find(({ name }) => name === offer.name)!;
    const page = await open('kopi-nusantara-menteng?table=menteng-a5');
    await tapDish(page, 'Klepon');
    // The guest must have seen the offer before it is switched off, or there would be nothing to
    // be told about.
    await page.locator('.dish', { hasText: 'Happy Hour' }).waitFor();
    await askService(program, 'PATCH', `/api/promotions/${id}`, { enabled: false });
    // Sets the page's clock six minutes ahead (360,000 ms), so that the menu it holds is no longer
    // fresh when the order is sent.
    await page.clock.setSystemTime(Date.now() + 360_000);
    await send(page, 'Rio');
    await page.locator('.toast', { hasText: 'An offer has ended.' }).waitFor();
    // The first attempt brought only the message. The order goes to the cashier when the guest,
    // now informed, sends it again.
    await page.click('[data-tray="send"]');
    await page.getByRole('heading', { name: 'Awaiting cashier approval' }).waitFor();
    await page.context().close();
  });
});

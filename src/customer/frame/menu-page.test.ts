import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { until } from '../../../tools/testing/until';
import type { PublicMenuReply } from '../../shared/records';
import { addItem } from '../choices/item-choice';
import { reviewCart } from '../parts';
import '../store-info/customer-store-info.script';
import { startMenuPage } from './menu-page';
import { state } from './menu-state';
import { item, menuPage, smallMenu } from './small-menu.fixture';

describe('a menu that was left open', () => {
  usePage(menuPage);
  const menuOf = (...items: PublicMenuReply['items']) => smallMenu({ combos: [], items });

  test('tells whoever comes back what has changed, on the page and in the tray', async t => {
    t.mock.timers.enable({ apis: ['Date'], now: Date.now() });
    let menu = menuOf(item(1, 'Tea'), item(2, 'Bakso'));
    let reads = 0;
    t.mock.method(globalThis, 'fetch', async (url: string) => {
      if (url.includes('/menu')) reads++;
      const now = { outlet: { open_now: false }, pickup: { enabled: true } };
      return Response.json(url.includes('/menu') ? menu : { data: now });
    });
    const names = () => [...document.querySelectorAll('.dish h3')].map(name => name.textContent);
    const text = (selector: string) => document.querySelector(selector)?.textContent ?? '';
    const comeBack = () => document.dispatchEvent(new Event('visibilitychange'));
    startMenuPage();
    await until(() => names().length === 2);
    addItem(1);
    addItem(2);
    assert.equal(text('#guest-opening-status'), 'Open now');
    await reviewCart();
    assert.equal(text('#guest-opening-status'), 'Closed now', 'as the tray says');

    comeBack();
    await new Promise(done => setTimeout(done, 10));
    assert.equal(reads, 1, 'a fresh menu is left alone');

    t.mock.timers.tick(3_600_000);
    menu = menuOf(item(1, 'Tea', { sell_price: 12_000, display_price: 12_000 }));
    comeBack();
    await until(() => text('#toast-stack').includes('The menu has changed. Check your order.'));
    assert.deepEqual([names(), reads], [['Tea'], 2]);
    assert.match(text('.tray-lines li:last-child'), /Bakso.*Sold out/s);
    assert.equal(state.cart[0]!.unitPrice, 12_000);
  });
});

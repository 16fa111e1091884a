import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { until } from '../../../tools/testing/until';
import type { PublicMenuReply } from '../../shared/records';
import { addItem } from '../choices/item-choice';
import { reviewCart } from '../parts';
import '../store-info/customer-store-info.script';
import { closeModal } from './menu-dialog';
import { startMenuPage } from './menu-page';
import { state } from './menu-state';
import { item, menuPage, smallMenu } from './small-menu.fixture';

describe('a menu that was left open', () => {
  usePage(menuPage);
  const menuOf = (...items: PublicMenuReply['items']) => smallMenu({ combos: [], items });

  test('shows what is on sale now to those who come back, unless they are choosing or have chosen', async t => {
    t.mock.timers.enable({ apis: ['Date'], now: Date.now() });
    const rice = item(3, 'Rice', { toppings: [{ id: 1, name: 'Egg', price: 0 }] });
    let menu = menuOf(item(1, 'Tea'), rice);
    let reads = 0;
    t.mock.method(globalThis, 'fetch', async (url: string) => {
      if (url.includes('/menu')) reads++;
      const now = { outlet: { open_now: false }, pickup: { enabled: true } };
      return Response.json(url.includes('/menu') ? menu : { data: now });
    });
    const names = () => [...document.querySelectorAll('.dish h3')].map(name => name.textContent);
    const text = (selector: string) => document.querySelector(selector)?.textContent ?? '';
    const readsAfterReturn = async () => {
      document.dispatchEvent(new Event('visibilitychange'));
      await new Promise(done => setTimeout(done, 10));
      return reads;
    };
    startMenuPage();
    await until(() => names().length === 2);
    addItem(1);
    assert.equal(text('#guest-opening-status'), 'Open now');
    await reviewCart();
    assert.equal(text('#guest-opening-status'), 'Closed now', 'as the tray says');

    closeModal();
    t.mock.timers.tick(3_600_000);
    menu = menuOf(item(1, 'Tea'));
    // What they have chosen may cost more by now, or its offer has ended: sending tells, as long as nothing else did.
    assert.equal(await readsAfterReturn(), 1);
    state.cart = [];
    addItem(3);
    assert.equal(await readsAfterReturn(), 1);
    closeModal();
    assert.equal(await readsAfterReturn(), 2);
    assert.deepEqual(names(), ['Tea']);
    assert.equal(await readsAfterReturn(), 2, 'a fresh menu is left alone');
  });
});

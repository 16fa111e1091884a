import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { until } from '../../../tools/testing/until';
import { addItem } from '../choices/item-choice';
import { reviewCart } from '../parts';
import '../store-info/customer-store-info.script';
import { startMenuPage } from './menu-page';
import { item, menuPage, smallMenu } from './small-menu.fixture';

describe('a menu that was left open', () => {
  usePage(menuPage);

  test('says in its head whether the outlet is open, as the tray does, and stays as its guest has read it', async t => {
    t.mock.timers.enable({ apis: ['Date'], now: Date.now() });
    let reads = 0;
    t.mock.method(globalThis, 'fetch', async (url: string) => {
      if (!url.includes('/menu')) return Response.json({ data: { outlet: { open_now: false }, pickup: {} } });
      reads++;
      return Response.json(smallMenu({ combos: [], items: [item(1, 'Tea')] }));
    });
    const status = () => document.querySelector('#guest-opening-status')?.textContent;
    startMenuPage();
    await until(() => !!document.querySelector('.dish'));
    assert.equal(status(), 'Open now');
    addItem(1);
    await reviewCart();
    assert.equal(status(), 'Closed now');

    // Sending compares what was read with what holds by then: read in between, an ended offer would never be told.
    t.mock.timers.tick(3_600_000);
    document.dispatchEvent(new Event('visibilitychange'));
    await new Promise(done => setTimeout(done, 10));
    assert.equal(reads, 1);
  });
});

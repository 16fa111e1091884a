/*
 * Follows one open menu page through several returns of its guest, with a fake fetch that counts
 * menu reads and serves whatever menu is set at that moment. The steps build on each other: cart,
 * clock and read count carry over from one to the next, so their order matters.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { until } from '../../../tools/testing/until';
import { addItem } from '../choices/item-choice';
import { reviewCart } from '../parts';
import '../store-info/customer-store-info.script';
import { closeModal, isDialogOpen } from './menu-dialog';
import { startMenuPage } from './menu-page';
import { state } from './menu-state';
import { item, menuPage, smallMenu } from './small-menu.fixture';

describe('a menu that was left open', () => {
  usePage(menuPage);

  test('shows what is on sale now to those who come back, unless they have chosen something', async t => {
    // Only the date is faked: timeouts still run in real time, which the short waits below rely
    // on.
    t.mock.timers.enable({ apis: ['Date'], now: Date.now() });
    let menu = smallMenu({ combos: [], items: [item(1, 'Tea'), item(2, 'Rice')] });
    let reads = 0;
    let answer = Promise.resolve();
    let open_now = false;
    t.mock.method(globalThis, 'fetch', async (url: string) => {
      if (!url.includes('/menu')) return Response.json({ data: { outlet: { open_now }, pickup: { enabled: true } } });
      // Counted before the answer is awaited, so a read that is still held back shows in the
      // total.
      reads++;
      await answer;
      return Response.json(menu);
    });
    const names = () => [...document.querySelectorAll('.dish h3')].map(name => name.textContent).join();
    const status = () => document.querySelector('#guest-opening-status')?.textContent;
    const comeBack = async () => {
      document.dispatchEvent(new Event('visibilitychange'));
      await new Promise(done => setTimeout(done, 10));
      return [reads, names()];
    };
    startMenuPage();
    await until(() => !!names());
    assert.equal(status(), 'Open now');
    addItem(1);
    await reviewCart();
    assert.equal(status(), 'Closed now', 'as the tray says');
    const isBarred = () => document.querySelector<HTMLButtonElement>('[data-tray="send"]')!.disabled;
    const before = isBarred();
    open_now = true;
    await comeBack();
    assert.deepEqual([before, isBarred(), status()], [true, false, 'Open now']);

    const ofWord = new KeyboardEvent('keydown', { key: 'Escape', bubbles: true });
    document.querySelector('.sheet')!.dispatchEvent(Object.assign(ofWord, { keyCode: 229 }));
    assert.ok(isDialogOpen(), 'an Escape that drops a composed word closes nothing');
    closeModal();
    // An hour makes the menu old, yet the tea in the cart still prevents a read.
    t.mock.timers.tick(3_600_000);
    menu = smallMenu({ combos: [], items: [item(1, 'Tea')] });
    // Sending compares what was read with what holds by then: read in between, an ended offer would never be told.
    assert.deepEqual(await comeBack(), [1, 'Rice,Tea']);
    state.cart = [];
    let arrive = () => {};
    // Holds the second read open until the guest has added something, so that its result arrives
    // too late to be shown.
    answer = new Promise(done => {
      arrive = done;
    });
    await comeBack();
    addItem(1);
    arrive();
    await new Promise(done => setTimeout(done, 10));
    assert.deepEqual([reads, names()], [2, 'Rice,Tea'], 'they have chosen meanwhile');
    state.cart = [];
    // The discarded read left the menu old, so this return reads a third time, and the rice
    // disappears.
    assert.deepEqual(await comeBack(), [3, 'Tea']);
    assert.deepEqual(await comeBack(), [3, 'Tea'], 'a fresh menu is left alone');
  });
});

/*
 * Runs one customer display in a test page and drives it with bills, storage events and timers
 * moved by hand. The display starts once, before the tests, and they build on one another: the
 * first leaves a bill on the screen, the second takes it away, and the third goes on with the
 * slides that then show. The mocked `fetch` answers with `told`, so a test changes the office's
 * slides by replacing that object.
 */
import assert from 'node:assert/strict';
import { after, before, describe, mock, test } from 'node:test';
import { setImmediate as settled } from 'node:timers/promises';
import { usePage } from '../../../tools/testing/page-globals';
import { startCustomerDisplay } from './customer-display';
import * as screenManager from './pos-screen-manager';

/**
 * Both intervals lie outside the 5 to 30 seconds that a slide may stand: 40 becomes 30, and 2
 * becomes 5.
 */
const LIBRARY = {
  store: { name: 'Kopi Senja' },
  logo: { url: '/senja.png' },
  library: {
    posters: [{ url: '/public-library-media/7', alt_text: 'Iced coffee' }],
    poster_interval_seconds: 40,
    draft_enabled: true,
    drafts: [{ title: 'Welcome', body: 'Order <here>' }],
    draft_interval_seconds: 2,
  },
};

describe('the screen that faces the customer', () => {
  usePage('<main id="customer-display-root"></main>');
  const channels = globalThis.BroadcastChannel;
  const text = (selector: string) => document.querySelector(selector)?.textContent;
  let told: object = LIBRARY;
  // Builds a new response for each call, since a body can be read only once.
  const read = mock.fn(async (_address: string) => Response.json({ data: told }));
  let start: number;

  before(() => {
    start = Date.now();
    // Without the class its constructor call throws, and the display has to live on the other
    // roads.
    Reflect.deleteProperty(globalThis, 'BroadcastChannel');
    globalThis.NalvoScreenManager = screenManager;
    // `setImmediate` is not among them, so `settled` still waits for real.
    mock.timers.enable({ apis: ['setTimeout', 'setInterval'] });
    mock.method(globalThis, 'fetch', read);
    start = Date.now();
    startCustomerDisplay();
  });
  after(() => {
    mock.restoreAll();
    mock.timers.reset();
    globalThis.NalvoScreenManager = undefined;
    globalThis.BroadcastChannel = channels;
  });

  /** Sends a bill as the app does, so many milliseconds after the start. */
  async function receive(at: number, store_key: string, due: number): Promise<void> {
    const payload = { stage: 'checkout', updated_at: start + at, store_key, due, lines: [{ name: 'Kopi' }] };
    dispatchEvent(new CustomEvent('pos-bridge', { detail: { type: 'customer-display-update', payload } }));
    await settled();
  }

  test('it belongs to the first outlet that writes, and no older bill comes back', async () => {
    assert.notEqual(document.querySelector('.slide.logo'), null);
    await receive(2_000, 'senja', 100);
    assert.deepEqual(
      read.mock.calls.map(call => call.arguments[0]),
      ['/api/public/store/senja/public-library'],
    );
    assert.equal(text('.bill-due strong'), 'Rp100');
    // This bill is newer but of another outlet; the next is of the right outlet but older than the
    // one shown.
    await receive(3_000, 'other', 200);
    await receive(1_000, 'senja', 300);
    assert.equal(text('.bill-due strong'), 'Rp100');
    // An equal time is not older, so this bill replaces the one shown.
    await receive(2_000, 'senja', 400);
    assert.equal(text('.bill-due strong'), 'Rp400');
  });

  test('a bill that is taken away makes room for the slides, each for its time', async () => {
    const key = screenManager.customerKey('senja');
    // A removed entry is stamped with the present time, which must lie after the bill's 2 seconds,
    // or the removal would be dropped as older.
    mock.method(Date, 'now', () => start + 5_000);
    dispatchEvent(new StorageEvent('storage', { key, newValue: '{' }));
    assert.equal(text('.bill-due strong'), 'Rp400');
    dispatchEvent(new StorageEvent('storage', { key, newValue: null }));
    const shown = () => document.querySelector('.slide img')?.getAttribute('alt') ?? text('.slide');
    assert.equal(shown(), 'Iced coffee');
    mock.timers.tick(29_999);
    assert.equal(shown(), 'Iced coffee');
    mock.timers.tick(1);
    assert.match(shown()!, /Welcome\s+Order <here>/);
    mock.timers.tick(5_000);
    assert.equal(shown(), 'Iced coffee');
  });

  test('slides that the office changes come within a minute, and the queue doesn’t begin them anew', async () => {
    const slide = () => text('.slide h1');
    const reads = read.mock.callCount();
    const pass = async (seconds: number) => {
      for (let second = 0; second < seconds; second++) {
        mock.timers.tick(1_000);
        // Lets a read that the tick began finish before the next second.
        await settled();
      }
    };
    // The poster shows for 30 seconds, and what follows for 5.
    await pass(30);
    assert.equal(slide(), 'Welcome');
    told = { ...LIBRARY, queue: { called: [{ code: 'A-01' }] } };
    // Now 135 seconds have passed since the start, with reads at 60 and 120. Had the second read
    // begun the slides anew, the poster would still be showing.
    await pass(70);
    assert.deepEqual([slide(), read.mock.callCount() - reads], ['Welcome', 2]);
    const { library } = LIBRARY;
    told = { ...LIBRARY, library: { ...library, posters: [], drafts: [{ title: 'New', body: '' }] } };
    await pass(60);
    assert.equal(slide(), 'New');
  });
});

/*
 * Runs the hall screen against a page, a clock and a fetch that the tests control. It is started
 * once, and the tests share that screen, its time and the library and queue objects, so they
 * depend on their order. A test edits those objects, lets time pass until the next read, and looks
 * at the page.
 */
import assert from 'node:assert/strict';
import { after, before, describe, mock, test } from 'node:test';
import { setImmediate as settled } from 'node:timers/promises';
import { usePage } from '../../../tools/testing/page-globals';
import { nameScreenLanguage } from '../../shared/texts/public-screen-texts';
import { startPublicScreen } from './public-library-screen';

const poster = (id: number) => ({ id, url: `/public-library-media/${id}`, alt_text: `Poster ${id}` });

describe('the screen in the hall', () => {
  usePage('<main id="public-library"><p></p></main>');
  // Three seconds lies below the carousel's minimum of five, and the draft must stay unseen while
  // draft_enabled is false.
  const library = {
    show_queue: true,
    posters: [poster(1), poster(2), poster(3)],
    poster_interval_seconds: 3,
    draft_enabled: false,
    drafts: [{ id: 1, title: 'Hidden' }],
    draft_interval_seconds: 9,
  };
  const store = { name: 'Menteng <1>', timezone: 'Asia/Jakarta' };
  const queue = { called: [{ code: 'A12' }, { code: 'ONLINE-00218' }], waiting: [] as { code: string }[] };
  let reads = 0;
  let isDown = false;

  const pass = async (ms: number) => {
    mock.timers.tick(ms);
    // The tick fires timers at once, but the promises they start need turns of the event loop to
    // finish.
    for (let turn = 0; turn < 4; turn++) await settled();
  };
  /** A second at a time: reads and slides then come in their true order. */
  const seconds = async (count: number) => {
    for (let second = 0; second < count; second++) await pass(1000);
  };
  const slide = () => document.querySelector('#slide > *')!;
  // A poster is an image and tells its title in alt; an announcement has none and tells it in its
  // heading.
  const shown = () => slide().getAttribute('alt') ?? slide().querySelector('h2')!.textContent;
  const status = () => document.getElementById('screen-status')!;

  before(async () => {
    // setImmediate is left real, because pass waits on it.
    mock.timers.enable({ apis: ['setTimeout', 'setInterval', 'Date'], now: Date.now() });
    mock.method(globalThis, 'fetch', async (address: string) => {
      reads++;
      assert.equal(address, '/api/public/store/kopi%20menteng/public-library');
      if (isDown) throw new TypeError('network');
      // Built anew for every request, so what a test has changed in library or queue arrives with
      // the next read.
      return Response.json({ data: structuredClone({ store, logo: { url: '/logo.png' }, library, queue }) });
    });
    history.replaceState(null, '', '/public-library/kopi%20menteng/');
    startPublicScreen();
    await pass(0);
  });
  after(() => {
    mock.timers.reset();
    mock.restoreAll();
  });

  test('the page says in which language it is', () => {
    for (const [chosen, shown] of Object.entries({ id: 'id', 'zh-CN': 'zh-CN', ko: 'en' })) {
      localStorage.setItem('zavpos_language', chosen);
      nameScreenLanguage();
      assert.equal(document.documentElement.lang, shown);
    }
    localStorage.clear();
  });

  test('posters follow each other, each for five seconds at least', async () => {
    assert.equal(shown(), 'Poster 1');
    await seconds(4);
    assert.equal(shown(), 'Poster 1');
    await seconds(1);
    assert.equal(shown(), 'Poster 2');
    // Two steps back from the second of three slides: index 1 goes to 0, then round to 2.
    document.dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowLeft' }));
    document.dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowLeft' }));
    assert.equal(shown(), 'Poster 3');
  });

  test('a poster that is added leaves the shown one alone, and one that is gone makes room for the first', async () => {
    const third = slide();
    library.posters.push(poster(4));
    await seconds(4);
    assert.equal(slide(), third);
    library.posters.splice(2, 1);
    // The click gives the third slide a fresh five seconds, so it is still showing when the next
    // read no longer has its poster. No key matches then, and the carousel falls back to the
    // first.
    document.querySelectorAll<HTMLElement>('#slide-dots button')[2]!.click();
    await seconds(5);
    assert.equal(shown(), 'Poster 1');
  });

  test('a day of reads, some of them lost, leaves posters and page as they are', async () => {
    library.posters.splice(1);
    await seconds(5);
    const [only, size, before] = [slide(), document.querySelectorAll('*').length, reads];
    for (let read = 0; read < 1000; read++) {
      // Reads 0, 7, 14 and so on fail, 143 of the 1000.
      isDown = read % 7 === 0;
      await pass(5000);
      assert.equal(status().hidden, !isDown);
    }
    assert.equal(reads - before, 1000);
    assert.equal(slide(), only);
    assert.equal(document.querySelectorAll('*').length, size);
  });

  test('the queue shows what is called, and leaves when it is switched off', async () => {
    const called = [...document.querySelectorAll('#called li')].map(({ className }) => className);
    // A12 has 3 characters, ONLINE-00218 has 12 and so passes the limit of 10.
    assert.deepEqual(called, ['', 'long']);
    assert.equal(document.getElementById('waiting')!.textContent, 'No waiting numbers');
    queue.waiting.push({ code: 'A13' });
    library.show_queue = false;
    library.posters = [];
    await seconds(5);
    assert.equal(document.getElementById('waiting')!.textContent, 'A13');
    assert.ok(document.querySelector('.no-queue'));
    // With no posters and the drafts off, the welcome slide remains; the outlet's name appears as
    // text, not as markup.
    assert.equal(shown(), 'Welcome to Menteng <1>');
  });
});

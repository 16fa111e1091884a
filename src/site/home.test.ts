/*
 * Runs the home page's scripts on its real markup and plays a visitor who comes back with Chinese
 * stored, then changes to Indonesian. The page is started once, in before, and the second test
 * goes on from the state that the first one saw. Clicks and focus events drive it; attributes,
 * storage and the cookie show the result.
 */
import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { after, before, describe, test } from 'node:test';
import { setImmediate as settled } from 'node:timers/promises';
import { usePage } from '../../tools/testing/page-globals';
import { startCustomerCarousel } from './customer-carousel';
import { startHome } from './home';
import { homeCopy } from './home-texts';
import { startMascot } from './kuvo-landing-mascot';

/**
 * The s flag lets the dot cross line ends. Attributes of the html and body tags are not taken
 * along.
 */
const body = /<body[^>]*>(.*)<\/body>/s.exec(readFileSync('src/site/home.html', 'utf8'))![1]!;

describe('the packaged home page, without a service', () => {
  usePage(body);
  const find = (selector: string) => document.querySelector<HTMLElement>(selector)!;
  const label = (selector: string) => find(selector).getAttribute('aria-label');
  const paused = (name: string) => sessionStorage.getItem(`kuvo-${name}-paused`);

  // The copy and the stored language have to be there before startHome, which reads both while it
  // starts.
  before(() => {
    globalThis.NalvoHomeCopy = homeCopy;
    localStorage.setItem('nalvo-home-language', 'zh');
    startMascot();
    startCustomerCarousel();
    startHome();
  });
  after(() => {
    globalThis.NalvoHomeCopy = undefined;
  });

  test('starts in the language that was chosen before', () => {
    assert.equal(document.documentElement.lang, 'zh-Hans');
    assert.equal(document.title, homeCopy.translations.zh['meta.title']);
    assert.equal(find('#language-current-label').textContent, '中文');
    assert.match(find('#language-current-flag').getAttribute('src')!, /flag-cn\.svg$/);
    assert.equal(find('[data-language-choice][aria-current]').dataset.languageChoice, 'zh');
    assert.equal(find('.till').getAttribute('src'), '/marketing-assets/zh/program/change.webp');
  });

  test('another language leaves the menu open, and everything paused', async () => {
    find('#menu-toggle').click();
    find('[data-kuvo-motion-toggle]').click();
    // Focus on the autoplay button itself must not pause the carousel, as the next line checks;
    // focus on the arrow beside it does.
    find('[data-customer-autoplay]').dispatchEvent(new Event('focusin', { bubbles: true }));
    assert.equal(paused('customer-carousel'), null);
    find('[data-customer-prev]').dispatchEvent(new Event('focusin', { bubbles: true }));
    assert.deepEqual([paused('customer-carousel'), paused('mascot')], ['true', 'true']);

    find('[data-language-choice="id"]').click();
    assert.equal(document.documentElement.lang, 'id');
    // Both candidates of the srcset have to move into the id folder, not just the first.
    assert.match(
      find('.hero img').getAttribute('srcset')!,
      /^\S+assets\/id\/\S+-800.webp 800w, \S+assets\/id\/\S+ 1600w$/,
    );
    // The label says "close" in Indonesian: the menu is still open, and its key was changed when
    // it opened.
    assert.equal(label('#menu-toggle'), 'Tutup navigasi');
    assert.ok(find('#primary-nav').classList.contains('open'));
    assert.equal(label('[data-kuvo-motion-toggle]'), 'Putar animasi Kuvo');
    assert.equal(label('[data-customer-autoplay]'), 'Putar tayangan foto pelanggan');
    assert.equal(localStorage.getItem('nalvo-home-language'), 'id');
    assert.match(document.cookie, /kuvo-home-language=id/);

    find('[data-customer-prev]').click();
    // Lets pending promises finish before the status is read.
    await settled();
    assert.equal(find('[data-customer-status]').textContent, 'Bakmi Om Bintoro');
    assert.equal(label('[data-customer-dot][aria-pressed="true"]'), 'Tampilkan Bakmi Om Bintoro');
  });
});

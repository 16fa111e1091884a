/*
 * Runs the help page's script against a small page built from the real guides, and checks which
 * guides stay visible after typing, choosing a topic, clearing, submitting and following a hash.
 * The page is rebuilt before each test, because starting the script adds listeners and changes the
 * markup. The helpers read the document afresh on each call, so they see the state after the
 * latest event.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { startFaqPage } from './faq-page';
import { faqData } from './home-faq-data';

describe('the help page', () => {
  usePage();
  const { categories, entries } = faqData;
  const find = <Found extends HTMLElement>(selector: string) => document.querySelector<Found>(selector)!;
  const shown = () =>
    [...document.querySelectorAll<HTMLElement>('details')].filter(({ hidden }) => !hidden).map(({ id }) => id);
  // Setting the value from code fires no event, so the input event is sent by hand.
  const type = (text: string) => {
    find<HTMLInputElement>('#faq-search').value = text;
    find('#faq-search').dispatchEvent(new Event('input'));
  };

  beforeEach(() => {
    globalThis.NalvoFaqData = faqData;
    // This becomes 'id' for the search, which is why the count below is expected in Indonesian.
    document.documentElement.dataset.faqLocale = 'id-ID';
    const sections = categories.map(({ id }) => {
      const rows = entries.filter(({ category }) => category === id);
      const details = rows.map(
        ({ key }) => `<details id="${key}" data-faq-entry="${key}"><summary></summary></details>`,
      );
      return `<a data-faq-category="${id}"></a><section data-faq-topic="${id}">${details.join('')}</section>`;
    });
    // The count and the empty notice stand outside .support-page, since the script looks for them
    // in the whole document.
    document.body.innerHTML = `<div class="support-page">
      <div data-faq-tools hidden><form class="faq-search"><input id="faq-search"><button type="button" data-faq-clear></button></form></div>
      <a data-faq-category="all"></a>${sections.join('')}</div><p data-faq-count></p><p data-faq-empty hidden></p>`;
  });

  test('hides what doesn’t match, by words and topic together', () => {
    startFaqPage();
    assert.deepEqual([find('[data-faq-tools]').hidden, shown().length], [false, 70]);
    type('diskon');
    find('[data-faq-category="members"]').click();
    assert.equal(find('[data-faq-category="members"]').getAttribute('aria-current'), 'true');
    assert.ok(shown().every(id => entries.some(({ key, category }) => key === id && category === 'members')));
    // The one guide that matches belongs to another topic, so words and topic together leave
    // nothing.
    type('struk tidak keluar');
    assert.deepEqual([shown(), find('[data-faq-empty]').hidden], [[], false]);
    assert.equal(find('[data-faq-count]').textContent, '0 panduan ditemukan');
    // Clearing has to reset the topic too, or the same words would again find nothing.
    find('[data-faq-clear]').click();
    type('struk tidak keluar');
    assert.deepEqual([shown(), find('[data-faq-topic="pos"]').hidden], [['print-failure'], true]);
    find('form').dispatchEvent(new Event('submit', { cancelable: true }));
    assert.ok(find<HTMLDetailsElement>('#print-failure').open);
    assert.equal(document.activeElement, find('#print-failure summary'));
  });

  test('opens the guide that the address names', () => {
    // A broken percent sequence makes decodeURIComponent throw, and the page must still start.
    location.hash = '#%E0%A4%A';
    startFaqPage();
    type('refund');
    location.hash = '#shift';
    // Browsers send hashchange later, so it is sent here to run the listener before the assertion.
    dispatchEvent(new Event('hashchange'));
    assert.deepEqual([find<HTMLDetailsElement>('#shift').open, shown().length], [true, 70]);
  });
});

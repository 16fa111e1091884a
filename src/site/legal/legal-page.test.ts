/*
 * Runs the real legal.html through start() and reads the resulting page back. Each test goes
 * through open(), which sets markup and address before start() reads them, and then checks what
 * text() and link() find. The tests share one document, one address and one localStorage, so the
 * order inside open() and the clearing between tests both matter.
 */
import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { beforeEach, describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { start } from './legal-page';

describe('the legal pages', () => {
  usePage();
  // Rendering stores the language it used. Without this, the 'id' left by the first test would
  // turn the second one's 'Return home' into Indonesian.
  beforeEach(() => localStorage.clear());

  function open(address: string): void {
    // Scripts set through innerHTML don't run, hence the explicit start() below. The path is
    // relative to the working directory.
    document.documentElement.innerHTML = readFileSync('src/site/legal/legal.html', 'utf8');
    history.replaceState(null, '', address);
    start();
  }
  const text = (selector: string) => document.querySelector(selector)!.textContent!.trim();
  // The attribute as written, '/menu/menteng', where the href property would give a full address.
  const link = (selector: string) => document.querySelector(selector)!.getAttribute('href');

  test('lead back to the outlet that a guest came from, in every language and from both documents', () => {
    open('/terms?store=menteng&operator=Kopi%20%26%20Teh&lang=zh');
    assert.deepEqual([text('#return-store'), link('#return-store')], ['返回商店', '/menu/menteng']);
    assert.equal(link('[data-policy-link="privacy"]'), '/privacy?store=menteng&operator=Kopi+%26+Teh&lang=zh');
    assert.equal(text('.policy-switch [aria-current]'), '条款');
    assert.equal(document.querySelector<HTMLElement>('#privacy-notice')!.hidden, true);
    assert.equal(document.documentElement.lang, 'zh-CN');

    const choice = document.querySelector<HTMLSelectElement>('#legal-language')!;
    choice.value = 'id';
    // Setting a value from code fires no event by itself.
    choice.dispatchEvent(new Event('change'));
    assert.equal(location.search, '?store=menteng&operator=Kopi+%26+Teh&lang=id');
    assert.equal(localStorage.getItem('nalvo-home-language'), 'id');
    const mail = new URL(link('#policy-contact')!);
    assert.equal(mail.searchParams.get('body'), 'Halo Kuvo POS, saya memiliki pertanyaan tentang ketentuan.');
  });

  test('name the merchant, or nobody in particular', () => {
    open('/privacy/?operator=<b>Kopi</b>');
    // Had the tags been taken as markup, textContent would hold only 'Kopi'.
    assert.match(text('.policy-hero .intro'), /Kuvo POS and <b>Kopi<\/b> store/);
    assert.deepEqual([text('#return-store'), link('#return-store')], ['Return home', '/']);
    open('/privacy?operator=%20%20&lang=id');
    assert.match(text('.policy-hero .intro'), /Kuvo POS dan merchant terkait saat/);
  });

  test('show a document whatever a long address holds', () => {
    // The emoji takes two UTF-16 units, so the cut at 120 falls between its halves, and the half
    // that remains is dropped: 119 letters are left.
    open(`/terms?store=${'a'.repeat(119)}😀`);
    assert.equal(link('#return-store'), `/menu/${'a'.repeat(119)}`);
    assert.equal(document.querySelectorAll('#terms-notice section').length, 13);
  });

  test('date from the same day everywhere, and their contents lead to numbered sections', () => {
    localStorage.setItem('nalvo-home-language', 'id');
    // 'fr' is not a known language, so the stored 'id' decides.
    open('/privacy?lang=fr');
    assert.equal(text('.policy-meta'), 'Berlaku sejak 4 September 2026 Versi 1.0');
    // Follows each entry to its section; an entry that leads nowhere throws here.
    const headings = [...document.querySelectorAll('.policy-aside a')].map(
      entry => document.querySelector(`${entry.getAttribute('href')} h2`)!.textContent,
    );
    assert.equal(headings.length, 13);
    assert.equal(headings[11], '12. Hukum Indonesia');
  });
});

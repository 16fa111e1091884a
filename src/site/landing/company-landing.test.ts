/*
 * Opens the company page with prepared replies in place of the network, and reads what a visitor
 * would see. Each case goes through open(), which lays out the real markup, sets the address,
 * replaces fetch and waits for start(). The cases cover a full company, one without a menu or
 * stores, refused or broken replies, and a network that fails.
 */
import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { afterEach, describe, mock, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { start } from './company-landing';

describe('a company’s public page', () => {
  usePage();
  afterEach(() => mock.restoreAll());

  const store = { public_id: 'a/b', name: '<i>Menteng</i>', address: 'Jl. Melati 12', timezone: 'Asia/Jakarta' };
  const company = { brand_name: 'kopi nusantara jaya', business_type: 'fnb', website_url: 'https://kopi.example' };
  const full = { company, stores: [store], branding: {}, terminology: { catalog_label: 'Menu' } };

  // Returns the addresses that were asked for. A null reply gives a response with an empty body,
  // which cannot be read as JSON.
  async function open(reply: object | null, status = 200, path = '/landing-page/kopi%20n/') {
    document.documentElement.innerHTML = readFileSync('src/site/landing/company-landing.html', 'utf8');
    // Replacing the inner markup leaves the attributes of the html element alone, so colours of an
    // earlier case would remain.
    document.documentElement.removeAttribute('style');
    history.replaceState(null, '', path);
    const asked = mock.method(
      globalThis,
      'fetch',
      async () => new Response(reply && JSON.stringify(reply), { status }),
    );
    await start();
    return asked.mock.calls.map(({ arguments: [address] }) => address);
  }
  // Runs of white space become one space, so the line breaks of the templates don't matter. It
  // reads the first match alone.
  const text = (selector: string) => document.querySelector(selector)!.textContent!.replace(/\s+/g, ' ').trim();
  const links = (selector: string) => [...document.querySelectorAll(selector)].map(link => link.getAttribute('href'));
  const colour = (name: string) => document.documentElement.style.getPropertyValue(`--landing-${name}`);

  test('shows the company in its colours, with a way to each outlet’s menu', async () => {
    const branding = { primary_color: '#AA3311', accent_color: '#abc' };
    assert.deepEqual(await open({ ...full, branding }), ['/api/public/landing-page/kopi%20n']);
    // "#abc" has three digits where six are needed, so the usual accent takes its place.
    assert.deepEqual([colour('primary'), colour('accent')], ['#AA3311', '#278ac0']);
    assert.equal(text('#landing-hero-monogram'), 'KN');
    // The slash in the store's id has to be escaped, or it would split the path in two.
    assert.deepEqual(links('#landing-actions a'), ['/menu/a%2Fb', 'https://kopi.example']);
    // The tags in the name appear as letters, which shows that the name was not read as markup.
    assert.equal(text('.landing-store-card'), '01 <i>Menteng</i> Jl. Melati 12 Asia/Jakarta View menu →');
    const about = document.querySelector<HTMLMetaElement>('[name="description"]')!.content;
    assert.equal(about, 'kopi nusantara jaya · 1 store · Menu');
  });

  test('speaks of items where there is no menu, and links to websites only', async () => {
    // An address that is not http or https must give no link, so "Browse items" is the only action
    // left.
    const shop = { ...company, business_type: 'retail', website_url: 'javascript:alert(1)' };
    await open({ ...full, company: shop, stores: [{ ...store, address: '' }, store] });
    assert.equal(text('#landing-actions'), 'Browse items →');
    assert.match(text('#landing-description'), /browse items and order\.$/);
    // The first store has an empty address and gets this sentence; the second one has its own.
    assert.equal(text('.landing-address'), 'Address available at the store');
    await open({ ...full, company: shop, stores: [] });
    assert.equal(text('#landing-actions'), '');
    assert.match(text('.landing-empty'), /^No active stores/);
  });

  test('says what is wrong, and leads home', async () => {
    const missing = 'Company landing page not found.';
    // In turn: a message from the service, a failure without a body, a success without a body, a
    // reply that lacks a part, and an address whose percent signs cannot be decoded. The last one
    // fails before fetch, so its complete reply is never used.
    const cases: [reply: object | null, status: number, said: string, path?: string][] = [
      [{ error: { message: 'This company is closed.' } }, 404, 'This company is closed.'],
      [null, 502, missing],
      [null, 200, 'This page is incomplete. Try again later.'],
      [{ ...full, branding: undefined }, 200, 'This page is incomplete. Try again later.'],
      [full, 200, missing, '/landing-page/%E0%A4%A'],
    ];
    for (const [reply, status, said, path] of cases) {
      await open(reply, status, path);
      assert.deepEqual([text('#landing-title'), text('#landing-description')], ['Page unavailable', said]);
      assert.deepEqual(links('#landing-actions a'), ['/']);
    }
  });

  test('a network that fails is no missing company: the page can be asked for again', async () => {
    // Leaves an error in the store grid first, so that the last check can tell whether the next
    // start() clears it.
    await open(null, 200);
    mock.method(globalThis, 'fetch', () => Promise.reject(new TypeError('Failed to fetch')));
    await start();
    assert.equal(text('#landing-description'), 'This page cannot be reached. Check your connection and try again.');
    assert.deepEqual(links('#landing-actions a'), ['/landing-page/kopi%20n/']);
    assert.equal(text('#landing-store-grid'), '');
  });
});

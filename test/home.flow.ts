/*
 * Visits the public pages in a browser, and in two tests fetches addresses directly, to check
 * their language, their use by keyboard, their downloads and their headers. The program is shared,
 * but each browser test opens a window of its own instead of going on with another test's.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Page } from 'playwright-core';
import { eventually, useProgram } from './program';

describe('the home page', () => {
  const program = useProgram();
  const phone = { viewport: { width: 390, height: 844 } };
  const open = async (path: string, settings: Parameters<typeof program.window>[0] = phone) => {
    const page = await program.window(settings);
    await page.goto(program.sandbox.browserUrl + path);
    return page;
  };
  const focused = (page: Page) =>
    page.evaluate(() => document.activeElement?.id || document.activeElement?.textContent?.trim() || '');
  /** Presses Tab until the focus is there, as somebody without a mouse does. */
  const tabTo = async (page: Page, wanted: string) => {
    // Presses before it looks, so a focus that is already there does not count, and fails after
    // twelve presses.
    for (let presses = 0; presses < 12; presses++) {
      await page.keyboard.press('Tab');
      if ((await focused(page)) === wanted) return;
    }
    assert.fail(`Tab never came to ${wanted}, but to ${await focused(page)}`);
  };

  test('can be read without scripts, in the language of its address', async () => {
    const page = await open('/', { ...phone, javaScriptEnabled: false });
    const languages = { '/': ['en', /the till/], '/id': ['id', /kasir/], '/zh': ['zh-Hans', /收银系统/] } as const;
    // The entries come in the order written, so the loop ends on Chinese, which the checks below
    // rely on.
    for (const [path, [language, title]] of Object.entries(languages)) {
      await page.goto(program.sandbox.browserUrl + path);
      assert.equal(await page.getAttribute('html', 'lang'), language);
      assert.match(await page.title(), title);
    }
    await page.getByRole('heading', { name: '整天安心卖' }).waitFor();
    await page.getByRole('link', { name: 'Email support' }).waitFor();
    await page.locator('.faq-list').getByText('断网的时候还能卖吗？').waitFor();
    // Whoever chose a language keeps it on the other pages.
    await page.goto(`${program.sandbox.browserUrl}/kontak`);
    await page.getByRole('heading', { name: '联系方式' }).waitFor();
  });

  test('by keyboard alone: menu, language and download', async () => {
    const page = await open('/');
    await tabTo(page, 'menu-toggle');
    await page.keyboard.press('Enter');
    await tabTo(page, 'Hardware');
    await page.keyboard.press('Escape');
    // Asked repeatedly, as the focus may return a moment after the key.
    await eventually(() => focused(page), 'menu-toggle');
    assert.equal(await page.getAttribute('#menu-toggle', 'aria-expanded'), 'false');

    await tabTo(page, 'EN');
    await page.keyboard.press('ArrowUp');
    await eventually(() => focused(page), '中文');
    // From Chinese the press down leads to Indonesian, as the address after Enter shows.
    await page.keyboard.press('ArrowDown');
    await page.keyboard.press('Enter');
    await page.waitForURL('**/id');
    assert.equal(await page.getAttribute('#menu-toggle', 'aria-label'), 'Buka navigasi');

    await page.locator('#menu-toggle').focus();
    await page.keyboard.press('Enter');
    await tabTo(page, 'Unduh Aplikasi POS');
    await page.keyboard.press('Enter');
    await page.locator(':focus', { hasText: /^\s*Android 7 atau lebih baru/ }).waitFor();
    await page.keyboard.press('Tab');
    // Listens before the press; a download that began earlier than the wait would be missed.
    const download = page.waitForEvent('download');
    await page.keyboard.press('Enter');
    assert.equal((await download).suggestedFilename(), 'kuvo-pos-legacy.apk');
    await eventually(() => focused(page), 'pos-download-file');
    await page.keyboard.press('Tab');
    await eventually(() => focused(page), 'pos-download-close');
    await page.keyboard.press('Escape');
    // The dialog was opened from the menu, so the focus goes back to the menu's button.
    await eventually(() => focused(page), 'menu-toggle');
    await page.context().close();
  });

  test('the sign-in page hands an app over, and leaves the rest of the address alone', async () => {
    const page = await program.window(phone);
    const download = page.waitForEvent('download');
    await page.goto(`${program.sandbox.browserUrl}/?download=pos-legacy&x=1#hardware`);
    assert.equal((await download).suggestedFilename(), 'kuvo-pos-legacy.apk');
    // Just the download parameter is gone: ?download=pos-legacy&x=1#hardware becomes
    // ?x=1#hardware.
    assert.equal(new URL(page.url()).search + new URL(page.url()).hash, '?x=1#hardware');
    await page.locator('#pos-download-version', { hasText: 'Android 5–6' }).waitFor();
  });

  test('other sites cannot frame the pages on which people work', async () => {
    for (const path of ['/app', '/provider-operations.html', '/receipt.html', '/customer-display/1']) {
      const { headers } = await fetch(program.sandbox.browserUrl + path);
      // The directive has to come last and name 'self' alone; a longer list would fail. A missing
      // header gives null, which fails too.
      assert.match(headers.get('Content-Security-Policy')!, /(^|; )frame-ancestors 'self'$/, path);
    }
  });

  test('whoever asks only for the headers of a script leaves it whole for others', async () => {
    // The website gets it packed.
    for (const Referer of ['/app', '/zh'].map(path => program.sandbox.browserUrl + path)) {
      // The two referers differ in length by one, so each gets an address of its own and neither
      // can be answered from what the other left behind.
      const address = `${program.sandbox.browserUrl}/home.js?v=${Referer.length}`;
      const headers = { Referer, 'Accept-Encoding': 'br' };
      // HEAD comes first: if its empty body were kept for this address, the GET after it would get
      // nothing.
      await fetch(address, { method: 'HEAD', headers });
      assert.match(await (await fetch(address, { headers })).text(), /language-select/);
    }
  });

  test('English is chosen over an earlier language, and mails speak the language of the page', async () => {
    const page = await open('/zh#faq', { viewport: { width: 1440, height: 900 } });
    // Read before the language changes, since the text must be the Chinese one.
    const mail = await page.locator('[data-wa-topic="accessories"]').first().getAttribute('href');
    assert.match(decodeURIComponent(mail!), /\?subject=Kuvo POS&body=您好 Kuvo POS，我想咨询收银设备和配件。$/);
    await page.locator('#language-picker summary').click();
    await page.getByRole('link', { name: 'English' }).first().click();
    await page.waitForURL('**/?lang=en#faq');
    // The bare address names no language, so the earlier choice decides.
    await page.goto(program.sandbox.browserUrl);
    assert.equal(await page.getAttribute('html', 'lang'), 'en');
  });
});

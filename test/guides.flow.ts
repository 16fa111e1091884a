/*
 * Looks for help in two ways at phone width: in a dialog worked by keyboard alone, and on a page
 * of guides, first with scripts switched off and then by searching. The first test follows the
 * focus through the page; the second uses a plain window and then a scripted one.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Page } from 'playwright-core';
import { useProgram } from './program';

const TELEPHONE = { viewport: { width: 390, height: 844 } };

describe('somebody needs help', () => {
  const program = useProgram();
  const focused = (page: Page) =>
    page.evaluate(() => document.activeElement?.id || document.activeElement?.textContent);

  test('and asks Kuvo on a telephone, by keyboard alone', async () => {
    // Kuvo types only for who wants to see it.
    const page = await program.window({ ...TELEPHONE, reducedMotion: 'no-preference' });
    await page.goto(`${program.sandbox.browserUrl}/id`);
    // Takes an id or, for a control without one, its text, as focused returns either. It looks
    // before it presses, so a control that already has the focus costs no press, and it gives up
    // after 30.
    const tabTo = async (id: string, key = 'Tab') => {
      for (let steps = 0; (await focused(page)) !== id; steps++) {
        assert.ok(steps < 30, `Tab never reaches ${id}.`);
        await page.keyboard.press(key);
      }
    };
    // It is the page's last control.
    await tabTo('home-faq-launcher', 'Shift+Tab');
    await page.keyboard.press('Enter');
    await page.locator('#home-faq-dialog[open]').waitFor();
    await tabTo('home-faq-search');
    await page.keyboard.type('struk tidak keluar');
    await page.keyboard.press('Enter');
    await page.getByText('Struk tidak keluar, apa yang harus dicek?').waitFor();
    await tabTo('Tampilkan sekarang');
    await page.keyboard.press('Enter');
    // The answer is typed out bit by bit, so the wait is for one that is no longer marked as busy.
    await page.locator('.home-faq-answer:not([aria-busy]) li', { hasText: 'tekan Coba lagi' }).waitFor();

    // The focus stays inside, and finds its way back to the button.
    await page.keyboard.press('Shift+Tab');
    assert.ok(await page.evaluate(() => !!document.activeElement?.closest('dialog')));
    await page.keyboard.press('Escape');
    await page.locator('#home-faq-dialog').waitFor({ state: 'hidden' });
    await page.waitForFunction(() => document.activeElement?.id === 'home-faq-launcher');
  });

  test('and reads every guide without scripts, or searches them', async () => {
    const plain = await program.window({ ...TELEPHONE, javaScriptEnabled: false });
    await plain.goto(`${program.sandbox.browserUrl}/faq?lang=zh`);
    // Has to be changed whenever a guide is added or dropped.
    assert.equal(await plain.locator('[data-faq-entry]').count(), 70);
    await plain.getByText('怎么换桌，或改成外带？').click();
    await plain.getByText('选择另一张桌台，或把堂食改成外带').waitFor();
    // A search field that no script serves must stay hidden.
    assert.ok(!(await plain.locator('#faq-search').isVisible()));

    const page = await program.window(TELEPHONE);
    await page.goto(`${program.sandbox.browserUrl}/faq?lang=en#shift`);
    await page.locator('#shift li', { hasText: 'press Start shift' }).waitFor();
    await page.fill('#faq-search', 'refund');
    await page.keyboard.press('Enter');
    await page.getByText('Press Refund selected payment').waitFor();
  });
});

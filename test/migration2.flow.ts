/*
 * Captures one company's data, sends it to production under a pairing code, and opens the outlet
 * while older records are still arriving. One page carries the job from start to end, and a second
 * page and a tablet join for the password and the sale. The order matters: a revoked code has to
 * fail before a fresh one resumes the same job, and the count of imported rows is read before the
 * sale so that progress can be seen after it.
 */
import assert from 'node:assert/strict';
import { before, describe, test } from 'node:test';
import type { Locator, Page } from 'playwright-core';
import { SETTLED_AFTER_MS } from '../src/shared/page/steady-list';
import { useProgram } from './program';

const PASSWORD = 'kopi-nusantara';

describe('a merchant is sent straight to production', () => {
  // Set before the program is prepared, so that it is there for whatever reads the environment at
  // the start. A value that is already set stays.
  process.env.NALVO_MIGRATION_TRANSFER_SECRET ??= 'for this test';
  const program = useProgram();
  let page: Page;
  const address = (path: string) => `${program.sandbox.browserUrl}${path}`;
  // A function, so that each use looks the job up anew. Most uses expect a single article, and a
  // second job would make them fail.
  const job = () => page.locator('#mig2-jobs article');
  before(async () => {
    page = await program.desktop();
    await page.goto(address('/zorim#migration2'));
    await page.fill('#login-username', 'putri@kuvo.example');
    await page.fill('#login-password', PASSWORD);
    await page.click('#login-button');
  });

  test('captured, sent with a fresh code after a revoked one, and open while its history comes in', async () => {
    await page.click('#mig2-capture-inspect');
    await page.locator('#mig2-capture-companies').getByText('Kedai Senja Lembayung').click();
    await page.uncheck('#mig2-capture-lifetime');
    // Midnight, UTC, of the day that many days ago. From day(2) to day(1) is therefore one whole
    // day, which keeps the capture small.
    const day = (ago: number) => `${new Date(Date.now() - ago * 24 * 3_600_000).toISOString().slice(0, 10)}T00:00`;
    await page.fill('#mig2-capture-start', day(2));
    await page.fill('#mig2-capture-end', day(1));
    await page.click('#mig2-capture-build');
    await page.locator('[data-capture-action="capture"]:enabled').click();
    await page.locator('#mig2-capture-controls', { hasText: 'Ready to send to production' }).waitFor();

    await page.click('#mig2-pair');
    const code = await newCode();
    await page.click('[data-pair-action="revoke"]');
    await page.locator('#mig2-pairs', { hasText: 'revoked' }).waitFor();
    assert.equal(await page.locator('#mig2-new-code').isVisible(), false, 'nobody copies it any more');
    // The code was read while it was still on the page; after the revocation it is hidden there,
    // but production must refuse it all the same.
    await page.fill('#mig2-code', code);
    await page.click('#mig2-send');
    await job().locator('> .mig2-error', { hasText: 'was revoked on production' }).waitFor();
    await page.click('#mig2-pair');
    await page.fill('#mig2-code', await newCode(code));
    // It has taken the place of another button.
    await page.waitForTimeout(SETTLED_AFTER_MS);
    await job().getByRole('button', { name: 'Resume / retry' }).click();
    await job().getByText('Live production details').waitFor();

    const outlets = page.locator('#mig2-operational-imports article');
    // Opened and left again with Escape: the outlet is to open beside the running import, not by
    // pausing it.
    await outlets.getByText('Go live with incomplete migration…').click();
    await page.getByText('Pause import and go live').waitFor();
    await page.keyboard.press('Escape');
    await chooseLestari(outlets.getByLabel('Administrator · Kedai Senja Lembayung'));
    await outlets.getByRole('button', { name: 'Open while importing' }).click();
    await outlets.getByText('New orders can be taken now.').waitFor();
    // Taken before the sale. The import has to move past this count, and the job must still be
    // running afterwards, which shows that the order did not wait for the history to be complete.
    const before = await rowsImported();
    await sellCoffee(await temporaryPassword());
    await page.waitForFunction(rows => !document.querySelector('#mig2-jobs')!.textContent!.includes(rows), before);
    assert.match((await job().locator('header').textContent())!, /running/);
  });

  /** It is on the page once; `old` is the one before. */
  async function newCode(old = ''): Promise<string> {
    const box = await page.waitForFunction(before => {
      const { value } = document.querySelector<HTMLTextAreaElement>('#mig2-new-code')!;
      // Gives false while the box still has the old code and an empty string while it has none,
      // and both keep the wait going. The first new, non-empty value ends it and is handed back.
      return value !== before && value;
    }, old);
    return (await box.jsonValue()) as string;
  }

  async function chooseLestari(select: Locator): Promise<void> {
    const option = select.locator('option', { hasText: 'Lestari' });
    // Options in a closed list do not count as visible, so the wait is for their presence. The
    // text is matched in part, and the selection then goes by the option's value.
    await option.waitFor({ state: 'attached' });
    await select.selectOption((await option.getAttribute('value'))!);
  }

  async function rowsImported(): Promise<string> {
    // Returns the whole phrase, such as "1,200 / 5,000 records processed", because the caller
    // looks for it word for word in the page.
    const [rows] = /[\d,]+ \/ [\d,]+ records processed/.exec((await job().textContent())!)!;
    return rows;
  }

  async function temporaryPassword(): Promise<string> {
    // A second page in the same context shares the sign-in and leaves the job's page where it is.
    const passwords = await page.context().newPage();
    await passwords.goto(address('/zorim#passwords'));
    await passwords.selectOption('#password-company', { label: 'Kedai Senja Lembayung' });
    await chooseLestari(passwords.locator('#password-user'));
    await passwords.click('#password-generate');
    await passwords.locator('#password-result').waitFor();
    return passwords.inputValue('#password-value');
  }

  /** On the outlet's own tablet. */
  async function sellCoffee(secret: string): Promise<void> {
    const { register } = await program.tablet();
    await register.fill('#login-form [name="email"]', 'lestari@senja.example');
    await register.fill('#login-form [name="password"]', secret);
    await register.click('#login-form [type="submit"]');
    for (const field of ['password', 'confirm_password'])
      await register.fill(`#temporary-password-form [name=${field}]`, 'milik-sendiri');
    await register.click('#temporary-password-form [type=submit]');
    await register.locator('[data-login-outlet]').first().click();
    await register.getByRole('button', { name: 'Take Away' }).click();
    await register.getByRole('button', { name: 'Add items' }).click();
    await register.locator('.product-card', { hasText: 'Coffee' }).first().click();
    await register.getByRole('button', { name: 'Add to order' }).click();
    await register.getByRole('button', { name: 'Order', exact: true }).click();
    // The order is placed but not paid, so the full price is still due.
    await register.getByText('Rp18.000 due').waitFor();
  }
});

/*
 * Takes an operator's page through a console: restarting the server, entering a payment gateway's
 * key, mapping outlets, and setting up a domain with outgoing mail. The page is signed in once and
 * shared, so the tests depend on their order; the outlet mapping test, for one, works in the
 * payments view that the test before it opened. Faults lose or fail chosen replies, and the tests
 * then compare what the page says with what the service did. Mail from the sandbox gathers in one
 * array, which the last test reads.
 */
import assert from 'node:assert/strict';
import { before, describe, test } from 'node:test';
import type { Page } from 'playwright-core';
import type { Mail } from '../sandbox/sandbox';
import { eventually, holdRequests, useProgram } from './program';

const PASSWORD = 'kopi-nusantara';

describe('what operators set up of the service', () => {
  const mails: Mail[] = [];
  const program = useProgram({ onMail: mail => mails.push(mail) });
  let page: Page;
  before(async () => {
    page = await program.desktop();
    await page.goto(`${program.sandbox.browserUrl}/zorim`);
    await page.fill('#login-username', 'putri@kuvo.example');
    await page.fill('#login-password', PASSWORD);
    await page.click('#login-button');
  });

  test('a restart whose reply is lost ends with the new process, and never shows the old one as new', async () => {
    await page.click('[data-view="server"]');
    const runtime = page.locator('#zorim-server [data-runtime]', { hasText: 'Process' });
    const before = await runtime.textContent();
    const restart = async (password: string) => {
      await page.fill('#zorim-server [name="password"]', password);
      await page.check('#zorim-server [name="understood"]');
      await page.click('[data-restart]');
    };
    // The wrong password goes first, before the fault exists, so that the fault's single use is
    // left for the restart that counts.
    await restart('not the password');
    await page.getByText('Enter your console password again.').waitFor();
    program.sandbox.addFault({ match: '^POST /api/zorim/server/restart$', cut: 'after', times: 1 });
    // While these reads are held the page can't learn of the new process. That gives a moment in
    // which it must still show the old text, checked below before letGo.
    const letGo = await holdRequests(page, 'GET', /^\/api\/zorim\/server$/);
    await restart(PASSWORD);
    await page.getByText('The connection ended before confirmation.').waitFor();
    assert.equal(await runtime.textContent(), before);
    letGo();
    await page.getByText('Server restarted successfully.').waitFor();
    assert.notEqual(await runtime.textContent(), before);
  });

  test("the gateway's key goes in with its lines and comes out nowhere; settings that weren't read are not written", async () => {
    // Every line carries the same prefix, so one search finds even a single line of the key that
    // leaked. The numbers keep the lines distinct, and the joined value shows that line breaks
    // survive the form.
    const lines = Array.from({ length: 28 }, (_, line) => `kunci-rahasia-${line}`);
    const replies: string[] = [];
    // Listening starts before the payments view is opened, so its first replies are gathered too.
    // A body that can't be read counts as empty instead of failing the test.
    page.on('response', async reply => {
      if (reply.url().includes('/payment-providers/')) replies.push(await reply.text().catch(() => ''));
    });
    // Only the first read fails. Saving must stay disabled then, because the form would otherwise
    // write settings it never got; the refresh reads them properly.
    program.sandbox.addFault({ match: '^GET /api/zorim/payment-providers', fail: { status: 500 }, times: 1 });
    await page.click('[data-view="payments"]');
    await page.getByText('DOKU configuration is unavailable.').waitFor();
    const save = page.locator('#doku-save-global');
    assert.equal(await save.isDisabled(), true);
    await page.click('#refresh-current');
    await page.getByText('Loaded safely').waitFor();
    await page.fill('#doku-snap-private-key', lines.join('\n'));
    // The wait begins before the click, or the request could be gone before anybody looks for it.
    const sent = page.waitForRequest(request => request.method() === 'PUT');
    await save.click();
    assert.equal((await sent).postDataJSON().credentials.snap_private_key, lines.join('\n'));
    await page.locator('#doku-snap-private-key-status', { hasText: 'Configured' }).waitFor();
    const kept = await page.evaluate(() => {
      // Text typed into a field is not part of innerHTML, so the current values are gathered
      // separately.
      const typed = [...document.querySelectorAll<HTMLInputElement>('input, textarea')].map(({ value }) => value);
      return JSON.stringify([typed, document.body.innerHTML, { ...localStorage }, { ...sessionStorage }]);
    });
    assert.doesNotMatch(kept + replies.join(), /kunci-rahasia/);
  });

  test("an outlet's mapping that was typed outlives a search and the save of another row", async () => {
    // A locator is looked up anew at each use, so this one still works after the search has
    // removed the row and brought it back.
    const menteng = page.locator('[data-doku-store]', { hasText: 'Menteng' });
    const kemang = page.locator('[data-doku-store]', { hasText: 'Kemang' });
    await menteng.locator('[name="merchantId"]').fill('M-1');
    await page.fill('#doku-store-search', 'kem');
    await menteng.waitFor({ state: 'detached' });
    await kemang.locator('[name="merchantId"]').fill('K-1');
    // Waiting starts together with the click, so a toast that shows only briefly is not missed.
    await Promise.all([
      page.locator('#toast', { hasText: 'Outlet DOKU mapping saved.' }).waitFor(),
      kemang.getByText('Save mapping').click(),
    ]);
    await page.fill('#doku-store-search', '');
    assert.equal(await menteng.locator('[name="merchantId"]').inputValue(), 'M-1');
    // With a merchant ID alone, switching QRIS on has to be refused, and the error names what else
    // is needed.
    await menteng.locator('[name="qrisEnabled"]').check();
    await Promise.all([
      page.locator('#toast.error', { hasText: 'subaccount/profile ID' }).waitFor(),
      menteng.getByText('Save mapping').click(),
    ]);
  });

  test('a domain is saved, checked and enabled, and mail is tested before it is sent to everybody', async () => {
    await page.click('[data-view="site-setup"]');
    const setup = page.locator('#zorim-site-setup');
    // Each action needs the password again, as the page empties the field afterwards, even after a
    // failed request. Waiting for the empty field keeps a late clearing from wiping what the next
    // call types.
    const press = async (name: string, outcome: string) => {
      await page.fill('[name="admin_password"]', PASSWORD);
      await setup.getByRole('button', { name, exact: true }).click();
      await setup.locator('[data-message]', { hasText: outcome }).waitFor();
      await eventually(() => page.inputValue('[name="admin_password"]'), '');
    };
    await page.fill('[name="public_url"]', 'pos.kopinusantara.example');
    // Pressed directly and not through press, since the point is that the password is left out.
    await setup.getByRole('button', { name: 'Save domain draft' }).click();
    await setup.getByText("Enter Zorim's current password under Confirm changes.").waitFor();
    // A save whose reply is lost is in force all the same, and what is typed in the next form stays.
    await page.fill('[name="sender_email"]', 'halo@kuvo.example');
    program.sandbox.addFault({ match: '^PUT /api/zorim/site-setup$', cut: 'after', times: 1 });
    await press('Save domain draft', 'Setup request failed.');
    // The draft is shown although the page has just reported a failure: the save had reached the
    // service.
    await setup.getByText('Draft · not enabled').waitFor();
    await press('Save domain draft', 'Domain draft saved.');
    await press('Check DNS & HTTPS', 'You can enable the domain.');
    await press('Enable domain', 'Public domain enabled.');
    assert.equal(await page.inputValue('[name="sender_email"]'), 'halo@kuvo.example');
    await page.fill('[name="api_token"]', 'token-1');
    // Mail settings are first saved with sending off, then tried with a test mail, and only after
    // that is sending switched on.
    await press('Save email settings', 'saved with sending off');
    await page.fill('[name="recipient"]', 'putri@kuvo.example');
    await press('Send test email', 'Accepted.');
    assert.match(mails.at(-1)!.text, /test mail/);
    await page.check('[name="email_enabled"]');
    await press('Save email settings', 'Outgoing email enabled');
    await setup.getByText('Enabled · halo@kuvo.example · Hostinger API').waitFor();
    await setup.getByText('Add email address').click();
    await page.fill('[name="signup_recipient"]', 'kabar@kuvo.example');
    await press('Save signup recipients', 'Signup notification recipients saved.');
    const company = { name: 'Ani', company_name: 'Warung Ani', email: 'ani@warung.example', phone: '081255501234' };
    const data = { ...company, password: 'rahasia-123', business_type: 'fnb' };
    await page.request.post(`${program.sandbox.browserUrl}/auth/signup`, { data });
    // Found by recipient, not by position, so other mail from the same signup would not disturb
    // the check.
    const told = mails.find(({ to }) => to === 'kabar@kuvo.example')!;
    assert.match(told.text, /Warung Ani has signed up/);
  });
});

/*
 * Takes the operators' console through signing in, finding failures, signing out, recovering a
 * password and limited access. One page is kept for all tests and its session is carried from each
 * to the next, so their order matters: the fourth test signs out, and the later ones begin at the
 * sign-in form. Requests of merchants and cashiers come from other windows, while mails sent by
 * the program are collected for the recovery test.
 */
import assert from 'node:assert/strict';
import { before, describe, test } from 'node:test';
import type { Page } from 'playwright-core';
import type { Mail } from '../sandbox/sandbox';
import { eventually, useProgram } from './program';

const PASSWORD = 'kopi-nusantara';

describe("the operators' console", () => {
  const mails: Mail[] = [];
  const program = useProgram({ onMail: mail => mails.push(mail) });
  let page: Page;
  const address = (path: string) => `${program.sandbox.browserUrl}${path}`;
  // Fills in the form and submits it without waiting, because some sign-ins here are meant to be
  // refused. The form has to be on screen already.
  const signIn = async (username: string) => {
    await page.fill('#login-username', username);
    await page.fill('#login-password', PASSWORD);
    await page.click('#login-button');
  };
  before(async () => {
    page = await program.desktop();
  });

  test("a merchant's session opens nothing, an operator's own opens the view of the address", async () => {
    // This puts a merchant's session into the page's own cookies. The console must still ask for a
    // sign-in, and refuse the merchant there too.
    await page.request.post(address('/auth/login'), {
      data: { email: 'ratna@kopinusantara.example', password: PASSWORD },
    });
    await page.goto(address('/zorim#server'));
    await signIn('ratna@kopinusantara.example');
    await page.locator('#login-error', { hasText: 'does not open the console' }).waitFor();
    await signIn('putri@kuvo.example');
    // The address has kept its #server through the refused attempt, so that view opens after the
    // sign-in.
    await page.locator('[data-panel="server"].active').waitFor();
    // Scripts cannot see HttpOnly cookies in document.cookie, so nothing of the console's session
    // may show up here.
    assert.doesNotMatch(await page.evaluate(() => document.cookie), /console/);
  });

  test('orders that fail are seen at once, and each is found with its cashier', async () => {
    const { request } = await program.window({});
    const data = { email: 'sari@kopinusantara.example', password: PASSWORD };
    await request.post(address('/auth/login'), { data });
    // As many faults as requests: the three orders below use them up, and later orders are not
    // affected.
    program.sandbox.addFault({ match: '^POST /api/orders$', fail: { status: 500, code: 'NO_DISK' }, times: 3 });
    for (let order = 0; order < 3; order++) await request.post(address('/api/orders'), { data: {} });
    await page.click('[data-view="overview"]');
    await page.getByText('Attention required').waitFor();
    await page.click('[data-view="logs"]');
    await page.check('[name="failure"]');
    await page.fill('[name="search"]', 'NO_DISK');
    await page.getByText('Apply').click();
    // Exact, since otherwise a text such as "13 matching requests" would pass as well.
    await page.getByText('3 matching requests', { exact: true }).waitFor();
    // The requests had an empty body, so the name of the cashier can only come from the session
    // that sent them.
    const failed = page.locator('.log-table .failure', { hasText: 'Sari Rembulan' });
    assert.equal(await failed.count(), 3);
    await failed.first().getByText('Details').click();
    await page.locator('#log-dialog', { hasText: 'This request was made to fail.' }).waitFor();
    await page.click('#close-log-dialog');
    await page.click('[data-view="outlet-errors"]');
    await page.locator('#zorim-outlet-errors [name="company"]').selectOption({ label: 'Kopi Nusantara' });
    const menteng = page.locator('.outlet-failures', { hasText: 'Menteng' });
    await menteng.getByText('New orders could not be saved').click();
    await menteng.getByText('What to check:').waitFor();
  });

  test('a merchant who signs up while the console is open is found wherever one is chosen', async () => {
    const views = ['pos-sessions', 'pos-activity', 'outlet-errors'];
    const choice = (view: string) => page.locator(`#zorim-${view} select`).first();
    // Each view gets a choice before the new merchant exists, so that the refresh below has
    // something to preserve.
    for (const view of views) {
      await page.click(`[data-view="${view}"]`);
      await choice(view).selectOption({ label: 'Kopi Nusantara' });
    }
    const { request } = await program.window({});
    const owner = { email: 'ani@warung.example', password: 'rahasia-2026', name: 'Ani', phone: '+62 812 5550 1234' };
    const company = { company_name: 'PT Warung Ani', brand_name: 'Warung Ani', business_type: 'fnb' };
    await request.post(address('/auth/signup'), { data: { ...owner, ...company } });
    for (const view of views) {
      await page.click(`[data-view="${view}"]`);
      await page.click('#refresh-current');
      // The options of a closed select do not count as visible, hence attached. The new merchant
      // must appear without the earlier choice being lost.
      await choice(view).locator('option', { hasText: 'Warung Ani' }).waitFor({ state: 'attached' });
      assert.equal(await choice(view).locator('option:checked').textContent(), 'Kopi Nusantara');
    }
  });

  test('a session that could not be ended is not called signed out', async () => {
    // The first attempt to sign out fails at the service. The reload after it must show the
    // console again, because the session is still alive.
    program.sandbox.addFault({ match: '^POST /api/zorim/logout$', fail: { status: 500 }, times: 1 });
    await Promise.all([
      page.locator('#toast.error', { hasText: 'could not be ended' }).waitFor(),
      page.click('#logout-button'),
    ]);
    await page.reload();
    await page.locator('#console-shell').waitFor();
    // The fault was for one request, so this attempt gets through. The reload then proves that the
    // session has ended, not just that the page says so.
    await Promise.all([page.locator('#toast', { hasText: 'Signed out.' }).waitFor(), page.click('#logout-button')]);
    await page.reload();
    await page.locator('#login-username').waitFor();
  });

  test('a session that ends elsewhere leaves no dialog over the sign-in form', async () => {
    await signIn('putri@kuvo.example');
    await page.locator('#console-shell').waitFor();
    // Opens a dialog of its own and raises the event by hand. A modal dialog makes the rest of the
    // page inert, so the click on the user name below would time out if the dialog stayed open.
    await page.evaluate(() => {
      const dialog = document.body.appendChild(document.createElement('dialog'));
      dialog.showModal();
      document.dispatchEvent(new CustomEvent('kuvo-server-auth-required'));
    });
    await page.locator('#login-username').click();
    await eventually(() => page.locator('dialog[open]').count(), 0);
  });

  test('a recovery link sets a new password once, and ends the other sessions', async () => {
    await signIn('putri@kuvo.example');
    await page.locator('#console-shell').waitFor();
    const other = await program.desktop();
    await other.goto(address('/zorim'));
    await other.click('#zorim-forgot-password');
    await other.click('#zorim-recovery-send');
    await other.getByText('is on its way').waitFor();
    // Takes the first link of the newest mail, up to the next white space.
    const link = /http\S+/.exec(mails.at(-1)!.text)![0];
    const choose = async () => {
      // Going from an address to one that differs only after the # does not load the page again.
      // The blank page in between makes each use of the link a full load.
      await other.goto('about:blank');
      await other.goto(link);
      await other.fill('[name="new_password"]', 'konsol-baru-2026');
      await other.fill('[name="confirm_password"]', 'konsol-baru-2026');
      await other.getByText('Save new password').click();
    };
    await choose();
    await other.locator('#login-error', { hasText: 'Sign in with the new one.' }).waitFor();
    // Once the password is set, nothing may be left after the # in the address.
    assert.equal(new URL(other.url()).hash, '');
    // The same link a second time has to be refused, even with the same new password.
    await choose();
    await other.locator('#zorim-recovery-message', { hasText: 'was used' }).waitFor();
    // Its next reading of the service's health tells.
    await page.locator('#login-username').waitFor();
  });

  test('staff who only move data see the migration, and are refused everything else', async () => {
    await signIn('bagas@kuvo.example');
    await page.locator('[data-panel="migration"].active').waitFor();
    await eventually(() => page.locator('.nav-button:visible').count(), 1);
    // Asked of the service directly with the page's session: hiding the buttons is not enough, the
    // request itself must be refused.
    assert.equal((await page.request.get(address('/api/zorim/logs'))).status(), 403);
  });
});

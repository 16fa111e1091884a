/*
 * Follows staff of the platform as they manage employee accounts and issue letters, with replies
 * that come late or get lost on the way. `before` signs one page in, and both tests go on working
 * in it, so they run in order and the second starts where the first stopped. The employee works in
 * a window of their own, with a separate session and a clock that the test moves.
 */
import assert from 'node:assert/strict';
import { before, describe, test } from 'node:test';
import { unzipSync } from 'fflate';
import type { Page } from 'playwright-core';
import { eventually, holdRequests, useProgram } from './program';

const PASSWORD = 'kopi-nusantara';

describe('what the platform prints and who prints it', () => {
  const program = useProgram();
  let page: Page;
  const address = (path: string) => `${program.sandbox.browserUrl}${path}`;
  before(async () => {
    page = await program.desktop();
    await page.goto(address('/zorim'));
    await page.fill('#login-username', 'putri@kuvo.example');
    await page.fill('#login-password', PASSWORD);
    await page.click('#login-button');
  });

  test('an employee works in the studio until their account is disabled', async () => {
    // Holds back the list of accounts while the form is being filled. When it arrives late it must
    // not wipe what was typed: the save below works with those same values.
    const letGo = await holdRequests(page, 'GET', /^\/api\/zorim\/ext-accounts/);
    await page.click('[data-view="ext-accounts"]');
    await page.fill('[data-username]', 'dina');
    await page.fill('[data-name]', 'Dina Purnama');
    letGo();
    await page.getByText('There are no employee accounts yet.').waitFor();
    await page.click('[data-save]');
    await page.locator('[data-secret-user]', { hasText: 'Dina Purnama · Sign in: dina' }).waitFor();
    const password = await page.inputValue('[data-one-time]');

    const workspace = await program.desktop();
    // Installed before the page loads, so that the page's timers run on this clock and can be
    // moved forward later.
    await workspace.clock.install();
    await workspace.goto(address('/zorim/ext#qr-studio'));
    await workspace.fill('[name="username"]', 'dina');
    await workspace.fill('[name="password"]', 'wrong');
    await workspace.click('#ext-login-form button');
    await workspace.getByText('The username or password is not right.').waitFor();
    // Only the password is typed again, so the username must have survived the refusal.
    await workspace.fill('[name="password"]', password);
    await workspace.click('#ext-login-form button');
    await workspace
      .locator('#ext-qr-studio select option', { hasText: 'Kopi Nusantara' })
      .waitFor({ state: 'attached' });
    // This request carries the employee's cookies. Their session opens the studio but does not
    // count as one of the platform's staff.
    assert.equal((await workspace.request.get(address('/api/zorim/session'))).status(), 401);

    // Playwright dismisses a page's dialogs when nobody listens, which would cancel the action.
    // The listener stays for the rest of the file.
    page.on('dialog', dialog => dialog.accept());
    await page.click('[data-refresh]:visible');
    // The wait begins together with the click, so a message that shows only briefly is not missed.
    await Promise.all([
      page.getByText('Account updated. 1 employee sessions signed out.').waitFor(),
      page.click('[data-toggle="dina"]'),
    ]);
    // Moves the open studio on by 121 seconds, so that it notices the end of its session without
    // anybody touching it.
    await workspace.clock.fastForward(121_000);
    await workspace.getByText('Your session expired. Sign in again.').waitFor();
    // The message alone is not enough: the customers' names have to leave the page as well.
    await eventually(() => workspace.locator('#ext-qr-studio select option', { hasText: 'Kopi' }).count(), 0);

    // The account is created but the reply is lost, so the page cannot know the outcome. It has to
    // say so and still show the new row.
    program.sandbox.addFault({ match: '^POST /api/zorim/ext-accounts$', cut: 'after', times: 1 });
    await page.click('[data-new]');
    await page.fill('[data-username]', 'rio');
    await page.fill('[data-name]', 'Rio Saputra');
    await page.click('[data-save]');
    await page.getByText('It may have been saved all the same').waitFor();
    await page.locator('[data-edit="rio"]').waitFor();
  });

  test('a letter whose reply is lost is issued once, and its files open', async () => {
    await page.click('[data-view="rebranding"]');
    await page.getByText('DodaVIV menjadi Kuvo POS').waitFor();
    await page.fill('[name="signatory_name"]', 'Raka Adityawarman');
    program.sandbox.addFault({ match: '^POST /api/zorim/rebranding/letters$', cut: 'after', times: 1 });
    // Password and confirmation are given anew for each attempt; the signatory's name is filled in
    // just once.
    const create = async () => {
      await page.fill('#zorim-rebranding [name="admin_password"]', PASSWORD);
      await page.check('[name="confirm_signature"]');
      await page.getByText('Create PDF & Word document').click();
    };
    await create();
    await page.locator('#zorim-rebranding [data-message].warn').waitFor();
    // The first attempt was carried out although its reply was lost. Trying again must find that
    // letter, so the table ends with one row and not two.
    await create();
    await page.getByText('Open letter ready').waitFor();
    await eventually(() => page.locator('.letter-table tbody tr').count(), 1);
    const read = async (name: string) => {
      const link = page.locator('.letter-table a', { hasText: name }).first();
      // `page.request` shares the cookies of the page, so the file is fetched within the same
      // session.
      return (await page.request.get(address((await link.getAttribute('href'))!))).body();
    };
    assert.match((await read('Download PDF')).subarray(0, 5).toString(), /%PDF/);
    // A Word document is a zip archive whose text lies in `word/document.xml`.
    const text = Buffer.from(unzipSync(await read('Download Word'))['word/document.xml']!).toString();
    assert.match(text, /Raka Adityawarman[\s\S]*DodaVIV becomes Kuvo POS/);

    // Whoever comes back before the answer finds the letter in the list.
    const letGo = await holdRequests(page, 'POST', /\/rebranding\/letters$/);
    // The attempt before was answered, so this one counts as a new letter: one row becomes two.
    await create();
    await page.click('[data-view="ext-accounts"]');
    await page.click('[data-view="rebranding"]');
    letGo();
    await eventually(() => page.locator('.letter-table tbody tr').count(), 2);
  });
});

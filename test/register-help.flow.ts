/*
 * Follows support work from both ends: a cashier's register on a tablet, and the back office at
 * `/zorim` where support issues logins and signs people out. Both are opened once and shared, so
 * the order of the tests matters: the second needs the register still signed in after the first,
 * and ends by signing it out. Whether a session holds is read from the status of `/api/bootstrap`,
 * asked with that session's own cookies.
 */
import assert from 'node:assert/strict';
import { before, describe, test } from 'node:test';
import type { Frame, Page } from 'playwright-core';
import { useProgram } from './program';
import { openRegister } from './register';

const PASSWORD = 'kopi-nusantara';

describe('help for merchants at their registers', () => {
  const program = useProgram();
  let page: Page;
  let register: Frame;
  const address = (path: string) => `${program.sandbox.browserUrl}${path}`;
  // Signs in from a window of its own, so the cookies stay apart from those of the register and
  // the back office. A refused login does not throw, so callers look at `status`. Later calls
  // through `request` act as this login.
  const signIn = async (email: string, password: string) => {
    const { request } = await program.window({});
    const reply = await request.post(address('/auth/login'), { data: { email, password } });
    return { request, status: reply.status() };
  };
  before(async () => {
    ({ register } = await openRegister(program, 'sari'));
    page = await program.desktop();
    await page.goto(address('/zorim'));
    await page.fill('#login-username', 'putri@kuvo.example');
    await page.fill('#login-password', PASSWORD);
    await page.click('#login-button');
  });

  test('a support login opens the back office once, and its owner goes on selling', async () => {
    await page.click('[data-view="passwords"]');
    await page.selectOption('#password-company', { label: 'Kopi Nusantara' });
    // The users come after the company is chosen, and the search and the choice by index need them
    // there.
    await page.getByText('users available').waitFor();
    await page.fill('#password-search', 'sari');
    await page.selectOption('#password-user', { index: 1 });
    await page.click('#support-login-generate');
    await page.locator('#support-login-result').waitFor();
    const code = await page.inputValue('#support-login-value');
    const first = await signIn('sari@kopinusantara.example', code);
    assert.equal(first.status, 200);
    assert.equal((await first.request.get(address('/api/bootstrap'))).status(), 200);
    // The same code again is refused, while the session that it opened above was accepted.
    assert.equal((await signIn('sari@kopinusantara.example', code)).status, 401);
    // Asked from inside the register, so with the cashier's own session, which the support login
    // must not have ended.
    assert.equal(await register.evaluate(async () => (await fetch('/api/bootstrap')).status), 200);
    // A change of one letter in the search has to clear the code. `inputValue` reads only once, so
    // the field must be empty as soon as the typing is handled.
    await page.fill('#password-search', 'sar');
    assert.equal(await page.inputValue('#support-login-value'), '');
  });

  test('her register tells what it shows, takes requests, and is signed out from afar', async () => {
    await page.click('[data-view="pos-activity"]');
    await page.selectOption('#zorim-pos-activity [name="company"]', { label: 'Kopi Nusantara' });
    const activity = page.locator('#zorim-pos-activity tr', { hasText: 'POS app' });
    await activity.getByText('Recent report').waitFor();
    await page.click('[data-view="pos-sessions"]');
    await page.selectOption('#zorim-pos-sessions select', { label: 'Kopi Nusantara' });
    const sari = page.locator('#zorim-pos-sessions tr', { hasText: 'Sari' });
    await sari.getByText('Request sync').click();
    await sari.getByText('Waiting for tablet until').waitFor();
    assert.equal(await sari.getByText('Request sync').isDisabled(), true);
    // Playwright dismisses a dialog that nobody listens for, which would cancel the sign-out, so
    // the listener comes before the click.
    page.once('dialog', dialog => dialog.accept());
    await Promise.all([
      page.getByText('Signed out 1 POS account. Passwords are unchanged.').waitFor(),
      sari.getByText('Sign out').click(),
    ]);
    assert.equal(await register.evaluate(async () => (await fetch('/api/bootstrap')).status), 401);
  });

  test('a temporary password ends all sign-ins and has to be replaced', async () => {
    // A session from before the reset. The message below counts 1, so the account must have no
    // other one open.
    const before = await signIn('wulan@kopinusantara.example', PASSWORD);
    await page.click('[data-view="passwords"]');
    await page.selectOption('#password-company', { label: 'Kopi Nusantara' });
    await page.getByText('users available').waitFor();
    await page.fill('#password-search', 'wulan');
    await page.selectOption('#password-user', { index: 1 });
    await page.click('#password-generate');
    await page.getByText('1 existing sessions signed out.').waitFor();
    const issued = await page.inputValue('#password-value');
    assert.equal((await before.request.get(address('/api/bootstrap'))).status(), 401);
    const after = await signIn('wulan@kopinusantara.example', issued);
    // The new password does open a session, or this would be 401. The 403 says that the session
    // may not be used for this yet.
    assert.equal((await after.request.get(address('/api/bootstrap'))).status(), 403);
    await page.click('[data-view="overview"]');
    assert.equal(await page.inputValue('#password-value'), '');
  });
});

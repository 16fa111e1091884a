/*
 * Drives the sign-in screens of a running program, in desktop pages and on simulated tablets, up
 * to the view where each role ends up. The tests share one program and one list of mails, from
 * which `code` reads the one-time codes. `signIn` submits the form without waiting for an outcome,
 * so each test waits for what it expects next: an outlet choice, a conflict, a code form or a
 * dashboard. No account is used by two of the tests, so a session or a new password left behind by
 * one does not meet another.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Frame, Page } from 'playwright-core';
import type { Mail } from '../sandbox/sandbox';
import { eventually, useProgram } from './program';
import { loadAgain } from './register';

const PASSWORD = 'kopi-nusantara';

describe('signing in', () => {
  // Filled by the callback below and not emptied between tests, which is why `code` searches from
  // the end.
  const mails: Mail[] = [];
  const program = useProgram({ onMail: mail => mails.push(mail) });

  // Returns after the click and not after the answer, so a caller has to wait for something on the
  // next screen. It takes a `Frame` as well, because the register on a tablet is one.
  async function signIn(page: Page | Frame, person: string, password = PASSWORD): Promise<void> {
    await page.fill('#login-form [name=email]', `${person}@kopinusantara.example`);
    await page.fill('#login-form [name=password]', password);
    await page.click('#login-form [type=submit]');
  }
  async function browser(path = '/app'): Promise<Page> {
    const page = await program.desktop();
    await page.goto(program.sandbox.browserUrl + path);
    return page;
  }
  /** The register's settings hold its lock and its way out. */
  const settings = async (register: Frame) => {
    // Setting the hash before the shell stands could be lost in the start of the page. The wait
    // for `#register-lock` at the end then shows that the settings are drawn.
    await register.locator('.register-shell').waitFor();
    // Runs inside the frame, so `location` is the register's own and not that of a page around it.
    await register.evaluate(() => {
      location.hash = 'pos/settings';
    });
    await register.locator('#register-lock').waitFor();
  };
  // Presses one key per digit and clears nothing first, so digits that are still entered count
  // towards the next attempt.
  const unlock = async (register: Frame, pin: string) => {
    for (const digit of pin) await register.click(`[data-pin-key="${digit}"]`);
    await register.getByRole('button', { name: 'Unlock POS' }).click();
  };
  // Takes the newest mail to the address and the first six digits in a row from its text. It does
  // not wait: without such a mail it throws, so callers first wait for the screen that follows the
  // sending.
  const code = (email: string) => /\d{6}/.exec(mails.findLast(({ to }) => to === email)!.text)![0];
  // `exact` keeps a longer heading that merely contains the name from ending the wait too early.
  const heading = (page: Page | Frame, name: string) => page.getByRole('heading', { name, exact: true }).waitFor();

  test('a manager chooses an outlet and sees what the role allows', async () => {
    const page = await browser();
    await signIn(page, 'bagus', 'a guess');
    await page.getByText('The email, phone number or password is not right.').waitFor();
    await signIn(page, 'bagus');
    await heading(page, 'Choose your outlet');
    // Escape must not close the choice: the next click finds its button only while the dialog is
    // still open.
    await page.keyboard.press('Escape');
    await page.click('[data-login-outlet="2"]');
    await heading(page, 'Dashboard');
    assert.equal(await page.locator('#store-switcher').inputValue(), '2');
    assert.ok(await page.getByRole('link', { name: 'Menu items' }).isVisible());
    // `isVisible` answers at once and does not wait, so it means something only because the
    // dashboard has already been awaited.
    assert.equal(await page.locator('#usage-heatmap-link').isVisible(), false);

    await page.selectOption('#store-switcher', '1');
    // The `selected` attribute comes from the markup and not from a person's choice, so this waits
    // until the dashboard is drawn for outlet 1. An option in a closed list does not count as
    // visible, hence `attached`.
    await page.locator('[data-dashboard-outlet] [value="1"][selected]').waitFor({ state: 'attached' });
    // The outlet has to outlive the page: after the reload the switcher must still say 1, not the
    // 2 chosen at sign-in.
    await page.reload();
    await heading(page, 'Dashboard');
    assert.equal(await page.locator('#store-switcher').inputValue(), '1');
  });

  test('a cashier works, locks, unlocks and signs out on the tablet', async () => {
    const { register } = await program.tablet();
    await signIn(register, 'sari');
    await settings(register);
    await register.click('#register-lock');
    // Three digits are refused for their number but stay entered. The single 1 that follows makes
    // 1111, which is complete and therefore refused as a wrong PIN.
    await unlock(register, '111');
    await register.getByText('Enter all four digits.').waitFor();
    await unlock(register, '1');
    await register.getByText('This PIN is not right. Try again.').waitFor();

    // Loading the page again must not open a locked register.
    await loadAgain(register);
    await register.getByText('Register locked').waitFor();
    // `count` reads at once, so it comes after the wait for the lock screen. It shows that the
    // settings are not drawn behind the lock.
    assert.equal(await register.locator('#register-lock').count(), 0);
    await unlock(register, '2468');
    await settings(register);
    await register.click('#register-sign-out');
    await register.click('[data-sign-out-confirm]');
    await register.locator('#login-form').waitFor();
    // A second load shows that the session itself has ended and not just the view.
    await loadAgain(register);
    await register.locator('#login-form').waitFor();
  });

  test('a temporary password is replaced first', async () => {
    const page = await browser();
    await signIn(page, 'nina', 'sementara-123');
    await page.fill('#temporary-password-form [name=password]', 'milik-sendiri');
    // Differs from the password in the case of its last letter alone, so the comparison has to be
    // exact.
    await page.fill('#temporary-password-form [name=confirm_password]', 'milik-sendirI');
    await page.click('#temporary-password-form [type=submit]');
    await page.getByText('Passwords do not match.').waitFor();
    // Only the confirmation is typed again, so the form must have kept the new password after the
    // refusal.
    await page.fill('#temporary-password-form [name=confirm_password]', 'milik-sendiri');
    await page.click('#temporary-password-form [type=submit]');
    await page.locator('.register-shell').waitFor();
  });

  test('an account that works on another register can be released from here', async () => {
    const page = await browser();
    // Nothing here signs `tono` in elsewhere first: the test relies on the sandbox starting with
    // that other session in place.
    await signIn(page, 'tono');
    await page.getByRole('button', { name: 'Continue on this POS · Kemang' }).click();
    await page.locator('.register-shell').waitFor();
  });

  test('a register whose account went on to another one learns it with its next request', async () => {
    const [old, next] = [(await program.tablet()).register, (await program.tablet()).register];
    await signIn(old, 'joko');
    await settings(old);
    // Locked before the other register takes over, so that the unlock further down is the request
    // by which this one learns of it.
    await old.click('#register-lock');
    await signIn(next, 'joko');
    await next.getByRole('button', { name: 'Continue on this POS · Kemang' }).click();
    await next.locator('.register-shell').waitFor();
    await unlock(old, '1357');
    await heading(old, 'Account already signed in');
    // Cancelling leads back to the sign-in form, which the next `signIn` needs. Signing in again
    // then meets the same conflict from the other side, since the account now works on `next`.
    await old.getByRole('button', { name: 'Cancel' }).click();
    await signIn(old, 'joko');
    await heading(old, 'Account already signed in');
  });

  test('codes by e-mail confirm an address, sign in and lead to a new password', async () => {
    const page = await browser();
    await signIn(page, 'eko');
    await page.getByText('We sent a six-digit code to eko@kopinusantara.example.').waitFor();
    // The sentence awaited above appears once the code is sent, so the mail is in the list by now.
    await page.fill('#otp-form [name=otp]', code('eko@kopinusantara.example'));
    await page.click('#otp-form [type=submit]');
    await heading(page, 'Dashboard');

    // This page shows the sign-in form although `eko` is signed in on the first one, so the two do
    // not share a session.
    const other = await browser();
    await other.fill('#login-form [name=email]', 'hendra@kopinusantara.example');
    await other.click('#forgot-password-request');
    await other.click('#forgot-password-form [type=submit]');
    // The sentence leaves open whether the account exists. That it does is shown by the mail from
    // which the code is read next.
    await other.getByText('If hendra@kopinusantara.example belongs to an active account').waitFor();
    await other.fill('#reset-password-form [name=otp]', code('hendra@kopinusantara.example'));
    await other.fill('#reset-password-form [name=password]', 'sandi-baru');
    await other.fill('#reset-password-form [name=confirm_password]', 'sandi-baru');
    await other.click('#reset-password-form [type=submit]');
    await other.getByText('Your password is changed.').waitFor();
    // The reset ends at the sign-in form, and the new password has to work there.
    await signIn(other, 'hendra', 'sandi-baru');
    await heading(other, 'Dashboard');
  });

  test('a new company starts without an outlet', async () => {
    const page = await browser('/login');
    await page.click('.tabs [data-auth-tab=signup]');
    const fields = {
      name: 'Wati',
      company_name: 'PT Roti',
      email: 'wati@roti.example',
      phone: '0812 555',
      password: 'roti-hangat',
    };
    // The keys of `fields` are the names of the form's inputs, so a renamed input has to be
    // renamed there too.
    for (const [name, value] of Object.entries(fields)) await page.fill(`#signup-form [name=${name}]`, value);
    await page.click('#signup-form [type=submit]');
    await page.locator('#otp-form').waitFor();
    await page.fill('#otp-form [name=otp]', code('wati@roti.example'));
    await page.click('#otp-form [type=submit]');
    // With no outlet to choose, the way on is this button, which leads to the view where stores
    // are added.
    await page.getByRole('button', { name: 'Add a store' }).click();
    await heading(page, 'Team & stores');
  });

  test('who is also a customer chooses as whom to go on', async () => {
    const page = await browser();
    await signIn(page, 'dewi');
    await page.click('[data-login-outlet="1"]');
    await heading(page, 'Choose how you are using Kuvo POS');
    // A membership can be listed and still not be open to choice; the one clicked below is.
    assert.ok(await page.locator('[data-member-context="member-900"]').isDisabled());
    await page.click('[data-member-context="member-25"]');
    await page.waitForURL('**/menu/kopi-nusantara-menteng');
  });

  test('kitchen staff go to their board, and a session that ends leads back to the sign-in screen', async () => {
    const page = await browser();
    await signIn(page, 'agus');
    // No outlet is chosen here, unlike for `maya` below: this account goes straight to its board.
    await heading(page, 'Kitchen orders');
    await page.getByText('Sign out').click();
    await signIn(page, 'maya');
    await page.click('[data-login-outlet="1"]');
    await heading(page, 'Dashboard');
    // Without its cookie, whatever else the page asks for could end the session first.
    const fail = { status: 401, code: 'AUTH_REQUIRED', message: 'Sign in to go on.' };
    // Refuses one switch of outlet and lets later ones through. The cookie is still valid at this
    // point, so the message can come from this request alone.
    program.sandbox.addFault({ match: '^POST /auth/select-outlet$', fail, times: 1 });
    await page.selectOption('#store-switcher', '2');
    await page.getByText('Sign in to go on.').waitFor();
    // The refused switch must not stay on display: the list goes from 2 back to 1. It is polled
    // because that may happen after the message appears.
    await eventually(() => page.locator('#store-switcher').inputValue(), '1');
    await page.context().clearCookies();
    await page.reload();
    await page.locator('#login-form').waitFor();
  });

  test('a first read that takes too long is repeated on the tablet', async () => {
    // Has to be set before the tablet opens, because the read happens while it starts. Only the
    // first one is held for 20 seconds; a repeat is answered without that delay.
    program.sandbox.addFault({ match: '^GET /api/bootstrap$', delay: 20_000, times: 1 });
    const { register } = await program.tablet();
    await register.locator('#login-form').waitFor();
  });

  test('a reply that breaks off is not taken for an answer', async () => {
    const page = await browser();
    await signIn(page, 'wulan');
    await page.locator('.cashier-rail').waitFor();
    // Set after the first start, so that signing in works. Two replies are cut and later ones
    // arrive whole, which lets the retry bring the screen back.
    program.sandbox.addFault({ match: '^GET /api/bootstrap$', cut: 'midway', times: 2 });
    await page.reload();
    await page.getByText('The POS response was incomplete. Saved work will retry safely.').first().waitFor();
    await page.click('[data-startup-retry]');
    await page.locator('.cashier-rail').waitFor();
  });
});

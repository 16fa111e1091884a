/*
 * Walks through the pages a visitor sees without a session: sign-up, language choice, guides,
 * outlet menus and the API explorer. Each test opens a window with storage of its own, while all
 * share one sandbox and one growing list of mails. Tests that sign up therefore use their own
 * email and phone, and read codes by address.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Page } from 'playwright-core';
import type { Mail } from '../sandbox/sandbox';
import { openApiKey } from '../sandbox/service/demo/integration-keys';
import { useProgram } from './program';

const PASSWORD = 'daun-teh-melati';

describe('the public pages', () => {
  // Filled by the sandbox's callback for the whole suite and not emptied between tests.
  const mails: Mail[] = [];
  const program = useProgram({ onMail: mail => mails.push(mail) });
  // Gives the codes sent to one address, oldest first: the first six digits in a row of each text.
  // A mail to that address without such digits makes this throw.
  const mailsTo = (email: string) => mails.filter(({ to }) => to === email).map(({ text }) => /\d{6}/.exec(text)![0]);

  // The empty string matters: leaving the argument out would store English as the chosen language.
  // The address is read at call time, since the sandbox exists only after its hook has run.
  async function open(path: string): Promise<Page> {
    const page = await program.desktop('');
    await page.goto(program.sandbox.browserUrl + path);
    return page;
  }
  // The keys double as the name attributes of the form's fields, so renaming one breaks the
  // selector.
  async function fillSignUp(page: Page, email: string, phone: string): Promise<void> {
    const fields = { name: '李梅', company_name: 'PT Teh Melati', email, phone, password: PASSWORD };
    for (const [name, value] of Object.entries(fields)) await page.fill(`#public-signup-form [name=${name}]`, value);
  }

  test('a business signs up in Chinese, and its office asks for the first store', async () => {
    const page = await open('/signup?lang=zh');
    const email = 'mei@teh.example';
    await fillSignUp(page, email, '+62 811 1000');
    // Two presses in quick succession must still lead to a single mail, which the count below
    // checks.
    await page.dblclick('#public-signup-form [type=submit]');
    await page.locator('#public-signup-verify').waitFor();
    assert.equal(mailsTo(email).length, 1);
    await page.fill('[name=otp]', mailsTo(email)[0]!);
    await page.click('#public-signup-verify [type=submit]');
    await page.getByRole('heading', { name: '添加您的第一家门店' }).waitFor();
  });

  test('an account whose reply was lost is there, and signing in sends a new code', async () => {
    const page = await open('/signup?lang=id');
    const email = 'rina@teh.example';
    await fillSignUp(page, email, '+62 811 2000');
    // Loses one reply only, so the second press gets a real answer. That answer says the account
    // exists, which shows that the first request did its work before it was cut.
    program.sandbox.addFault({ match: '^POST /auth/signup$', cut: 'after', times: 1 });
    await page.click('#public-signup-form [type=submit]');
    await page.getByText('Kuvo POS tidak merespons.').waitFor();
    await page.click('#public-signup-form [type=submit]');
    await page.getByText('Sudah ada akun dengan email atau nomor telepon ini.').waitFor();

    await page.click('.signup-login a');
    await page.fill('#login-form [name=email]', email);
    await page.fill('#login-form [name=password]', PASSWORD);
    await page.click('#login-form [type=submit]');
    await page.locator('#otp-form [name=otp]').waitFor();
    // One code comes from the sign-up whose reply was lost and one from signing in; the refused
    // second sign-up sends none. The newer code, at index 1, is the one entered.
    assert.equal(mailsTo(email).length, 2);
    await page.fill('#otp-form [name=otp]', mailsTo(email)[1]!);
    await page.click('#otp-form [type=submit]');
    await page.locator('#app-shell').waitFor();
  });

  test('a language chosen on one page holds on all', async () => {
    const page = await open('/faq');
    const choose = async (language: string) => {
      await page.click('#language-picker summary');
      await page.click(`[data-language-choice="${language}"]`);
    };
    await choose('id');
    await page.click('.site-header .brand');
    await page.waitForURL('**/id');
    await page.click('.site-footer a[href^="/privacy"]');
    // Selecting through the html element makes the step wait for a page that is already in
    // Indonesian.
    await page.locator('html[lang="id"] #legal-language').selectOption('zh');
    await page.click('#return-store');
    await page.waitForURL('**/zh');
  });

  test('the menu of a narrow window leads from a guide back to the home page', async () => {
    const page = await open('/refund-policy');
    await page.setViewportSize({ width: 390, height: 844 });
    await page.click('#menu-toggle');
    await page.click('#primary-nav a[href="/#hardware"]');
    await page.waitForURL('**/#hardware');
  });

  test('a company’s page leads to the menu of each outlet', async () => {
    const page = await open('/landing-page/kopi-nusantara');
    for (const outlet of ['Menteng', 'Kemang']) {
      await page.locator('.landing-store-card', { hasText: outlet }).getByRole('link').click();
      await page.getByText(outlet, { exact: true }).first().waitFor();
      // The address ends in the lower-case outlet name, such as /menu/kopi-nusantara-menteng.
      assert.match(page.url(), new RegExp(`/menu/kopi-nusantara-${outlet.toLowerCase()}$`));
      // The next outlet's card is on the company's page, so each round has to return there.
      await page.goBack();
    }
  });

  test('the key of the start message reads both stores, and the page forgets it', async () => {
    const page = await open('/open-api/docs');
    // The wait is for the status text, so two runs in a row need different statuses. With the same
    // one, the wait could end on the earlier reply and its output would be read again.
    const run = async (key: string, status: string) => {
      await page.fill('[name=api_key]', key);
      await page.selectOption('[name=endpoint]', '/stores');
      await page.click('#explorer .run');
      await page.locator('#response-status', { hasText: status }).waitFor();
      return JSON.parse((await page.locator('#response-output').textContent())!);
    };
    assert.equal((await run('wrong', '401')).error.code, 'INVALID_API_KEY');
    const { data } = await run(openApiKey, '200');
    assert.deepEqual(
      data.map(({ name }: { name: string }) => name),
      ['Menteng', 'Kemang'],
    );
    await page.locator('.endpoint-card', { hasText: '/sales-orders' }).waitFor();
    // A key kept in the browser's storage and put back into the field would show after this
    // reload.
    await page.reload();
    assert.equal(await page.inputValue('[name=api_key]'), '');
  });
});

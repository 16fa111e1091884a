import assert from 'node:assert/strict';
import { before, describe, test } from 'node:test';
import type { Page } from 'playwright-core';
import { OLD_COMPANIES } from '../sandbox/service/families/migration/runs/old-companies';
import { holdRequests, useProgram } from './program';

const PASSWORD = 'kopi-nusantara';
const RUNS = /^\/api\/zorim\/migrations\/runs/;

describe('merchants come over from the earlier system', () => {
  const program = useProgram();
  let page: Page;
  before(async () => {
    page = await openCentre('putri@kuvo.example');
  });

  async function openCentre(username: string): Promise<Page> {
    const centre = await program.desktop();
    await centre.goto(`${program.sandbox.browserUrl}/zorim`);
    await centre.fill('#login-username', username);
    await centre.fill('#login-password', PASSWORD);
    await centre.click('#login-button');
    await centre.click('[data-view="migration"]');
    await centre.locator('#migration-adapter', { hasText: 'vorn' }).waitFor();
    return centre;
  }

  /** A short history, so that nobody waits for it. */
  async function choose(course: string): Promise<void> {
    const { name } = OLD_COMPANIES.find(company => company.course === course)!;
    await page.click('#migration-inspect-source');
    await page.locator('#migration-enterprises').getByText(name).click();
    const yesterday = new Date(Date.now() - 24 * 3_600_000).toISOString();
    await page.fill('#migration-range-start', `${yesterday.slice(0, 10)}T00:00`);
  }
  const status = (text: string) => page.locator('#migration-plan-status', { hasText: text }).waitFor();
  const rowOf = (id: string) => page.locator(`#migration-runs tr[data-key="${id}"]`);
  const currentRun = async () => (await page.locator('#migration-runs tr.current').getAttribute('data-key'))!;
  const start = async () => {
    await page.locator('#migration-commit:enabled').click();
    await page.locator('#toast', { hasText: 'Migration queued from the exact reviewed plan.' }).waitFor();
    return currentRun();
  };

  test('planned, started, left and taken up again, live, and somebody sells a coffee', async () => {
    await choose('goes through');
    await page.click('#migration-build-plan');
    const run = await start();
    await status('RUNNING');
    await rowOf(run).getByText('Pause').click();
    await rowOf(run).getByText('paused').waitFor();
    await page.reload();
    await page.click('[data-view="migration"]');
    await rowOf(run).getByText(run).click();
    await status('PAUSED');
    await rowOf(run).getByText('Resume').click();
    await status('COMPLETED');

    await rowOf(run).getByText('Go live').click();
    await page.click('#migration-go-live-now');
    const passwords = page.locator('#migration-accounts-dialog');
    const galih = passwords.locator('tr', { hasText: 'Galih Samudra' });
    await galih.getByText('Generate temporary password').click();
    const secret = await page.locator('#issued-temporary-password').textContent();
    await page.keyboard.press('Escape');
    await page.locator('#issued-temporary-password').waitFor({ state: 'detached' });
    await rowOf(run).getByText('activated').waitFor();
    await sellCoffee('galih@senja.example', secret!);
  });

  async function sellCoffee(email: string, secret: string): Promise<void> {
    const register = await program.desktop();
    await register.goto(`${program.sandbox.browserUrl}/app`);
    await register.fill('#login-form [name="email"]', email);
    await register.fill('#login-form [name="password"]', secret);
    await register.click('#login-form [type="submit"]');
    for (const field of ['password', 'confirm_password'])
      await register.fill(`#temporary-password-form [name=${field}]`, 'milik-sendiri');
    await register.click('#temporary-password-form [type=submit]');
    await register.locator('.register-shell').waitFor();
    await register.screenshot({ path: '/tmp/mig/f1.png' });
  }
});

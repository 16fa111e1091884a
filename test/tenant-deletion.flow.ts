/*
 * Deletes company 1 through the console's own view and checks from outside that it is gone: its
 * user can no longer sign in, while the row counts of the other companies stay as they were. One
 * signed-in page is opened before the tests and shared by them. The second test goes on in the
 * tenants view where the first left it, so their order matters.
 */
import assert from 'node:assert/strict';
import { before, describe, test } from 'node:test';
import type { Page } from 'playwright-core';
import { eventually, holdRequests, useProgram } from './program';

const PASSWORD = 'kopi-nusantara';

describe('deleting a company for good', () => {
  const program = useProgram();
  let page: Page;
  const address = (path: string) => `${program.sandbox.browserUrl}${path}`;
  const signIn = async (email: string) =>
    (
      await (await program.window({})).request.post(address('/auth/login'), { data: { email, password: PASSWORD } })
    ).status();
  /** How many rows each company has that stay. */
  const others = async (): Promise<unknown> => {
    // The tables come from the live schema, so one that gains a company_id column is counted
    // without a change here. The three named tables are left out, and changes in them do not fail
    // the comparison.
    const schema = await (await page.request.get(address('/api/zorim/database/schema'))).json();
    const tables = schema.data.tables.filter(
      ({ name, columns }: { name: string; columns: { name: string }[] }) =>
        columns.some(column => column.name === 'company_id') &&
        !['system_request_logs', 'provider_audit', 'companies'].includes(name),
    );
    // Rows marked as deleted do not count, so a row of another company that was merely marked
    // would lower its table's number too.
    const parts = tables.map(
      ({ name }: { name: string }) =>
        `SELECT '${name}' AS t, count(*) AS n FROM "${name}" WHERE company_id <> 1 AND delete_time IS NULL`,
    );
    const data = { sql: parts.join(' UNION ALL '), parameters: [] };
    const headers = { 'X-Nalvo-SQL-Console': '1' };
    return (await (await page.request.post(address('/api/zorim/database/query'), { data, headers })).json()).data.rows;
  };
  before(async () => {
    page = await program.desktop();
    await page.goto(address('/zorim'));
    await page.fill('#login-username', 'putri@kuvo.example');
    await page.fill('#login-password', PASSWORD);
    await page.click('#login-button');
    await page.click('[data-view="tenants"]');
  });

  test('exactly what was counted goes, and the view tells the end after a reload', async () => {
    const kept = await others();
    // Shows that the account works beforehand; without it, the 401 at the end would prove nothing.
    assert.equal(await signIn('ratna@kopinusantara.example'), 200);
    await page.selectOption('#tenant-company', { value: '1' });
    await page.click('#tenant-company-preview');
    await page.getByText('Kopi Nusantara / ALL outlets').waitFor();
    // The phrase with one space too many must leave the button disabled, even though the password
    // is already there.
    await page.fill('#tenant-confirmation', `${await page.textContent('#tenant-confirmation-phrase')} `);
    await page.fill('#tenant-password', PASSWORD);
    assert.equal(await page.isDisabled('#tenant-delete'), true);
    await page.fill('#tenant-confirmation', (await page.textContent('#tenant-confirmation-phrase'))!);
    const letGo = await holdRequests(page, 'GET', /^\/api\/zorim\/tenants\/jobs\//);
    // The wait starts together with the click, as a request sent at once could otherwise be
    // missed. The answers about the job are held until the page has been reloaded, so the end has
    // to be found by the new page.
    await Promise.all([page.waitForRequest(/tenants\/jobs/), page.click('#tenant-delete')]);
    await page.reload();
    letGo();
    await page.locator('#console-shell').waitFor();
    await page.click('[data-view="tenants"]');
    await page.getByText('Deletion completed:').waitFor();
    assert.equal(await signIn('ratna@kopinusantara.example'), 401);
    await eventually(() => page.locator('#tenant-company option[value="1"]').count(), 0);
    assert.deepEqual(await others(), kept);
  });

  test('a protected company offers no preview', async () => {
    await page.selectOption('#tenant-company', { index: await protectedIndex() });
    assert.equal(await page.isDisabled('#tenant-company-preview'), true);
  });

  // The labels come in the order of the options, so a position among them is the index that
  // selectOption takes.
  async function protectedIndex(): Promise<number> {
    const labels = await page.locator('#tenant-company option').allTextContents();
    return labels.findIndex(label => label.includes('protected demo'));
  }
});

/*
 * Works the database view of the console in a browser: reading, previewing and committing SQL,
 * browsing tables and downloading everything. One page is signed in once and kept, and only the
 * last test opens another. A write goes through a fixed path of preview, typed phrase, password,
 * acknowledgement and commit. The run helper needs the SQL part to be open, so tests that look at
 * the rows go back to it before they run another statement.
 */
import assert from 'node:assert/strict';
import { readFile } from 'node:fs/promises';
import { before, describe, test } from 'node:test';
import type { Page, Route } from 'playwright-core';
import { holdRequests, useProgram } from './program';

const PASSWORD = 'kopi-nusantara';

describe("the console's database", () => {
  const program = useProgram();
  let page: Page;
  const result = () => page.locator('#sql-result');
  // Only starts the statement. Callers wait for the sign of the outcome they expect, since a read,
  // a preview and a refusal each show something different.
  const run = async (sql: string) => {
    await page.fill('#sql-editor', sql);
    await page.click('#run-sql');
  };
  // Reads the price through the editor itself. The wait for one row comes first, and the query
  // asks for one column, so there is a single cell to read.
  const price = async () => {
    await run('SELECT general_price FROM options WHERE id = 1');
    await page.locator('#sql-meta', { hasText: /^1 rows/ }).waitFor();
    return Number(await result().locator('td').textContent());
  };
  before(async () => {
    page = await program.desktop();
    await page.goto(`${program.sandbox.browserUrl}/zorim#database`);
    await page.fill('#login-username', 'putri@kuvo.example');
    await page.fill('#login-password', PASSWORD);
    await page.click('#login-button');
    await page.click('[data-table="options"]');
    // The rows are awaited before the SQL part is opened, so the setup ends with the table loaded.
    await page.locator('#database-rows', { hasText: 'general_price' }).waitFor();
    await page.click('[data-open-part="sql"]');
  });

  test('a price goes up once, though the password was wrong and the reply was lost', async () => {
    const old = await price();
    await run('UPDATE options SET general_price = general_price * 1.1 WHERE id = 1');
    await page.getByText('PREVIEW ONLY').waitFor();
    // A preview must leave the data alone, so the old price is still what it shows.
    await result().getByText(String(old), { exact: true }).waitFor();
    const phrase = (await page.textContent('#sql-confirmation-phrase'))!;
    await page.fill('#write-confirmation', phrase);
    await page.fill('#sql-commit-password', 'wrong');
    await page.check('#sql-commit-ack');
    await page.click('#commit-sql');
    await page.locator('#sql-meta', { hasText: 'ZORIM_SQL_REAUTH_REQUIRED' }).waitFor();
    // After a wrong password the phrase stays and the password field is emptied, so the next
    // attempt needs only the password typed again.
    assert.equal(await page.inputValue('#write-confirmation'), phrase);
    assert.equal(await page.inputValue('#sql-commit-password'), '');
    // The commit takes effect and its reply is lost. The page still has to arrive at the committed
    // state without raising the price a second time.
    program.sandbox.addFault({ match: '^POST /api/zorim/database/commit$', cut: 'after', times: 1 });
    await page.fill('#sql-commit-password', PASSWORD);
    await page.click('#commit-sql');
    await result().getByText('Committed and audited').waitFor();
    await page.click('[data-open-part="rows"]');
    // Rounded because the product is a floating-point number: 100 * 1.1, for one, gives
    // 110.00000000000001, which the table would not show.
    await page.locator('#database-rows', { hasText: String(Math.round(old * 1.1)) }).waitFor();
    await page.click('[data-open-part="sql"]');
    // The tolerance absorbs the floating-point error and nothing more. From 100, one increase
    // gives 110 and two give 121, far outside 0.01.
    assert.ok(Math.abs((await price()) - old * 1.1) < 0.01);
  });

  test('a preview for a statement that the editor no longer holds opens nothing', async () => {
    // The preview is held back so that the editor can be changed while it is under way. When its
    // answer comes, it is about a DELETE that is no longer in the editor, so no commit may be
    // offered.
    const letGo = await holdRequests(page, 'POST', /\/database\/preview$/);
    await run('DELETE FROM options WHERE id = 1');
    await page.fill('#sql-editor', 'SELECT 1 AS one');
    letGo();
    await result().getByText('Preview it again.').waitFor();
    assert.equal(await page.locator('#sql-commit-panel').isVisible(), false);
  });

  test('an overtaken preview draws nothing over the one that can be committed', async () => {
    let letGo = () => {};
    // The executor runs at once, so letGo is the real release from here on; the empty function
    // above only gives the variable a first value.
    const free = new Promise<void>(done => (letGo = done));
    const slow = (route: Route) => free.then(() => route.fallback());
    // Only the first preview is held. The second one passes straight through and overtakes it.
    await page.route(/\/database\/preview$/, slow, { times: 1 });
    await run('UPDATE options SET name = name WHERE id = 1');
    await page.fill('#sql-editor', 'DELETE FROM options WHERE id = 2');
    await page.press('#sql-editor', 'Control+Enter');
    await page.locator('#sql-commit-panel').waitFor();
    const shown = await result().textContent();
    // Listening starts before the release, or the late answer could arrive unnoticed.
    const answered = page.waitForResponse(/\/database\/preview$/);
    letGo();
    await (await answered).finished();
    // The result is compared only after this further answer. Compared too early, it would be
    // unchanged merely because the page had not yet dealt with the late preview.
    await page.waitForResponse(/\/database\/audit$/);
    assert.equal(await result().textContent(), shown);
    await page.click('#explain-sql');
    await page.getByText('EXPLAIN completed.').waitFor();
  });

  test('a table that was open and is dropped is no longer chosen', async () => {
    // Takes a write along the whole path, from preview to commit. The phrase is read from the page
    // each time, as it comes with the preview.
    const commit = async (sql: string) => {
      await run(sql);
      await page.getByText('PREVIEW ONLY').waitFor();
      await page.fill('#write-confirmation', (await page.textContent('#sql-confirmation-phrase'))!);
      await page.fill('#sql-commit-password', PASSWORD);
      await page.check('#sql-commit-ack');
      await page.click('#commit-sql');
      await result().getByText('Committed and audited').waitFor();
    };
    await commit('CREATE TABLE notes_of_today (id INTEGER PRIMARY KEY, text TEXT)');
    await page.click('[data-table="notes_of_today"]');
    await page.locator('#database-table-meta', { hasText: '0 rows' }).waitFor();
    await page.click('[data-open-part="sql"]');
    await commit('DROP TABLE notes_of_today');
    // Being attached is enough here: the SQL part is open, so the label of the table browser need
    // not be visible.
    await page.locator('#selected-database-table', { hasText: 'Choose a table' }).waitFor({ state: 'attached' });
    assert.equal(await page.locator('#toast.error').count(), 0);
  });

  test('the whole database is downloaded as the statements that make it', async () => {
    const download = page.waitForEvent('download');
    await page.click('#database-export-dump');
    const file = await (await download).path();
    // [\s\S]* also crosses line breaks, which a plain dot would not. The table has to be created
    // before its first row is inserted.
    assert.match(await readFile(file, 'utf8'), /CREATE TABLE "items"[\s\S]*INSERT INTO "items" VALUES\(1,/);
  });

  test("the owner's viewer speaks their language, and shows what is stored as it is", async () => {
    const viewer = await program.desktop('id');
    await viewer.request.post(`${program.sandbox.browserUrl}/auth/login`, {
      data: { email: 'putri@kuvo.example', password: PASSWORD },
    });
    await viewer.goto(`${program.sandbox.browserUrl}/debug`);
    await viewer.click('[data-entity-table="tables"]');
    await viewer.getByText('Penjelajah data').first().waitFor();
    // The name of the table is also an ordinary word that a translated page might change. The
    // anchors demand the stored name and nothing around it.
    await viewer.locator('#selected-table', { hasText: /^tables$/ }).waitFor();
    await viewer.click('[data-debug-view="sql"]');
    await viewer.fill('#sql-editor', 'DELETE FROM items');
    await viewer.keyboard.press('Control+Enter');
    await viewer.locator('#query-meta', { hasText: 'Kueri ditolak' }).waitFor();
    // Without its cookies the viewer has no session, so the next request has to lead to the
    // sign-in page.
    await viewer.context().clearCookies();
    await viewer.click('#refresh-schema');
    await viewer.waitForURL('**/login');
  });
});

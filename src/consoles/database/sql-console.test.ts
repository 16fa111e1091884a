/*
 * Runs the real console against a replaced `fetch` in which every commit fails, and checks what
 * the operator is told. After a 500 or 408 the status must be asked and its answer decides the
 * message; a 409 is a refusal and settles the matter without asking, even though the status here
 * would say `committed: true`.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { database } from '../../../sandbox/console/panels/database';
import { usePage } from '../../../tools/testing/page-globals';
import { until } from '../../../tools/testing/until';
import { $ } from '../shell/markup';
import { state } from '../shell/state';
import { bindSqlConsole } from './sql-console';

usePage(`${database}<div id="toast"></div>`);

test('only a refusal says that a change was not committed', async () => {
  const [UNKNOWN, REFUSED, DONE] = [/Commit is not confirmed; check the audit/, /^No\.$/, /^Database change committed/];
  const cases: [status: number, isCommitted: boolean, told: RegExp, isAsked: boolean][] = [
    [500, true, DONE, true],
    [408, true, DONE, true],
    [500, false, UNKNOWN, true],
    [409, true, REFUSED, false],
  ];
  bindSqlConsole();
  for (const [status, committed, told, isAsked] of cases) {
    let asked = false;
    globalThis.fetch = async url => {
      if (String(url).endsWith('/commit')) return Response.json({ error: { message: 'No.' } }, { status });
      if (!String(url).endsWith('/status')) return Response.json({ data: [] });
      asked = true;
      return Response.json({ data: { committed, statement_type: 'UPDATE', changes: 1, total_changes: 1 } });
    };
    $('#toast')!.textContent = '';
    // Stands in for the note a preview leaves. It may survive only a refusal, since after any
    // other failure it could be untrue.
    $('#sql-result')!.textContent = 'No change has been committed.';
    state.sqlPreview = { preview_token: 'a', expires_time: Date.now() + 60_000 };
    $('#commit-sql')!.click();
    // The click returns before the requests settle, so the toast serves as the sign that the
    // commit has ended.
    await until(() => told.test($('#toast')!.textContent!));
    assert.equal(asked, isAsked, String(status));
    assert.equal(/^No change/.test($('#sql-result')!.textContent!), !isAsked, String(status));
  }
});

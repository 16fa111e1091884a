/*
 * Runs the SQL an operator types: reads go straight to the service, while writes are first
 * rehearsed as a preview and committed in a second step. `runSql` picks the way by the first word
 * of the text, `renderSqlPreview` stores the rehearsed change in `state.sqlPreview`, and
 * `commitSql` sends its token with the confirmation, password and tick. Editing the text or the
 * parameters discards the held preview, so what is committed is what was shown. Two counters,
 * `runs` and `latestRun`, keep late replies from drawing over newer work. `bindSqlConsole` needs
 * the panel's elements in the page.
 */
import { draw, html, type Markup, nodesOf, raw } from '../../shared/page/html';
import type { DataOf, RequestError } from '../../shared/requests/module-request';
import { isRefusal } from '../../shared/requests/refusal';
import type { SentTo } from '../../shared/requests/service';
import type {
  SqlCommitResult,
  SqlImpact,
  SqlPreview,
  SqlQueryResult,
} from '../../shared/requests/service/consoles/database';
import { downloadCsv } from '../../shared/screen/csv';
import { growingList } from '../../shared/screen/growing-list';
import { decimal, number, time } from '../shell/format';
import { $, renderDataTable, tableRows } from '../shell/markup';
import { api } from '../shell/request';
import { state } from '../shell/state';
import { toast, toastFailure } from '../shell/toast';
import { loadAudit, loadDatabase, selectedTable } from './database-browser';
import { sqlKeyword, sqlParameters, sqlTemplate, WRITES } from './sql-text';

/** What is in sight; the others follow as somebody scrolls. */
const FIRST_ROWS = 30;
const BASE = '/api/zorim/database';
const SAMPLE = `SELECT l.method, l.path, l.status_code, l.duration_ms, l.error_function, l.error_file, l.error_line, l.start_time
FROM system_request_logs l
WHERE l.status_code >= 400
ORDER BY l.start_time DESC
LIMIT 100;`;

/** The operator corrects these and commits the same preview. */
const CORRECTABLE: (string | undefined)[] = [
  'ZORIM_SQL_REAUTH_REQUIRED',
  'ZORIM_SQL_CONFIRMATION_REQUIRED',
  'ZORIM_SQL_ACK_REQUIRED',
];
const UNSETTLED = 'Connection interrupted. Commit is not confirmed; check the audit before retrying.';

const field = (id: string) => $<HTMLInputElement>(`#${id}`)!;
const preview = () => state.sqlPreview as SqlPreview | null;

/** A preview that was discarded while it was on its way must not open the panel. */
let latestRun = 0;
/** What an overtaken run comes to is nobody's concern any more. */
let runs = 0;

type Sent<Path extends 'query' | 'preview' | 'commit' | 'status'> = `POST /api/zorim/database/${Path}`;

const send = <Path extends 'query' | 'preview' | 'commit' | 'status'>(path: Path, body: SentTo<Sent<Path>>) =>
  api<DataOf<Sent<Path>>>(`${BASE}/${path}`, {
    method: 'POST',
    headers: { 'X-Nalvo-SQL-Console': '1' },
    body: JSON.stringify(body),
  });

function kindOfText(): { keyword: string; isWrite: boolean } {
  const keyword = sqlKeyword(field('sql-editor').value);
  return { keyword, isWrite: WRITES.includes(keyword) };
}

function labelRun(isWrite: boolean): void {
  field('run-sql').textContent = isWrite ? 'Preview change' : 'Run SQL';
}

/**
 * Called for each change of the text. The preview goes because it belongs to the exact statement
 * that was rehearsed. Typing `update items` gives the badge `UPDATE · WRITE`; an empty editor
 * gives `READ · READ`.
 */
function updateSqlMode(): void {
  const { keyword, isWrite } = kindOfText();
  $('#write-confirm')!.hidden = !isWrite;
  const badge = $('#statement-badge')!;
  badge.textContent = `${keyword || 'READ'} · ${isWrite ? 'WRITE' : 'READ'}`;
  badge.className = `badge ${isWrite ? 'warn' : 'good'}`;
  labelRun(isWrite);
  discardSqlPreview();
}

export function discardSqlPreview(): void {
  // The number rises even when no preview is held, because one may still be on its way; `runSql`
  // compares it when the reply arrives.
  latestRun++;
  forgetPreview();
}

function forgetPreview(): void {
  state.sqlPreview = null;
  $('#sql-commit-panel')!.hidden = true;
  // Phrase, password and tick are given for one preview and must not carry over to the next.
  field('write-confirmation').value = '';
  field('sql-commit-password').value = '';
  field('sql-commit-ack').checked = false;
}

/** After signing out nobody saves what was found before. */
export function forgetSqlResult(): void {
  discardSqlPreview();
  holdResult(null);
  draw($('#sql-result')!, html``);
}

function holdResult(result: SqlQueryResult | null): void {
  state.sqlResult = result;
  // There is something to export exactly while a result is held.
  field('export-sql').disabled = !result;
}

async function runSql(explain = false): Promise<void> {
  const { isWrite } = kindOfText();
  const text = field('sql-editor').value;
  const result = $('#sql-result')!;
  const button = field('run-sql');
  const mine = ++runs;
  const isOvertaken = () => mine !== runs;
  button.disabled = true;
  button.textContent = 'Running…';
  discardSqlPreview();
  // Must be read after `discardSqlPreview` has raised it. Taken earlier, it would differ from
  // `latestRun` on arrival and every preview would be turned away as changed.
  const run = latestRun;
  holdResult(null);
  draw(result, html`<div class="empty">Checking SQLite statement…</div>`);
  try {
    // Parsed inside the try, so bad JSON is shown like a rejected statement and the button is
    // freed again.
    const parameters = sqlParameters(field('sql-parameters').value);
    // A plan is asked for as a query even when the text is a write: SQLite's `EXPLAIN QUERY PLAN`
    // describes the statement without carrying it out.
    if (isWrite && !explain) {
      const rehearsed = await send('preview', { sql: text, parameters });
      loadAudit();
      if (isOvertaken()) return;
      // No newer run has started, but the text or parameters were edited, or the preview
      // discarded, during the rehearsal. Showing it would offer a commit of something no longer on
      // the screen.
      if (run !== latestRun) {
        draw(result, html`<div class="empty">The statement was changed. Preview it again.</div>`);
        return;
      }
      renderSqlPreview(rehearsed);
      toast('Preview ready. No changes committed.');
      return;
    }
    const sql = explain ? `EXPLAIN QUERY PLAN ${text}` : text;
    const reply = await send('query', { sql, parameters });
    if (isOvertaken()) return;
    forgetPreview();
    if (reply.rows) showRows(reply);
    else draw(result, html`<div class="empty">The statement has no result.</div>`);
    loadAudit();
    toast(`${reply.statement_type} completed.`);
  } catch (error) {
    if (isOvertaken()) return;
    const { code, message } = error as RequestError;
    $('#sql-meta')!.textContent = code || 'Statement rejected';
    draw(result, html`<div class="empty"><strong>${message}</strong><p>No unconfirmed write was committed.</p></div>`);
    toastFailure(error);
  } finally {
    // The button belongs to the newest run. An older one that ends first must leave it disabled.
    if (!isOvertaken()) {
      button.disabled = false;
      // The text may have been edited meanwhile, so the label follows what stands there now, not
      // `isWrite` from the start.
      labelRun(kindOfText().isWrite);
    }
  }
}

function showRows(reply: SqlQueryResult): void {
  holdResult(reply);
  const limited = reply.truncated ? ' · limited to 1,000' : '';
  $('#sql-meta')!.textContent = `${number(reply.row_count)} rows · ${decimal(reply.duration_ms)} ms${limited}`;
  const place = $('#sql-result')!;
  const { columns, rows = [] } = reply;
  // One row is enough to get the table with its heading and `tbody`; `grow` looks the body up and
  // supplies rows from there. With no rows the empty text remains and `grow` is not called.
  draw(place, renderDataTable(columns, rows.slice(0, 1), { empty: 'Statement returned no rows.' }));
  const grow = growingList(
    () => $('tbody', place)!,
    (from, to) => nodesOf(tableRows(columns, rows.slice(from, to))),
  );
  if (rows.length) grow(rows.length, FIRST_ROWS);
}

function renderSqlPreview(rehearsed: SqlPreview): void {
  // From here on `commitSql` has something to commit; the panel with the phrase to type is opened
  // below.
  state.sqlPreview = rehearsed;
  const { changes, total_changes, warnings = [], affected_tables, expires_time, impact = [] } = rehearsed;
  $('#sql-meta')!.textContent =
    `PREVIEW ONLY · ${number(changes)} direct/affected rows · ${number(total_changes)} changes including cascades`;
  draw(
    $('#sql-result')!,
    html`${raw(definitions(rehearsed))}<div class="note warn"><strong>No change has been committed.</strong>
      <p>${warnings.join(' ')}</p><p>Dependencies: ${affected_tables.join(', ')}</p><p>Expires ${time(expires_time)}</p></div>
      ${raw(impact.map(impactSection))}`,
  );
  $('#sql-commit-panel')!.hidden = false;
  $('#sql-confirmation-phrase')!.textContent = rehearsed.confirmation;
  field('write-confirmation').placeholder = rehearsed.confirmation;
  $('#sql-preview-database')!.textContent = `Database: ${rehearsed.database}`;
}

function definitions({ schema_before, schema_after }: SqlPreview): Markup | undefined {
  // A change that touches only rows carries no definitions and gets no schema section.
  if (!schema_before && !schema_after) return undefined;
  // A missing list and an empty one read the same: a new table shows `(does not exist)` before, a
  // dropped one `(removed)` after.
  const text = (list: string[] | undefined, none: string) => (list?.length ? list.join('\n\n') : none);
  return html`<details open><summary>Schema definition changes</summary>
    <h4>Before</h4><pre>${text(schema_before, '(does not exist)')}</pre>
    <h4>After</h4><pre>${text(schema_after, '(removed)')}</pre></details>`;
}

export function impactSection({ table, removed_or_updated, added_or_updated, before, after }: SqlImpact): Markup {
  type Rows = Record<string, unknown>[];
  const sample = (title: string, rows: Rows, others: Rows, empty: string) => {
    // Each side takes its columns from its own first row, since a schema change can give the two
    // sides different ones. No rows means no columns, and the empty text is shown.
    const columns = Object.keys(rows[0] ?? {});
    // What is committed stands first, also in a wide table.
    const changed = columns.filter(column =>
      rows.some((row, place) => others[place] && row[column] !== others[place][column]),
    );
    const inOrder = [...changed, ...columns.filter(column => !changed.includes(column))];
    return html`<h4>${title} · sample</h4><div class="scroll">${raw(renderDataTable(inOrder, rows, { empty }))}</div>`;
  };
  return html`<details open><summary>${table} · ${number(removed_or_updated)} removed/updated · ${number(added_or_updated)} added/updated</summary>
    ${raw([
      sample('Before', before, after, 'No existing affected rows.'),
      sample('After', after, before, 'No remaining/new affected rows.'),
    ])}</details>`;
}

async function commitSql(): Promise<void> {
  const held = preview();
  if (!held) return;
  // `expires_time` is in epoch milliseconds, and the moment itself already counts as expired. This
  // reads the browser's clock and spares a request.
  if (Date.now() >= held.expires_time) {
    discardSqlPreview();
    return toast('Preview expired. Preview the change again.', 'error');
  }
  const buttons = [field('commit-sql'), field('run-sql')];
  for (const button of buttons) button.disabled = true;
  // The values are copied before the field is emptied below and before a discard clears the
  // others.
  const body: SentTo<'POST /api/zorim/database/commit'> = {
    preview_token: held.preview_token,
    confirmation: field('write-confirmation').value,
    password: field('sql-commit-password').value,
    acknowledged: field('sql-commit-ack').checked,
  };
  // Emptied before the request leaves, so each further attempt needs the password typed again.
  // Phrase and tick stay for a correctable refusal.
  field('sql-commit-password').value = '';
  try {
    const done = await committed(body);
    discardSqlPreview();
    $('#sql-meta')!.textContent = `${done.statement_type} committed · ${number(done.total_changes)} total row changes`;
    draw(
      $('#sql-result')!,
      html`<div class="empty"><strong>Committed and audited</strong><p>${number(done.changes)} direct/affected rows. Recovery backup: ${done.backup_name}</p></div>`,
    );
    // Tables have other contents now, and perhaps another shape.
    state.schema = null;
    loadDatabase();
    toast('Database change committed. Recovery backup saved.');
  } catch (error) {
    const { code } = error as RequestError;
    toastFailure(error);
    $('#sql-meta')!.textContent = code || 'Commit not confirmed';
    // The three correctable codes keep preview and panel open for another try. Any other failure,
    // also one without a code, ends this preview.
    if (!CORRECTABLE.includes(code)) discardSqlPreview();
    // The preview below says that nothing was committed: nobody knows any more.
    if (!isRefusal(error)) draw($('#sql-result')!, html`<div class="empty"><strong>${UNSETTLED}</strong></div>`);
  } finally {
    // The request has settled, well or badly, and the password is not kept in the object either.
    body.password = '';
    for (const button of buttons) button.disabled = false;
  }
}

/** Without a refusal the change may be made: the service is asked whether it is. */
async function committed(body: SentTo<'POST /api/zorim/database/commit'>): Promise<SqlCommitResult> {
  try {
    return await send('commit', body);
  } catch (error) {
    // A refusal keeps its own code and message, which `commitSql` needs to tell a correctable one.
    // Timeouts, server errors and broken connections go on to the status question.
    if (isRefusal(error)) throw error;
  }
  const { preview_token } = body;
  // A failed status request counts as no answer. No answer and `committed: false` both end in the
  // unconfirmed message, never in a claim that nothing happened.
  const settled = await send('status', { preview_token }).catch(() => undefined);
  if (settled?.committed) return settled;
  throw new Error(UNSETTLED);
}

function useTemplate(kind: string): void {
  const template = sqlTemplate(kind, selectedTable());
  if (typeof template === 'string') {
    // The wording chooses the tone: only the text about a missing primary key begins with `This
    // table` and shows as an error. Rewording it in `sqlTemplate` changes that.
    toast(template, template.startsWith('This table') ? 'error' : '');
    return;
  }
  field('sql-editor').value = template.sql;
  field('sql-parameters').value = JSON.stringify(template.parameters, null, 2);
  // Setting `value` from code fires no `input` event, so badge, label and preview have to be
  // brought up to date by hand.
  updateSqlMode();
  field('sql-editor').focus();
}

export function bindSqlConsole(): void {
  const press = (id: string, work: () => void) => $(`#${id}`)!.addEventListener('click', work);
  const editor = field('sql-editor');
  editor.addEventListener('input', updateSqlMode);
  editor.addEventListener('keydown', event => {
    // Plain Enter stays a line break; Ctrl+Enter or Cmd+Enter runs the statement.
    if (event.key !== 'Enter' || !(event.ctrlKey || event.metaKey)) return;
    event.preventDefault();
    runSql();
  });
  // Parameters do not change the kind of statement, but they are part of what was rehearsed.
  field('sql-parameters').addEventListener('input', discardSqlPreview);
  // The wrapper keeps the click event out of `runSql`, where it would be taken for a true
  // `explain`.
  press('run-sql', () => runSql());
  press('explain-sql', () => runSql(true));
  press('load-sql-sample', () => {
    editor.value = SAMPLE;
    updateSqlMode();
  });
  press('export-sql', () => {
    const result = state.sqlResult as SqlQueryResult | null;
    if (!result) return;
    const { columns, rows = [] } = result;
    // As texts: what begins with a sign gets an apostrophe, numbers too.
    const texts = rows.map(row => columns.map(column => String(row[column] ?? '')));
    downloadCsv('kuvo-pos-sql-results.csv', [columns, ...texts]);
  });
  press('commit-sql', commitSql);
  press('discard-sql', discardSqlPreview);
  for (const kind of ['SELECT', 'INSERT', 'UPDATE', 'DELETE', 'CREATE'])
    press(`database-${kind.toLowerCase()}`, () => useTemplate(kind));
  addEventListener('pagehide', discardSqlPreview);
  // Brings badge, label and panel in line with whatever the editor holds at the start.
  updateSqlMode();
}

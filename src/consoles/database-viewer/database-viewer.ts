/*
 * Runs the database viewer page: table list, paged and sortable rows, a query editor and a schema
 * diagram. `startViewer` binds the controls and loads the schema, which picks a table and loads
 * its rows. Controls change `view` first and then call `loadRows`, which builds its request from
 * `view` and writes the server's answer back into it. `latestRead` weeds out replies that a newer
 * read has overtaken, `shown` remembers which rows and which count are on screen, and `visible`
 * keeps the page that an export writes.
 */
import { every } from '../../shared/page/every';
import { draw, html, raw } from '../../shared/page/html';
import { noticePlace } from '../../shared/page/notice-place';
import { redraw } from '../../shared/page/redraw';
import type { DataOf, RequestError } from '../../shared/requests/module-request';
import type { SentTo } from '../../shared/requests/service';
import type { ViewerRow, ViewerSchema } from '../../shared/requests/service/consoles/database-viewer';
import { pageText as t } from '../../shared/screen/company-request';
import { csvOfTexts, downloadFile } from '../../shared/screen/csv';
import { wordsIn } from '../../shared/texts/own-words';
import { cellText, emptyMarkup, gridMarkup } from './data-grid';
import { drawRelationsSoon, renderErd } from './schema-diagram';
import { viewerRequest } from './viewer-request';

const PAGE_SIZE = 50;
const QUIET = 300;
const REFRESH = 15_000;
const GOODBYE = 1200;

const SAMPLE = `SELECT s.name AS store, c.brand_name AS company, COUNT(o.id) AS orders
FROM stores s
JOIN companies c ON c.id = s.company_id
LEFT JOIN orders o ON o.store_id = s.id AND o.delete_time IS NULL
WHERE s.delete_time IS NULL
GROUP BY s.id
ORDER BY orders DESC;`;

/**
 * What is chosen and where the paging stands. `page`, `sort` and `direction` hold what was asked
 * for until a reply replaces them with what the server used. `autoTimer` is the function that
 * stops the automatic refresh, not a timer id.
 */
const view = {
  schema: null as ViewerSchema | null,
  selectedTable: null as string | null,
  page: 1,
  pages: 1,
  total: 0,
  sort: null as string | null,
  direction: 'asc' as 'asc' | 'desc',
  rowSearch: '',
  autoTimer: undefined as (() => void) | undefined,
};

/** The visible page, with where it comes from: a file is named after that, whatever was chosen since. */
const NOTHING = { table: '', page: 1, columns: [] as string[], rows: [] as ViewerRow[] };
/**
 * Set back to `NOTHING` as soon as other rows are asked for, so an export during loading finds no
 * rows instead of the former ones.
 */
let visible = NOTHING;
/** Which rows the grid shows, and of which list the count is. */
let shown = { rows: '', list: '' };
let latestRead = 0;

const element = <Found extends HTMLElement = HTMLElement>(id: string) => document.getElementById(id) as Found;
const field = (id: string) => element<HTMLInputElement>(id);
const button = (id: string) => element<HTMLButtonElement>(id);
/**
 * A missing count is written as 0.
 */
const number = (value: number | undefined) => (value || 0).toLocaleString(globalThis.VezERIR18a?.locale ?? 'en-ID');
const loading = (text: string) => html`<div class="empty"><i class="spinner"></i><p>${t(text)}</p></div>`;

const notice = noticePlace(() => element('debug-toast'), 'debug-toast', 3500);

/**
 * Fetches the schema, redraws what depends on it and reads the chosen table's rows again with the
 * same page, sort and search. The rows are not awaited, so the refresh button is free before they
 * arrive. Success is announced only when `isAsked` is true, a failure each time.
 */
async function loadSchema(isAsked = false): Promise<void> {
  const refresh = button('refresh-schema');
  const dot = document.querySelector('.runtime-dot')!;
  refresh.disabled = true;
  refresh.textContent = t('Refreshing…');
  try {
    const schema = await viewerRequest<DataOf<'GET /api/debug/schema'>>('schema');
    view.schema = schema;
    dot.classList.add('online');
    element('runtime-status').textContent = `${schema.journal_mode.toUpperCase()} · ${schema.database}`;
    const badge = element('environment-badge');
    badge.textContent = schema.environment;
    badge.className = `environment-badge ${schema.environment}`;
    renderSchemaStats(schema);
    const { tables } = schema;
    // A choice once made is kept. Otherwise `items` is taken if it exists, else the first table;
    // without tables it stays null and no rows are read.
    view.selectedTable ??= (tables.find(({ name }) => name === 'items') ?? tables[0])?.name ?? null;
    renderTableList();
    renderErd(schema, view.selectedTable);
    if (view.selectedTable) loadRows();
    if (isAsked) notice(t('Live schema refreshed.'));
  } catch (error) {
    const { message, status } = error as RequestError;
    dot.classList.remove('online');
    element('runtime-status').textContent = message;
    notice(message, 'error');
    // Leaves 1.2 seconds to read the notice before the login page opens.
    if (status === 401) setTimeout(() => location.assign('/login'), GOODBYE);
  } finally {
    refresh.disabled = false;
    refresh.textContent = t('Refresh live schema');
  }
}

/** Everywhere else, tables are what guests sit at. */
const WORDS = { tables: ['Tables', 'Tabel', '数据表'] } as const;

/**
 * Writes the label of the first figure from `WORDS` and marks it as not to be translated. It runs
 * at the start and again at each language change, because the mark leaves the label to this
 * function alone.
 */
function nameTables(): void {
  const label = element('schema-stats').querySelector('small');
  if (!label) return;
  label.dataset['noTranslate'] = '';
  label.textContent = wordsIn(WORDS).tables;
}

function renderSchemaStats(schema: ViewerSchema): void {
  const { table_count, relation_count, total_rows, server_version, sqlite_version, generated_time } = schema;
  const values = [
    number(table_count),
    number(relation_count),
    number(total_rows),
    server_version || sqlite_version || '',
  ];
  // Values are matched to the `strong` places by position, so their order above must follow the
  // page's markup. A place beyond the four values is emptied.
  for (const [index, place] of element('schema-stats').querySelectorAll('strong').entries())
    place.textContent = values[index] ?? '';
  const zone = Intl.DateTimeFormat().resolvedOptions().timeZone;
  const moment = globalThis.NalvoDateTime?.format(generated_time, zone) ?? '';
  element('schema-updated').textContent = `${t('Generated')} ${moment}`;
}

/**
 * Filters the schema already held, so typing costs no request. Before the first schema arrives the
 * list counts as empty.
 */
function renderTableList(): void {
  const wanted = field('table-filter').value.trim().toLowerCase();
  const tables = (view.schema?.tables ?? []).filter(({ name }) => name.toLowerCase().includes(wanted));
  const buttons = tables.map(
    ({ name, row_count }) =>
      html`<button type="button" class="entry${name === view.selectedTable && ' active'}" data-table-name="${name}"><span data-no-translate>▦ ${name}</span><small>${number(row_count)}</small></button>`,
  );
  draw(
    element('table-list'),
    tables.length ? html`${raw(buttons)}` : html`<p class="quiet">${t('No tables found')}</p>`,
  );
}

/**
 * Page, sort and search belonged to the former table and start afresh. The search field is emptied
 * by hand because it is not drawn from `view`. `opensBrowser` serves the diagram, whose cards lead
 * to rows in another panel.
 */
function selectTable(name: string, opensBrowser = false): void {
  Object.assign(view, { selectedTable: name, page: 1, sort: null, direction: 'asc', rowSearch: '' });
  const search = field('row-search');
  search.value = '';
  search.disabled = false;
  renderTableList();
  if (view.schema) renderErd(view.schema, name);
  if (opensBrowser) setView('browser');
  loadRows();
}

/** Without the rows, nobody knows how many there are, or which page comes next. */
function clearCount(): void {
  shown.list = '';
  for (const id of ['table-result-meta', 'page-status']) element(id).textContent = '';
  for (const id of ['previous-page', 'next-page']) button(id).disabled = true;
}

/**
 * Names a page of rows as text, so that two reads can be compared: `["items","tea",1,"asc",null]`
 * differs from page 2 of the same search, `["items","tea",2,"asc",null]`.
 */
const rowsOf = ({ selectedTable, rowSearch, page, direction, sort }: typeof view) =>
  JSON.stringify([selectedTable, rowSearch, page, direction, sort]);

/**
 * Reads one page for the current `view`, in one of three ways. The same page again leaves the grid
 * standing and updates it in place. Another page or sort of the same list clears the grid but
 * keeps the count: going from page 1 to 2 of 158 rows, the 158 still holds. Another table or
 * search clears both.
 */
async function loadRows(): Promise<void> {
  const { selectedTable: table, page, rowSearch: q, direction, sort } = view;
  if (!table) return;
  const read = ++latestRead;
  const list = JSON.stringify([table, q]);
  element('selected-table').textContent = table;
  // The same rows again stay where they are, under whoever reads them.
  const isAgain = shown.rows === rowsOf(view);
  if (!isAgain) {
    // Forgotten before the request goes out: the old rows leave the grid now, so if this read
    // fails, going back to them must not pass for a repeat.
    shown.rows = '';
    visible = NOTHING;
    draw(element('data-grid'), loading('Loading rows…'));
  }
  if (shown.list !== list) clearCount();
  // `sort` is left out while it is null, since `URLSearchParams` would send the word null.
  const query = new URLSearchParams({
    page: String(page),
    limit: String(PAGE_SIZE),
    q,
    direction,
    ...(sort && { sort }),
  });
  try {
    const reply = await viewerRequest<DataOf<'GET /api/debug/tables/{table}/rows'>>(
      `tables/${encodeURIComponent(table)}/rows?${query}`,
    );
    // A newer read owns the grid and the count by now, so this reply may touch neither.
    if (read !== latestRead) return;
    const { rows, pages, total } = reply;
    const columns = reply.columns.map(({ name }) => name);
    // Must come before `shown` is set: its key is built from the page, sort and direction that the
    // server really used. The next refresh starts from the same values and is then recognised as a
    // repeat.
    Object.assign(view, { page: reply.page, pages, total, sort: reply.sort ?? null, direction: reply.direction });
    visible = { table, page: reply.page, columns, rows };
    shown = { rows: rowsOf(view), list };
    element('table-result-meta').textContent = [
      `${number(total)} ${t('rows')}`,
      `${columns.length} ${t('columns')}`,
      t('sensitive fields redacted'),
    ].join(' · ');
    redraw(element('data-grid'), gridMarkup(columns, rows, view));
    element('page-status').textContent = t(`Page ${view.page} of ${pages}`);
    button('previous-page').disabled = view.page <= 1;
    button('next-page').disabled = view.page >= pages;
  } catch (error) {
    if (read !== latestRead) return;
    const { message } = error as Error;
    notice(message, 'error');
    // After a failed repeat the old rows and their count stay, with only the notice to tell. In
    // the other cases the grid is showing the loading text, so the message takes its place.
    if (isAgain) return;
    clearCount();
    draw(element('data-grid'), html`<div class="empty"><strong>${message}</strong></div>`);
  }
}

/**
 * Writes only the page on screen, not the whole table, and makes no request for it.
 */
function exportCsv(): void {
  const { table, page, columns, rows } = visible;
  if (!rows.length) {
    notice(t('There are no visible rows to export.'), 'error');
    return;
  }
  const text = csvOfTexts([columns, ...rows.map(row => columns.map(column => cellText(row[column])))]);
  // The leading byte order mark lets spreadsheet programs recognise the text as UTF-8. Page 2 of
  // orders is saved as `orders-page-2.csv`.
  downloadFile(`${table}-page-${page}.csv`, new Blob([`\uFEFF${text}`], { type: 'text/csv;charset=utf-8' }));
  notice(t('Visible rows exported.'));
}

async function runQuery(): Promise<void> {
  const run = button('run-query');
  // The keys ask here too.
  if (run.disabled) return;
  const grid = element('query-grid');
  // The button doubles as the lock. It is set before the first wait, so a second press of the keys
  // already finds it disabled, and `finally` releases it after a failure too.
  run.disabled = true;
  run.textContent = t('Running…');
  draw(grid, loading('Executing read-only query…'));
  try {
    const reply = await viewerRequest<DataOf<'POST /api/debug/query'>>('query', {
      sql: field('sql-editor').value,
    } satisfies SentTo<'POST /api/debug/query'>);
    element('query-meta').textContent = [
      `${number(reply.row_count)} ${t('rows')}`,
      `${reply.duration_ms} ms`,
      ...(reply.truncated ? [t('limited to 500 rows')] : []),
      t('sensitive fields redacted'),
    ].join(' · ');
    // No sorting is passed, so these heads do not sort: the order comes from the statement.
    draw(grid, gridMarkup(reply.columns, reply.rows));
  } catch (error) {
    const { message } = error as Error;
    element('query-meta').textContent = t('Query rejected');
    draw(grid, emptyMarkup(message, 'Only read-only result queries are permitted.'));
    notice(message, 'error');
  } finally {
    run.disabled = false;
    run.textContent = t('Run query');
  }
}

/**
 * Tabs and panels are matched by the same name. The diagram's lines are measured from laid-out
 * cards, so they are drawn again once its panel has been made active.
 */
function setView(name: string): void {
  for (const each of document.querySelectorAll<HTMLElement>('[data-debug-view]'))
    each.classList.toggle('active', each.dataset['debugView'] === name);
  for (const panel of document.querySelectorAll<HTMLElement>('[data-view-panel]'))
    panel.classList.toggle('active', panel.dataset['viewPanel'] === name);
  if (name === 'erd') drawRelationsSoon(view.schema);
}

function turnTo(page: number): void {
  view.page = page;
  loadRows();
}

/** The nearest element with this attribute around what was pressed. */
const pressed = (event: Event, name: string) =>
  (event.target as Element).closest<HTMLElement>(`[data-${name}]`)?.getAttribute(`data-${name}`);

/**
 * Meant to run once: after a second call, one press on `next-page` could turn two pages. Table
 * list, diagram and grid have their listener on the container, because the elements inside are
 * replaced by later drawings.
 */
export function startViewer(): void {
  nameTables();
  addEventListener('zavpos-language-change', nameTables);
  const press = (id: string, work: () => void) => element(id).addEventListener('click', work);
  press('refresh-schema', () => loadSchema(true));
  press('previous-page', () => view.page > 1 && turnTo(view.page - 1));
  press('next-page', () => view.page < view.pages && turnTo(view.page + 1));
  press('export-csv', exportCsv);
  press('run-query', runQuery);
  press('format-sample', () => {
    field('sql-editor').value = SAMPLE;
  });
  for (const each of document.querySelectorAll<HTMLElement>('[data-debug-view]'))
    each.addEventListener('click', () => setView(each.dataset['debugView']!));
  element('table-list').addEventListener('click', event => {
    const name = pressed(event, 'table-name');
    if (name) selectTable(name);
  });
  element('erd-viewport').addEventListener('click', event => {
    const name = pressed(event, 'entity-table');
    if (name) selectTable(name, true);
  });
  element('data-grid').addEventListener('click', event => {
    const column = pressed(event, 'sort');
    if (!column) return;
    // Compared before `view.sort` is overwritten. Pressing the same head again goes from ascending
    // to descending and back; another head starts ascending.
    view.direction = column === view.sort && view.direction === 'asc' ? 'desc' : 'asc';
    view.sort = column;
    turnTo(1);
  });
  field('table-filter').addEventListener('input', renderTableList);
  field('erd-search').addEventListener('input', () => view.schema && renderErd(view.schema, view.selectedTable));
  let typing: ReturnType<typeof setTimeout> | undefined;
  // Each key restarts the wait, so `tea` typed quickly sends one request and not three. The result
  // is a new list, so it starts at page 1.
  field('row-search').addEventListener('input', () => {
    clearTimeout(typing);
    typing = setTimeout(() => {
      view.rowSearch = field('row-search').value;
      turnTo(1);
    }, QUIET);
  });
  // Enter alone still makes a new line in the statement; only together with Ctrl or the Meta key
  // does it run.
  field('sql-editor').addEventListener('keydown', event => {
    if (event.key !== 'Enter' || !(event.ctrlKey || event.metaKey)) return;
    event.preventDefault();
    runQuery();
  });
  field('auto-refresh').addEventListener('change', event => {
    // The former refresh is stopped first, so no two run side by side.
    view.autoTimer?.();
    view.autoTimer = undefined;
    if ((event.target as HTMLInputElement).checked) view.autoTimer = every(REFRESH, null, loadSchema);
  });
  addEventListener('resize', () => drawRelationsSoon(view.schema));
  loadSchema();
}

/*
 * Runs the database part of a console: table list, paged rows, a structure panel and the audit
 * list. Schema, chosen table and paging live in the shared `state`, so `loadDatabase` can run
 * again and carry on from there. Controls change `state` and call `loadTable`, which builds its
 * request from it and writes the server's answer back. `latestRead` discards replies that a newer
 * read or a dropped table has overtaken. `bindDatabase` connects the controls and needs the page's
 * elements to exist.
 */
import { draw, html, type Markup, raw } from '../../shared/page/html';
import type { DataOf, RequestError } from '../../shared/requests/module-request';
import type { DatabaseSchema, DatabaseTablePage, SchemaTable } from '../../shared/requests/service/consoles/database';
import { number, time } from '../shell/format';
import { $, $$, renderDataTable } from '../shell/markup';
import { api } from '../shell/request';
import { state } from '../shell/state';
import { toast, toastFailure } from '../shell/toast';

const BASE = '/api/zorim/database';
const PAGE_SIZE = 50;
const QUIET = 300;

const schema = () => state.schema as DatabaseSchema | null;

/** The held schema serves until somebody asks for a fresh one. */
export async function loadDatabase(showToast = false): Promise<void> {
  // Not awaited: the audit list shows its own failure and must not hold up the tables.
  loadAudit();
  // Noted before the schema is filled in below. With a schema at hand the rows are read at once;
  // without one they wait until the chosen table is known to exist. Either way they are read once.
  const isKnown = !!state.schema;
  if (isKnown) loadTable();
  try {
    state.schema ??= await api<DataOf<'GET /api/zorim/database/schema'>>(`${BASE}/schema`);
    renderDatabaseSummary();
    // A fresh schema may no longer hold the chosen table; it is then let go instead of being read.
    if (state.table && !selectedTable()) forgetTable();
    else if (!isKnown) loadTable();
    renderTableList();
    if (showToast) toast('Database schema refreshed.');
  } catch (error) {
    toastFailure(error);
  }
}

/**
 * Undefined while no schema is loaded, while no table is chosen, and when the chosen one is gone
 * from the schema.
 */
export function selectedTable(): SchemaTable | undefined {
  return schema()?.tables.find(({ name }) => name === state.table);
}

/**
 * Call it only once `state.schema` is filled; the `!` checks nothing at run time.
 */
function renderDatabaseSummary(): void {
  const { table_count, total_rows, sqlite_version, journal_mode, database } = schema()!;
  const tiles = [
    ['Tables', number(table_count)],
    ['Total rows', number(total_rows)],
    ['SQLite', sqlite_version],
    ['Journal', journal_mode],
  ].map(([label, value]) => html`<div><dt>${label}</dt><dd>${value}</dd></div>`);
  draw(
    $('#database-summary')!,
    html`<dl class="pairs">${raw(tiles)}</dl><p class="quiet">Active Kuvo POS database: ${database}</p>`,
  );
}

/**
 * Leaves the list alone until there is a schema, so typing into the search early does no harm.
 */
export function renderTableList(): void {
  const tables = schema()?.tables;
  if (!tables) return;
  const wanted = $<HTMLInputElement>('#table-search')!.value.trim().toLowerCase();
  const found = tables.filter(({ name }) => name.toLowerCase().includes(wanted));
  const buttons = found.map(
    ({ name, row_count }) =>
      html`<button type="button" class="entry${name === state.table && ' active'}" data-table="${name}"><span>▦ ${name}</span><small>${number(row_count)}</small></button>`,
  );
  draw($('#database-tables')!, found.length ? html`${raw(buttons)}` : html`<p class="quiet">No tables found.</p>`);
}

/**
 * The structure panel is hidden because it would still describe the former table. The rows come to
 * the front before they load, so the loading text is seen.
 */
function chooseTable(name: string): void {
  nameTable(name);
  const search = $<HTMLInputElement>('#database-row-search')!;
  search.value = '';
  search.disabled = false;
  $('#database-structure-details')!.hidden = true;
  renderTableList();
  openPart('rows');
  loadTable();
}

/** Nothing is said of its rows until they are there. */
function nameTable(name: string | null): void {
  // Page, sort and search belonged to the former table. `tablePages` keeps its old value until a
  // reply arrives, and the disabled buttons below bridge that time.
  Object.assign(state, { table: name, tablePage: 1, tableSort: null, tableDirection: 'asc', tableSearch: '' });
  $('#selected-database-table')!.textContent = name ?? 'Choose a table';
  for (const id of ['database-table-meta', 'database-page']) $(`#${id}`)!.textContent = '';
  for (const id of ['database-previous', 'database-next']) $<HTMLButtonElement>(`#${id}`)!.disabled = true;
}

/** It was dropped. */
function forgetTable(): void {
  // Makes a read still under way stale, as its reply would draw the dropped table again.
  latestRead++;
  nameTable(null);
  const search = $<HTMLInputElement>('#database-row-search')!;
  search.value = '';
  search.disabled = true;
  $('#database-structure-details')!.hidden = true;
  draw($('#database-rows')!, html`<div class="empty">Choose a table to see its rows.</div>`);
}

let latestRead = 0;

async function loadTable(): Promise<void> {
  if (!state.table) return;
  // Each read takes a higher number than the one before, and only the holder of the latest may
  // draw.
  const read = ++latestRead;
  const place = $('#database-rows')!;
  draw(place, html`<div class="empty">Loading table rows…</div>`);
  // `sort` goes along only when a column is set; a null would be sent as the word null.
  const query = new URLSearchParams({
    page: String(state.tablePage),
    limit: String(PAGE_SIZE),
    q: state.tableSearch,
    direction: state.tableDirection,
    ...(state.tableSort && { sort: state.tableSort }),
  });
  try {
    const page = await api<DataOf<'GET /api/zorim/database/tables/{table}'>>(
      `${BASE}/tables/${encodeURIComponent(state.table)}?${query}`,
    );
    // Another table was chosen, or the same one asked for again.
    if (read !== latestRead) return;
    const { sort, direction } = page;
    // The server's page and sort replace those asked for. If it answers with another page, the
    // buttons count on from that one.
    Object.assign(state, { tablePage: page.page, tablePages: page.pages, tableSort: sort, tableDirection: direction });
    renderRows(page);
  } catch (error) {
    // An overtaken failure is of no interest any more. After a 401 nothing is drawn or announced
    // here either.
    if (read !== latestRead || (error as RequestError).status === 401) return;
    draw(place, html`<div class="empty">${(error as Error).message}</div>`);
    toastFailure(error);
  }
}

/**
 * Takes everything from the reply and nothing from `state`, so name, count, page and rows belong
 * together.
 */
function renderRows({ table, page, pages, sort, direction, total, columns, rows, truncated }: DatabaseTablePage): void {
  $('#selected-database-table')!.textContent = table;
  const capped = truncated ? ' · response size capped; use SELECT with fewer columns' : '';
  $('#database-table-meta')!.textContent = `${number(total)} rows · ${number(columns.length)} columns${capped}`;
  $('#database-page')!.textContent = `Page ${page} of ${pages}`;
  // On page 4 of 4 only the way back is open; with a single page both buttons are off.
  $<HTMLButtonElement>('#database-previous')!.disabled = page <= 1;
  $<HTMLButtonElement>('#database-next')!.disabled = page >= pages;
  const names = columns.map(({ name }) => name);
  draw($('#database-rows')!, renderDataTable(names, rows, { sortable: true, sort, direction }));
}

function toggleStructure(): void {
  const table = selectedTable();
  if (!table) {
    toast('Choose a table first.');
    return;
  }
  const panel = $('#database-structure-details')!;
  panel.hidden = !panel.hidden;
  // Drawn at each opening from the schema held at that moment; a panel left open is not redrawn by
  // a refresh.
  if (!panel.hidden) draw(panel, structure(table));
}

/**
 * The names in each list serve as heads and as keys into the schema's entries, so they must match
 * the server's field names.
 */
function structure(table: SchemaTable): Markup {
  const list = (title: string, columns: string[], rows: Record<string, unknown>[] | undefined) =>
    html`<h4>${title}</h4><div class="scroll">${raw(renderDataTable(columns, rows))}</div>`;
  return html`<h3>${table.name}${!!table.protected && ' · protected'}</h3><pre>${table.sql}</pre>${raw([
    list('Columns', ['name', 'type', 'notnull', 'dflt_value', 'pk'], table.columns),
    list('Foreign keys', ['id', 'table', 'from', 'to', 'on_update', 'on_delete'], table.foreign_keys),
    list('Indexes', ['name', 'unique', 'origin', 'partial'], table.indexes),
  ])}`;
}

export async function loadAudit(): Promise<void> {
  const place = $('#database-audit')!;
  try {
    const entries = await api<DataOf<'GET /api/zorim/database/audit'>>(`${BASE}/audit`);
    // These keys must match the names given to `renderDataTable` below. Empty values become a
    // dash, so a gap is seen as one.
    const rows = entries.map(entry => ({
      time: time(entry.create_time),
      action: entry.action,
      type: entry.statement_type || '—',
      sql: entry.sql_text || '—',
      result: entry.result_json || '—',
      ip: entry.ip_address || '—',
      request: entry.request_id || '—',
    }));
    draw(place, renderDataTable(['time', 'action', 'type', 'sql', 'result', 'ip', 'request'], rows));
  } catch (error) {
    // A failure takes the place of the list, without a toast; after a 401 the list stays as it
    // was.
    if ((error as RequestError).status !== 401) draw(place, html`<div class="empty">${(error as Error).message}</div>`);
  }
}

/** Rows, statements or the audit: one at a time, each as it was left. */
function openPart(part: string): void {
  // Panels are only hidden, never emptied, so a part keeps its content while another is open.
  for (const tab of $$('[data-open-part]')) tab.classList.toggle('active', tab.dataset['openPart'] === part);
  for (const panel of $$('[data-database-part]')) panel.hidden = panel.dataset['databasePart'] !== part;
}

export function bindDatabase(): void {
  const press = (id: string, work: () => void) => $(`#${id}`)!.addEventListener('click', work);
  const turnTo = (page: number) => {
    state.tablePage = page;
    loadTable();
  };
  // Dropping the schema is what makes `loadDatabase` fetch a new one. The rows then wait for it as
  // well.
  press('database-refresh', () => {
    state.schema = null;
    loadDatabase(true);
  });
  press('refresh-audit', loadAudit);
  for (const tab of $$('[data-open-part]')) tab.addEventListener('click', () => openPart(tab.dataset['openPart']!));
  press('database-structure', toggleStructure);
  press('database-previous', () => state.tablePage > 1 && turnTo(state.tablePage - 1));
  press('database-next', () => state.tablePage < state.tablePages && turnTo(state.tablePage + 1));
  $('#table-search')!.addEventListener('input', renderTableList);
  // The buttons inside are replaced at each drawing, so the listener sits on their container and
  // finds the pressed one from there.
  $('#database-tables')!.addEventListener('click', event => {
    const name = (event.target as Element).closest<HTMLElement>('[data-table]')?.dataset['table'];
    if (name) chooseTable(name);
  });
  $('#database-rows')!.addEventListener('click', event => {
    const column = (event.target as Element).closest<HTMLElement>('[data-db-sort]')?.dataset['dbSort'];
    if (!column) return;
    // Has to be compared before `tableSort` is overwritten. The same column alternates between
    // ascending and descending; a new one starts ascending.
    const isSame = column === state.tableSort;
    state.tableDirection = isSame && state.tableDirection === 'asc' ? 'desc' : 'asc';
    state.tableSort = column;
    turnTo(1);
  });
  let typing: ReturnType<typeof setTimeout> | undefined;
  $('#database-row-search')!.addEventListener('input', event => {
    // Only a pause of 300 ms sends the search. The field is read when the pause ends, so it gives
    // the latest text, and a table chosen meanwhile has already emptied it.
    clearTimeout(typing);
    typing = setTimeout(() => {
      state.tableSearch = (event.target as HTMLInputElement).value;
      turnTo(1);
    }, QUIET);
  });
}

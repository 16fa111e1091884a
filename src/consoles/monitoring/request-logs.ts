/*
 * Shows the request log as a filtered table, one page at a time. The form's fields become query
 * parameters, the reply is kept in the shared state, and the table and the page buttons are drawn
 * from it. Filter, reset and page buttons set the page number in that state first and then load,
 * since loading takes the page from there. A click on a row's button hands its id to the dialog
 * with the details.
 */
import { draw, html, type Markup, raw } from '../../shared/page/html';
import type { DataOf } from '../../shared/requests/module-request';
import type { LogRow, LogsReply } from '../../shared/requests/service/consoles/request-logs';
import { decimal, number, time } from '../shell/format';
import { $, statusClass } from '../shell/markup';
import { api } from '../shell/request';
import { state } from '../shell/state';
import { toast, toastFailure } from '../shell/toast';
import { closeLog, openLog } from './request-log-sheet';

const PAGE_SIZE = 50;

/**
 * Number of the newest load. An older one that answers late must not draw over it.
 */
let latestRead = 0;

/** The filters under the names of their fields; times are entered in the browser's zone. */
export function logParameters(entries: Iterable<[string, FormDataEntryValue]>, page: number): URLSearchParams {
  // Page and limit come first and are sent even when no filter is set: "page=1&limit=50".
  const query = new URLSearchParams({ page: String(page), limit: String(PAGE_SIZE) });
  for (const [name, value] of entries) {
    // Empty fields are left out. The failure filter counts only as "on", the value of a ticked
    // checkbox, and goes out as "true".
    if (!value || (name === 'failure' && value !== 'on')) continue;
    // A date and time without a zone is read as local time, so "2025-01-01T00:00" becomes the
    // milliseconds of midnight where the browser is.
    if (name === 'from' || name === 'to') query.set(name, String(new Date(String(value)).getTime()));
    else query.set(name, name === 'failure' ? 'true' : String(value));
  }
  return query;
}

export async function loadLogs(showToast = false): Promise<void> {
  const read = ++latestRead;
  const table = $('#logs-table')!;
  draw(table, html`<div class="empty">Loading request logs…</div>`);
  try {
    const query = logParameters(new FormData($<HTMLFormElement>('#log-filters')!), state.logPage);
    const reply = await api<DataOf<'GET /api/zorim/logs'>>(`/api/zorim/logs?${query}`);
    // Other filters have been applied meanwhile.
    if (read !== latestRead) return;
    // The button for the next page takes the number of pages from here.
    state.logs = reply;
    // Other filters can leave fewer pages than there were.
    state.logPage = reply.page;
    renderLogs(reply);
    if (showToast) toast('Request logs refreshed.');
  } catch (error) {
    // An overtaken load must not replace newer rows with its error, and status 401 gets no message
    // here.
    if (read !== latestRead || (error as { status?: number }).status === 401) return;
    draw(table, html`<div class="empty">${(error as Error).message}</div>`);
    toastFailure(error);
  }
}

function renderLogs({ total, page, pages, rows }: LogsReply): void {
  $('#logs-total')!.textContent = `${number(total)} matching requests`;
  $('#logs-page')!.textContent = `Page ${page} of ${pages}`;
  $('#logs-place')!.textContent = `${page} / ${pages}`;
  // On page 1 of 1 both buttons are off. With no pages at all the next one is off too, since 1 >=
  // 0.
  $<HTMLButtonElement>('#logs-previous')!.disabled = page <= 1;
  $<HTMLButtonElement>('#logs-next')!.disabled = page >= pages;
  draw($('#logs-table')!, logTable(rows));
}

export function logTable(rows: LogRow[]): Markup {
  if (!rows.length) return html`<div class="empty">No request logs match these filters.</div>`;
  return html`<table class="data-table log-table">
    <thead><tr><th>Time</th><th>Status</th><th>Method</th><th>Path</th><th class="figure">Duration</th><th>IP</th><th>User</th><th>Failure point</th><th></th></tr></thead>
    <tbody>${raw(rows.map(logRow))}</tbody></table>`;
}

function logRow(row: LogRow): Markup {
  const point = `${row.error_function || row.error_code || '—'}${row.error_line ? ` · L${row.error_line}` : ''}`;
  // Goes into the cell's tooltip, with the missing parts skipped.
  const more = [row.error_message, row.error_function, row.error_file, row.error_line].filter(Boolean).join(' · ');
  // Redirects such as 302 are no failures; the mark starts at 400.
  return html`<tr class="${row.status_code >= 400 && 'failure'}">
    <td>${time(row.start_time)}</td>
    <td><span class="badge status ${statusClass(row.status_code)}">${row.status_code}</span></td>
    <td><span class="badge status ${row.method}">${row.method}</span></td>
    <td title="${row.path}"><code>${row.path}</code></td>
    <td class="figure">${decimal(row.duration_ms)} ms</td>
    <td>${row.ip_address || '—'}</td>
    <td title="${row.user_name}">${row.user_name || 'Guest'}</td>
    <td title="${more}">${point}</td>
    <td><button class="link-button" type="button" data-log="${row.id}">Details</button></td>
  </tr>`;
}

export function bindLogs(): void {
  const form = $('#log-filters')!;
  // The page must be set before the load, which reads it from the state.
  const show = (page: number) => {
    state.logPage = page;
    loadLogs();
  };
  form.addEventListener('submit', event => {
    event.preventDefault();
    show(1);
  });
  // The form empties itself only after this event.
  form.addEventListener('reset', () => setTimeout(() => show(1)));
  $('#refresh-logs')!.addEventListener('click', () => loadLogs(true));
  $('#logs-previous')!.addEventListener('click', () => state.logPage > 1 && show(state.logPage - 1));
  $('#logs-next')!.addEventListener('click', () => {
    // Before the first reply there are no pages, so the button does nothing.
    const { pages = 0 } = (state.logs as LogsReply | null) ?? {};
    if (state.logPage < pages) show(state.logPage + 1);
  });
  // One listener on the container outlasts the rows, which are replaced at each load.
  $('#logs-table')!.addEventListener('click', event => {
    const button = (event.target as Element).closest<HTMLElement>('[data-log]');
    if (button) openLog(Number(button.dataset['log']));
  });
  $('#close-log-dialog')!.addEventListener('click', closeLog);
  // A click on the backdrop has the dialog itself as its target; clicks on the content inside have
  // another one and leave it open.
  $('#log-dialog')!.addEventListener('click', event => event.target === event.currentTarget && closeLog());
}

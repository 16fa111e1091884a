/*
 * Reads one logged request from the server and shows it in a modal dialog over the list. A counter
 * ties each reply to the request that asked for it, and both opening and closing raise it, so a
 * late reply is dropped. The markup is built apart from the reading, by a function that touches no
 * page and can be run on a plain object.
 */
import { draw, html, type Markup, raw } from '../../shared/page/html';
import type { DataOf } from '../../shared/requests/module-request';
import type { LogDetail } from '../../shared/requests/service/consoles/request-logs';
import { decimal, time } from '../shell/format';
import { $, detail } from '../shell/markup';
import { api } from '../shell/request';
import { state } from '../shell/state';
import { toast } from '../shell/toast';

/**
 * Number of the newest opening or closing; a read whose own number differs has been overtaken.
 */
let latestRead = 0;

/** One request in full, beside the list that it came from. */
export async function openLog(id: number): Promise<void> {
  const read = ++latestRead;
  try {
    const log = await api<DataOf<'GET /api/zorim/logs/{id}'>>(`/api/zorim/logs/${id}`);
    // Another one was asked for, or the session or the view has been left.
    if (read !== latestRead || state.view !== 'logs' || $('#console-shell')!.hidden) return;
    $('#log-title')!.textContent = `${log.method} ${log.path}`;
    draw($('#log-detail')!, logDetail(log));
    const dialog = $<HTMLDialogElement>('#log-dialog')!;
    // Another log can arrive while the dialog is open, and showModal can throw on an open one.
    if (!dialog.open) dialog.showModal();
    // The same element serves one log after the other and would keep the scroll position of the
    // last.
    $('#log-detail')!.scrollTop = 0;
  } catch (error) {
    toast((error as Error).message, 'error');
  }
}

export function closeLog(): void {
  // Without this, a reply still under way would open the dialog again after it was closed.
  latestRead++;
  $<HTMLDialogElement>('#log-dialog')!.close();
}

export function logDetail(log: LogDetail): Markup {
  const region = [log.city_name, log.region_name, log.region_code].filter(Boolean).join(', ');
  const pairs: [string, string | number | undefined | null][] = [
    ['Request ID', log.request_id],
    ['Timestamp', time(log.start_time)],
    ['Status', log.status_code],
    ['Duration', `${decimal(log.duration_ms)} ms`],
    ['Method', log.method],
    ['Path', log.path],
    ['IP', log.ip_address],
    ['Region', region],
    ['User', log.user_name || 'Guest'],
    ['User ID', log.user_id],
    ['Company ID', log.company_id],
    ['Function', log.error_function],
    ['File', log.error_file],
    ['Line / column', log.error_line && `${log.error_line}:${log.error_column ?? 0}`],
    ['Error code', log.error_code],
    ['Query', log.query ? JSON.stringify(log.query) : undefined],
  ];
  const client = `User-Agent: ${log.user_agent || '—'}\nReferer: ${log.referer || '—'}`;
  return html`<dl class="pairs three">${raw(pairs.map(([label, value]) => detail(label, value || '—')))}</dl>
    ${raw(log.error_message && html`<h3>Error message</h3><pre class="trouble">${log.error_message}</pre>`)}
    ${raw(log.error_stack && html`<h3>Full stack trace</h3><pre>${log.error_stack}</pre>`)}
    ${raw(log.source_context && sourceLines(log.source_context))}
    <h3>Client details</h3><pre>${client}</pre>`;
}

function sourceLines({ file, line, lines }: NonNullable<LogDetail['source_context']>): Markup {
  // Each item carries its own line number, so the list counts as the source file does and not from
  // 1.
  const rows = lines.map(
    ({ number, text }) => html`<li value="${number}" class="${number === line && 'failed-line'}">${text}</li>`,
  );
  return html`<h3>Source context · ${file}:${line}</h3><ol class="source">${raw(rows)}</ol>`;
}

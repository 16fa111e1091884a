import { draw, html, type Markup, raw } from '../page/html';
import { steadyList } from '../page/steady-list';
import type { ReplyTo } from '../requests/service';
import type { ReportTablePath } from '../requests/service/reports';
import { downloadFile } from '../screen/csv';
import { businessDate, businessDayMinutes } from '../time/business-date';
import { fetchFile } from './report-file';
import type { Label } from './report-frame';
import { pageButtons } from './report-pager';
import type { ReportModuleContext, ReportRange, ReportTable } from './report-reply';
import { reportLanguage } from './report-translator';

/** The part of a report's filter that turns its pages. */
export interface PageChoice {
  page: number;
  page_size: number;
  sort?: string;
  direction?: 'asc' | 'desc';
}

export interface ReportScreenOptions {
  root: HTMLElement;
  context: Pick<ReportModuleContext, 'api' | 'number' | 'store' | 'isCurrent' | 'now'>;
  label: Label;
  /** The report's address at the service; its file is at the same with "/export". */
  path: ReportTablePath;
  query: () => URLSearchParams;
  filter: PageChoice;
  /** Why the report can't be asked for as it is. */
  refusal?: () => string | false;
  /** Before the table is drawn, such as new choices. */
  received?: (report: ReportTable) => void;
  table: (report: ReportTable) => Markup;
  drawn?: (report: ReportTable) => void;
  countText?: (rows: string) => string;
  pages?: (report: ReportTable) => Markup;
  waiting?: string;
  /** Reads with what was typed but not applied yet; false when there is nothing like that. */
  applyEdits?: () => boolean;
}

export interface ReportScreen {
  read: () => Promise<void>;
  /** For changes elsewhere: what is on the page stays as it is until there is something newer. */
  readAgain: () => Promise<void>;
  /** What is being read is no longer wanted. */
  forget: (status: string, isBusy: boolean) => void;
  /** Shows another message in place of the status. */
  tell: (message: string) => void;
  isCurrent: () => boolean;
}

/** Reads, draws, turns and saves a report. Only the newest read of a screen that is still there is drawn. */
export function reportScreen(options: ReportScreenOptions): ReportScreen {
  const { root, context, label, path, query, filter, applyEdits } = options;
  const part = <Part extends HTMLElement>(selector: string) => root.querySelector<Part>(selector)!;
  const results = part('.report-results');
  const status = part('.report-status');
  const download = part<HTMLButtonElement>('[data-report-export]');
  const steady = steadyList(results, 'button');
  let reads = 0;
  let shown: ReportTable | undefined;
  /** Something has changed while the first read was on its way. */
  let owesRead = false;

  const isCurrent = () => root.isConnected && (context.isCurrent?.() ?? true);
  const tell = (message: string) => draw(status, html`${raw(message && html`<p>${message}</p>`)}`);
  const forget = (message: string, isBusy: boolean) => {
    reads++;
    results.setAttribute('aria-busy', String(isBusy));
    download.disabled = true;
    tell(message);
  };

  const show = (report: ReportTable) => {
    shown = report;
    filter.page = report.page;
    options.received?.(report);
    draw(part('.table-region'), options.table(report));
    const rows = context.number(report.total_rows);
    part('[data-report-count]').textContent = options.countText?.(rows) ?? `${label('Total')} ${rows}`;
    draw(part('.report-pages'), options.pages?.(report) ?? pageButtons(report.page, report.pages, label));
    draw(status, paragraphs(report.warnings, label));
    draw(part('.report-notes > div'), paragraphs(report.notes, label));
    download.disabled = false;
    options.drawn?.(report);
  };
  const fail = (error: unknown) => {
    shown = undefined;
    const message = error instanceof Error ? error.message : String(error);
    draw(
      status,
      html`<p>${label('Unable to load report.')} ${message} <button type="button" class="button" data-report-retry>${label('Retry')}</button></p>`,
    );
    for (const selector of ['.table-region', '[data-report-count]', '.report-pages', '.report-notes > div'])
      part(selector).replaceChildren();
    download.disabled = true;
  };

  const read = async () => {
    forget(label(options.waiting ?? 'Loading report…'), true);
    const own = reads;
    const isWanted = () => own === reads && isCurrent();
    try {
      const refusal = options.refusal?.();
      if (refusal) throw new Error(refusal);
      const { data } = await context.api<ReplyTo<'GET /api/reports/summaries/{kind}'>>(`${path}?${query()}`);
      if (isWanted()) show(data);
    } catch (error) {
      if (isWanted()) fail(error);
    } finally {
      if (isWanted()) results.setAttribute('aria-busy', 'false');
    }
    if (!isWanted() || !owesRead) return;
    owesRead = false;
    await readAgain();
  };
  const readAgain = async () => {
    // On a slow line, beginning anew with each change would never come to an end.
    if (!shown && results.getAttribute('aria-busy') === 'true') {
      owesRead = true;
      return;
    }
    if (!shown) return read();
    const own = reads;
    const reply = await context
      .api<ReplyTo<'GET /api/reports/summaries/{kind}'>>(`${path}?${query()}`)
      .catch(() => null);
    steady.change(() => {
      if (reply && own === reads && isCurrent()) keepingFocus(results, () => show(reply.data));
    });
  };
  const save = async () => {
    const refusal = label('Export failed.');
    download.disabled = true;
    try {
      const address = `${path}/export?${query()}&lang=${encodeURIComponent(reportLanguage())}`;
      const { file, name = 'kuvo-pos-report.xlsx' } = await fetchFile(address, refusal);
      downloadFile(name, file);
    } catch (failure) {
      const { status, message } = failure as Error & { status?: number };
      const reason = status ? message : label('Check your connection and try again.');
      if (isCurrent()) tell(reason === refusal ? refusal : `${refusal} ${reason}`);
    } finally {
      download.disabled = !shown || results.getAttribute('aria-busy') === 'true';
    }
  };
  const readWith = (change: Partial<PageChoice>) => {
    Object.assign(filter, change);
    if (!applyEdits?.()) void read();
  };

  root.addEventListener('click', event => {
    const target = event.target as Element;
    const page = target.closest<HTMLElement>('[data-report-page]')?.dataset['reportPage'];
    const sort = target.closest<HTMLElement>('[data-report-sort]')?.dataset['reportSort'];
    if (page) readWith({ page: Number(page) });
    else if (sort) readWith({ sort, direction: nextDirection(shown, sort), page: 1 });
    else if (target.closest('[data-report-retry]')) void read();
    else if (target.closest('[data-report-export]')) void save();
  });
  const { now, store } = context;
  const { timezone: timeZone, daily_closing_time: closing } = store;
  globalThis.NalvoReportDateRange?.mount(root, { timeZone, closing, ...(now && { now }) });
  part('[data-report-size]').addEventListener('change', event => {
    readWith({ page_size: Number((event.target as HTMLSelectElement).value), page: 1 });
  });
  showOwnName(root);
  return { read, readAgain, forget, tell, isCurrent };
}

/** Whoever goes through a table with the keyboard goes on at the same button. */
function keepingFocus(part: Element, change: () => void): void {
  const focused = document.activeElement;
  const nameOf = ({ dataset }: HTMLElement) => JSON.stringify(dataset);
  const name = focused instanceof HTMLElement && part.contains(focused) && nameOf(focused);
  change();
  if (!name || focused!.isConnected) return;
  const same = [...part.querySelectorAll<HTMLElement>(focused!.tagName)].find(other => nameOf(other) === name);
  same?.focus({ preventScroll: true });
}

/** On a phone the groups of the reports are one row, their names another, and each begins with the first of them. */
export function showOwnName(root: Element): void {
  const middle = (element: Element) => {
    const { left, width } = element.getBoundingClientRect();
    return left + width / 2;
  };
  for (const name of root.querySelectorAll('.report-tabs [aria-current], .report-kinds [aria-current]')) {
    const row = name.parentElement!;
    row.scrollLeft += middle(name) - middle(row);
  }
}

function nextDirection(shown: ReportTable | undefined, sort: string): 'asc' | 'desc' {
  return shown?.sort === sort && shown.direction === 'asc' ? 'desc' : 'asc';
}

function paragraphs(texts: readonly string[], label: Label): Markup {
  return html`${raw(texts.map(text => html`<p>${label(text)}</p>`))}`;
}

/** A filter as the service is asked by it: lists by their commas, and nothing for what isn't set. */
export function reportQuery(fields: object): URLSearchParams {
  const set = Object.entries(fields).filter(([, value]) => value !== undefined);
  return new URLSearchParams(set.map(([key, value]) => [key, String(value)]));
}

/** What a report opens on: the outlet's running business day. With times it lasts until the clock's midnight. */
export function openingRange(
  { store: outlet, now = Date.now }: Pick<ReportModuleContext, 'store' | 'now'>,
  withTimes: boolean,
): ReportRange {
  const day = businessDate(now(), outlet);
  if (!withTimes) return { from: day, to: day };
  const date = businessDate(now(), { ...outlet, daily_closing_time: '' });
  return { from: businessDayMinutes(day, outlet).from, to: `${date}T23:59` };
}

/** Marks an end that comes before its start; true when there is one. */
export function refuseReversedRange(form: HTMLFormElement, message: string): boolean {
  const [from, to] = ['from', 'to'].map(name => form.querySelector<HTMLInputElement>(`[name="${name}"]`));
  const isReversed = !!from?.value && !!to?.value && to.value < from.value;
  to?.setCustomValidity(isReversed ? message : '');
  return isReversed;
}

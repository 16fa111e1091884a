/*
 * Draws the sales report of a day or a month and keeps its controls working. The period and its
 * anchor are written to the shared state first, then the report is read through the cache, and it
 * is painted if the same person still looks at this view and wants this period. The period buttons
 * and the date field write their choice to the state and go the same way again with a forced read.
 * The search works on the orders already read and asks the service for nothing.
 */
import { nodesOf } from '../../../shared/page/html';
import type { ReportedOrder, SalesReport } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import { growingList } from '../../../shared/screen/growing-list';
import { rowSearch } from '../../../shared/screen/row-search';
import { toast } from '../../../shell/dialogs/notices';
import { $, $$ } from '../../../shell/dom';
import { noteOwner, noteVisit } from '../../../shell/late-replies';
import { api } from '../../../shell/request/request';
import { cachedPosRequest, dropCachedReads } from '../../../shell/request/request-cache';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { reports } from '../../../subsystems';
import { cashierViewAllowed } from '../../frame/register-views';
import { answersInOrder } from '../../views/drawing';
import { paintInFrame } from '../../views/view-painting';
import { cashierSalesReportRows, recordCount } from './report-orders';
import { reportActions, reportContent } from './sales-report-content';

const READ_MS = 9000;
/** Orders that a tablet shows at once. */
const FIRST = 12;

type Period = 'daily' | 'monthly';
type Signal = AbortSignal | null;

/**
 * Shared by all drawings of this view, so that figures overtaken by a later reading do not replace
 * the newer ones.
 */
const beginReading = answersInOrder();

/** Draws the sales of a day or a month; `force` reads them anew. `mayDraw` is asked once they are read. */
export async function renderCashierSalesReports(
  force = false,
  signal: Signal = state.posNavigationController?.signal ?? null,
  mayDraw: () => boolean = () => true,
): Promise<void> {
  if (!cashierViewAllowed('reports')) throw notAllowed();
  // Noted before the wait, since afterwards there would be nothing left to compare with.
  const inView = noteView(signal);
  const wasOffline = state.offlineMode.active;
  const period: Period = state.cashierReportPeriod === 'monthly' ? 'monthly' : 'daily';
  // An anchor counts only for the period it was chosen for: '2024-05-17' from a daily report is no
  // month. In that case null is handed on and `reportAnchor` decides.
  const chosen = state.cashierReportAnchorPeriod === period ? state.cashierReportAnchor : null;
  const anchor = reports.reportAnchor('register', period, chosen);
  // Written before the read, so that the comparison below notices when another period was chosen
  // in the meantime.
  showPeriod(period, anchor);
  const isNews = beginReading();
  const report = await readReport(period, anchor, force, signal);

  if (!inView()) return;
  // The read itself may have found that there is no network.
  if (!wasOffline && state.offlineMode.active) return renderCashierSalesReports(force, signal);
  // The permission is asked a second time because it may have changed during the read.
  const isWanted = state.cashierReportAnchor === anchor && state.cashierReportAnchorPeriod === period;
  if (isWanted && cashierViewAllowed('reports') && mayDraw() && isNews()) paint(report, period, anchor, signal);
}

function notAllowed(): Error {
  const failure = new Error(tr('Sales reports require an admin login.'));
  return Object.assign(failure, { status: 403, code: 'POS_REPORT_ADMIN_REQUIRED' });
}

function noteView(signal: Signal): () => boolean {
  const [sameVisit, sameOwner] = [noteVisit(signal), noteOwner()];
  return () => state.posView === 'reports' && sameVisit() && sameOwner();
}

function showPeriod(period: Period, anchor: string): void {
  Object.assign(state, {
    cashierReportPeriod: period,
    cashierReportAnchor: anchor,
    cashierReportAnchorPeriod: period,
  });
}

/**
 * The outlet is part of the key, as in 'sales-report:7:daily:2024-05-17', so that two outlets do
 * not share figures. Reading and refreshing must use the same key.
 */
const cacheKey = (period: Period, anchor: string) => `sales-report:${state.storeId}:${period}:${anchor}`;

function readReport(period: Period, anchor: string, force: boolean, signal: Signal): Promise<SalesReport> {
  const url = `/api/pos/reports/sales?store_id=${state.storeId}&period=${period}&anchor=${encodeURIComponent(anchor)}`;
  const load = async () => (await api<ReplyTo<'GET /api/pos/reports/sales'>>(url, { timeoutMs: READ_MS, signal })).data;
  return cachedPosRequest(cacheKey(period, anchor), force, load, Number.POSITIVE_INFINITY, signal);
}

function paint(report: SalesReport, period: Period, anchor: string, signal: Signal): void {
  const content = reportContent(report, period, anchor);
  // Counted before the painting, which brings an empty list. Whoever had 36 orders open gets 36
  // again, and a first drawing gets `FIRST`. The notice of an empty list counts as one child,
  // which `FIRST` outweighs.
  const shownRows = $('.sales-orders')?.childElementCount ?? 0;
  paintInFrame('reports', content, 'Sales reports', reportActions());
  const view = $('.sales-view')!;
  listOrders(view, report.orders, Math.max(FIRST, shownRows));

  const redraw = async () => {
    const inView = noteView(signal);
    try {
      await renderCashierSalesReports(true, signal);
    } catch (failure) {
      // A failure is not reported to somebody who has left. For the others the state and the field
      // go back to the report that is still on the page.
      if (!inView()) return;
      // The figures are still those of the day before, and so are its files.
      showPeriod(period, anchor);
      field.value = anchor;
      toast((failure as Error).message, 'error');
    }
  };
  for (const button of $$<HTMLElement>('[data-report-period]', view))
    button.addEventListener('click', () => {
      const next = button.dataset['reportPeriod'] as Period;
      if (next === period) return;
      // A day loses its last part, '2024-05-17' to '2024-05', and a month gets its first day,
      // '2024-05-01'. The day gone from is not kept.
      showPeriod(next, next === 'monthly' ? anchor.slice(0, 7) : `${anchor}-01`);
      void redraw();
    });
  const field = $<HTMLInputElement>('[data-report-anchor]', view)!;
  field.addEventListener('change', () => {
    // A cleared field, or free text where the browser has no month field, does not match. Then
    // nothing is read and the report stays.
    const isDate = (period === 'daily' ? /^\d{4}-\d\d-\d\d$/ : /^\d{4}-\d\d$/).test(field.value);
    if (!isDate) return;
    showPeriod(period, field.value);
    void redraw();
  });
  // These stand in the title bar, which stays on the page.
  const tools = $('.worktop-tools')!;
  // Assigned and not added, so that each painting replaces the handler of the one before. With a
  // second listener, one press would also act for the earlier period.
  $<HTMLElement>('[data-report-refresh]', tools)!.onclick = () => {
    dropCachedReads(cacheKey(period, anchor));
    void redraw();
  };
  for (const button of $$<HTMLButtonElement>('[data-report-export]', tools))
    button.onclick = () => void reports.downloadSalesReport(button.dataset['reportExport']!, button, period, anchor);
}

function listOrders(view: Element, orders: ReportedOrder[], first: number): void {
  const list = $('.sales-orders', view)!;
  const field = $<HTMLInputElement>('#sales-report-search', view)!;
  const search = rowSearch<ReportedOrder>(order =>
    [order.order_number, order.member_name, order.table_name, order.staff_name].map(text => text ?? '').join(' '),
  );
  search.begin(orders);
  let found: readonly ReportedOrder[] = [];
  const grow = growingList(
    () => list,
    (from, to) => nodesOf(cashierSalesReportRows(found.slice(from, to))),
  );
  // `found` has to be set before `grow` is called, because the callback above cuts its rows from
  // it. With nothing found there are no rows to ask for, so the notice is appended here.
  const show = (rows = FIRST) => {
    found = search.find(state.cashierReportSearch.trim().toLowerCase());
    $('[data-report-count]', view)!.textContent = recordCount(found.length);
    grow(found.length, rows);
    if (!found.length) list.append(nodesOf(cashierSalesReportRows([])));
  };
  show(first);
  // A new search begins with `FIRST` rows again. The text is kept in the state, from which the
  // next painting fills the field.
  field.addEventListener('input', () => {
    state.cashierReportSearch = field.value;
    show();
  });
}

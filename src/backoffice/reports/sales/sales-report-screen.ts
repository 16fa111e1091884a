/*
 * Runs the sales report screen: it settles the period and anchor, reads the report, draws it and
 * attaches the listeners. A new choice is written to the shared state first, and the next
 * rendering reads it from there. Each drawing wires its own fresh elements and remembers the
 * period and anchor it was drawn with, which is what a failed read goes back to.
 */
import { draw } from '../../../shared/page/html';
import type { ReportedOrder, SalesReport } from '../../../shared/records';
import { dataTable } from '../../../shared/screen/data-table';
import { rowSearch } from '../../../shared/screen/row-search';
import { toast } from '../../../shell/dialogs/notices';
import { $, $$ } from '../../../shell/dom';
import { notePage } from '../../../shell/late-replies';
import { state } from '../../../shell/state';
import { noteReport } from '../note-report';
import { downloadSalesReport } from '../preview/report-export';
import { reportAnchor } from '../report-anchor';
import { salesReportContent } from './sales-report-content';
import { salesReportData } from './sales-report-data';
import { orderTable } from './sales-report-orders';

type Period = 'daily' | 'monthly';

/** An outlet's sales of a day or a month. */
export async function renderSalesReport(force = false): Promise<void> {
  // Taken before the wait and asked after it, so a late reply does not paint over a page opened
  // since.
  const isNewest = notePage();
  const period: Period = state.reportPeriod === 'monthly' ? 'monthly' : 'daily';
  // The stored anchor counts only for the period it was chosen for, because a month such as
  // '2026-03' is no day. Otherwise null is handed on.
  const anchor = reportAnchor('report', period, state.reportAnchorPeriod === period ? state.reportAnchor : null);
  showPeriod(period, anchor);
  const report = await salesReportData(period, anchor, force);
  if (isNewest()) paint(report, period, anchor);
}

/**
 * The three values must change together, since reportAnchorPeriod says which period the anchor
 * fits.
 */
function showPeriod(period: Period, anchor: string): void {
  Object.assign(state, { reportPeriod: period, reportAnchor: anchor, reportAnchorPeriod: period });
}

/**
 * Kept outside paint because each drawing makes new listeners, and their choices have to be
 * counted in one sequence.
 */
let choices = 0;

/** Until another choice is read, the page and its exports stay with the figures on show; after a failure too. */
function paint(report: SalesReport, period: Period, anchor: string): void {
  const host = $('#main-content')!;
  draw(host, salesReportContent(report, period, anchor));
  listOrders(host, report.orders);

  const redraw = async (pressed: Element) => {
    const isCurrent = noteReport();
    const own = ++choices;
    const inOrders = !!pressed.closest('.report-orders');
    try {
      await renderSalesReport(true);
      if (inOrders && isCurrent()) $('.report-orders', host)?.scrollIntoView();
    } catch (failure) {
      // An older failure must not undo a newer choice that is already in the state, nor report
      // itself on another page.
      if (own !== choices || !isCurrent()) return;
      toast((failure as Error).message, 'error');
      // The old report is still on show, so the state and both copies of the anchor field return
      // to its values.
      showPeriod(period, anchor);
      for (const field of fields) field.value = anchor;
    }
  };
  const fields = $$<HTMLInputElement>('[data-sales-anchor]', host);
  for (const button of $$<HTMLElement>('[data-sales-period]', host))
    button.addEventListener('click', () => {
      const next = button.dataset['salesPeriod'] as Period;
      // The last choice counts, whose sales may still be on their way.
      if (next === state.reportPeriod) return;
      const from = state.reportAnchor ?? anchor;
      // Going to monthly cuts '2026-03-15' to '2026-03'. Going to daily makes '2026-03' into
      // '2026-03-01', and the cut at ten characters leaves a full date unchanged.
      showPeriod(next, next === 'monthly' ? from.slice(0, 7) : `${from}-01`.slice(0, 10));
      void redraw(button);
    });
  for (const field of fields)
    field.addEventListener('change', () => {
      // A cleared or half-typed date is ignored, and the report on show stays.
      if (!field.value || !field.validity.valid) return;
      showPeriod(period, field.value);
      void redraw(field);
    });
  for (const button of $$<HTMLButtonElement>('[data-sales-export]', host))
    button.addEventListener(
      'click',
      () => void downloadSalesReport(button.dataset['salesExport']!, button, period, anchor),
    );
}

function listOrders(host: Element, orders: ReportedOrder[]): void {
  const table = dataTable($('.report-orders .list-table', host)!, orderTable());
  // A search covers these four fields as one text; missing names become empty, so the word "null"
  // is never matched.
  const search = rowSearch<ReportedOrder>(({ order_number, member_name, table_name, staff_name }) =>
    [order_number, member_name, table_name, staff_name].map(text => text ?? '').join(' '),
  );
  search.begin(orders);
  table.show(orders);
  const field = $<HTMLInputElement>('.report-orders [type="search"]', host)!;
  field.addEventListener('input', () => table.show(search.find(field.value.toLowerCase())));
}

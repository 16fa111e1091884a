/*
 * Draws the finance statement by giving showStatement a way to read the report, the content to
 * draw and listOrders to bring the drawn page to life. The report passes through withMethodNames
 * on its way. listOrders then fills the order table, ties it to its search field and hands the
 * chosen period on to the top-ups link, partly in the link's address and partly in the shared
 * state.
 */
import type { FinanceReport, RecognizedOrder } from '../../../shared/records';
import { dataTable } from '../../../shared/screen/data-table';
import { rowSearch } from '../../../shared/screen/row-search';
import { $ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { withMethodNames } from '../payment-names';
import { chosenStatement, financeReportData } from './finance-data';
import { financeContent } from './finance-statements-content';
import { financeOrderTable } from './finance-tables';
import { showStatement } from './statement-bar';

/** What an outlet or the company earned in a day or a month, and where it stands then. */
export function renderFinance(force = false): Promise<void> {
  const read = (anew: boolean) => withMethodNames(financeReportData(anew));
  return showStatement({ read, content: financeContent, bind: listOrders, emptyIsToday: true }, force);
}

function listOrders(page: HTMLElement, { orders }: FinanceReport): void {
  const table = dataTable($('.recognized-orders .list-table', page)!, financeOrderTable());
  // The spaces keep neighbouring fields apart: order SO-1 at a store called 2 Menteng would
  // otherwise be found by so-12.
  const search = rowSearch<RecognizedOrder>(({ order_number, store_name, member_name, staff_name }) =>
    [order_number, store_name, member_name, staff_name].map(text => text ?? '').join(' '),
  );
  // The search needs the orders before the first input event asks it for any.
  search.begin(orders);
  table.show(orders);
  const field = $<HTMLInputElement>('.recognized-orders [type="search"]', page)!;
  field.addEventListener('input', () => table.show(search.find(field.value.toLowerCase())));
  // The top-ups that follow are those of the same day or month.
  const topups = $<HTMLAnchorElement>('[href="#reports/topups"]', page);
  // For March 2026, `#reports/topups` becomes `#reports/topups/2026-03`. The link may be absent,
  // and then nothing is bound.
  if (topups) topups.hash += `/${chosenStatement().anchor}`;
  // The choice is read at the click, not when the page is drawn, and is in the state before the
  // browser follows the link.
  topups?.addEventListener('click', () => {
    const { financePeriod, financeAnchor } = state;
    Object.assign(state, {
      reportPeriod: financePeriod,
      reportAnchor: financeAnchor,
      reportAnchorPeriod: financePeriod,
    });
  });
}

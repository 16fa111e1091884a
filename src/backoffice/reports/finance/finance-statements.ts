import { draw } from '../../../shared/html';
import type { FinanceReport, RecognizedOrder } from '../../../shared/records';
import { dataTable } from '../../../shared/screen/data-table';
import { rowSearch } from '../../../shared/screen/row-search';
import { $ } from '../../../shell/dom';
import { notePage } from '../../../shell/late-replies';
import { chosenStatement, financeReportData, type StatementChoice } from './finance-data';
import { financeContent } from './finance-statements-content';
import { financeOrderTable } from './finance-tables';
import { bindStatementBar } from './statement-bar';

/** What an outlet or the company earned in a day or a month, and where it stands then. */
export async function renderFinance(force = false): Promise<void> {
  const isNewest = notePage();
  const choice = chosenStatement();
  const report = await financeReportData(force);
  if (isNewest()) paint(report, choice);
}

function paint(report: FinanceReport, choice: StatementChoice): void {
  const host = $('#main-content')!;
  draw(host, financeContent(report, choice));
  const page = $('.finance-page', host)!;
  bindStatementBar(page, choice, renderFinance, { emptyIsToday: true });

  const table = dataTable($('.recognized-orders .list-table', page)!, financeOrderTable());
  const search = rowSearch<RecognizedOrder>(({ order_number, store_name, member_name, staff_name }) =>
    [order_number, store_name, member_name, staff_name].map(text => text ?? '').join(' '),
  );
  search.begin(report.orders);
  table.show(report.orders);
  const field = $<HTMLInputElement>('.recognized-orders [type="search"]', page)!;
  field.addEventListener('input', () => table.show(search.find(field.value.toLowerCase())));
}

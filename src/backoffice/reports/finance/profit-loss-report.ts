/*
 * Puts the profit and loss page on the screen and makes its list of entries work. Reading, drawing
 * and the bar are left to showStatement, which calls back here once the page stands. From then on
 * a tab or a typed letter changes the shared state, and the rows are found anew from that state.
 */
import type { FinanceReport } from '../../../shared/records';
import { dataTable } from '../../../shared/screen/data-table';
import { $, $$ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { financeReportData } from './finance-data';
import { profitLossContent } from './profit-loss-content';
import { ledgerSearch, ledgerTable } from './profit-loss-ledger';
import { showStatement } from './statement-bar';

/** Whether a day or a month earns money: the sales, what they cost, and what the books add and take. */
export function renderProfitLoss(force = false): Promise<void> {
  return showStatement({ read: financeReportData, content: profitLossContent, bind: listEntries }, force);
}

/**
 * Runs after each drawing, on the new page, so the listeners belong to elements that are really
 * shown.
 */
function listEntries(page: HTMLElement, report: FinanceReport): void {
  const entries = report.bookkeeping_entries ?? [];
  const table = dataTable($('.ledger .list-table', page)!, ledgerTable(entries, report.timezone));
  const find = ledgerSearch(entries);
  const showRows = () => table.show(find(state.pnlBookkeepingFilter, state.pnlBookkeepingSearch));
  const tabs = $$<HTMLButtonElement>('[data-ledger-type]', page);
  for (const tab of tabs)
    tab.addEventListener('click', () => {
      state.pnlBookkeepingFilter = tab.dataset['ledgerType']!;
      // The tabs are updated in place because a new filter does not redraw the page.
      for (const other of tabs) {
        other.classList.toggle('active', other === tab);
        other.setAttribute('aria-pressed', String(other === tab));
      }
      showRows();
    });
  const field = $<HTMLInputElement>('.ledger [type="search"]', page)!;
  field.addEventListener('input', () => {
    state.pnlBookkeepingSearch = field.value;
    showRows();
  });
  // The drawn room is empty, so the first rows are listed here, with the filter and words kept
  // from before.
  showRows();
}

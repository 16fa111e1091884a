/*
 * Builds the markup of the profit and loss page from one report and the choice it was read for.
 * The statement's own totals feed the headline figures, the statement card, the sources and the
 * headings of the breakdowns, while the bookkeeping entries supply the counts and the accounts
 * below them. Nothing here adds the two up against each other. The ledger at the end is a frame
 * with filters and an empty room, which the screen fills once the page is drawn. Filter and search
 * words are read from the shared state, so a redraw shows them as they were left.
 */
import { Search } from 'lucide';
import { html, type Markup, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import type { FinanceReport, OutletResult } from '../../../shared/records';
import { type TableOptions, tableMarkup } from '../../../shared/screen/data-table';
import { state } from '../../../shell/state';
import { language, tr } from '../../../shell/texts/language';
import { idr, number } from '../../../shell/texts/money-text';
import { framework, orders } from '../../../subsystems';
import type { StatementChoice } from './finance-data';
import { moneyColumn, resultColumn } from './finance-tables';
import { entriesOf, pnlBreakdown } from './profit-loss-ledger';
import { exportButtons, placeOf, statementBar } from './statement-bar';
import {
  amount,
  entryList,
  financeStatementRows,
  listRoom,
  resultFigures,
  resultFormula,
  statementCard,
} from './statement-rows';

/** Profit and loss; the entries of the books are listed by the screen. */
export function profitLossContent(report: FinanceReport, choice: StatementChoice): Markup {
  // The class statement-page is how showStatement finds the page after drawing, so it has to stay
  // on the outermost element. The explanation card is reached through a global that another script
  // sets; the optional call lets the page be built even when that global is undefined.
  return html`<div class="statement-page profit-loss-page">
    ${raw(orders.legacyReportNav('pnl'))}
    ${raw(
      framework.pageHead(
        tr('Management accounting'),
        tr('Profit & Loss report'),
        tr('Reconcile completed POS sales with income and expenditure recorded from Bookkeeping.'),
        html`<a class="button" href="#bookkeeping">${tr('Open bookkeeping')}</a>${raw(exportButtons())}`,
      ),
    )}
    <div class="statement-notice"><span class="badge good">${tr('Reconciled')}</span>
      <p><strong>${tr('POS and bookkeeping reconciliation')}</strong> ${tr('Paid or completed sales provide revenue and COGS. Bookkeeping income and expenditure are included by their recorded date and outlet.')}</p></div>
    ${raw(statementBar(report, choice))}
    ${raw(figures(report))}
    <div class="statement-row">${raw(statement(report, choice))}${raw(sources(report))}</div>
    ${raw(globalThis.NalvoPnlCalculations?.markup(report, { language: language(), money: idr }))}
    <div class="statement-row even">${raw(breakdowns(report))}</div>
    ${raw(outlets(report, choice))}
    ${raw(ledger(report))}
  </div>`;
}

/**
 * One gives '1 paid or completed order', while 0 and 2 take the plural s. The count is already
 * part of the text handed to tr, so tr gets a different text for each number.
 */
const plural = (count: number, what: string) => tr(`${count} ${what}${count === 1 ? '' : 's'}`);

/**
 * Amounts come from the statement and the counts in the notes from the lists of orders and
 * entries. An undefined list of entries counts as empty, so its notes speak of 0 records while the
 * amounts still show what the statement says.
 */
function figures({ statement: result, orders: sold, bookkeeping_entries: entries = [] }: FinanceReport): Markup {
  const records = (type: 'income' | 'expenditure') => plural(entriesOf(entries, type).length, 'Bookkeeping record');
  return resultFigures([
    {
      title: 'Operating revenue',
      value: result.operating_revenue,
      note: plural(sold.length, 'paid or completed order'),
    },
    { title: 'COGS', value: result.cogs, note: tr('Cost snapshots from sold items') },
    { title: 'Other income', value: result.other_income, note: records('income') },
    { title: 'Operating expenditure', value: result.operating_expenses, note: records('expenditure') },
    {
      title: 'Net operating result',
      value: result.net_operating_result,
      note: tr('Contribution + other income − expenditure'),
      isResult: true,
    },
  ]);
}

function statement(report: FinanceReport, choice: StatementChoice): Markup {
  // An outlet's name is data and is kept from translation, whereas the words for the entire
  // company are translated here.
  const place =
    choice.scope === 'company'
      ? html`<span class="badge">${tr('Entire company')}</span>`
      : html`<span class="badge" data-no-translate>${placeOf(report, choice)}</span>`;
  const content = html`<dl class="sum-list">${raw(financeStatementRows(report.statement))}</dl>
    <p><strong>${tr('Formula')}</strong> <span class="formula" data-no-translate>${raw(resultFormula(report.statement))}</span></p>
    <p class="quiet">${tr('Tax and tips are pass-through amounts and are excluded from operating revenue. This is a management report, not a statutory general ledger.')}</p>`;
  // statementCard translates the title itself but takes the line below it as it is. That is why
  // the title is passed in plain English and the second text goes through tr first; the other
  // cards on this page follow the same rule.
  return statementCard('Profit & Loss', tr(`Management view for ${report.range.label}`), content, {
    aside: place,
    className: 'statement',
  });
}

function sources({ statement: result, orders: sold, bookkeeping_entries: entries = [] }: FinanceReport): Markup {
  const entered = (type: 'income' | 'expenditure') => tr(`${entriesOf(entries, type).length} dated entries`);
  // The signs let the list be read as a sum: revenue 100, costs 40, income 10 and expenditure 20
  // appear as 100, −40, +10 and −20. The amounts themselves are passed unsigned by this list, and
  // the outcome of 50 is not computed here.
  const steps = [
    ['POS sales', tr(`${sold.length} recognized orders`), '', result.operating_revenue],
    ['Item costs', tr('COGS captured on order lines'), '−', result.cogs],
    ['Bookkeeping income', entered('income'), '+', result.other_income],
    ['Bookkeeping expenditure', entered('expenditure'), '−', result.operating_expenses],
  ] as const;
  // Titles are translated at this point because entryList prints them unchanged; the notes were
  // translated when the steps were made. The marks count from 1.
  const list = entryList(
    steps.map(([title, note, sign, value], index) => ({
      mark: String(index + 1),
      title: tr(title),
      note,
      value: html`${sign}${raw(amount(value))}`,
    })),
  );
  return statementCard('Report sources', tr('What is included in this result'), list, { className: 'sources' });
}

/**
 * The total in each heading is the statement's figure, and the rows below are grouped from the
 * entries, so neither is derived from the other. The two cards are returned as a list for the
 * caller to place side by side.
 */
function breakdowns({ statement: result, bookkeeping_entries: entries = [] }: FinanceReport): Markup[] {
  const total = (sign: string, value: number) => ({
    aside: html`<strong class="figure">${sign}${raw(amount(value))}</strong>`,
  });
  return [
    statementCard(
      'Other income breakdown',
      tr('Income recorded in Bookkeeping'),
      pnlBreakdown(entries, 'income'),
      total('+', result.other_income),
    ),
    statementCard(
      'Operating expenditure breakdown',
      tr('Expenditure recorded in Bookkeeping'),
      pnlBreakdown(entries, 'expenditure'),
      total('−', result.operating_expenses),
    ),
  ];
}

function outlets({ store_performance }: FinanceReport, { scope }: StatementChoice): Markup {
  // Rows are identified by the outlet's name, so the names have to differ for the ids to differ.
  // Income and expenditure get a fixed 'profit' or 'loss', while the net result is given neither
  // and is marked as the result column instead.
  const options: TableOptions<OutletResult> = {
    tr,
    id: ({ name }) => name,
    empty: html``,
    columns: [
      { title: tr('Outlet'), isName: true, cell: ({ name }) => html`<strong>${name}</strong>` },
      { title: tr('Orders'), figure: true, cell: ({ order_count }) => html`${number(order_count)}` },
      moneyColumn('Operating revenue', ({ operating_revenue }) => operating_revenue),
      moneyColumn('COGS', ({ cogs }) => cogs),
      moneyColumn('Operating contribution', ({ operating_contribution }) => operating_contribution),
      resultColumn('Other income', ({ other_income }) => other_income, 'profit'),
      resultColumn('Operating expenditure', ({ operating_expenses }) => operating_expenses, 'loss'),
      {
        ...resultColumn('Net operating result', ({ net_operating_result }) => net_operating_result),
        className: 'result',
      },
    ],
  };
  const title = scope === 'company' ? 'P&L by outlet' : 'Outlet P&L';
  const about = tr('Revenue, cost, and Bookkeeping records use the same period and outlet scope.');
  // Without outlets no table is built, so the card keeps its heading above an empty room rather
  // than a row of column titles.
  const table = store_performance.length ? tableMarkup(store_performance, options) : html``;
  return statementCard(title, about, html`<div class="list-table">${raw(table)}</div>`, {
    className: 'outlet-results',
  });
}

function ledger({ bookkeeping_entries: entries = [] }: FinanceReport): Markup {
  const placeholder = tr('Search account, memo, staff');
  // The key is written to data-ledger-type, and the screen stores it as the filter when the tab is
  // clicked. It must therefore be 'all' or an entry type exactly as the entries spell it, since
  // the entries are compared with it.
  const tab = (key: string, name: string) => {
    const isActive = state.pnlBookkeepingFilter === key;
    return html`<button type="button" data-ledger-type="${key}" aria-pressed="${String(isActive)}" class="${isActive && 'active'}">${tr(name)}</button>`;
  };
  // The screen looks up its parts by the class ledger, the list-table inside it and the search
  // field's type. The outlets' card has a list-table too, so without the class ledger the entries
  // could end up in the wrong card.
  return html`<section class="card list-card ledger">
    <div class="list-filters"><div class="list-heading"><h2>${tr('Included bookkeeping records')}</h2>
      <p class="quiet">${tr('Every bookkeeping income and expenditure entry used by this P&L.')}</p></div>
      <label class="field search">${raw(icon(Search))}<input type="search" value="${state.pnlBookkeepingSearch}" placeholder="${placeholder}" aria-label="${placeholder}" autocomplete="off" data-no-translate></label>
      <div class="tabs" role="group" aria-label="${tr('Type')}">${raw(tab('all', 'All'))}${raw(tab('income', 'Income'))}${raw(tab('expenditure', 'Expenditure'))}</div></div>
    ${raw(listRoom(entries))}
  </section>`;
}

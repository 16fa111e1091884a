/*
 * Turns a finance report into the markup of the finance statements page. financeContent sets the
 * order of the sections, and a helper for each picks its part of the report and hands rows or
 * cards to the shared builders. Nothing here fetches or stores anything; apart from a few counts,
 * one sum and absolute values for the bars, amounts are shown as the report gives them. The chosen
 * scope changes only wording in this code, and is otherwise passed on to the bar at the top.
 */
import { Search } from 'lucide';
import { html, type Markup, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import type { FinanceReport } from '../../../shared/records';
import { tableMarkup } from '../../../shared/screen/data-table';
import { languageText, type Texts, tr } from '../../../shell/texts/language';
import { idr, number } from '../../../shell/texts/money-text';
import { framework, orders } from '../../../subsystems';
import { barChart } from '../chart-cards';
import { methodName } from '../payment-names';
import type { StatementChoice } from './finance-data';
import { outletTable } from './finance-tables';
import { exportButtons, statementBar } from './statement-bar';
import { amount, entryList, financeStatementRows, listRoom, resultFigures, statementCard } from './statement-rows';

/**
 * Carries its own wording for five languages and is read through languageText, unlike the captions
 * that go through tr. It follows a count, hence the lower case.
 */
const STOCK_RECORDS: Texts = {
  en: 'stock records at current cost',
  id: 'catatan stok dengan biaya saat ini',
  'zh-CN': '按当前成本计价的库存记录',
  ko: '현재 원가 기준 재고 기록',
  ja: '現在原価で評価した在庫レコード',
};

const STOCK_COST: Texts = {
  en: 'Estimated at current stock cost',
  id: 'Estimasi dengan biaya stok saat ini',
  'zh-CN': '按当前库存成本估算',
  ko: '현재 재고 원가 기준 추정',
  ja: '現在の在庫原価で推計',
};

/** The finance statements; the orders are listed by the screen. */
export function financeContent(report: FinanceReport, choice: StatementChoice): Markup {
  // The member top-up section at the end is optional: without its global object, raw is given
  // undefined, just as row gives it for a missing tag. raw has to go on accepting that.
  return html`<div class="statement-page finance-page">
    ${raw(orders.legacyReportNav('finance'))}
    ${raw(
      framework.pageHead(
        tr('Financial control'),
        tr('Finance statements'),
        tr('Detailed management statements for one store or the consolidated company.'),
        exportButtons('primary'),
      ),
    )}
    <div class="statement-notice"><span class="badge accent">${tr('Management report')}</span>
      <p><strong>${tr('POS management statement — not statutory financial statements')}</strong> ${tr('Bookkeeping income and operating expenditure are included. Bank balances, assets, payables, accruals, and statutory adjustments are not maintained here.')}</p></div>
    ${raw(statementBar(report, choice))}
    ${raw(figures(report))}
    ${raw(charts(report))}
    <div class="statement-row">${raw(statement(report))}${raw(position(report))}</div>
    ${raw(outlets(report, choice))}
    <div class="statement-row even">${raw(paymentMix(report))}${raw(recognition(report))}</div>
    ${raw(recognizedOrders(report))}
    ${raw(globalThis.NalvoMemberTopupReport?.finance(report, { tr, money: idr }))}
  </div>`;
}

function figures({ statement, position, ...report }: FinanceReport): Markup {
  // The notes on recognized orders and bookkeeping records send number and words through tr
  // together, such as "12 recognized orders"; the others translate the words alone. A report
  // without bookkeeping entries counts as 0.
  const count = (rows: readonly unknown[], what: string) => `${rows.length} ${what}`;
  return resultFigures([
    {
      title: 'POS operating revenue',
      value: statement.operating_revenue,
      note: tr(count(report.orders, 'recognized orders')),
    },
    { title: 'COGS', value: statement.cogs, note: tr('Order-line cost snapshots') },
    {
      title: 'Net operating result',
      value: statement.net_operating_result,
      note: tr(count(report.bookkeeping_entries ?? [], 'bookkeeping records included')),
      isResult: true,
    },
    { title: 'Period collections', value: position.collections, note: count(report.payments, tr('payment records')) },
    {
      title: 'Period-end receivables',
      value: position.receivables,
      note: count(report.receivables, tr('unsettled orders')),
    },
    {
      title: 'Estimated inventory',
      value: position.inventory_value,
      note: count(report.inventory, languageText(STOCK_RECORDS)),
    },
  ]);
}

/** Losses have bars as well; what they say tells them apart. */
function charts({ statement, store_performance }: FinanceReport): Markup {
  // An operating contribution of -50000 gets a bar for 50000, while its text is made from the
  // signed value.
  const entry = (label: string, value: number) => ({ label, value: Math.abs(value), display: idr(value) });
  return framework.insightGrid([
    barChart(
      'Financial composition',
      'Revenue, cost, and operating contribution',
      [
        entry('Net item sales', statement.net_item_sales),
        entry('Service & other fees', statement.service_fees),
        entry('COGS', statement.cogs),
        entry('Operating contribution', statement.operating_contribution),
      ],
      idr,
    ),
    barChart(
      'Store contribution',
      'Operating contribution by store',
      store_performance.map(({ name, operating_contribution }) => entry(name, operating_contribution)),
      idr,
    ),
  ]);
}

function statement({ statement: figures, range }: FinanceReport): Markup {
  // Marks tax and tips, which are listed after the profit and loss rows as money that is passed on
  // rather than earned.
  const passThrough = html` <span class="badge">${tr('pass-through')}</span>`;
  const row = (label: string, value: number, tag?: Markup) =>
    html`<div class="beside"><dt>${tr(label)}${raw(tag)}</dt><dd>${raw(amount(value))}</dd></div>`;
  const content = html`<dl class="sum-list">${raw(financeStatementRows(figures))}
      ${raw(row('Tax collected', figures.tax_collected, passThrough))}
      ${raw(row('Tips collected', figures.tips_collected, passThrough))}
      ${raw(row('Gross customer billings', figures.customer_billings))}</dl>
    <p class="quiet">${tr('Bookkeeping provides a management view of cash activity. It is not a statutory general ledger or bank reconciliation.')}</p>`;
  // The title is handed over in English and the description already translated; the other cards
  // here keep to the same split.
  return statementCard('Profit & Loss', tr('Sales completion basis plus dated bookkeeping entries'), content, {
    aside: html`<span class="badge" data-no-translate>${range.label}</span>`,
    className: 'statement',
  });
}

function position({ statement: figures, position: standing }: FinanceReport): Markup {
  // The first three values come from the position at period end, the last from the statement:
  // 11000 tax and 5000 tips make 16000. Notes are translated here already, since one of them comes
  // from languageText, while titles wait until the list is built.
  const rows = [
    ['Receivables', standing.receivables, tr('Orders created before period end, less payments received by period end')],
    ['Inventory value', standing.inventory_value, languageText(STOCK_COST)],
    ['Loyalty point liability', standing.loyalty_liability, tr('Current member balances × current point value')],
    [
      'Taxes and tips collected',
      figures.tax_collected + figures.tips_collected,
      tr('Shown separately from POS operating revenue'),
    ],
  ] as const;
  const list = entryList(rows.map(([title, value, note]) => ({ title: tr(title), note, value: amount(value) })));
  return statementCard('Period-end position', tr('Operational balances visible to the POS'), list, {
    className: 'sources',
  });
}

function outlets({ store_performance }: FinanceReport, { scope }: StatementChoice): Markup {
  // Only the heading depends on the scope; the table lists whatever stores the report holds.
  const [title, about] =
    scope === 'company'
      ? ['Store performance', 'Compare every store in this company.']
      : ['Store statement', 'Detailed totals for the selected store.'];
  // Without stores the card keeps an empty list-table. keepingPlace in figures-of-now looks for
  // that class to restore the scroll position after a redraw, so renaming it would lose the place.
  const table = store_performance.length ? tableMarkup(store_performance, outletTable()) : html``;
  return statementCard(title, tr(about), html`<div class="list-table">${raw(table)}</div>`, {
    className: 'outlet-results',
  });
}

function paymentMix({ payment_methods }: FinanceReport): Markup {
  const rows = payment_methods.map(({ method, count, points_used, collected_amount }) => {
    // Points that are zero or absent leave no trace in the note; 3 payments with 500 points read
    // as a count followed by the points.
    const points = points_used ? ` · ${number(points_used)} ${tr('points')}` : '';
    const title = methodName(method);
    // Keys of custom methods all begin with "custom_", so their first two letters would give every
    // one the mark CU. The title is used instead: one titled Voucher gets VO, while the key card
    // gives CA. Cash has its own mark and skips this.
    const sign = method.startsWith('custom_') ? title : method;
    return {
      mark: method === 'cash' ? 'Rp' : sign.slice(0, 2).toUpperCase(),
      title,
      note: `${count} ${tr('payments')}${points}`,
      value: amount(collected_amount),
    };
  });
  const none = framework.empty(tr('No collections'), tr('Payments received in the selected period will appear here.'));
  const about = tr('Payments received during this statement period');
  return statementCard('Payment mix', about, rows.length ? entryList(rows) : none);
}

function recognition({ statement: figures }: FinanceReport): Markup {
  // Titles and notes are plain English keys here and both go through tr when the list is built,
  // unlike in position, where the notes arrive translated.
  const rows = [
    ['%', 'Promotion discounts', 'Automatic and cashier-approved promotions', figures.promotion_discounts],
    ['V', 'Voucher / other discounts', 'Discount total less tracked promotions', figures.other_discounts],
    ['+', 'Service & other fees', 'Included in POS operating revenue', figures.service_fees],
  ] as const;
  const list = entryList(
    rows.map(([mark, title, note, value]) => ({ mark, title: tr(title), note: tr(note), value: amount(value) })),
  );
  return statementCard('Recognition detail', tr('Discounts and pass-through amounts'), list);
}

/**
 * The list is renamed because orders is already the imported subsystem in this module.
 */
function recognizedOrders({ orders: listed }: FinanceReport): Markup {
  const placeholder = tr('Search order, store, customer, or cashier');
  const exports = tr(
    'Exports include order lines, payments, inventory, movements, receivables, checks, and definitions.',
  );
  // The search field has no behaviour of its own here. Its type matters: keepingPlace finds it by
  // that after a redraw, writes the typed text back and sends an input event, so that a listener
  // can filter the new rows. The number of orders is part of the text given to tr.
  return html`<section class="card list-card recognized-orders">
    <div class="list-filters"><div class="list-heading"><h2>${tr('Recognized order detail')}</h2>
      <p class="quiet">${tr(`${listed.length} paid or completed orders`)} · ${exports}</p></div>
      <label class="field search">${raw(icon(Search))}<input type="search" placeholder="${placeholder}" aria-label="${placeholder}" autocomplete="off" data-no-translate></label></div>
    ${raw(listRoom(listed))}
  </section>`;
}

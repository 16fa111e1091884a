/*
 * Draws the statistics view of the dashboard for one day or month. The period and its anchor come
 * from the shared state, are settled and written back, and then choose the report to load. Once it
 * has arrived, and if this render is still the current one, the whole view is drawn from that
 * single report and its controls are bound. A new date goes into the state and through the router,
 * which starts the same path again. The lists of shares all go through `dashboardBreakdown`, which
 * other modules can use too.
 */
import { moneyMarkup } from '../../../shared/money/money-markup';
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import type { SalesReport, SalesSummary } from '../../../shared/records';
import { $ } from '../../../shell/dom';
import { route } from '../../../shell/navigation/router';
import { can } from '../../../shell/permissions';
import { state } from '../../../shell/state';
import { language, tr } from '../../../shell/texts/language';
import { idr, number } from '../../../shell/texts/money-text';
import { channelName, titleCase } from '../../../shell/texts/name-text';
import { dateTime } from '../../../shell/texts/store-time';
import { framework, workspace } from '../../../subsystems';
import type { DashboardRender } from '../../framework';
import { methodName } from '../payment-names';
import { reportAnchor } from '../report-anchor';
import { salesReportData } from '../sales/sales-report-data';
import { dashboardActions, dashboardViewTabs } from './dashboard-views';

type Period = 'daily' | 'monthly';

/** The outlet's sales of a day or a month, as its report has them. */
export async function renderDashboardStatistics(force: boolean, render: DashboardRender): Promise<void> {
  // Whatever isn't monthly counts as daily, a year included. An anchor is kept only if it was
  // chosen for this same period, since a month's anchor doesn't name a day.
  const period: Period = state.dashboardPeriod === 'monthly' ? 'monthly' : 'daily';
  const chosen = state.dashboardAnchorPeriod === period ? state.dashboardAnchor : null;
  const anchor = reportAnchor('dashboard', period, chosen);
  // Written back before the wait, so that the state already agrees with the report being loaded.
  Object.assign(state, { dashboardAnchor: anchor, dashboardAnchorPeriod: period });
  const report = await salesReportData(period, anchor, force);
  // The person may have moved on while the report was loading. Drawing now would overwrite a newer
  // view.
  if (!framework.dashboardRenderCurrent(render)) return;
  const host = $('#main-content')!;
  draw(host, statistics(report, period, anchor));
  // Comes after the drawing because it works on the new elements. The help is optional, and the
  // view does without it if its script isn't loaded.
  globalThis.NalvoSalesMetricHelp?.mount(host);
  // The full report is of the same day or month.
  $('[href="#reports/details"]', host)!.addEventListener('click', () => {
    Object.assign(state, { reportPeriod: period, reportAnchor: anchor, reportAnchorPeriod: period });
  });
  // Looked up after drawing, because the listener belongs to this very element and a later draw
  // needs a new one.
  const field = $<HTMLInputElement>('[data-dashboard-anchor]', host)!;
  field.addEventListener('change', () => {
    // A cleared or half-typed date keeps the current report instead of asking for one without a
    // day.
    if (!field.value || !field.validity.valid) return;
    state.dashboardAnchor = field.value;
    void route(true);
  });
}

function statistics(report: SalesReport, period: Period, anchor: string): Markup {
  const head = framework.pageHead(
    tr('Sales intelligence'),
    tr('Statistics'),
    tr('Review sales orders by day or month and export the same report.'),
    html`<a class="button" href="#reports/details">${tr('View full report')}</a>${raw(dashboardActions(period, anchor))}`,
  );
  return html`<div class="dashboard">
    ${raw(head)}
    <div class="dashboard-bar">${raw(periodChoice(report, period, anchor))}${raw(dashboardViewTabs('statistics'))}</div>
    ${raw(figures(report.summary))}
    <div class="report-panels">${raw(workspace.salesTrend(report))}${raw(topItems(report))}</div>
    <div class="breakdowns">${raw(mixes(report))}</div>
  </div>`;
}

/**
 * The input's type follows the period, so `anchor` must have the matching form: a date for a day,
 * a month for a month.
 */
function periodChoice({ range }: SalesReport, period: Period, anchor: string): Markup {
  const label = tr('Report period');
  const button = (key: Period, name: string) =>
    html`<button type="button" data-dashboard-period="${key}" aria-pressed="${String(key === period)}" class="${key === period && 'active'}">${tr(name)}</button>`;
  // `range.end` is the first moment after the period, so one is taken off to show a time inside
  // it. An end that is zero or missing is passed on as it is, not turned into -1.
  return html`<div class="report-period">
    <div class="tabs" role="group" aria-label="${label}">${raw(button('daily', 'Daily'))}${raw(button('monthly', 'Monthly'))}</div>
    <label class="field"><input type="${period === 'daily' ? 'date' : 'month'}" data-dashboard-anchor value="${anchor}" aria-label="${label}"></label>
    <p data-no-translate><strong>${range.label}</strong> <small>${dateTime(range.start)} – ${dateTime(range.end && range.end - 1)}</small></p>
  </div>`;
}

/**
 * The key picks the amount from the summary and also the help text. The label is translated when
 * drawn, but the note must arrive translated.
 */
type Figure = [key: keyof SalesSummary, label: string, note: string];

/**
 * Two rows of cards. Costs and gross profit join the second only with the `cogs` permission;
 * without it net sales stand alone.
 */
function figures(summary: SalesSummary): Markup {
  const { order_count, paid_order_count, tax_total, fee_total, tip_total, gross_margin_percent } = summary;
  const charges = [
    `${tr('Tax')} ${idr(tax_total)}`,
    `${tr('Fees')} ${idr(fee_total)}`,
    `${tr('Tips')} ${idr(tip_total)}`,
  ];
  const orders: Figure[] = [
    ['ordered_total', 'Ordered total', `${order_count} ${tr('sales orders')}`],
    ['collected_total', 'Collected', `${paid_order_count} ${tr('fully paid')}`],
    ['outstanding_total', 'Outstanding', tr('Remaining across open orders')],
    ['average_order', 'Average order', charges.join(' · ')],
  ];
  const costs: Figure[] = [
    ['cogs_total', 'COGS', tr('Recipe snapshot or fallback item cost')],
    ['gross_profit', 'Gross profit', `${number(gross_margin_percent)}% ${tr('Gross margin')}`],
  ];
  const profit: Figure[] = [
    ['net_sales', 'Net item sales', tr('Paid sales before tax, fees, and tips')],
    ...(can('cogs') ? costs : []),
  ];
  const row = (cards: Figure[]) =>
    html`<dl class="card sales-figures">${raw(cards.map(card => figure(card, summary)))}</dl>`;
  return html`${raw(row(orders))}${raw(row(profit))}`;
}

/**
 * Hands the help the same summary and formatters as the card, so both write amounts in the same
 * way.
 */
function figure([key, label, note]: Figure, summary: SalesSummary): Markup {
  const options = { summary, lang: language(), formatMoney: money, formatNumber: number };
  const help = globalThis.NalvoSalesMetricHelp?.markup(key, options);
  return html`<div><dt>${tr(label)} ${raw(help)}</dt><dd>${raw(moneyMarkup(money(summary[key])))}</dd><dd class="quiet">${note}</dd></div>`;
}

/**
 * Accepts `unknown` to fit the values read from the summary by key; the cast checks nothing.
 */
const money = (value: unknown): string => idr(value as number);

/**
 * Ranks by position alone: the items keep the report's order and aren't sorted here.
 */
function topItems({ top_items }: SalesReport): Markup {
  const rows = top_items
    .slice(0, SHOWN_ITEMS)
    .map(
      ({ name, quantity, sales }, index) =>
        html`<li><em>${index + 1}</em><span><strong data-no-translate>${name}</strong> <small>${number(quantity)} ${tr('sold')}</small></span><b>${idr(sales)}</b></li>`,
    );
  const none = framework.empty(tr('No item sales'), tr('Completed item sales will appear here.'));
  return workspace.salesPanel(
    'Top items',
    'Highest sales value',
    rows.length ? html`<ol class="sales-ranking">${raw(rows)}</ol>` : none,
  );
}
const SHOWN_ITEMS = 6;

/**
 * The `display` text is what makes `dashboardBreakdown` show a count instead of an amount of
 * money.
 */
interface Count {
  key: string;
  count: number;
  display: string;
}

/** How often each key occurs, the most frequent first. */
function countsOf(keys: readonly string[]): Count[] {
  // For cash, qris, cash this gives cash 2 and qris 1. Keys that occur equally often stay in the
  // order in which they first came.
  const counts = new Map<string, number>();
  for (const key of keys) counts.set(key, (counts.get(key) ?? 0) + 1);
  return [...counts]
    .map(([key, count]) => ({ key, count, display: String(count) }))
    .sort((one, other) => other.count - one.count);
}

/**
 * An order paid by two methods counts once for each, so the methods' shares are of all uses, not
 * of all orders. Cancelled orders are left out there but do count among the statuses.
 */
function mixes({ summary, channels, orders }: SalesReport): Markup {
  const { salesPanel } = workspace;
  const methods = countsOf(
    orders
      .filter(({ status }) => status !== 'cancelled')
      .flatMap(({ payment_methods }) => (payment_methods ?? '').split(',').filter(Boolean)),
  );
  const statuses = countsOf(orders.map(({ status }) => status));
  // A total of at least 1 keeps the shares from being divided by zero.
  const counted = (rows: Count[], total: number, nameOf: (key: string) => string) =>
    dashboardBreakdown(
      rows,
      Math.max(1, total),
      row => nameOf(row.key),
      row => row.count,
      row => `${row.count} ${tr('orders')}`,
    );
  // Measured by sales value against the ordered total, while the small text gives the number of
  // orders.
  const sold = dashboardBreakdown(
    channels,
    Math.max(1, summary.ordered_total),
    ({ channel }) => channelName(channel),
    ({ sales }) => sales,
    row => `${row.orders} ${tr('orders')}`,
  );
  const used = methods.reduce((sum, { count }) => sum + count, 0);
  return html`${raw(salesPanel('Channel mix', 'Orders and value by service type', sold))}
    ${raw(salesPanel('Payment methods', 'Paid-order usage by method', counted(methods, used, methodName)))}
    ${raw(salesPanel('Status mix', 'Orders by progress state', counted(statuses, orders.length, titleCase)))}`;
}

/** Percent of the track; less could not be seen. */
const SHORTEST = 3;

/**
 * Draws one bar per row, as its share of `total`. The rows keep their order and needn't add up to
 * the total.
 */
export function dashboardBreakdown<Row extends object>(
  rows: readonly Row[],
  total: number,
  labelOf: (row: Row) => string,
  metricOf: (row: Row) => number | null | undefined,
  metaOf: (row: Row) => string,
): Markup {
  if (!rows.length) return framework.empty(tr('No activity yet'), tr('Completed sales will appear here.'));
  const shown = rows.map(row => {
    const metric = Number(metricOf(row) ?? 0);
    // 1 of 200 is 0.5% and is drawn as 3; 250 of 200 stops at 100. Zero stays 0, so that nothing
    // doesn't look like a little.
    const width = total ? Math.min(100, Math.max(metric ? SHORTEST : 0, (metric / total) * 100)) : 0;
    // Rows of any shape may come in, so the text is looked for at run time; without one the metric
    // is written as money.
    const { display } = row as { display?: unknown };
    const value = typeof display === 'string' ? display : idr(metric);
    return html`<li><span><strong>${labelOf(row)}</strong><small>${metaOf(row)}</small></span><b>${value}</b>
      <svg aria-hidden="true"><rect width="100%" height="6" rx="3"/><rect width="${width}%" height="6" rx="3"/></svg></li>`;
  });
  return html`<ul class="breakdown">${raw(shown)}</ul>`;
}

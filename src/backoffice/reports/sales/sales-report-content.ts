/*
 * Builds the markup of the sales report page from one report: heading with export buttons, period
 * choice, money figures, charts, trend, rankings and the card around the orders. One function puts
 * the sections together and hands the same report, period and anchor down to those that need them.
 * No listeners are attached here; the screen finds the buttons and fields afterwards by their data
 * attributes and fills the empty order list. Figures of cost and profit are added only with the
 * 'cogs' permission.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import type { SalesReport, SalesSummary } from '../../../shared/records';
import { can } from '../../../shell/permissions';
import { tr } from '../../../shell/texts/language';
import { idr, number } from '../../../shell/texts/money-text';
import { channelName } from '../../../shell/texts/name-text';
import { dateTime } from '../../../shell/texts/store-time';
import { framework, orders, workspace } from '../../../subsystems';
import { barChart, donutChart } from '../chart-cards';

/**
 * Limits the ranked list alone. The bar chart is given all of top_items, so the two can differ in
 * length.
 */
const SHOWN_ITEMS = 5;

/** The sales report; its orders are listed by the screen. */
export function salesReportContent(report: SalesReport, period: string, anchor: string): Markup {
  const { summary, channels, top_items } = report;
  // Within this callback orders is the order count of a channel and hides the imported subsystem
  // of the same name, which the navigation below still needs.
  const byChannel = channels.map(({ channel, orders }) => ({ label: channelName(channel), value: orders }));
  const byItem = top_items.map(({ name, sales }) => ({ label: name, value: sales }));
  // Markup that is already built goes in through raw, while plain text such as names and labels is
  // inserted without it. Keep to that split when adding a value.
  return html`${raw(orders.legacyReportNav('sales'))}
    ${raw(head())}
    ${raw(periodBar(report, period, anchor))}
    ${raw(headline(summary))}${raw(profit(summary))}
    ${raw(
      framework.insightGrid([
        donutChart('Channel mix', 'Orders by service type', byChannel, 'Orders'),
        barChart('Top item sales', 'Highest sales value', byItem, idr),
      ]),
    )}
    <div class="report-panels">${raw(workspace.salesTrend(report))}${raw(channelMix(report))}</div>
    ${raw(orderCard(report, period, anchor))}`;
}

function head(): Markup {
  // The format ends up in data-sales-export, and the screen passes it unchanged to the download,
  // so a new button needs a format known there.
  const button = (format: string, text: string, className: string) =>
    html`<button type="button" class="button ${className}" data-sales-export="${format}">${tr(text)}</button>`;
  return framework.pageHead(
    tr('Sales intelligence'),
    tr('Sales reports'),
    tr('Review sales orders by day or month and export the same report.'),
    html`${raw(button('pdf', '↓ Export PDF', ''))}${raw(button('xlsx', '↓ Export Excel', 'primary'))}`,
  );
}

/**
 * Drawn twice on the page, in the bar at the top and in the order card. Code that looks up these
 * controls has to handle both copies.
 */
function periodChoice(period: string, anchor: string): Markup {
  const label = tr('Report period');
  // The pressed state goes through String because aria-pressed needs the word "false" on the
  // button that is not chosen, not a missing value.
  const button = (key: string, name: string) =>
    html`<button type="button" data-sales-period="${key}" aria-pressed="${String(key === period)}" class="${key === period && 'active'}">${tr(name)}</button>`;
  // Period and anchor must fit each other: a date field accepts '2026-03-15' and a month field
  // '2026-03'. The browser leaves the field blank when given the other shape.
  return html`<div class="tabs" role="group" aria-label="${label}">${raw(button('daily', 'Daily'))}${raw(button('monthly', 'Monthly'))}</div>
    <label class="field"><input type="${period === 'daily' ? 'date' : 'month'}" data-sales-anchor value="${anchor}" aria-label="${label}" required></label>`;
}

function periodBar({ range }: SalesReport, period: string, anchor: string): Markup {
  // The end is taken as the first moment after the period, so one unit comes off to show the last
  // moment inside it: 1000 is shown as 999. A missing or zero end is passed on as it is, since
  // subtracting would make it NaN or -1.
  return html`<div class="report-period">${raw(periodChoice(period, anchor))}
    <p data-no-translate><strong>${range.label}</strong> <small>${dateTime(range.start)} – ${dateTime(range.end && range.end - 1)}</small></p></div>`;
}

function headline(summary: SalesSummary): Markup {
  const { salesFigure } = workspace;
  // Tax, fees and tips get no figures of their own in this card. Joined with dots, they become the
  // note under the average order.
  const charges = [
    `${tr('Tax')} ${idr(summary.tax_total)}`,
    `${tr('Fees')} ${idr(summary.fee_total)}`,
    `${tr('Tips')} ${idr(summary.tip_total)}`,
  ];
  return html`<dl class="card sales-figures">
    ${raw(salesFigure('Ordered total', idr(summary.ordered_total), `${summary.order_count} ${tr('sales orders')}`))}
    ${raw(salesFigure('Collected', idr(summary.collected_total), `${summary.paid_order_count} ${tr('fully paid')}`))}
    ${raw(salesFigure('Outstanding', idr(summary.outstanding_total), tr('Remaining across open orders')))}
    ${raw(salesFigure('Average order', idr(summary.average_order), charges.join(' · ')))}
  </dl>`;
}

function profit({ net_sales, cogs_total, gross_profit, gross_margin_percent }: SalesSummary): Markup {
  const { salesFigure } = workspace;
  const margin = `${number(gross_margin_percent)}% ${tr('Gross margin')}`;
  // Without the permission this is false instead of a list, which leaves net item sales as the
  // only figure of the card. A gross profit of exactly 0 is marked positive.
  const costs = can('cogs') && [
    salesFigure('COGS', idr(cogs_total), tr('Recipe snapshot or fallback item cost')),
    salesFigure('Gross profit', idr(gross_profit), margin, gross_profit < 0 ? 'negative' : 'positive'),
  ];
  const note = tr('Paid sales before tax, fees, and tips');
  return html`<dl class="card sales-figures">${raw(salesFigure('Net item sales', idr(net_sales), note))}${raw(costs)}</dl>`;
}

function channelMix({ channels, top_items }: SalesReport): Markup {
  const withCosts = can('cogs');
  // Serves both rankings. Channels pass no costs and items pass a text or false; the double
  // negation turns undefined, false and an empty text alike into false, so the costs line is built
  // only when it has words.
  const row = (mark: Markup, name: string, note: string, sales: number, costs?: string | false) =>
    html`<li>${raw(mark)}<span><strong>${name}</strong> <small>${note}</small>${raw(!!costs && html`<small class="costs">${costs}</small>`)}</span><b>${idr(sales)}</b></li>`;
  const services = channels.map(({ channel, orders, sales }) =>
    row(workspace.channelMark(channel), channelName(channel), `${orders} ${tr('orders')}`, sales),
  );
  // Nothing is sorted here, so the rank is simply the place in the reply. Of seven items the first
  // five are listed, and their indexes 0 to 4 become the marks 1 to 5.
  const items = top_items.slice(0, SHOWN_ITEMS).map(({ name, quantity, sales, cogs, gross_profit }, index) => {
    const costs = withCosts && `${tr('COGS')} ${idr(cogs)} · ${tr('Gross profit')} ${idr(gross_profit)}`;
    return row(html`<em>${index + 1}</em>`, name, `${number(quantity)} ${tr('sold')}`, sales, costs);
  });
  // The wording follows the same permission as the rows, so the heading does not announce costs
  // that the reader cannot see.
  const about = withCosts ? 'Sales, COGS, and gross profit' : 'Highest sales value';
  const none = framework.empty(tr('No item sales'), tr('Completed item sales will appear here.'));
  return html`<section class="card sales-panel">
    <header><div><h3>${tr('Channel mix')}</h3><p class="quiet">${tr('Orders and value by service type')}</p></div></header>
    <ul class="sales-ranking" data-no-translate>${raw(services)}</ul>
    <header><div><h3>${tr('Top items')}</h3><p class="quiet">${tr(about)}</p></div></header>
    ${raw(items.length ? html`<ol class="sales-ranking" data-no-translate>${raw(items)}</ol>` : none)}
  </section>`;
}

/**
 * The orders are renamed to listed so that they do not hide the imported subsystem. The list-table
 * element stays empty until the screen puts the order table into it, and the count is that of the
 * whole report.
 */
function orderCard({ orders: listed, range }: SalesReport, period: string, anchor: string): Markup {
  const placeholder = tr('Search order, customer, table, or cashier');
  const costs = can('cogs') && ` · ${tr('COGS is recognized in summary totals for paid and completed orders')}`;
  return html`<section class="card list-card report-orders">
    <div class="list-filters"><h2>${tr('Sales orders')}</h2><span class="count">${listed.length} ${tr('records')}${costs}</span>
      <label class="field search"><input type="search" placeholder="${placeholder}" aria-label="${placeholder}" autocomplete="off" data-no-translate></label>
      <div class="report-period">${raw(periodChoice(period, anchor))}<span data-no-translate>${range.label}</span></div></div>
    <div class="list-table"></div>
  </section>`;
}

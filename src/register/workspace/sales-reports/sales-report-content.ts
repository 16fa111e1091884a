/*
 * Builds the markup of the sales report from figures already read, without listeners or requests.
 * The panels scale their bars in one way: the largest value is found first, then each bar is a
 * percentage of it. The list of orders stays empty here and is filled by the caller once the
 * markup is on the page. The caller finds the list, the count and the controls by their classes,
 * ids and data attributes, so these must be changed on both sides together.
 */
import { RotateCw, Search } from 'lucide';
import { moneyMarkup } from '../../../shared/money/money-markup';
import { html, type Markup, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import type { SalesReport, SalesSummary } from '../../../shared/records';
import { can } from '../../../shell/permissions';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { idr, number } from '../../../shell/texts/money-text';
import { channelName } from '../../../shell/texts/name-text';
import { deviceNote } from '../../frame/device-note';
import { channelMark } from './report-orders';

/** What stands in the title bar. */
export function reportActions(): Markup {
  const refresh = tr('Refresh');
  // The first button shows an icon alone, so its name goes into the title and the label. The
  // export values are handed to the download as they stand.
  return html`<button type="button" class="button icon-only" data-report-refresh title="${refresh}" aria-label="${refresh}">${raw(icon(RotateCw))}</button>
    <button type="button" class="button" data-report-export="pdf">PDF</button>
    <button type="button" class="button primary" data-report-export="xlsx">Excel</button>`;
}

/**
 * `period` and `anchor` serve the head alone. Everything below it is drawn from the report.
 */
export function reportContent(report: SalesReport, period: string, anchor: string): Markup {
  return html`<div class="sales-view">
    ${raw(head(report, period, anchor))}
    ${raw(deviceNote(report))}
    ${raw(headline(report.summary))}
    ${raw(profit(report.summary))}
    <div class="sales-panels">${raw(salesTrend(report))}${raw(topItems(report))}${raw(channels(report))}</div>
    ${raw(orders(report))}
  </div>`;
}

function head({ store, range }: SalesReport, period: string, anchor: string): Markup {
  const label = tr('Report period');
  // `aria-pressed` needs the word 'false' written out for the button that is not chosen, hence the
  // string.
  const button = (key: string, name: string) =>
    html`<button type="button" data-report-period="${key}" aria-pressed="${String(key === period)}" class="${key === period && 'active'}">${tr(name)}</button>`;
  // The type of the field follows the period, because a date field takes '2024-05-17' and a month
  // field '2024-05'. With an anchor of the other shape the browser would leave it empty.
  return html`<header class="sales-head">
    <div>
      <p class="eyebrow">${tr('Sales intelligence')}</p>
      <h2>${tr('Sales reports')}</h2>
      <p class="quiet"><span data-no-translate>${store.name}</span> · ${range.label}</p>
    </div>
    <div class="tabs" role="group" aria-label="${label}">${raw(button('daily', 'Daily'))}${raw(button('monthly', 'Monthly'))}</div>
    <label class="field"><input type="${period === 'daily' ? 'date' : 'month'}" data-report-anchor value="${anchor}" aria-label="${label}" required></label>
  </header>`;
}

/** A figure with its name, and what it is made of. */
export function salesFigure(label: string, value: string, note?: string, className = ''): Markup {
  // The label is translated here, while the value and the note must come finished. Without a note
  // there is no second `dd`.
  return html`<div class="${className}"><dt>${tr(label)}</dt><dd>${raw(moneyMarkup(value))}</dd>${raw(note && html`<dd class="quiet">${note}</dd>`)}</div>`;
}

function headline(summary: SalesSummary): Markup {
  // The text of a heading is used again in lower case because it follows a number here, as in '2
  // sales orders'.
  const orders = `${number(summary.order_count)} ${tr('Sales orders').toLowerCase()}`;
  return html`<dl class="card sales-figures">
    ${raw(salesFigure('Ordered total', idr(summary.ordered_total), orders))}
    ${raw(salesFigure('Collected', idr(summary.collected_total), `${number(summary.paid_order_count)} ${tr('fully paid')}`))}
    ${raw(salesFigure('Outstanding', idr(summary.outstanding_total), tr('Remaining across open orders')))}
    ${raw(salesFigure('Average order', idr(summary.average_order), `${tr('Tax')} ${idr(summary.tax_total)} · ${tr('Tips')} ${idr(summary.tip_total)}`))}
  </dl>`;
}

function profit({ net_sales, cogs_total, gross_profit, gross_margin_percent }: SalesSummary): Markup {
  const margin = `${number(gross_margin_percent)}% ${tr('Gross margin')}`;
  // Without the permission for costs this is false and the net sales stand alone; with it there
  // are three figures. A gross profit of exactly 0 counts as positive.
  const costs = can('cogs') && [
    salesFigure('COGS', idr(cogs_total)),
    salesFigure('Gross profit', idr(gross_profit), margin, gross_profit < 0 ? 'negative' : 'positive'),
  ];
  return html`<dl class="card sales-profit">${raw(salesFigure('Net item sales', idr(net_sales)))}${raw(costs)}</dl>`;
}

/** In percent of the largest. What isn't nothing can be seen. */
function share(value: number, scale: number, least: number): number {
  // With 1 of 1000 and a least of 4, the 0.1 percent becomes 4, while 0 stays 0. A negative value
  // lies below the least as well and is raised to it.
  return value ? Math.max((value / scale) * 100, least) : 0;
}

function scaleOf(values: number[]): number {
  // Begins at 1, so that an empty list or nothing but zeros gives 1 and `share` does not divide by
  // 0. A small largest value such as 0.5 is therefore measured against 1.
  return values.reduce((largest, value) => Math.max(largest, Number(value)), 1);
}

/**
 * The title and the line about it are translated here, so callers hand over the English text. The
 * content and the legend come as finished markup.
 */
export function salesPanel(title: string, about: string, content: Markup, legend?: Markup): Markup {
  return html`<section class="card sales-panel"><header><div><h3>${tr(title)}</h3><p class="quiet">${tr(about)}</p></div>${raw(legend)}</header>${raw(content)}</section>`;
}

/** Ordered and collected money, side by side over the time. */
export function salesTrend({ trend: points }: SalesReport): Markup {
  // Both series have one scale, so that their heights can be compared. With 1000 ordered and 1
  // collected the bars are 100 and 4 percent high.
  const scale = scaleOf(points.flatMap(({ sales, collected }) => [sales, collected]));
  const bar = (name: string, height: number) => html`<i class="${name}" style="height: ${height}%"></i>`;
  const columns = points.map(
    ({ label, sales, collected }) => html`<li title="${label} · ${idr(sales)}">
      <span>${raw(bar('ordered', share(sales, scale, 5)))}${raw(bar('collected', share(collected, scale, 4)))}</span>
      <small>${label}</small>
    </li>`,
  );
  const legend = html`<p class="sales-legend"><span class="ordered">${tr('Ordered')}</span><span class="collected">${tr('Collected')}</span></p>`;
  const about = 'Ordered and collected value across the selected period';
  return salesPanel('Sales trend', about, html`<ol class="sales-trend" data-no-translate>${raw(columns)}</ol>`, legend);
}

const SHOWN_ITEMS = 7;

/**
 * Serves the items and the channels alike. The mark in front is a rank for the one and a letter
 * for the other, and the name and the note are put in as they come.
 */
function rankedRow(mark: Markup, name: string, note: string, sales: number, scale: number): Markup {
  return html`<li>${raw(mark)}<span><strong>${name}</strong> <small>${note}</small><i style="width: ${share(sales, scale, 4)}%"></i></span><b>${idr(sales)}</b></li>`;
}

function topItems({ top_items }: SalesReport): Markup {
  // Measured over all items and not just those shown. If the ninth sold for 50 and the first seven
  // for 25, their bars are half as wide as they could be. The rows keep the order of the report,
  // for nothing is sorted here.
  const scale = scaleOf(top_items.map(({ sales }) => sales));
  const rows = top_items
    .slice(0, SHOWN_ITEMS)
    .map(({ name, quantity, sales }, index) =>
      rankedRow(html`<em>${index + 1}</em>`, name, `${number(quantity)} ${tr('sold')}`, sales, scale),
    );
  const list = html`<ol class="sales-ranking" data-no-translate>${raw(rows)}</ol>`;
  return salesPanel(
    'Top items',
    'Highest sales value',
    rows.length ? list : html`<p class="empty quiet">${tr('No item sales')}</p>`,
  );
}

function channels({ channels: rows }: SalesReport): Markup {
  const scale = scaleOf(rows.map(({ sales }) => sales));
  // Each channel of the report gets a row, however many there are, and its bar is measured against
  // the channel with the highest sales.
  const list = rows.map(({ channel, orders: count, sales }) =>
    rankedRow(channelMark(channel), channelName(channel), `${number(count)} ${tr('orders')}`, sales, scale),
  );
  const about = 'Orders and value by service type';
  return salesPanel('Channel mix', about, html`<ul class="sales-ranking" data-no-translate>${raw(list)}</ul>`);
}

/**
 * The count and the list are empty because both depend on the search. Its text comes from the
 * state, so that it outlasts a refresh, which draws the field anew.
 */
function orders({ range }: SalesReport): Markup {
  const placeholder = tr('Search order, customer, table, or cashier');
  return html`<section class="card sales-list">
    <header>
      <div><h3>${tr('Sales orders')}</h3><p class="quiet"><span data-report-count role="status"></span> · ${range.label}</p></div>
      <label class="field">${raw(icon(Search))}<input type="search" id="sales-report-search" value="${state.cashierReportSearch}" placeholder="${placeholder}" aria-label="${placeholder}" autocomplete="off"></label>
    </header>
    <div class="sales-orders"></div>
  </section>`;
}

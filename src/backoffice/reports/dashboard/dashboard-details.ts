/*
 * Builds the fold-out part of the dashboard from the reply's latest orders and low stock. Both
 * lists take the same path: each record becomes a row, and `card` puts the rows under a translated
 * heading or shows an empty notice instead. Permissions decide only whether a card links onwards,
 * not whether its rows are drawn.
 */
import { moneyMarkup } from '../../../shared/money/money-markup';
import { html, type Markup, raw } from '../../../shared/page/html';
import type { DashboardData } from '../../../shared/records';
import { can } from '../../../shell/permissions';
import { tr } from '../../../shell/texts/language';
import { idr, stockNumber } from '../../../shell/texts/money-text';
import { channelName } from '../../../shell/texts/name-text';
import { dateTime } from '../../../shell/texts/store-time';
import { framework, workspace } from '../../../subsystems';

/**
 * Rows per card. The rest of a longer list is dropped without a hint.
 */
const SHOWN = 5;

/** What happened last, and what runs out. Folded at first: the figures come before it. */
export function moreDetails({ recent_orders = [], low_stock = [] }: DashboardData): Markup {
  // A missing list counts as empty. Without the permission `can(...) && link(...)` hands over
  // false, so the card gets no link.
  const orders = card(
    ['Recent orders', 'Latest activity from this store'],
    can('orders') && link('#orders', 'View all →'),
    recent_orders.map(orderRow),
    ['A quiet start', 'New orders will appear here.'],
  );
  const stock = card(
    ['Stock watch', 'Low ingredients'],
    can('ingredients') && link('#classic/ingredient-library', 'Manage →'),
    low_stock.map(stockRow),
    ['Stock looks healthy', 'Nothing is below its threshold.'],
  );
  return html`<details class="dashboard-details"><summary>${tr('More details')}</summary><div>${raw(orders)}${raw(stock)}</div></details>`;
}

type Words = readonly [title: string, text: string];

/**
 * Takes its words untranslated and passes them through `tr` here, so callers must not translate
 * them first.
 */
function card([title, about]: Words, more: Markup | false, rows: Markup[], none: Words): Markup {
  return html`<section class="card">
    <header class="card-head"><div><h2>${tr(title)}</h2><p class="quiet">${tr(about)}</p></div>${raw(more)}</header>
    ${raw(rows.length ? html`<ul class="detail-rows">${raw(rows.slice(0, SHOWN))}</ul>` : framework.empty(tr(none[0]), tr(none[1])))}
  </section>`;
}

function link(address: string, text: string): Markup {
  return html`<a href="${address}">${tr(text)}</a>`;
}

/**
 * The table's name stands for the place, and the channel's name only where there is no table. A
 * completed order wears the badge of a paid one.
 */
function orderRow(order: DashboardData['recent_orders'][number]): Markup {
  const { order_number, channel, table_name, create_time, status, grand_total } = order;
  const place = table_name ? html`<span data-no-translate>${table_name}</span>` : html`${channelName(channel)}`;
  return html`<li>${raw(workspace.channelMark(channel))}
    <span><strong data-no-translate>${order_number}</strong><small>${raw(place)} · ${dateTime(create_time)}</small></span>
    ${raw(framework.statusBadge(status === 'completed' ? 'paid' : status))}<b>${raw(moneyMarkup(idr(grand_total)))}</b></li>`;
}

/**
 * The trim removes the space that a missing symbol would leave behind the number.
 */
function stockRow({ name, symbol, stock_quantity, low_stock_threshold }: DashboardData['low_stock'][number]): Markup {
  const amount = (quantity: number) => `${stockNumber(quantity)} ${symbol ?? ''}`.trim();
  return html`<li><span class="thumb" aria-hidden="true">!</span>
    <span><strong data-no-translate>${name}</strong><small>${tr('Threshold')} ${amount(low_stock_threshold)}</small></span>
    <b>${amount(stock_quantity)}</b></li>`;
}

/*
 * Lists the menu stock rows of an order first and its ingredient rows after them, both drawn by
 * the same function under their own label. The number in the summary counts both kinds, removed
 * rows included.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import type { Order, StockConsumption } from '../../shared/records';
import { tr } from '../../shell/texts/language';
import { idr, number } from '../../shell/texts/money-text';
import { dateTime } from '../../shell/texts/store-time';

/** What an order took from the stock, folded; nothing when it took nothing. */
export function orderStockConsumptionMarkup({ stock_consumptions, ingredient_consumptions }: Order): Markup {
  const rows = [
    ...(stock_consumptions ?? []).map(row => consumption(row, 'Menu stock')),
    ...(ingredient_consumptions ?? []).map(row => consumption(row, 'Ingredient')),
  ];
  if (!rows.length) return html``;
  return html`<details class="order-story"><summary>${tr('Stock consumption history')} · ${rows.length}</summary>
    <p class="quiet">${tr('Recorded stock quantities and valuations for this order. Removed records remain visible in history.')}</p>${raw(rows)}</details>`;
}

function consumption(row: StockConsumption, kind: string): Markup {
  const { stock_name, consumed_quantity, create_time, total_value, delete_time } = row;
  // Either parent id is enough to mark the row as part of a bundle.
  const isPart = row.parent_order_line_id || row.parent_order_event_id;
  const parts = [tr(kind), `${number(consumed_quantity)} ${tr('consumed')}`];
  if (isPart) parts.push(tr('Bundle component'));
  if (delete_time) parts.push(tr('Removed'));
  // A value of 0 is still shown as an amount. Only null and undefined leave it out, which a plain
  // truth test would not tell apart from 0.
  const hasValue = total_value !== null && total_value !== undefined;
  return html`<div class="story-row"><div><strong data-no-translate>${stock_name}</strong><p>${parts.join(' · ')}</p>
    <small>${dateTime(create_time)}</small></div>${raw(hasValue && html`<b>${idr(total_value)}</b>`)}</div>`;
}

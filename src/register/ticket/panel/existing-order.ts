/*
 * Draws the read-only part of a ticket that adds to a placed bill: a header with count and total,
 * the bill's lines, its promotions and, where allowed, the buttons that act on the bill. The
 * amounts come from the order itself and not from the ticket's own pricing.
 */
import { choicesMarkup } from '../../../shared/catalog/choices-markup';
import { lineOptionCaption } from '../../../shared/catalog/item-names';
import { sum } from '../../../shared/money/money';
import { html, type Markup, raw } from '../../../shared/page/html';
import { countOf } from '../../../shared/quantity';
import type { AppliedPromotion, Order, OrderLine, PosData } from '../../../shared/records';
import { can } from '../../../shell/permissions';
import { tr } from '../../../shell/texts/language';
import { idr, number, stockNumber } from '../../../shell/texts/money-text';
import { offline } from '../../../subsystems';
import { placedOrderItemsShortcut } from '../../workspace/bill/editable-items';
import { lineName } from './ticket-lines';

/** The placed bill that the ticket adds to: what it has is only shown. */
export function existingOrder(order: Order, data: PosData): Markup {
  const lines = order.lines ?? [];
  // Adds up the lines' quantities, not the lines: one of 2 and one of 3 show as 5 items.
  const count = number(sum(lines.map(countOf)));
  // Promotions count as rows too, so the text for an empty bill appears only when there are
  // neither lines nor promotions.
  const rows = [...lines.map(line => placedLine(line, data)), ...(order.promotions ?? []).map(promotionLine)];
  return html`<section class="existing-order">
    <header>
      <div><h3>${tr(`Existing order · ${count} item(s)`)}</h3><small>${tr('Already placed · read only')}</small></div>
      <b class="figure">${idr(order.grand_total)}</b>
    </header>
    ${raw(rows.length ? rows : html`<p class="quiet">${tr('No existing items found.')}</p>`)}
    ${raw(orderControls(order))}
  </section>`;
}

function placedLine(line: OrderLine, data: PosData): Markup {
  const toppings = (line.toppings ?? []).map(({ name, topping_name }) => name ?? topping_name);
  // Missing parts are filtered out before joining, so no separator is left over: "Large", no
  // variant, two toppings and no note become "Large · Cheese, Egg".
  const details = [lineOptionCaption(line), line.variant_name, toppings.join(', '), line.notes];
  const { item_name: name, item_id, combo_id, quantity, unit_price } = line;
  // A line total of 0 is shown as it is; only a missing one is worked out, such as 3 × 12,000 =
  // 36,000.
  return html`<div class="placed-line">
    <span>${raw(lineName({ name, item_id, combo_id }, data))}<small data-no-translate>${raw(choicesMarkup(details.filter(Boolean).join(' · ')))}</small></span>
    <span>× ${stockNumber(countOf(line))}</span>
    <b class="figure">${idr(line.line_total ?? unit_price * quantity)}</b>
  </div>`;
}

/** What it takes off is in no line's amount. */
function promotionLine({ name, discount_amount }: AppliedPromotion): Markup {
  // The empty middle cell stands where a line has its quantity, so both kinds of row have three
  // cells. The minus sign is put in front here, so the amount has to come in positive.
  return html`<div class="placed-line">
    <span class="quiet" data-no-translate>${name}</span>
    <span></span>
    <b class="figure">−${idr(discount_amount)}</b>
  </div>`;
}

/**
 * A bill made on the device has a negative id and gets its buttons only while local-first work is
 * enabled. An id of 0 gets none, nor does a cashier who may not update orders.
 */
function orderControls(order: Order): Markup | null {
  const known = order.id > 0 || (order.id < 0 && offline.localFirstEnabled());
  if (!known || !can('orders', 'update')) return null;
  return html`<footer>
    <button type="button" class="button danger" data-cancel-order="${order.id}" title="${tr('Admin approval')}">${tr('Cancel order')}</button>
    ${raw(placedOrderItemsShortcut(order))}
    <button type="button" class="button" data-pos-table-order="${order.id}">${tr('Open bill')}</button>
  </footer>`;
}

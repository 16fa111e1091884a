import { html, type Markup, raw } from '../../../shared/page/html';
import type { Channel, Order, PosData } from '../../../shared/records';
import { sameId } from '../../../shared/row-by-id';
import { givenName } from '../../../shared/texts/given-names';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { idr, number } from '../../../shell/texts/money-text';
import { channelName } from '../../../shell/texts/name-text';
import { cashierBoardUnpaidOrders } from '../../ticket/placed-order-rules';

const THREE_DAYS = 72 * 60 * 60 * 1000;

/** Unpaid orders as cards, the longest waiting first. What people forgot long ago is folded away. */
export function cashierOpenOrderBoard(
  data: Pick<PosData, 'orders'>,
  unplaced: Markup | null,
  channel: Channel | '',
): Markup {
  const orders = cashierBoardUnpaidOrders(data, channel).sort(
    (one, other) => (one.create_time || 0) - (other.create_time || 0) || one.id - other.id,
  );
  const limit = Date.now() - THREE_DAYS;
  const isOld = ({ create_time }: Order) => create_time > 0 && create_time < limit;
  const old = orders.filter(isOld);
  const recent = orders.filter(order => !isOld(order));
  const none = html`<p class="empty">${tr('No unpaid orders')}</p>`;
  return html`<section class="card open-order-board">
    <header class="open-order-head"><h2>${tr('Open orders')}</h2><span class="badge">${number(orders.length)}</span></header>
    <div class="open-order-scroll">
      ${raw(unplaced)}
      ${raw((recent.length > 0 || !orders.length) && html`<div class="open-order-grid">${raw(recent.length ? recent.map(orderCard) : none)}</div>`)}
      ${raw(old.length > 0 && olderOrders(old))}
    </div>
  </section>`;
}

function olderOrders(orders: Order[]): Markup {
  const open = sameId(state.cashierOlderOrdersOpen, state.storeId) && html` open`;
  return html`<details class="older-orders" data-cashier-older-orders="${state.storeId}"${raw(open)}>
    <summary><span>${tr('Orders older than 3 days')}</span> <span class="badge">${number(orders.length)}</span></summary>
    <div class="open-order-grid">${raw(orders.map(orderCard))}</div>
  </details>`;
}

function orderCard(order: Order): Markup {
  const { id, order_number, paid_total, sales_type_name, channel } = order;
  const selected = Number(state.cashierTableOrder?.id) === id;
  const paid = Number(paid_total) > 0;
  return html`<button type="button" class="open-order${selected && ' selected'}" data-pos-table-order="${id}" aria-label="${order_number} · ${tr('Unpaid')}"${raw(selected && html` aria-current="true"`)}>
    <strong data-no-translate>${order_number}</strong>
    <span class="badge cashier-table-state${paid && ' accent'}">${tr(paid ? 'Partially paid' : 'Unpaid')}</span>
    <span class="quiet">${raw(sales_type_name ? givenName(sales_type_name) : html`${channelName(channel || 'dine_in')}`)}</span>
    <span class="open-order-due"><b class="figure">${idr(amountDue(order))}</b> ${tr('due')}</span>
  </button>`;
}

export function amountDue({ grand_total, paid_total }: Order): number {
  return Math.max(0, Number(grand_total) - Number(paid_total || 0));
}

/*
 * Draws the rail beside the orders: a search field and the filter buttons, with the sales types
 * listed under their group. `group` picks the types for a heading, and `filter` draws each filter
 * button, marking the one whose value equals `state.cashierOrderFilter`. Nothing here reacts to
 * presses; the buttons only carry their value in a data attribute.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import type { PosData } from '../../../shared/records';
import { rowById } from '../../../shared/row-by-id';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { controlIcon } from '../../frame/control-icons';
import { type OrderChannel, salesTypeFilter } from './order-channels';

/**
 * The first of each pair is the filter's value, compared with an order's channel; the second is
 * translated for the button.
 */
const GROUPS = [
  ['dine_in', 'Dine In'],
  ['pickup', 'Take Away'],
  ['delivery', 'Delivery'],
] as const;

/** Sales types that say no more than the heading of their group. */
const NAMED_AS_GROUP = ['dine in', 'take away', 'takeaway', 'delivery', 'pick up', 'pickup'];

/** Search, and the ways in which orders are served. */
export function ordersRail(data: PosData, channels: OrderChannel[]): Markup {
  const search = tr('Search orders');
  return html`<nav class="upright-tabs orders-rail">
    <label class="field">${raw(controlIcon('search'))}<input id="cashier-order-search" type="search" aria-label="${search}" placeholder="${tr('Search')}" autocomplete="off"></label>
    ${raw(filter('all', tr('All')))}
    ${raw(GROUPS.map(([channel, name]) => group(channel, name, data, channels)))}
    <button type="button" data-imported-order-requests="all">${tr('Imported requests')}</button>
    ${raw(filter('open', tr('Open')))}
    ${raw(filter('paid', tr('Paid')))}
  </nav>`;
}

function group(channel: string, name: string, { salesTypes }: PosData, channels: OrderChannel[]): Markup {
  // The channel in the register's data goes before the one noted with the type. Under "Delivery",
  // a type called "Delivery" gets no button, while "Catering" does.
  const own = channels.filter(
    ({ id, name, channel: noted }) =>
      (rowById(salesTypes, id)?.channel ?? noted) === channel && !NAMED_AS_GROUP.includes(name.toLowerCase()),
  );
  return html`${raw(filter(channel, tr(name)))}
    ${raw(own.map(({ id, name }) => filter(salesTypeFilter(id), `− ${name}`)))}`;
}

function filter(value: string, text: string): Markup {
  const active = value === state.cashierOrderFilter;
  return html`<button type="button" data-no-translate data-pos-order-filter="${value}"
    ${raw(active && html`class="active" aria-current="true"`)}>${text}</button>`;
}

/*
 * Draws an order as a ticket: heading, tags, memo, lines with their combo parts, legend, sum and
 * tool buttons. It returns markup and binds nothing; the layout later finds the buttons by their
 * data-checkout attributes and gives them their handlers. Texts and formats are settled once at
 * the top and handed down to the row functions. What people have typed, such as names and notes,
 * is marked as not to be translated.
 */
import { choicesMarkup } from '../../../shared/catalog/choices-markup';
import { lineOptionCaption } from '../../../shared/catalog/item-names';
import { sum } from '../../../shared/money/money';
import { idr } from '../../../shared/money/rupiah';
import { html, type Markup, raw } from '../../../shared/page/html';
import { lineAmount } from '../../../shared/prices/line-amount';
import { countOf, quantity } from '../../../shared/quantity';
import type { Channel, Order, OrderComboItem, OrderLine, OrderTopping } from '../../../shared/records';
import { givenName } from '../../../shared/texts/given-names';
import type { CheckoutReferenceContext } from './checkout-context';

type TicketOptions = Partial<
  Pick<CheckoutReferenceContext, 'tr' | 'idr' | 'number' | 'dateTime' | 'staff' | 'storeName' | 'icon' | 'lineName'>
>;

const CHANNELS: Record<Channel, string> = { dine_in: 'Dine In', pickup: 'Take Away', delivery: 'Delivery' };

/** The bill as the order ticket that everybody knows, with what can be done about it. */
export function ticket(order: Order, options: TicketOptions = {}): Markup {
  // The caller's options are spread last and win over the defaults. A key that is present but
  // undefined wins too, so an option without a value has to be left out altogether.
  const texts = {
    tr: (text: string) => text,
    idr,
    number: String,
    dateTime: String,
    staff: '',
    storeName: 'Kuvo POS',
    lineName: nameOf,
    ...options,
  };
  const { tr, icon, dateTime, staff, storeName } = texts;
  const { channel } = order;
  // The table's name comes before the sales type; with neither, the tag falls back to the
  // channel's label.
  const place = order.table_name || order.sales_type_name;
  const tag = (name: string, text: Markup) => html`<span class="badge">${raw(icon?.(name))}${raw(text)}</span>`;
  const own = (text: string | number) => html`<span data-no-translate>${text}</span>`;
  const channelIcon = channel === 'dine_in' ? 'table' : channel === 'delivery' ? 'delivery' : 'pickup';
  // A guest count of zero or none is shown as 1. Combo parts follow their line as list items of
  // their own, yet the item count at the foot adds up the lines alone.
  return html`<header class="bill-ticket-identity">
      ${raw(icon?.('store'))}
      <div><h2 data-no-translate>${order.order_number} [${storeName}]</h2><time>${dateTime(order.create_time)}</time></div>
      <button type="button" class="button icon-only" data-checkout-member aria-label="${tr('Member')}">${raw(icon?.('member'))}</button>
    </header>
    <p class="ticket-meta">
      ${raw(tag(channelIcon, place ? givenName(place) : html`${tr(CHANNELS[channel] ?? 'Order')}`))}
      ${raw(tag('guests', own(order.guest_count || 1)))}
      ${raw(tag('cashier', own(staff)))}
    </p>
    <p class="bill-ticket-memo">${raw(icon?.('memo'))}${raw(order.notes ? own(order.notes) : html`<span>${tr('Memo')}</span>`)}</p>
    <ul class="bill-ticket-lines">${raw(order.lines.flatMap(line => [lineRow(line, texts), ...(line.combo_items ?? []).map(componentRow)]))}</ul>
    ${raw(legend(tr))}
    <footer class="bill-ticket-sum">
      <span><strong>${texts.number(quantity(sum(order.lines.map(countOf))))}</strong> ${tr('Item(s)')}</span>
      <strong>${texts.idr(order.subtotal)}</strong>
    </footer>
    <nav class="bill-ticket-tools">${raw(TOOLS.map(([name, label, shape]) => tool(name, tr(label), icon?.(shape))))}
      <button type="button" class="button" data-checkout-place disabled aria-disabled="true">${tr('Order')}</button></nav>`;
}

/**
 * The first entry of each tool ends up in its data-checkout attribute, by which the layout looks
 * the button up. Renaming one here means renaming it there, or the lookup finds nothing to bind.
 */
const TOOLS = [
  ['new', 'New', 'plus'],
  ['edit', 'Edit', 'edit'],
  ['pickup', 'Pick-up order', 'pickup-order'],
  ['print', 'Print', 'print'],
] as const;

function tool(name: string, label: string, mark: Markup | undefined): Markup {
  const target = html` data-checkout-${name}`;
  return html`<button type="button" class="button"${raw(target)}>${raw(mark)}<span>${label}</span></button>`;
}

type LineTexts = Required<Pick<TicketOptions, 'tr' | 'idr' | 'number' | 'lineName'>>;

function lineRow(line: OrderLine, { tr, idr, number, lineName }: LineTexts): Markup {
  const { variant_name, toppings, notes, kitchen_hold } = line;
  // Empty parts drop out later, so a line with toppings and a note reads "2× Keju + Boba · cepat".
  const detail = [lineOptionCaption(line), variant_name, (toppings ?? []).map(toppingText).join(' + '), notes];
  // These flags can be numbers, so they are turned into true or false before they decide whether a
  // badge is drawn.
  const badges = [
    [line.is_gift, 'Gift'],
    [line.is_takeaway, 'Take Away'],
    [kitchen_hold, 'Hold'],
  ] as const;
  return html`<li>
    <span class="line-mark ${kitchen_hold ? 'held' : 'placed'}">${kitchen_hold ? '●' : '✓'}</span>
    <div>${raw(lineName(line))}
      ${raw(badges.map(([on, label]) => !!on && html`<span class="badge">${tr(label)}</span>`))}
      ${raw(detailText(detail))}</div>
    <span class="figure">${number(countOf(line))}</span>
    <span class="figure">${idr(amountOf(line))}</span>
  </li>`;
}

function nameOf({ item_name, name }: OrderLine & { name?: string }): Markup {
  return html`<strong data-no-translate>${item_name || name || ''}</strong>`;
}

/**
 * Gives false when nothing is left to say, so that no empty element is drawn under the name.
 */
function detailText(parts: (string | null | undefined)[]): Markup | false {
  const text = parts.filter(Boolean).join(' · ');
  return !!text && html`<small data-no-translate>${raw(choicesMarkup(text))}</small>`;
}

function toppingText({ quantity = 1, topping_name, name }: OrderTopping): string {
  return `${quantity > 1 ? `${quantity}× ` : ''}${topping_name || name}`;
}

/**
 * The gift check comes first, because a gift still carries its price: 5.000 on the line, 0 on the
 * ticket. A line without a unit price shows its recorded total; the others are worked out from
 * price and quantity.
 */
function amountOf(line: OrderLine): number {
  if (line.is_gift) return 0;
  return line.unit_price == null ? line.line_total : lineAmount(line);
}

/**
 * A part has a quantity but no amount, since the price stands on the combo's own line. The option
 * joins the name, as in "Nasi / Besar"; variant and notes go beneath.
 */
function componentRow(item: OrderComboItem): Markup {
  const { item_name, variant_name, notes, quantity } = item;
  const name = [item_name, lineOptionCaption(item)].filter(Boolean).join(' / ');
  return html`<li class="component"><div><span data-no-translate>└ ${name}</span>
    ${raw(detailText([variant_name, notes]))}</div><span class="figure">${quantity}</span></li>`;
}

/** What the marks of all tickets mean. */
function legend(tr: (text: string) => string): Markup {
  // Three of the four marks are the same dot, so the class is what tells them apart. "placed" and
  // "held" must match the classes that the lines use.
  const marks = [
    ['', '●', 'Pending'],
    ['placed', '✓', 'Placed'],
    ['held', '●', 'Hold'],
    ['picked-up', '●', 'Picked up'],
  ] as const;
  return html`<div class="ticket-legend">${raw(marks.map(([kind, mark, label]) => html`<span><i class="line-mark ${kind}">${mark}</i>${tr(label)}</span>`))}</div>`;
}

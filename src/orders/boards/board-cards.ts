/*
 * Composes the card of one order for the kitchen or the delivery board. orderCard picks the
 * content by board and adds the button for the next step, if the status has one. The card leaves
 * its age blank; minutesSince, isLate and ageText work out from the order's time what belongs
 * there and whether the card counts as late. Everything is computed from the arguments, so the
 * same order and state give the same markup.
 */
import { MapPin } from 'lucide';
import { covers } from '../../shared/money/money';
import { idr } from '../../shared/money/rupiah';
import { html, type Markup, raw } from '../../shared/page/html';
import { icon } from '../../shared/page/icon';
import { everyPart, type NamedPart } from '../../shared/page/patch';
import { quantityText } from '../../shared/quantity';
import { orderNumber } from '../../shared/texts/order-number';
import { type BoardOrder, type Delivery, type KitchenOrder, stepOf } from './board-orders';
import { type BoardLanguage, type BoardName, copy, label, short } from './board-texts';

const MINUTE_MS = 60_000;
const LATE_AFTER_MINUTES = 20;

/** How a card is drawn: its age is written in afterwards, so that a minute more draws nothing anew. */
export interface CardState {
  board: BoardName;
  language: BoardLanguage;
  /** A press is on its way to the service. */
  busy: boolean;
  /**
   * Unlike the age, this is part of the markup, as a class, so a card has to be drawn again when
   * it turns late.
   */
  late: boolean;
  /**
   * The start of the map link. deliveryContent appends "?api=1&query=…", so it must not bring a
   * query of its own.
   */
  mapSearch: string;
}

export function minutesSince({ create_time }: BoardOrder, now = Date.now()): number {
  // Whole minutes, rounded down: 119,999 ms give 1. An order that seems to lie in the future,
  // because the clocks differ, gives 0, and so does a missing time, whose NaN passes through
  // Math.max and is caught by `|| 0`.
  return Math.max(0, Math.floor((now - create_time) / MINUTE_MS)) || 0;
}

/**
 * The limit itself counts: 19 minutes are not late, 20 are.
 */
export const isLate = (minutes: number): boolean => minutes >= LATE_AFTER_MINUTES;

export function ageText(language: BoardLanguage, minutes: number): string {
  return minutes < 1 ? short(language, 'justNow') : `${minutes} ${short(language, 'minutes')}`;
}

export function orderCard(order: BoardOrder, state: CardState, named: NamedPart = everyPart): Markup {
  // The casts check nothing: the board in the state must be the one that the order was read for.
  // Only the kitchen's content makes use of `named`.
  const content =
    state.board === 'kitchen'
      ? kitchenContent(order as KitchenOrder, state, named)
      : deliveryContent(order as Delivery, state);
  // cardGrid looks for `data-order` to find the order that a pressed button belongs to.
  return html`<article class="card board-order${state.late ? ' late' : ''}" data-order="${order.id}" data-status="${order.status}">${raw(content)}${raw(stepButton(order, state))}</article>`;
}

function stepButton(order: BoardOrder, { board, language, busy }: CardState): Markup | undefined {
  // A status with no way on gives no step, and then the card has no button.
  const step = stepOf(board, order);
  // While a press is under way the button is disabled, so the same step can't be pressed twice.
  const waiting = busy ? html` disabled aria-busy="true"` : undefined;
  return (
    step &&
    html`<button type="button" class="button" data-next="${step.next}"${raw(waiting)}>${copy(language, step.copy)}</button>`
  );
}

/** A browser that translates pages would put a text of its own in place of the one that is written anew each minute. */
const AGE = html`<span class="age" translate="no"> </span>`;

function kitchenContent(order: KitchenOrder, { language }: CardState, named: NamedPart): Markup {
  const { table_name, channel, status, lines, notes } = order;
  // These `notes` belong to the line and hide the order's own of the same name, which are drawn
  // once below all the lines.
  const rows = lines.map(({ quantity, item_name, variant_name, toppings, ingredients, notes }) => {
    const extras = toppings?.map(({ quantity, name }) => `${quantity}× ${name}`);
    const parts = ingredients?.map(({ name, quantity, unit }) => `${name} ${quantity}${unit}`);
    return html`<li><b>${quantityText(quantity)}×</b><div><strong>${item_name}</strong>${raw([
      variant_name && html`<p><span class="unseen"> · </span>${raw(unbroken(variant_name))}</p>`,
      list(copy(language, 'toppings'), extras),
      list(copy(language, 'ingredients'), parts, 'ingredients'),
      note(notes),
    ])}</div></li>`;
  });
  // An order without a table shows its channel instead. The list of lines goes through `named`, so
  // that a redraw can treat it as a part of its own.
  return html`<header class="order-head"><h2>${raw(orderNumber(order.order_number))}</h2><span class="order-status">${label(language, status)}</span><p>${table_name || label(language, channel)} · ${raw(AGE)}</p></header>${raw(named('lines', html`<ul class="order-lines">${raw(rows)}</ul>`))}${raw(note(notes))}`;
}

function list(name: string, entries: string[] | undefined, className = 'toppings'): Markup | undefined {
  // Without entries the name is left out too, so no "Toppings:" stands alone.
  return entries?.length ? html`<p class="${className}">${name}: ${raw(unbroken(entries.join(', ')))}</p>` : undefined;
}

/** What belongs together stays on one line: "Reguler," "Gula: Normal ·" "Es: Sedikit es". */
function unbroken(text: string): Markup[] {
  // Breaks only where a space follows the comma or dot: "Reguler, Gula: Normal" gives "Reguler,"
  // and "Gula: Normal", while "1,5" stays whole.
  const parts = text.replace(/([,·]) /g, '$1\n').split('\n');
  // The space goes between the spans, not into them, so that a line can wrap there.
  return parts.map((part, index) => html`${index ? ' ' : ''}<span>${part}</span>`);
}

function note(text: string | undefined): Markup | undefined {
  return text ? html`<p class="order-note"><mark>${text}</mark></p>` : undefined;
}

/** Nobody types a number anew at a stranger's door. */
function phone(number = ''): Markup | undefined {
  // Keeps plus signs and digits for the link: "+62 812-3456" dials "+628123456" but is shown as
  // written. A text without either gives no link, and the card says that there is no phone.
  const digits = number.replace(/[^+\d]/g, '');
  return digits ? html`<a class="order-phone" href="tel:${digits}">${number}</a>` : undefined;
}

function deliveryContent(order: Delivery, { language, mapSearch }: CardState): Markup {
  const { customer_name, customer_phone, delivery_address, city, province, postal_code, latitude, longitude } = order;
  const { paid_total, grand_total } = order;
  // Missing parts are dropped before joining, so no stray commas appear; with none at all the text
  // is empty and its element is left out.
  const place = [city, province, postal_code].filter(Boolean).join(', ');
  // `Number.isFinite` turns away null and undefined but accepts 0, which is a valid coordinate
  // that a plain truth test would lose.
  const hasPin = Number.isFinite(latitude) && Number.isFinite(longitude);
  const pin = hasPin && `${mapSearch}?api=1&query=${latitude},${longitude}`;
  const payment = html`${idr(paid_total)} / ${idr(grand_total)}`;
  // A missing amount counts as 0 here. The payment is marked as long as what was paid doesn't
  // cover the total.
  const isOpen = !covers(Number(paid_total || 0), Number(grand_total || 0));
  return html`<header class="order-head"><h2>${raw(orderNumber(order.order_number))}</h2><p>${raw(AGE)} · ${label(language, order.status)}</p></header>
    <div class="order-to"><strong>${customer_name}</strong>${raw(phone(customer_phone) ?? html`<span>${short(language, 'noPhone')}</span>`)}
      <p>${delivery_address}${raw(place && html`<small>${place}</small>`)}</p>
      ${raw(pin && html`<a href="${pin}" target="_blank" rel="noopener noreferrer">${raw(icon(MapPin))}${short(language, 'openPin')}</a>`)}</div>
    <p class="order-payment">${short(language, 'payment')} <b>${raw(isOpen ? html`<mark>${raw(payment)}</mark>` : payment)}</b></p>`;
}

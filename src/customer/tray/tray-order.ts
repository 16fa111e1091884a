/*
 * Builds the parts of the tray that describe the order: how and where it is served, the cart's
 * lines and the estimated sums. Everything is read from the shared state and the cart at the
 * moment of the call, and nothing here changes them. The wording of an order type comes from one
 * table, with entries of its own for having no channel. Each cart line is checked against the
 * current menu as it is drawn, so a dish that has gone since it was chosen gets a badge and
 * perhaps a way to choose again.
 */
import { Trash2 } from 'lucide';
import { money } from '../../shared/money/money';
import { idr } from '../../shared/money/rupiah';
import { html, type Markup, raw } from '../../shared/page/html';
import { icon } from '../../shared/page/icon';
import type { Channel, GuestCartLine } from '../../shared/records';
import {
  type AppliedCharge,
  cartLineMeta,
  cartLineMinimum,
  comboOf,
  guestCartTotals,
  itemOf,
} from '../cart/guest-cart';
import { isIncomplete, isSoldOut } from '../catalog/product-card';
import { amount } from '../frame/language';
import { state } from '../frame/menu-state';
import { availableOrderChannels, lostPlace, onlineOrderChannel } from '../frame/order-channels';
import { visit } from '../frame/visit';
import { isOffered } from '../table-switch/cart-at-table';
import { checkoutDeliveryFee } from './checkout-total';

const UNAVAILABLE = 'Online ordering is unavailable for this outlet. Please contact the store.';
const SCAN_TABLE = 'Dining in? Scan your table QR code.';
const IS_PACKED =
  'Your open bill is for takeaway, so this is packed. To order to your table, pay that bill first or ask the cashier to move it here.';
/**
 * Also the key that `orderText` looks up, in two places, so changing the words here can lose their
 * replacement there.
 */
const PAID_BY_MEMBERS = 'Delivery requires membership and payment with member balance or points.';

/** A text that the ways to order have words of their own for. */
export function orderText(english: string): string {
  // Falls back to the English text both when the global is absent and when it answers null or
  // undefined; an empty answer is kept.
  return globalThis.NalvoCustomerOnlineOrder?.text(english) ?? english;
}

/**
 * `trayKind` uses the small text, `customerCheckoutContext` the other two. The last two entries
 * need no description, because `noChannelText` is shown in its place when there is no channel.
 */
const TYPES: Record<Channel | 'none' | 'lost', [small: string, title: string, description: string]> = {
  dine_in: ['Dine In', 'Dine In', 'Eat at the outlet'],
  pickup: ['Takeaway / Pickup', 'Takeaway / Pickup', 'Collect at the outlet'],
  delivery: ['Delivery order', 'Delivery', 'Send to your address'],
  none: ['Menu only', 'Menu only', ''],
  lost: ['Table not assigned', 'Table not assigned', ''],
};

/**
 * `lostPlace` is asked only when there is no channel; a known channel always wins.
 */
const typeOf = (channel: Channel | null) => TYPES[channel ?? (lostPlace() ? 'lost' : 'none')];

export function trayKind(channel: Channel | null): Markup {
  return html`${typeOf(channel)[0]}`;
}

export function trayPayment(channel: Channel | null): Markup {
  return html`${orderText(channel === 'delivery' ? PAID_BY_MEMBERS : 'Pay at outlet')}`;
}

export function isSeated(): boolean {
  return !!(state.data!.table || state.data!.guest_qr_session);
}

/** Guests without a table can still sit down and scan its code. */
function mayScan(channel: Channel | null): boolean {
  // An open or unpaid bill, a waiting request or preview mode each rule out a new table.
  const isFree = !state.addToOrder && !state.unpaidOrder && !state.pendingRequest && !visit.previewMode;
  // Only an explicit false turns dining in off; a missing setting counts as on.
  return channel !== 'dine_in' && !isSeated() && isFree && state.data!.ordering_rules.dine_in_enabled !== false;
}

/** What helps where nothing can be ordered. */
export function noChannelText(): string {
  // The order matters: a lost place has its own explanation, then comes the hint to scan, and the
  // advice to contact the store is left for when neither applies.
  return lostPlace() ?? (mayScan(null) ? SCAN_TABLE : UNAVAILABLE);
}

/** A bill goes where it was begun, or moved to, whichever code was scanned since. */
function tableOfOrder(): { name?: string | null | undefined; group?: string | null | undefined } {
  const { table, table_group } = state.data!;
  const { table_name, table_group_name } = state.addToOrder ?? {};
  // Name and group come from the same source, so a bill's table is never shown with the group of a
  // table scanned later.
  if (table_name) return { name: table_name, group: table_group_name };
  // `||` and not `??`, so that an empty name also gives way to the code.
  return { name: table?.name || table?.code, group: table_group?.name };
}

/** How the order reaches the guest. */
export function customerCheckoutContext(channel: Channel | null): Markup {
  const [, title, description] = typeOf(channel);
  const { name, group } = tableOfOrder();
  const place = name
    ? html`<dd><span data-no-translate>${name}</span><small data-no-translate>${group}</small></dd>`
    : html`<dd>Table not assigned<small>Ask the cashier to assign your table.</small></dd>`;
  // A seated guest with pickup or delivery reads why the order is packed. Without a seat, pickup
  // gets the hint to scan, while delivery and dine_in get none.
  const hint = isSeated() && channel && channel !== 'dine_in' ? IS_PACKED : channel === 'pickup' && SCAN_TABLE;
  return html`<section class="order-details" aria-label="Order details">
    <dl>
      <div><dt>Order type</dt><dd>${title}<small>${channel ? description : noChannelText()}</small></dd></div>
      ${raw(channel === 'dine_in' && html`<div><dt>Table</dt>${raw(place)}</div>`)}
    </dl>
    ${raw(hint && html`<p class="quiet">${hint}</p>`)}
    ${raw(mayScan(channel) && html`<button type="button" class="button" data-tray="scan">Scan table QR</button>`)}
  </section>`;
}

export function additionNote(): Markup | false {
  const { addToOrder } = state;
  if (!addToOrder) return false;
  return html`<p class="note"><span><span>Adding to existing order</span>: <b data-no-translate>${addToOrder.order_number}</b>.</span>
    <span>Additional items will be sent to the cashier for this bill.</span></p>`;
}

/** Only where there is something to choose. */
export function orderMethods(channel: Channel | null): Markup | false {
  const offered = availableOrderChannels();
  // One channel alone is normally no choice, so two are needed; after a lost place one is enough.
  // With only pickup on offer, 1 < 2 hides the section, but 1 < 1 doesn't. With none on offer it
  // stays hidden.
  if (state.addToOrder || offered.length < (lostPlace() ? 1 : 2)) return false;
  const method = (name: Channel, label: string, note: string) =>
    html`<button type="button" class="button" data-tray="method" data-method="${name}" aria-pressed="${String(channel === name)}"><b>${orderText(label)}</b><small>${orderText(note)}</small></button>`;
  return html`<section class="order-methods" role="group" aria-label="Order method">
    <h3>Order method</h3>
    ${raw(offered.includes('pickup') && method('pickup', 'Pickup at outlet', 'Pay at outlet'))}
    ${raw(offered.includes('delivery') && method('delivery', 'Delivery', PAID_BY_MEMBERS))}
  </section>`;
}

export function trayLines(): Markup {
  // `map` hands over each line's index, which ends up in the buttons. The indexes hold only while
  // the cart keeps its order, so the list must be drawn again after a line is removed.
  return html`<ul class="tray-lines">${raw(state.cart.map(trayLine))}</ul>`;
}

function trayLine(line: GuestCartLine, index: number): Markup {
  // At the minimum, one step down removes the line: with a minimum of 2, a quantity of 3 shows the
  // minus and 2 shows the bin.
  const isLast = line.quantity <= cartLineMinimum(line);
  const lack = lackOf(line);
  // Whoever reads what is missing can have the same without it.
  const missing = missingToppings(line);
  // Shown only inside the badge, so names of missing toppings never appear without a reason before
  // them.
  const named = !!missing && html` · <span data-no-translate>${missing}</span>`;
  const badge = lack && html`<span class="badge bad"><span>${lack}</span>${raw(named)}</span> `;
  return html`<li>
    <span class="stepper"><button type="button" data-dec="${index}" aria-label="${isLast ? 'Remove item' : 'Decrease quantity'}">${raw(isLast ? icon(Trash2) : html`−`)}</button>
      <b>${amount(line.quantity)}</b><button type="button" data-inc="${index}" aria-label="Increase quantity">+</button></span>
    <b data-no-translate>${line.name}</b><small>${raw(badge)}${cartLineMeta(line)}</small><strong>${idr(money(line.unitPrice * line.quantity))}</strong>
    ${raw(lack && isLeftOtherwise(line) && html`<button type="button" class="button" data-again="${index}">Choose again</button>`)}</li>`;
}

/** Only what was chosen is missing, not the dish itself. */
function isLeftOtherwise(line: GuestCartLine): boolean {
  // A combo is judged by whether it can still be completed, a single dish by whether it is on the
  // menu and not sold out.
  const [combo, item] = [comboOf(line), itemOf(line)];
  const isLeft = combo ? !isIncomplete(combo) : !!item && !isSoldOut(item);
  // A copy without any choices, so the cart's own line stays as it is. If the bare dish passes the
  // same check that the full line failed, the choices were the cause.
  const plain = { ...line, combo_selections: [], option_id: null, variant_ids: [], variant_id: null, toppings: [] };
  return isLeft && isOffered(plain, state.data!, onlineOrderChannel());
}

function missingToppings(line: GuestCartLine): string {
  const item = itemOf(line);
  const isThere = (id: number) => !!item?.toppings?.some(topping => topping.id === id);
  // Empty when the dish itself is gone or sold out, since the toppings don't matter then. If 3 and
  // 7 were chosen and the dish now offers only 7, the name of 3 is given.
  const missing = item && !isSoldOut(item) ? line.toppings.filter(({ topping_id }) => !isThere(topping_id)) : [];
  return missing.map(({ name }) => name).join(', ');
}

/** Why a dish can't be had any more since it was chosen. What is marked as sold out leaves the menu. */
function lackOf(line: GuestCartLine): string | false {
  const item = itemOf(line);
  // Asked without a channel first: what fails here can't be had in any case. Only a line that
  // passes and then fails for the current channel is called unavailable, so swapping the checks
  // would give the wrong reason.
  if ((item && isSoldOut(item)) || !isOffered(line, state.data!, null)) return 'Sold out';
  return !isOffered(line, state.data!, onlineOrderChannel()) && 'Unavailable';
}

export function traySums(channel: Channel | null): Markup {
  const { subtotal, fees, tips, feeBreakdown, includedTaxTotal } = guestCartTotals();
  const row = (label: string, total: number) => html`<div><dt>${label}</dt><dd>${idr(total)}</dd></div>`;
  // The charges between subtotal and fees are a breakdown. Included tax is shown as a negative
  // figure, 1000 as -1000, to set it apart from charges that are added.
  return html`<dl class="sums">
    ${raw(row('Estimated subtotal', subtotal))}
    ${raw(feeBreakdown.map(chargeRow))}
    ${raw(includedTaxTotal > 0 && html`<div class="part"><dt>Tax included in prices</dt><dd>${idr(-includedTaxTotal)}</dd></div>`)}
    ${raw(row('Estimated tax & fees', fees))}
    ${raw(channel === 'delivery' && html`<div><dt>Delivery fee</dt><dd data-delivery-fee>${idr(checkoutDeliveryFee())}</dd></div>`)}
    ${raw(tips !== 0 && row('Configured tips', tips))}
  </dl>`;
}

/**
 * Here `amount` is the charge's own figure and hides the imported function of that name.
 */
function chargeRow({ name, fee_type, item_bound, amount }: AppliedCharge): Markup {
  const kinds = [!!item_bound && html` · <span>item fee</span>`, fee_type === 'tip' && html` · <span>tip</span>`];
  // "Table surcharge" is the one name left open to translation; all others are shown as they were
  // entered.
  return html`<div class="part"><dt><span${name !== 'Table surcharge' && ' data-no-translate'}>${name}</span>${raw(kinds)}</dt><dd>${idr(amount)}</dd></div>`;
}

/*
 * Draws the whole ticket and keeps the painted one in step with the state. `paintCartPanel` works
 * out the totals once, builds the new markup, patches it into the page and then updates what
 * depends on it: the counts, the header fields, the dock and the customer display. The patch
 * compares named parts with those of the last paint, and other elements by their places, so the
 * ticket must have the same outline each time. All amounts and notices are derived again on each
 * paint; only the last painted cart is remembered, to tell a new ticket from a changed one.
 */
import { balanceDue, sum } from '../../../shared/money/money';
import { draw, html, type Markup, nodesOf, raw } from '../../../shared/page/html';
import { everyPart, type NamedPart, partsAfter, patchNode } from '../../../shared/page/patch';
import type { AppliedPromotion, CartLine, Order, PosData, TicketTotals } from '../../../shared/records';
import { rowById } from '../../../shared/row-by-id';
import { currentStore } from '../../../shell/current-outlet';
import { isPaymentOpen } from '../../../shell/dialogs/dialogs';
import { $, $$ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { tr, trAbout } from '../../../shell/texts/language';
import { idr, number } from '../../../shell/texts/money-text';
import { dateTime } from '../../../shell/texts/store-time';
import { controlIcon } from '../../frame/control-icons';
import { refreshCashierDockAction } from '../../frame/register-dock';
import { posSelectedMenuUnavailable } from '../channel/selected-menu';
import { cashierTicketSalesType } from '../channel/ticket-sales-type';
import { publishCustomerCart } from '../display/customer-display-publishing';
import { endedText } from '../prices/added-to-bill';
import { shownCartTotals } from '../prices/client-ticket-totals';
import { uncheckedText } from '../prices/earned-offers';
import { extendedOrder, ticketMemo } from '../ticket-state';
import { existingOrder } from './existing-order';
import { cashierMemberButton } from './member-button';
import { ticketActions } from './ticket-actions';
import { deliveryFields, fillHeaderFields, hiddenHeaderFields } from './ticket-header-fields';
import { ticketLines } from './ticket-lines';

/** The list of lines that was painted last: another one is another ticket. */
let painted: CartLine[] | null = null;

/** Shows the ticket as it is now, wherever the register has its panel. */
export function paintCartPanel(): void {
  const host = $('#cart-panel');
  const data = state.posData;
  // Other screens have no panel, and before the data is loaded there is nothing to draw. `painted`
  // stays as it was, so the next real paint still compares with the ticket last seen.
  if (!host || !data) return;
  // Null when a line can't be priced. The same value goes to the panel and the customer display,
  // so the two can't differ.
  const totals = shownCartTotals(data);
  patchCashierTicket(host, named => cashierTicket(data, totals, named));
  // Only another list scrolls back to the top. Adding, merging or removing lines keeps the array,
  // and with it the cashier's place in a long ticket.
  if (painted !== state.cart) $('.cashier-ticket-scroll', host)!.scrollTop = 0;
  painted = state.cart;
  // On a phone the ticket is out of sight.
  for (const count of $$('[data-ticket-count]')) count.textContent = ticketCount();
  // Comes after the patch, since the fields it fills may have been drawn just now.
  fillHeaderFields();
  refreshCashierDockAction();
  publishCustomerCart(data, totals);
}

/** Brings the painted ticket up to date and leaves alone what didn't change: people type, scroll and press on it. */
function patchCashierTicket(host: Element, ticketOf: (named: NamedPart) => Markup): void {
  // Anything else in the host, or nothing at all, means there is no ticket to patch, and it is
  // drawn whole.
  const painted = host.firstElementChild?.matches('.cashier-ticket') ? host.firstElementChild : null;
  const parts = partsAfter(painted);
  // The order counts: take the parts of the last paint, build with their `named`, patch, and
  // remember the result for the next time.
  const next = ticketOf(parts.named);
  if (painted) {
    // The open menu stands between parts of the ticket that are compared by their places.
    painted.querySelector('.ticket-operations')?.remove();
    // The button's part may be unchanged and so be left alone by the patch; its state has to be
    // reset by hand.
    painted.querySelector('[aria-expanded="true"]')?.setAttribute('aria-expanded', 'false');
    patchNode(painted, nodesOf(next).firstElementChild!);
  } else draw(host, next);
  parts.remember(host.firstElementChild!);
}

/** The whole ticket. A repaint finds its parts again by their places. */
export function cashierTicket(
  data: PosData,
  totals: TicketTotals | null = shownCartTotals(data),
  named: NamedPart = everyPart,
): Markup {
  const placed = extendedOrder();
  // What was placed and what is new count together: 80,000 and 10,000 make 90,000. Missing totals
  // count as 0.
  const spent = (totals?.subtotal ?? 0) + Number(placed?.subtotal ?? 0);
  return html`<section class="card cashier-ticket">
    ${raw(named('head', ticketHead(data, placed)))}
    ${raw(part(posSelectedMenuUnavailable() && closedMenuNotice(placed)))}
    ${raw(named('meta', ticketMeta(data)))}
    <div class="cashier-ticket-scroll">
      ${raw(part(placed && placedBillNotice(placed)))}
      ${raw(named('memo', memoButton()))}
      ${raw(part(state.cartMeta.channel === 'delivery' && deliveryFields()))}
      ${raw(part(!!data.cashierProfile.behavior.priority_order_memo && memoNotice()))}
      <div class="cashier-ticket-lines${placed && ' adding-to-order'}">
        ${raw(part(state.cartMeta.hold_all_items && pausedNotice()))}
        ${raw(part(placed && html`${raw(existingOrder(placed, data))}${raw(newItemsHead())}`))}
        ${raw(part(html`${raw(ticketLines(data).map((line, place) => named(`line ${place}`, line)))}`))}
      </div>
    </div>
    ${raw(named('legend', legend()))}
    ${raw(part(tableMinimumReminder(data, spent)))}
    ${raw(part(placed && dueRow(placed)))}
    ${raw(part(html`${raw(totals?.endedPromotions?.map(endedNotice))}${raw(totals?.uncheckedPromotions?.map(uncheckedNotice))}`))}
    ${raw(totals ? totalRow(totals, !!placed) : noTotal())}
    ${raw(named('actions', ticketActions(data)))}
    ${raw(named('fields', hiddenHeaderFields(data)))}
  </section>`;
}

/** Something that isn't always there keeps its place while it is away. */
function part(markup: Markup | null | false): Markup {
  // The wrapper is drawn even when it is empty. Without it a notice that appears would shift
  // everything after it, and the patch would compare the memo with a notice.
  return html`<div>${raw(markup)}</div>`;
}

function ticketHead({ members }: PosData, placed: Order | null): Markup {
  const outlet = currentStore()?.name || 'POS';
  // The outlet's name is filled in at `{x}` and isn't part of the text to be translated. For a
  // ticket of its own the number has at least three digits: with the payment open, order 7 reads
  // "007", and otherwise it is "001".
  const title = placed
    ? trAbout(outlet, `Add to ${placed.order_number || `order ${placed.id}`} [{x}]`)
    : `No. ${String((isPaymentOpen() && state.order?.id) || 1).padStart(3, '0')} [${outlet}]`;
  return html`<header class="ticket-head${!!placed && ' adds'}">
    <div data-no-translate><h2>${title}</h2><span class="quiet">${dateTime(Date.now())}</span></div>
    ${raw(cashierMemberButton(rowById(members, state.cartMeta.member_id)))}
  </header>`;
}

/** The order setup knows no other menu for a bill: that is changed on the bill itself. */
function closedMenuNotice(placed: Order | null | undefined): Markup {
  if (placed)
    return html`<div class="ticket-alert" role="alert">
      <b>${tr('Multi-menu unavailable')}</b>
      <p>${tr('This bill keeps its menu, which is closed now. For dishes of another one, open the bill and choose that under "Edit order", "Change".')}</p>
      <button type="button" class="button" data-pos-table-order="${placed.id}">${tr('Open bill')}</button>
    </div>`;
  return html`<div class="ticket-alert" role="alert">
    <b>${tr('Multi-menu unavailable')}</b>
    <p>${tr('Your ticket keeps its selected menu and prices. Return to order setup to choose another menu, or wait for its configured hours.')}</p>
    <a class="button" href="#pos/tables">${tr('Order setup')}</a>
  </div>`;
}

function ticketMeta(data: PosData): Markup {
  const { guest_count } = state.cartMeta;
  return html`<div class="ticket-meta" data-no-translate>
    <span class="badge accent">${raw(controlIcon('tables'))}${cashierTicketSalesType(data)}</span>
    <span class="badge">${raw(controlIcon('guests'))}${guest_count}</span>
    <span class="badge">${raw(controlIcon('person'))}${state.boot?.user.name}</span>
  </div>`;
}

function placedBillNotice(placed: Order): Markup {
  // The balance and not the bill's total: 90,000 with 15,000 paid shows 75,000.
  return html`<div class="ticket-alert calm">
    <b>${tr(`Existing table bill · ${idr(balanceDue(placed))} due`)}</b>
    <p>${tr('The placed items remain visible below. Only new items are editable and printed to the kitchen.')}</p>
  </div>`;
}

function memoButton(): Markup {
  const notes = ticketMemo();
  const caption = notes ? html`<span data-no-translate>${notes}</span>` : html`<span>${tr('Memo')}</span>`;
  return html`<button type="button" class="ticket-memo" data-action="ticket-note">${raw(controlIcon('memo'))}${raw(caption)}</button>`;
}

/** Some outlets want to read the memo before the lines. */
function memoNotice(): Markup | null {
  // An empty memo gives null, which leaves the slot empty instead of showing a heading alone.
  const notes = ticketMemo();
  return notes ? html`<div class="ticket-alert"><b>${tr('Memo')}</b><p data-no-translate>${notes}</p></div>` : null;
}

function pausedNotice(): Markup {
  return html`<div class="ticket-alert" role="status">
    <b>${tr('Ticket paused')}</b>
    <p>${tr('Items and notes stay in this cart. Tap Resume before Place or Checkout.')}</p>
  </div>`;
}

function newItemsHead(): Markup {
  return html`<header class="new-items-head">
    <div><h3>${tr('New items')}</h3><small>${tr('These items will be added to the existing bill.')}</small></div>
    <b>${itemCount()}</b>
  </header>`;
}

function itemCount(): string {
  // Adds up quantities, not lines: a line of 2 and a line of 3 give 5. A bill's placed items
  // aren't in the cart and don't count.
  return number(sum(state.cart.map(({ quantity }) => Number(quantity))));
}

/** What the way to the ticket says of it; nothing while it is empty. */
export function ticketCount(): string {
  return state.cart.length ? itemCount() : '';
}

/** What the signs beside the lines mean. */
function legend(): Markup {
  return html`<div class="ticket-legend">
    <span><i class="line-mark">●</i>${tr('Pending')}</span>
    <span><i class="line-mark placed">✓</i>${tr('Placed')}</span>
    <span><i class="line-mark held">●</i>${tr('Hold')}</span>
    <span><i class="line-mark picked-up">●</i>${tr('Picked up')}</span>
  </div>`;
}

/** What guests at the ticket's table have to spend, and what is still missing. */
function tableMinimumReminder({ tables }: PosData, subtotal: number): Markup | null {
  const { channel, table_id } = state.cartMeta;
  // A table id can remain while the ticket has another channel; a minimum applies only to guests
  // who dine in.
  const table = channel === 'dine_in' ? rowById(tables, table_id) : undefined;
  if (!table?.minimum_spend_enabled) return null;
  const minimum = Number(table.minimum_spend ?? 0);
  // With a minimum of 100,000 and 90,000 spent, 10,000 is missing. At zero or below, the minimum
  // is shown without a remainder.
  const missing = minimum - subtotal;
  return html`<p class="minimum-spend${missing > 0 && ' missing'}">${tr('Minimum spend')}: ${idr(minimum)}${missing > 0 && ` · ${tr('Remaining')}: ${idr(missing)}`}</p>`;
}

/**
 * Takes the place of the total when the totals are null. The dash keeps anyone from reading an old
 * or partial sum as the price.
 */
function noTotal(): Markup {
  return html`<div class="ticket-total" role="alert"><span>${tr('A line is too large to be priced. Correct or remove it.')}</span><strong>—</strong></div>`;
}

/** What the guests owe already, as large as what is new. */
function dueRow(placed: Order): Markup {
  return html`<div class="ticket-due"><span>${tr('Amount due')}</span><strong>${idr(balanceDue(placed))}</strong></div>`;
}

/** Who adds to a bill after an offer's time pays more for the dishes before as well. */
function endedNotice(promotion: AppliedPromotion): Markup {
  return html`<p class="minimum-spend missing" data-no-translate>${endedText(promotion)}</p>`;
}

function uncheckedNotice(promotion: AppliedPromotion): Markup {
  return html`<p class="minimum-spend missing" data-no-translate>${uncheckedText(promotion)}</p>`;
}

/**
 * The sign of the discount picks the words. A discount of 4,000 is shown as a negative amount. One
 * of −4,000, as when an ended offer costs the bill more than the new items save, reads "Rp4.000
 * less discount". At zero neither is shown.
 */
function totalRow({ fees, tips, discount, total }: TicketTotals, adds: boolean): Markup {
  const parts = [
    `${itemCount()}${adds ? ' new' : ''} Item(s)`,
    `incl. ${idr(fees + tips)} fees/tips`,
    discount > 0 && `${idr(-discount)} discount`,
    discount < 0 && `${idr(-discount)} less discount`,
  ];
  // The parts are joined before they are translated, so `tr` gets the whole row as one text with
  // the amounts in it.
  return html`<div class="ticket-total${adds && ' adds'}"><span class="quiet">${tr(parts.filter(Boolean).join(' · '))}</span><strong>${idr(total)}</strong></div>`;
}

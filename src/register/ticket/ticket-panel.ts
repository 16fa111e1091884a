/*
 * Turns the state of the register into the cashier's ticket and puts it into its panel. The markup
 * is built from small functions that only read: the head, the notices, the lines, the total and
 * the actions. Whether a placed bill is being extended decides much of it: the title, the bill's
 * notice, the headings, and what counts towards a table's minimum. The totals are worked out once
 * for each paint and go both to the ticket and to the customer display.
 */
import { html, type Markup, raw } from '../../shared/html';
import { sum } from '../../shared/money';
import type { Order, PosData, TicketTotals } from '../../shared/records';
import { rowById } from '../../shared/row-by-id';
import { currentStore } from '../../shell/current-outlet';
import { $ } from '../../shell/dom';
import { tr } from '../../shell/language';
import { idr, number } from '../../shell/money-text';
import { state } from '../../shell/state';
import { dateTime } from '../../shell/store-time';
import { registerCatalog } from '../../subsystems';
import { controlIcon } from './control-icons';
import { publishCustomerCart } from './customer-display-publishing';
import { existingOrder } from './existing-order';
import { cashierMemberButton } from './member-button';
import { refreshCashierDockAction } from './register-dock';
import { posSelectedMenuUnavailable } from './selected-menu';
import { ticketActions } from './ticket-actions';
import { deliveryFields, fillHeaderFields, hiddenHeaderFields } from './ticket-header-fields';
import { ticketLines } from './ticket-lines';
import { patchCashierTicket } from './ticket-patch';
import { cashierTicketSalesType } from './ticket-sales-type';
import { extendedOrder } from './ticket-state';

/** Shows the ticket as it is now, wherever the register has its panel. */
export function paintCartPanel(): void {
  // Without a panel on the page, or before the data is loaded, nothing happens at all: the
  // customer display isn't published to either.
  const host = $('#cart-panel');
  const data = state.posData;
  if (!host || !data) return;
  const totals = registerCatalog.clientCartTotals(data);
  patchCashierTicket(host, cashierTicket(data, totals));
  // The header fields are part of the markup that was just patched in, so they can only be filled
  // after it.
  fillHeaderFields();
  refreshCashierDockAction();
  publishCustomerCart(data, totals);
}

/** The whole ticket. Its parts keep their places, so that a repaint finds each of them again. */
export function cashierTicket(data: PosData, totals: TicketTotals = registerCatalog.clientCartTotals(data)): Markup {
  // Null for a new ticket, and also while the bill to extend is not loaded yet: until then it is
  // drawn like a new one.
  const placed = extendedOrder();
  // The minimum of a table counts the placed items too: 60,000 on the bill and 30,000 in the cart
  // make 90,000. `Number` keeps a subtotal that comes as text from being glued on instead of
  // added.
  const spent = totals.subtotal + Number(placed?.subtotal ?? 0);
  // Both `ticket-notice` boxes are drawn even when they have nothing to say. Without them, a
  // notice that comes or goes would shift the parts below it.
  return html`<section class="card cashier-ticket">
    ${raw(ticketHead(data, placed))}
    <div class="ticket-notice">${raw(posSelectedMenuUnavailable() && closedMenuNotice())}</div>
    ${raw(ticketMeta(data))}
    <div class="cashier-ticket-scroll">
      ${raw(placed && placedBillNotice(placed))}
      ${raw(ticketMemo(data))}
      ${raw(state.cartMeta.channel === 'delivery' && deliveryFields())}
      <div class="cashier-ticket-lines${placed && ' adding-to-order'}">
        ${raw(state.cartMeta.hold_all_items && pausedNotice())}
        ${raw(placed && existingOrder(placed, data))}
        ${raw(placed && newItemsHead())}
        ${raw(ticketLines(data))}
      </div>
    </div>
    ${raw(legend())}
    <div class="ticket-notice">${raw(tableMinimumReminder(data, spent))}</div>
    ${raw(totalRow(totals, !!placed))}
    ${raw(ticketActions(data))}
    ${raw(hiddenHeaderFields(data))}
  </section>`;
}

function ticketHead({ members }: PosData, placed: Order | null): Markup {
  // A bill without an order number is named by its id. Otherwise the id of the order in the state
  // is padded to three digits: 7 gives "No. 007", 1234 stays whole, and no order gives "No. 001".
  const number = placed
    ? `${tr('Add to')} ${placed.order_number || `${tr('order')} ${placed.id}`}`
    : `No. ${String(state.order?.id ?? 1).padStart(3, '0')}`;
  return html`<header class="ticket-head">
    <div data-no-translate><h2>${number} [${currentStore()?.name || 'POS'}]</h2><span class="quiet">${dateTime(Date.now())}</span></div>
    ${raw(cashierMemberButton(rowById(members, state.cartMeta.member_id)))}
  </header>`;
}

function closedMenuNotice(): Markup {
  return html`<div class="ticket-alert" role="alert">
    <b>${tr('Multi-menu unavailable')}</b>
    <p>${tr('Your ticket keeps its selected menu and prices. Return to order setup to choose another menu, or wait for its configured hours.')}</p>
    <a class="button" href="#pos/tables">${tr('Order setup')}</a>
  </div>`;
}

function ticketMeta(data: PosData): Markup {
  // The number of guests is taken from the ticket's header, also when the lines go to a placed
  // bill.
  const { guest_count } = state.cartMeta;
  return html`<div class="ticket-meta" data-no-translate>
    <span class="badge accent">${raw(controlIcon('tables'))}${cashierTicketSalesType(data)}</span>
    <span class="badge">${raw(controlIcon('guests'))}${guest_count}</span>
    <span class="badge">${raw(controlIcon('person'))}${state.boot?.user.name}</span>
  </div>`;
}

function placedBillNotice({ grand_total, paid_total }: Order): Markup {
  // Never below zero: a bill of 80,000 with 100,000 paid shows 0 due, not -20,000.
  const due = Math.max(0, Number(grand_total) - Number(paid_total));
  return html`<div class="ticket-alert calm">
    <b>${tr('Existing table bill')} · ${idr(due)} ${tr('due')}</b>
    <p>${tr('The placed items remain visible below. Only new items are editable and printed to the kitchen.')}</p>
  </div>`;
}

/** Some outlets want to read the memo before the lines. */
function ticketMemo({ cashierProfile }: PosData): Markup {
  const { notes } = state.cartMeta;
  // The memo's button is drawn in any case. The alert repeats the text below it, and needs both a
  // memo and the outlet's setting.
  const first = !!notes && !!cashierProfile.behavior.priority_order_memo;
  return html`<button type="button" class="ticket-memo" data-action="ticket-note">${raw(controlIcon('memo'))}${raw(notes ? html`<span data-no-translate>${notes}</span>` : html`<span>${tr('Memo')}</span>`)}</button>
    ${raw(first && html`<div class="ticket-alert"><b>${tr('Memo')}</b><p data-no-translate>${notes}</p></div>`)}`;
}

function pausedNotice(): Markup {
  return html`<div class="ticket-alert" role="status">
    <b>${tr('Ticket paused')}</b>
    <p>${tr('Items and notes stay in this cart. Tap Resume before Place or Checkout.')}</p>
  </div>`;
}

/**
 * Counts what is in the cart alone; the items already on the bill are listed above this heading.
 */
function newItemsHead(): Markup {
  return html`<header class="new-items-head">
    <div><h3>${tr('New items')}</h3><small>${tr('These items will be added to the existing bill.')}</small></div>
    <b>${itemCount()}</b>
  </header>`;
}

function itemCount(): string {
  // Adds up quantities, not lines: a line of 2 and a line of 1 give 3. A quantity kept as text is
  // made a number first.
  return number(sum(state.cart.map(({ quantity }) => Number(quantity))));
}

/** What the signs beside the lines mean. */
function legend(): Markup {
  return html`<div class="ticket-legend">
    <span><i class="pending">●</i>${tr('Pending')}</span>
    <span><i class="placed">✓</i>${tr('Placed')}</span>
    <span><i class="held">●</i>${tr('Hold')}</span>
    <span><i class="picked-up">●</i>${tr('Picked up')}</span>
  </div>`;
}

/** What guests at the ticket's table have to spend, and what is still missing. */
export function tableMinimumReminder({ tables }: PosData, subtotal: number): Markup | null {
  const { channel, table_id } = state.cartMeta;
  // A table id left in the header of another channel is ignored, so a delivery is never held to a
  // table's minimum.
  const table = channel === 'dine_in' ? rowById(tables, table_id) : undefined;
  if (!table?.minimum_spend_enabled) return null;
  const minimum = Number(table.minimum_spend ?? 0);
  // With a minimum of 100,000 and 90,000 spent, 10,000 is missing. From exactly 100,000 on, the
  // remainder and the `missing` mark are left out, while the minimum itself stays visible.
  const missing = minimum - subtotal;
  return html`<p class="minimum-spend${missing > 0 && ' missing'}">${tr('Minimum spend')}: ${idr(minimum)}${missing > 0 && ` · ${tr('Remaining')}: ${idr(missing)}`}</p>`;
}

function totalRow({ fees, tips, discount, total }: TicketTotals, adds: boolean): Markup {
  // Fees and tips are shown as one sum: 3,000 and 2,000 read as 5,000. A discount of 5,000 is
  // turned into -5,000, and one of zero gives `false` instead of a text.
  const parts = [
    `${itemCount()} ${adds ? `${tr('new')} ` : ''}${tr('Item(s)')} · ${tr('incl.')} ${idr(fees + tips)} ${tr('fees/tips')}`,
    discount !== 0 && `${idr(-discount)} ${tr('discount')}`,
  ];
  // Dropping the `false` before joining keeps a separator from standing at the end with nothing
  // behind it.
  return html`<div class="ticket-total"><span class="quiet">${parts.filter(Boolean).join(' · ')}</span><strong>${idr(total)}</strong></div>`;
}

/*
 * Builds the orders view as three siblings: the receipt, the board with its filters and rows, and
 * the rail. One page of orders, taken from the data, feeds all three. The selection is settled
 * first and written back to the shared `state`, then the selected order's details are taken from
 * the list's reply, read separately or put off. The filters and page buttons are drawn from
 * `state` and the page; they carry ids and data attributes, and no press is handled here. A redraw
 * relies on the receipt being the first child and on the other two keeping their places.
 */
import { ChevronDown, ChevronLeft, ChevronRight } from 'lucide';
import { html, type Markup, nodesOf, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import { patchElement, UNCHANGED } from '../../../shared/page/patch';
import type { Order, PosData } from '../../../shared/records';
import { sameId } from '../../../shared/row-by-id';
import { state } from '../../../shell/state';
import { languageText, locale, tr } from '../../../shell/texts/language';
import { idr } from '../../../shell/texts/money-text';
import { titleCase } from '../../../shell/texts/name-text';
import { dateTime } from '../../../shell/texts/store-time';
import { controlIcon } from '../../frame/control-icons';
import { cashierOrderDetail } from './order-detail';
import { cashierDisplayOrderNumber } from './order-number';
import { cashierOrderDateLabel } from './order-texts';
import { type OrdersPage, ordersPage } from './orders-page';
import { ordersRail } from './orders-rail';
import { cashierOrderReceipt, orderPlace } from './receipt-panel';

/**
 * The orders view: a receipt, the list that it is from, and the list's filters. With `deferDetail` the receipt is left
 * to be read once the list is on the screen. `onDetail` hears whose receipt is shown. `inHand` is the one that the cashier
 * looks at: it stays when newer orders push its row off the page.
 */
export async function cashierOrdersReference(
  data: PosData,
  force: boolean,
  deferDetail: boolean,
  onDetail: (order: Order | null) => void,
  inHand: Order | null = null,
): Promise<Markup> {
  const page = ordersPage(data);
  const isSelected = ({ id }: Order) => sameId(id, state.cashierSelectedOrderId);
  // Three steps, in this order: the row on this page with the selected id, then `inHand` if it has
  // that id, then the newest row on the page. Without the id check on `inHand`, an order looked at
  // earlier would win over a fresh selection.
  const selected = page.rows.find(isSelected) ?? (inHand && isSelected(inHand) ? inHand : page.rows[0]);
  // Written back because the fallback may have picked another order than `state` named. An empty
  // page with nothing in hand leaves null.
  state.cashierSelectedOrderId = selected?.id ?? null;

  // Details that came with the list spare a read, and they also rule out deferring, since nothing
  // is left to wait for.
  const ready = selected && sentDetail(selected, page);
  // Only the list's own orders can be read from there.
  const deferred = deferDetail && selected && selected !== inHand && !ready && !selected.offline_pending;
  // Null stands for two cases here: the receipt is still to be read, or there is no order. The
  // markup below tells them apart by `deferred`, so the first shows a spinner and the second a
  // message.
  const shown = deferred ? null : (ready ?? (await cashierOrderDetail(selected, force)));
  // Called after the read and before the markup is handed back, so the caller knows the order by
  // the time it draws. A deferred receipt is reported as null.
  onDetail(shown);
  return html`<div class="orders-view">
    ${raw(deferred ? pendingReceipt(selected) : receipt(shown))}
    ${raw(board(page, selected))}
    ${raw(ordersRail(data, page.channels))}
  </div>`;
}

/**
 * Draws the view again around what stays as it is: somebody may be writing in its search, and no press on it gets lost.
 * The receipt is another one, which late replies tell by its element.
 */
export function patchOrdersView(shown: Element, next: Element): void {
  // The spread copies the live child collections into arrays. That matters for the next steps:
  // moving `nextReceipt` out of `next` shifts `next.children` by one, while `nextLists` keeps its
  // places. Both elements need at least the receipt as a child.
  const [receipt, ...lists] = shown.children;
  const [nextReceipt, ...nextLists] = next.children;
  receipt!.replaceWith(nextReceipt!);
  // The customers' orders in it have a life of their own.
  next.querySelector('.cashier-orders-alert')?.replaceWith(nodesOf(UNCHANGED));
  // Old and new lists are paired by position alone, so board and rail have to stand in the same
  // order in both drawings.
  for (const [place, list] of lists.entries()) patchElement(list, nextLists[place]!);
}

/** The service may send the details of the first order along with the list. */
function sentDetail(row: Order, { history }: OrdersPage): Order | undefined {
  // The sent details count only if they belong to the row and to the current outlet, and only if
  // they bring their lines. Offline mode and orders with waiting changes pass them over. In each
  // of those cases the result is undefined and the caller falls back to reading.
  const detail = history?.initial_detail;
  const fits =
    !state.offlineMode.active &&
    !row.offline_pending &&
    sameId(detail?.id, row.id) &&
    sameId(detail?.store_id, state.storeId) &&
    Array.isArray(detail?.lines);
  // The details win over the row where both have a field; fields that only the row has are kept.
  return fits ? { ...row, ...detail } : undefined;
}

/**
 * Takes null as well, for which the receipt is a short message. The class is the one that the rows
 * name as their target, so the pending receipt has to carry it too.
 */
function receipt(order: Order | null): Markup {
  return html`<aside class="card cashier-order-detail" aria-live="polite">${raw(cashierOrderReceipt(order))}</aside>`;
}

/**
 * Stands in the receipt's place while its details are awaited. The attribute holds the id of the
 * awaited order, and `aria-busy` tells assistive technology that the content is not complete yet.
 */
function pendingReceipt({ id }: Order): Markup {
  const waiting = languageText({
    en: 'Loading order details…',
    id: 'Memuat detail pesanan…',
    'zh-CN': '正在加载订单详情…',
  });
  return html`<aside class="card cashier-order-detail" aria-live="polite" aria-busy="true" data-initial-order-detail="${id}">
    <p class="empty" role="status"><span class="spinner" aria-hidden="true"></span>${waiting}</p>
  </aside>`;
}

/**
 * Passed to `tr` as it stands, so a change of wording here also changes the text that is looked up
 * for translation.
 */
const ONLY_NEWEST = 'No orders found on this device. Older bills can be seen when the network is back.';

function board(page: OrdersPage, selected: Order | undefined): Markup {
  const { active, status } = state.offlineMode;
  // Compared with `false` on purpose: a status that is missing, or that does not say, does not
  // count as cut off and gives the plain message.
  const isCutOff = active || status?.networkAvailable === false;
  const none = html`<p class="empty">${tr(isCutOff ? ONLY_NEWEST : 'No orders found.')}</p>`;
  // A row is marked by object identity, not by id. When the selected order is the one in hand and
  // has left the page, no row is marked although its receipt is still shown.
  return html`<section class="card orders-board">
    ${raw(boardHead(page))}
    <div class="orders-list">${raw(page.rows.length ? page.rows.map(order => listRow(order, order === selected)) : none)}</div>
    ${raw(pagination(page))}
  </section>`;
}

function boardHead({ date, cashiers, statuses }: OrdersPage): Markup {
  const { cashierOrderCashier, cashierOrderStatus, cashierOrderPayment } = state;
  // Cashiers serve as both value and text. Statuses keep their raw value and get a title-cased
  // text, so the filter compares what the orders hold.
  const asNamed = (values: string[]) => values.map((value): Choice => [value, value]);
  // These three values are fixed here, unlike cashiers and statuses, which come from the page.
  const payments: Choice[] = [
    ['unpaid', tr('Unpaid')],
    ['partial', tr('Partially paid')],
    ['paid', tr('Paid')],
  ];
  // The alert box is found again by its class in `patchOrdersView`, which keeps the one already on
  // the screen. Renaming the class here alone would have each redraw treat it like the rest of the
  // board.
  return html`<header class="orders-board-head">
    <div class="orders-day">
      <button type="button" class="button" id="cashier-order-date" aria-label="${tr('Order date')}: ${dateText(date)}" title="${tr('Choose order date')}"
        aria-haspopup="dialog" aria-expanded="false">${raw(controlIcon('reservations'))}<span data-no-translate>${dateText(date)}</span>${raw(icon(ChevronDown))}</button>
      <div class="cashier-orders-alert" aria-label="${tr('Order notifications')}">${raw(controlIcon('notifications'))}</div>
    </div>
    ${raw(select('cashier', 'Cashier (View All)', asNamed(cashiers), cashierOrderCashier))}
    ${raw(
      select(
        'status',
        'Status (View All)',
        statuses.map((status): Choice => [status, titleCase(status)]),
        cashierOrderStatus,
      ),
    )}
    ${raw(select('payment', 'Payment status (View All)', payments, cashierOrderPayment))}
  </header>`;
}

function dateText(date: string): string {
  // `all` is a choice and not a day, so it has to be caught before anything formats it as a date.
  if (date === 'all') return tr('All dates');
  // The calendar is a global that may not be there. Then, or when it gives an empty label, the
  // text from `order-texts` is used.
  return globalThis.NalvoOrderCalendar?.dateLabel(date, locale()) || cashierOrderDateLabel(date);
}

/**
 * The pair behind one option: what the filter stores, then what the cashier reads.
 */
type Choice = [value: string, text: string];

function select(name: string, all: string, choices: Choice[], selected: string): Markup {
  // The entry for everything goes first with the value `all`, the same word that an unset filter
  // has in `state`. The name completes the element's id: `status` gives `cashier-order-status`.
  const options = [['all', tr(all)] as Choice, ...choices].map(
    ([value, text]) => html`<option value="${value}" ${value === selected && 'selected'}>${text}</option>`,
  );
  return html`<label class="field"><select id="cashier-order-${name}" aria-label="${tr(all)}" data-no-translate>${raw(options)}</select></label>`;
}

/**
 * A cancelled order is listed with an amount of 0, whatever its total was. The second data
 * attribute holds a selector for the receipt, which fits the finished and the pending one alike.
 */
function listRow(order: Order, active: boolean): Markup {
  const { id, status, staff_name, create_time, grand_total } = order;
  return html`<button type="button" class="orders-row ${active && 'active'}" data-pos-order="${id}" data-phone-pos-target=".cashier-order-detail">
    ${raw(cashierOrderStatusMark(status))}
    <span class="orders-row-order">
      <strong>${tr(`Order No.${cashierDisplayOrderNumber(order)}`)}</strong>
      <small data-no-translate><span>${staff_name || tr('Cashier not recorded')}</span> · ${dateTime(create_time)}</small>
    </span>
    <span class="badge orders-place" data-no-translate>${orderPlace(order)}</span>
    <strong class="figure">${idr(status === 'cancelled' ? 0 : grand_total)}</strong>
  </button>`;
}

/** Says by a sign, and not by colour alone, how far an order is. */
function cashierOrderStatusMark(status: string): Markup {
  // `paid` and `completed` share one sign. A status that is not in the table is shown as open, so
  // a new final status needs its own entry.
  const marks: Record<string, [sign: string, label: string, look: string] | undefined> = {
    cancelled: ['×', 'Cancelled', 'bad'],
    paid: ['✓', 'Paid', 'good'],
    completed: ['✓', 'Paid', 'good'],
  };
  const [sign, label, look] = marks[status] ?? ['•', 'Open', 'accent'];
  return html`<span class="order-mark badge ${look}" role="img" aria-label="${tr(label)}">${sign}</span>`;
}

function pagination({ number, count }: OrdersPage): Markup {
  // The target is written even when the button is disabled: on page 1 of 3, "previous" holds 0 and
  // is disabled, while "next" holds 2. With a count of 0 or 1 neither can be pressed.
  const turn = (target: number, label: string, shape: Markup, possible: boolean) =>
    html`<button type="button" class="button icon-only" data-pos-order-page="${target}" aria-label="${tr(label)}" ${!possible && 'disabled'}>${raw(shape)}</button>`;
  return html`<footer class="orders-pages">
    ${raw(turn(number - 1, 'Previous page', icon(ChevronLeft), number > 1))}
    <span data-no-translate>${number} / ${count}</span>
    ${raw(turn(number + 1, 'Next page', icon(ChevronRight), number < count))}
  </footer>`;
}

/*
 * Draws the register's reservation page from the loaded data and the filters in the shared state.
 * The rows are narrowed by tab, category, day and searched words, and each is joined with its bill
 * before its buttons are chosen. Tabs, categories, days and actions are plain buttons whose data
 * attributes say what they stand for; nothing here changes state or listens for clicks. The day
 * rail and the filter both go through chosenDay, so the marked day is the one whose rows are
 * shown.
 */
import { Search } from 'lucide';
import { isOpenBill } from '../../../shared/bills';
import { html, type Markup, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import type { Order, PosData, Reservation, ReservationStatus } from '../../../shared/records';
import { sameId } from '../../../shared/row-by-id';
import { givenName } from '../../../shared/texts/given-names';
import { phoneForms, soughtPhone } from '../../../shared/texts/phone-search';
import { can } from '../../../shell/permissions';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { dateTime, storeDateKey } from '../../../shell/texts/store-time';
import type { ReservationConfig } from './reservations-read';

const DAY_MS = 86_400_000;
/**
 * Counts today, so the rail ends 14 days from now.
 */
const DAYS_AHEAD = 15;

/**
 * One tab may gather several statuses: "Arrived" holds seated guests and those who are done. The
 * key is what `state.cashierReservationFilter` is compared with, and a status that no tab lists
 * would never be shown.
 */
const TABS: readonly (readonly [key: string, label: string, statuses: readonly ReservationStatus[]])[] = [
  ['pending', 'Pending', ['pending']],
  ['confirmed', 'Wait for arrival', ['confirmed']],
  ['arrived', 'Arrived', ['seated', 'completed']],
  ['rejected', 'Rejected', ['cancelled']],
  ['expired', 'Expired', ['no_show']],
];

/** Who has booked a table, by where they stand on the way to it. */
export function reservationPage(data: PosData): Markup {
  const { cashierReservationGroup: group = 'all' } = state;
  // Without a reservation configuration only the "All" category button is drawn.
  const { categories = [] } = (data.reservationConfig ?? {}) as Partial<ReservationConfig>;
  const category = (key: string, label: Markup) =>
    html`<button type="button" data-pos-reservation-group="${key}" class="${key === group && 'active'}" aria-pressed="${String(key === group)}">${raw(label)}</button>`;
  // Filtering comes before the bills are joined, so it sees the rows as they were loaded.
  const rows = shownReservations(data.reservations);
  const none = html`<div class="empty"><span class="placeholder-sign" aria-hidden="true">▤</span><strong>${tr('No reservation orders in this view.')}</strong></div>`;
  return html`<div class="reservation-view">
    <header class="reservation-head">
      <div class="tabs">${raw(TABS.map(([key, label]) => statusTab(key, label)))}</div>
      <span class="reservation-tools">
        <button type="button" class="button icon-only" data-reservation-search-toggle aria-label="${tr('Search reservations')}" aria-expanded="${String(!!state.reservationSearchOpen)}">${raw(icon(Search))}</button>
        ${raw(can('reservations', 'create') && html`<button type="button" class="button primary" data-new-resource="reservations">+ ${tr('New')}</button>`)}
      </span>
    </header>
    ${raw(state.reservationSearchOpen && searchForm())}
    <div class="reservation-groups">${raw(category('all', html`${tr('All')}`))}${raw(categories.map(({ name }) => category(name, givenName(name))))}</div>
    <div class="reservation-body">
      <section class="reservation-rows">${raw(rows.length ? rows.map(row => reservationRow(withBill(row, data.orders))) : none)}</section>
      <nav class="reservation-days" aria-label="${tr('Reservation date')}">${raw(dayRail())}</nav>
    </div>
  </div>`;
}

function statusTab(key: string, label: string): Markup {
  // Given to assistive technology as `aria-pressed` too, since the class alone shows only visually
  // which tab is open.
  const isOpen = key === state.cashierReservationFilter;
  return html`<button type="button" data-pos-reservation-filter="${key}" class="${isOpen && 'active'}" aria-pressed="${String(isOpen)}">${tr(label)}</button>`;
}

function searchForm(): Markup {
  const label = tr('Search name or phone number');
  // The field starts with the words in use, so a redraw keeps them visible.
  return html`<form id="reservation-search-form" class="reservation-search" role="search"><span class="field"><input type="search" name="query" value="${state.reservationSearch}" placeholder="${label}" aria-label="${label}"></span><button type="submit" class="button">${tr('Search')}</button></form>`;
}

/** Those of the open tab, category and day that hold the searched words. */
export function shownReservations(rows: readonly Reservation[]): Reservation[] {
  const { cashierReservationFilter, cashierReservationGroup = 'all', reservationSearch } = state;
  const chosen = chosenDay();
  // A key that fits no tab leaves the list of statuses empty, and then no row is shown.
  const [, , statuses = []] = TABS.find(([key]) => key === cashierReservationFilter) ?? [];
  // "today" is turned into a date at every call, so the choice moves on at midnight, while a day
  // picked by its date stays that date.
  const day = chosen === 'today' ? storeDateKey() : chosen;
  // Lower-cased like the text it is compared with. When nothing is left to search for, every row
  // passes this part of the filter.
  const words = soughtPhone(reservationSearch ?? '').toLowerCase();
  return rows.filter(
    row =>
      statuses.includes(row.status) &&
      (cashierReservationGroup === 'all' || row.table_category === cashierReservationGroup) &&
      (day === 'all' || storeDateKey(row.reservation_time) === day) &&
      [row.customer_name, row.customer_phone, phoneForms(row.customer_phone), row.notes ?? '']
        .join(' ')
        .toLowerCase()
        .includes(words),
  );
}

function reservationRow(row: Reservation): Markup {
  const { customer_name, customer_phone, reservation_time, party_size, table_names, table_category, notes } = row;
  // False when no table is assigned, so that the next line falls back to the category, and to "Not
  // selected" when there is none either.
  const tables = !!table_names?.length && html`<span data-no-translate>${table_names.join(', ')}</span>`;
  const place = tables || (table_category ? givenName(table_category) : html`${tr('Not selected')}`);
  return html`<article class="card reservation">
    <div><strong data-no-translate>${customer_name}</strong><small data-no-translate>${customer_phone}</small></div>
    <div><b>${dateTime(reservation_time).slice(0, -3)}</b><small><span>${tr(`${party_size} people`)}</span> · ${raw(place)}</small></div>
    <p class="quiet" data-no-translate>${notes}</p>
    <div class="reservation-actions">${raw(actionsOf(row))}</div>
  </article>`;
}

/** A register's own database hears of the bill, and of the reservation only when that itself changes. */
function withBill(row: Reservation, orders: readonly Order[] = []): Reservation {
  // A bill named by the row itself wins; only without one are the orders searched for a bill that
  // points back to this reservation.
  const bill = row.order_id ? null : orders.find(({ reservation_id }) => sameId(reservation_id, row.id));
  // Gives a copy, because the row belongs to the register's data. Reservation 12 without a bill
  // and an order 40 with `reservation_id` 12 become a row with `order_id` 40, which offers "Open
  // bill" in place of "Start bill" while that order is open.
  return bill ? { ...row, order_id: bill.id, order_status: bill.status } : row;
}

function actionsOf({ id, status, order_id, order_status }: Reservation): Markup {
  // A row whose id isn't positive can't be addressed at the service yet: it gets a note to
  // synchronize first, and no status buttons.
  const isKnown = id > 0;
  const to = (next: ReservationStatus, label: string, look = '') =>
    html`<button type="button" class="button ${look}" data-pos-reservation-status="${next}" data-id="${id}">${tr(label)}</button>`;
  const mayChange = isKnown && can('reservations', 'update');
  // Only these two can still be rejected. A pending reservation can be confirmed; a confirmed one
  // can be marked as arrived or as a no-show.
  const isOpen = status === 'pending' || status === 'confirmed';
  const start = html`<button type="button" class="button primary" data-start-reservation-bill="${id}">${tr('Start bill')}</button>`;
  const bill = html`<button type="button" class="button primary" data-pos-table-order="${order_id}">${tr('Open bill')}</button>`;
  // A bill can be started only for seated guests who have none, and needs the right to create
  // orders. "Open bill" depends on the bill alone, so it appears whatever the reservation's status
  // is.
  return html`${raw(!isKnown && html`<small class="quiet">${tr('Synchronize before changing status')}</small>`)}
    ${raw(mayChange && isOpen && to('cancelled', 'Reject', 'plain danger'))}
    ${raw(mayChange && status === 'confirmed' && to('no_show', 'No show'))}
    ${raw(mayChange && status === 'pending' && to('confirmed', 'Confirm', 'primary'))}
    ${raw(mayChange && status === 'confirmed' && to('seated', 'Arrived', 'primary'))}
    ${raw(isKnown && status === 'seated' && !order_id && can('orders', 'create') && start)}
    ${raw(!!order_id && isOpenBill({ status: order_status }) && bill)}`;
}

/** A day that is over has no button any more. */
function chosenDay(): string {
  const { reservationDay = 'all' } = state;
  // Date keys compare as text in the order of the days. "all" and "today" begin with a letter,
  // which sorts after the digits, so neither is ever taken for a past day.
  return reservationDay < storeDateKey() ? 'all' : reservationDay;
}

function dayRail(): Markup {
  const chosen = chosenDay();
  // "Today" and the dated button for the same day have different keys, so only the one that was
  // pressed is marked.
  const day = (key: string, label: string) =>
    html`<button type="button" data-reservation-day="${key}" class="${key === chosen && 'active'}" aria-pressed="${String(key === chosen)}">${label}</button>`;
  // Index 0 is today, and each further key lies one day's length later.
  const ahead = Array.from({ length: DAYS_AHEAD }, (_, index) => storeDateKey(Date.now() + index * DAY_MS));
  // Drops the year and puts the day first: a key that ends in 03-09 is labelled 09/03.
  const labelOf = (key: string) => key.split('-').slice(1).reverse().join('/');
  return html`${raw(day('all', tr('All')))}${raw(day('today', tr('Today')))}${raw(ahead.map(key => day(key, labelOf(key))))}`;
}

/*
 * Builds the part of the order dialog that tells what happened to an order. A cancellation stands
 * alone; otherwise up to four sections follow each other: conflicting payment records, unsent
 * items, service staff and the events. Each builder returns undefined when its data is absent, so
 * an order with nothing to tell leaves no empty headings. Fixed texts go through `tr`, while
 * recorded names and notes are marked `data-no-translate`.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import type { Order, OrderHistoryEvent } from '../../shared/records';
import { can } from '../../shell/permissions';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { idr, stockNumber } from '../../shell/texts/money-text';
import { dateTime } from '../../shell/texts/store-time';
import { eventLabel } from './event-texts';

type Text = string | false | null | undefined;

/**
 * Dropping empty parts first keeps the separator from appearing at an end or twice in a row.
 */
const joined = (parts: readonly Text[]) => parts.filter(Boolean).join(' · ');

/** What became of an order, and who served it; nothing when there is nothing to tell. */
export function orderHistoryMarkup(order: Order): Markup {
  // Returns before the other builders run, so events and unsent items of a cancelled order are not
  // shown even when present.
  if (order.cancellation) return cancelled(order.cancellation);
  return html`${raw([contradiction(order), unsentItems(order), servedBy(order), events(order)])}`;
}

function section(title: string, content: Markup): Markup {
  return html`<section class="order-story"><h3>${tr(title)}</h3>${raw(content)}</section>`;
}

/**
 * Any kind other than 'after_payment' reads as 'Before payment'. Without an admin's name the whole
 * approval part drops out of the note, not just the name.
 */
function cancelled(story: NonNullable<Order['cancellation']>): Markup {
  const { kind, reason, cancelled_time, cashier_name, admin_name, paid_before } = story;
  const approved = admin_name && `${tr('Approved by')} ${admin_name}`;
  const note = joined([cancelled_time ? dateTime(cancelled_time) : '', cashier_name, approved]);
  return section(
    'Cancelled orders',
    html`<div class="story-row"><div><strong>${tr(kind === 'after_payment' ? 'After payment' : 'Before payment')}</strong>
      ${raw(!!reason && html`<p data-no-translate>${reason}</p>`)}<small data-no-translate>${note}</small></div><b>${idr(paid_before)}</b></div>`,
  );
}

function contradiction({ legacy_reconciliation: found }: Order): Markup | undefined {
  if (!found) return undefined;
  const title =
    found.status === 'source_conflict'
      ? 'DodaVIV source records disagree'
      : 'Historical payment verification incomplete';
  // A received total of 0 is evidence and is shown beside the net payments; only null or undefined
  // leads to the general sentence.
  const received = found.source_header_received;
  const evidence =
    received === null || received === undefined
      ? tr('The retained source evidence needs review.')
      : joined([
          `${tr('Recorded receipt total received')} ${idr(received)}`,
          `${tr('Recorded net payments')} ${idr(found.source_net_payments)}`,
        ]);
  return html`<aside class="note warn" role="note"><strong>${tr(title)}</strong><p>${evidence}</p>
    <p>${tr('Both original records are preserved. Review this discrepancy before migration approval.')}</p></aside>`;
}

function unsentItems({ id, legacy_unsubmitted_items: items }: Order): Markup | undefined {
  if (!items?.length) return undefined;
  // Without the right, or while offline, the items are still announced with their count; only the
  // button is missing.
  const mayPlace = can('orders', 'create') && !state.offlineMode.active;
  return html`<section class="order-story note"><h3>${tr('Saved unsubmitted items')} · ${items.length}</h3>
    <p>${tr('These items are saved from DodaVIV and are not charged or sent to the kitchen yet. Current menu prices, promotions and taxes apply when placed.')}</p>
    ${raw(mayPlace && html`<button type="button" class="button" data-place-legacy-drafts="${id}">${tr('Place saved items')}</button>`)}</section>`;
}

function servedBy({ staff_context: context, staff_name }: Order): Markup | undefined {
  // The section depends on the service user's id, not on a name: with an id but no name the id
  // itself is shown, and without an id even a known cashier is left out.
  const source = context?.source_service_user_id;
  if (!source) return undefined;
  return section(
    'Service staff',
    html`<div class="story-row"><strong data-no-translate>${context.service_staff?.name || String(source)}</strong>
      <span>${tr('Cashier')} <span data-no-translate>${staff_name || tr('Cashier not recorded')}</span></span></div>`,
  );
}

/**
 * Events appear in the order in which the record holds them; nothing is sorted here.
 */
function events({ history }: Order): Markup | undefined {
  return history?.length ? section('Order history', html`${raw(history.map(eventRow))}`) : undefined;
}

function eventRow(event: OrderHistoryEvent): Markup {
  const { time, actor_name, notes, amount } = event;
  const words = joined([itemText(event), notes]);
  // Tests for absence instead of truth, so that an event with an amount of 0 still shows it.
  const hasAmount = amount !== null && amount !== undefined;
  return html`<div class="story-row"><div><strong>${tr(eventLabel(event))}</strong>
    ${raw(!!words && html`<p data-no-translate>${words}</p>`)}<small data-no-translate>${joined([dateTime(time), actor_name])}</small>
    ${raw(activity(event))}</div>${raw(hasAmount && html`<b>${idr(amount)}</b>`)}</div>`;
}

/**
 * Two of 'Teh' with one removed topping 'Susu' give '2 × Teh · 1 × Susu (removed)'. Without an
 * item name the result is empty, even if there are options or toppings; a missing or zero quantity
 * only drops the count.
 */
function itemText({ item_name, quantity, option_name, variants = [], toppings = [] }: OrderHistoryEvent): string {
  if (!item_name) return '';
  const count = quantity ? `${stockNumber(quantity)} × ` : '';
  const extras = toppings.map(
    ({ quantity, name, removed }) => `${stockNumber(quantity)} × ${name}${removed ? ` (${tr('removed')})` : ''}`,
  );
  return joined([`${count}${item_name}`, option_name, ...variants.map(({ variant_name }) => variant_name), ...extras]);
}

/**
 * Just this one event type carries the original values. They are folded away in a `details`
 * element, and an empty value before or after gets no line.
 */
function activity({ event_type, operation_code, before_value, after_value }: OrderHistoryEvent): Markup | undefined {
  if (event_type !== 'legacy_operation_history') return undefined;
  const value = (title: string, text: string | undefined) =>
    !!text && html`<p><span>${tr(title)}</span> <span data-no-translate>${text}</span></p>`;
  return html`<details><summary>${joined([tr('Original activity details'), operation_code])}</summary>
    ${raw(value('Before', before_value))}${raw(value('After', after_value))}</details>`;
}

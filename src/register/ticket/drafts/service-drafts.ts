/*
 * Lists the kept tickets that can't be reached through a table or an open bill, either as a
 * section of a page or in a dialog. Both use the same markup, narrowed to the sales channel of the
 * ticket in hand. Each card carries its draft's id in a data attribute, by which the ticket to
 * resume is known.
 */
import { sum } from '../../../shared/money/money';
import { html, type Markup, raw } from '../../../shared/page/html';
import type { TicketDraft } from '../../../shared/records';
import { rowById } from '../../../shared/row-by-id';
import { givenName } from '../../../shared/texts/given-names';
import { closeModal, modal } from '../../../shell/dialogs/dialogs';
import { $ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { number } from '../../../shell/texts/money-text';
import { channelName } from '../../../shell/texts/name-text';
import { dateTime } from '../../../shell/texts/store-time';
import { ticketsWithoutPlace } from './bill-additions';
import { cashierSavedDrafts } from './ticket-draft';

/** The kept tickets of the ticket's sales channel that nothing else leads back to; nothing when there are none. */
export function cashierServiceDrafts(drafts: readonly TicketDraft[] = cashierSavedDrafts()): Markup | null {
  // Tickets of other channels are left out, so the list depends on the channel that the header has
  // at the time of the call.
  const rows = ticketsWithoutPlace(drafts).filter(({ meta }) => meta.channel === state.cartMeta.channel);
  if (!rows.length) return null;
  return html`<section class="service-drafts">
    <header><h3>${tr('Unplaced tickets')}</h3><p class="quiet">${tr('Saved on this POS only. Select a ticket to continue.')}</p></header>
    ${raw(rows.map(draftCard))}
  </section>`;
}

/**
 * The heading names the sales type, or the channel if its row isn't found. The customer line takes
 * the first filled value of pickup code, delivery name and notes.
 */
function draftCard({ id, cart, meta, updated_at }: TicketDraft): Markup {
  const salesType = rowById(state.posData?.salesTypes, meta.sales_type_id)?.name ?? channelName(meta.channel);
  const customer = [meta.pickup_code, meta.delivery?.customer_name, meta.notes].find(Boolean);
  // Counts pieces, not lines: 2 of one item and 1 of another show 3. Quantities are made numbers
  // first, so that text can't be joined instead of added.
  const count = number(sum(cart.map(({ quantity }) => Number(quantity))));
  return html`<button type="button" class="service-draft" data-pos-resume-draft="${id}">
    <span>${tr('Unplaced')} · <b>${raw(givenName(salesType))}</b></span>
    ${raw(customer ? html`<strong data-no-translate>${customer}</strong>` : html`<strong>${tr('Walk-in')}</strong>`)}
    <small>${count} ${tr('items')} · ${dateTime(updated_at)}</small>
  </button>`;
}

/** Lists them over whatever view is open. */
export async function showCashierServiceDrafts(): Promise<void> {
  // Without a ticket to show, no dialog opens. The list is built once and doesn't follow later
  // changes to the drafts.
  const drafts = cashierServiceDrafts();
  if (!drafts) return;
  modal({
    title: tr('Unplaced tickets'),
    body: html`<div class="cashier-drafts-dialog">${raw(drafts)}</div>`,
    footer: html`<button type="button" class="button" id="close-drafts">${tr('Close')}</button>`,
  });
  // The button is part of the footer, so it can be found only after `modal` has run.
  $('#close-drafts')!.addEventListener('click', () => closeModal());
}

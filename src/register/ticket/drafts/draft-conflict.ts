/*
 * Shows the dialog for a kept ticket that can't simply be resumed, and carries out what the
 * cashier chooses. Keeping the ticket just closes the dialog; opening the bill or going on is
 * offered only if the caller passed an order or an action. Discarding asks once more and then
 * removes the draft from local storage, under the scope that is current at that moment.
 */
import { html, raw } from '../../../shared/page/html';
import type { Order, TicketDraft } from '../../../shared/records';
import { closeModal, modal } from '../../../shell/dialogs/dialogs';
import { toast } from '../../../shell/dialogs/notices';
import { $ } from '../../../shell/dom';
import { beginCacheGeneration } from '../../../shell/request/request-cache';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { stockNumber } from '../../../shell/texts/money-text';
import { repaintRegister } from '../../frame/register-navigation';
import { renderPOS } from '../../views/render-pos';
import { openTableOrder } from '../../workspace/floor/open-table-order';
import { beginTicket } from '../ticket-in-hand';
import { ticketDraftError, ticketDraftScope } from './ticket-draft';

/** What stands in the way of a kept ticket, and how it can go on all the same. */
export interface DraftConflict {
  /**
   * Shown as it is, so the caller translates it; the label of `goOn` is translated here instead.
   */
  message: string;
  /** The bill that its table has by now. */
  order?: Order;
  goOn?: { label: string; run: () => void };
}

/** Says why a kept ticket can't simply be resumed, and what can be done with it. */
export function showTicketDraftConflict(draft: TicketDraft, { message, order, goOn }: DraftConflict): void {
  const lines = draft.cart.map(
    ({ quantity, name }) => html`<li data-no-translate>${stockNumber(quantity)} × ${name}</li>`,
  );
  modal({
    title: tr('Unplaced ticket'),
    subtitle: message,
    body: html`<p>${tr('The saved items have not been placed. You can keep or discard this draft without changing the placed bill.')}</p>
      <ul class="draft-lines">${raw(lines)}</ul>`,
    footer: html`<button type="button" class="button danger" id="discard-draft">${tr('Discard ticket')}</button>
      <button type="button" class="button" id="keep-draft">${tr('Keep ticket')}</button>
      ${raw(!!order && html`<button type="button" class="button" id="open-draft-bill">${tr('Open bill')}</button>`)}
      ${raw(!!goOn && html`<button type="button" class="button primary" id="go-on-with-draft">${tr(goOn.label)}</button>`)}`,
  });
  $('#keep-draft')!.addEventListener('click', () => closeModal());
  $('#discard-draft')!.addEventListener('click', () => discard(draft));
  // The button exists only when there is an `order`, hence the optional call here and the
  // assertion inside.
  $('#open-draft-bill')?.addEventListener('click', () => {
    closeModal();
    openTableOrder(order!.id, {}).catch((failure: Error) => toast(failure.message, 'error'));
  });
  // The dialog closes before the action runs, so that closing can't take away something that `run`
  // opens.
  $('#go-on-with-draft')?.addEventListener('click', () => {
    closeModal();
    goOn!.run();
  });
}

/**
 * The revision is the one the dialog was opened with. If another window has saved the draft since,
 * `remove` throws and the newer version stays.
 */
function discard({ id, revision }: TicketDraft): void {
  if (!confirm(tr('Discard this unplaced ticket? The placed bill will not be changed.'))) return;
  const scope = ticketDraftScope();
  try {
    globalThis.NalvoTicketDrafts!.remove(localStorage, scope, id, revision);
  } catch (failure) {
    // The dialog stays open after a failure, and the ticket in hand is untouched.
    toast(ticketDraftError(failure), 'error');
    return;
  }
  // Only a ticket in hand that came from this very draft is given up with it; any other one goes
  // on.
  if (state.cartDraftId === id && state.cartDraftScope === scope) beginTicket();
  closeModal();
  beginCacheGeneration();
  repaintRegister(() => renderPOS(true));
}

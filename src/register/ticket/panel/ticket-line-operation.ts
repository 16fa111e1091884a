/*
 * Takes chosen lines off an unsent ticket, either dropping them or placing them as a bill of their
 * own. The dialog offers a box per cart line, and on submit the chosen positions are turned back
 * into line objects, checked, and handed to the split or to the return. Both end by editing the
 * cart array in place, since other code recognizes the ticket by that array. Positions only mean
 * something while the cart is unchanged, so a copy made at opening is compared before anything
 * happens.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import type { CartLine, Order } from '../../../shared/records';
import { closeModal, modal } from '../../../shell/dialogs/dialogs';
import { toast } from '../../../shell/dialogs/notices';
import { $, $$ } from '../../../shell/dom';
import { rememberBill } from '../../../shell/known-bills';
import { beginCacheGeneration } from '../../../shell/request/request-cache';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { stockNumber } from '../../../shell/texts/money-text';
import { offline } from '../../../subsystems';
import { withOperationReason } from '../../approvals/operation-reasons';
import { mustChooseAgain } from '../../catalog/gone-choices';
import { reserveKitchenPrintWindow } from '../../deeds/kitchen-print-routes';
import { printPlacedKitchenLines } from '../../deeds/placed-kitchen-print';
import { cartLineMeta } from '../cart-line-rules';
import { saveCurrentTicketDraft } from '../drafts/ticket-draft';
import { cartOrderPayload } from '../placing/order-payload';
import { placeSeparately } from '../placing/order-placement';
import { refreshCart } from './refresh-cart';
import { tableChoices } from './ticket-details-dialog';
import { syncCartMeta } from './ticket-header-fields';

/** Takes chosen lines off the ticket: away, or with `split` to a bill of their own. */
export function openTicketLineOperation(split: boolean): void {
  if (split && offline.offlineServerAction('Splitting an unsent ticket')) return;
  // Brings the header up to date before the destination list and, later, the order are made from
  // it.
  syncCartMeta();
  // Kept as text, because a reference to the cart would change along with it.
  const shown = JSON.stringify(state.cart);
  modal({
    title: tr(split ? 'Split bill/table' : 'Batch return'),
    subtitle: tr(
      split
        ? 'Selected items become a separate unpaid bill. Unselected items stay on this ticket. Prices and promotions are recalculated per bill.'
        : 'Remove selected unsent items. This does not refund a paid bill.',
    ),
    body: html`<form id="ticket-lines-form" class="ticket-lines-form">
      ${raw(split && destinationField())}
      ${raw(state.cart.map(lineChoice))}
    </form>`,
    footer: html`<button type="button" class="button" id="cancel-lines">${tr('Cancel')}</button>
      <button type="submit" form="ticket-lines-form" class="button ${split ? 'primary' : 'danger'}" id="confirm-lines">${tr(split ? 'Create separate bill' : 'Remove selected')}</button>`,
  });
  const form = $<HTMLFormElement>('#ticket-lines-form')!;
  const confirm = $<HTMLButtonElement>('#confirm-lines')!;
  $('#cancel-lines')!.addEventListener('click', () => closeModal());
  form.addEventListener('submit', async event => {
    event.preventDefault();
    if (confirm.disabled) return;
    // From here on lines are told apart by object, so two lines with the same content stay
    // distinct.
    const chosen = $$<HTMLInputElement>('[name="line"]:checked', form).map(({ value }) => state.cart[Number(value)]!);
    const refusal = refuse(chosen, split, JSON.stringify(state.cart) !== shown);
    if (refusal) {
      toast(refusal, 'error');
      return;
    }
    // Stays disabled after a success and is released only on failure, so one dialog can't place
    // the same lines twice.
    confirm.disabled = true;
    try {
      if (split) await splitTicket(chosen, $<HTMLSelectElement>('[name="table"]', form)!.value, form);
      else await returnLines(chosen);
    } catch (failure) {
      confirm.disabled = false;
      toast((failure as Error).message, 'error');
    }
  });
}

/**
 * The box carries the line's position in the cart, which the submit handler looks up again.
 */
function lineChoice(line: CartLine, index: number): Markup {
  return html`<label class="choice with-box ticket-line-choice">
    <input type="checkbox" name="line" value="${index}">
    <span data-no-translate><b>${line.name}</b><b>× ${stockNumber(line.quantity)}</b><small>${cartLineMeta(line)}</small></span>
  </label>`;
}

function destinationField(): Markup {
  return html`<label class="labelled-field"><span>${tr('Destination table')}</span><span class="field"><select name="table">${raw(tableChoices(state.cartMeta.table_id))}</select></span></label>`;
}

/**
 * Returns the reason to stop, or null to go ahead. The menu is checked only for a split, so a line
 * that is no longer offered can still be removed. Without loaded data that check is skipped.
 */
function refuse(chosen: CartLine[], split: boolean, changed: boolean): string | null {
  if (!chosen.length) return 'Select at least one item.';
  if (changed) return 'Ticket changed. Reopen this operation.';
  if (split && chosen.length === state.cart.length) return 'Keep at least one item on the original ticket.';
  const data = state.posData;
  const gone = split && data ? chosen.find(line => mustChooseAgain(line, data)) : undefined;
  return gone ? `${gone.name}: ${tr('No longer on the menu like this. Choose again, or remove it.')}` : null;
}

async function splitTicket(chosen: CartLine[], tableId: string, form: HTMLFormElement): Promise<void> {
  // Held on to because the register may show another ticket by the time the bill is placed.
  const { cart } = state;
  // The payload's lines must match the cart in number and order: they are filtered by position, so
  // choosing places 0 and 2 of three sends the first and third.
  const payload = cartOrderPayload();
  // Reserved before the first await, because browsers may block a window that opens long after the
  // click.
  const kitchenWindow = reserveKitchenPrintWindow();
  let bill: Order;
  try {
    bill = await placeSeparately({
      ...payload,
      table_id: (payload.channel === 'dine_in' && tableId) || null,
      lines: payload.lines.filter((_line, index) => chosen.includes(cart[index]!)),
    });
  } catch (failure) {
    // Nothing will be printed, so the reserved window must not stay behind. The ticket still has
    // all its lines.
    kitchenWindow?.close();
    throw failure;
  }
  // Only after the bill exists, and on the remembered cart even if another ticket is shown by now;
  // the panel is refreshed only when it still shows this one.
  removeLines(cart, chosen);
  beginCacheGeneration();
  // A register that works from its own database prints what it finds there.
  if (offline.localFirstEnabled()) rememberBill(bill, bill.id);
  if (form.isConnected) closeModal();
  if (state.cart === cart) {
    refreshCart();
    // What is an order now must not come back with the ticket's kept copy.
    if (state.cartDraftId) saveCurrentTicketDraft();
  }
  toast(`Separate bill ${bill.order_number} created. Find it in Orders.`);
  await printPlacedKitchenLines(bill, kitchenWindow);
}

async function returnLines(chosen: CartLine[]): Promise<void> {
  // Makes room for the question about the reason, which comes next.
  closeModal();
  const { cart } = state;
  const items = chosen.map(({ name, quantity }) => ({ name, quantity }));
  const question = 'Remove these items from the unsent ticket?';
  // The lines leave the cart inside the callback, so they stay on the ticket until
  // withOperationReason calls it.
  await withOperationReason('cancel_item', 'Remove selected items', question, { items }, () => {
    removeLines(cart, chosen);
    refreshCart();
    toast('Selected items removed.');
  });
}

/** The ticket's list stays the same one. */
function removeLines(cart: CartLine[], lines: CartLine[]): void {
  // Filters first and then refills the same array. Assigning a new one would make open dialogs and
  // waiting replies take this for another ticket.
  cart.splice(0, cart.length, ...cart.filter(line => !lines.includes(line)));
}

import { sum } from '../../../shared/money/money';
import { html, nodesOf, raw } from '../../../shared/page/html';
import type { Order } from '../../../shared/records';
import { sameId } from '../../../shared/row-by-id';
import { isPaymentOpen } from '../../../shell/dialogs/dialogs';
import { $ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { idr } from '../../../shell/texts/money-text';
import { isPosCatalogView } from '../../views/view-resolution';

/** A second press on the last button was not meant for the next screen. */
const NOT_YET_READ_MS = 500;

/** The bill before, as far as its payments are known. */
interface KnownBill {
  payments: readonly { id: number }[];
}

/**
 * Shows what goes back to the guest, over whatever screen follows the payment, until the cashier goes on working. Who has
 * gone on already (`isHere` is false) may have another guest's change before them, and reads whose this is.
 */
export function showChange(before: KnownBill, paid: Order, isHere = true): void {
  $('.change-due')?.remove();
  const change = changeOf(before, paid);
  if (!(change > 0)) return;
  const isAside = isCounterService(state) || (!isHere && isPaymentOpen());
  const whose = !isHere && html`<span data-no-translate>${paid.order_number}</span>`;
  const card = nodesOf(
    html`<div class="change-due${isAside && ' over-ticket'}" role="status">${raw(whose)}<span>${tr('Cash change')}</span><strong>${idr(change)}</strong></div>`,
  ).firstElementChild!;
  document.body.append(card);
  const shownAt = Date.now();
  const presses = ['pointerdown', 'keydown', 'click'] as const;
  const goOn = ({ type, target }: Event) => {
    if (card.isConnected && Date.now() - shownAt < NOT_YET_READ_MS) return;
    // Gone before the finger is up, it would leave the click to what lies beneath.
    if (type === 'pointerdown' && card.contains(target as Node)) return;
    card.remove();
    for (const press of presses) document.removeEventListener(press, goOn, true);
  };
  for (const press of presses) document.addEventListener(press, goOn, true);
}

/** Counter service presses the next guest's dishes at once: the card leaves them free, and lies over the ticket. */
function isCounterService({ cashierProfile, posData }: typeof state): boolean {
  // The ticket may still be the takeaway that was paid; the next one begins as in the morning.
  return isPosCatalogView('sale', cashierProfile, posData, 'dine_in');
}

/** Of the payment that was just made: a bill can have several. */
function changeOf({ payments: known = [] }: KnownBill, { payments = [] }: Order): number {
  const isNew = ({ id }: { id: number }) => !known.some(payment => sameId(payment.id, id));
  return sum(payments.filter(isNew).map(({ change_amount }) => Number(change_amount ?? 0)));
}

/*
 * Finds the unpaid bills that can be offered for payment and asks the cashier for one of them. The
 * first function filters the bills of the ticket's channel; the second shows those it is given and
 * passes the chosen id to its callback.
 */
import { balanceDue } from '../../shared/money/money';
import { tablesOf } from '../../shared/order-tables';
import { html, raw } from '../../shared/page/html';
import type { Order } from '../../shared/records';
import { closeModal, modal } from '../../shell/dialogs/dialogs';
import { $, $$ } from '../../shell/dom';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { idr } from '../../shell/texts/money-text';
import { cashierUsesOrderCards } from '../views/order-cards';
import { cashierBoardUnpaidOrders, cashierCheckoutBill } from './placed-order-rules';

/** The bills to choose from when somebody pays without a ticket. The bills of tables are reached by their table. */
export function cashierCheckoutChoices(view: string = state.posView): Order[] {
  const data = state.posData;
  if (!data || (view !== 'sale' && view !== 'tables')) return [];
  // With order cards, each bill that can be checked out is offered; without them, only dine-in
  // bills that have no table.
  const byCard = cashierUsesOrderCards(data);
  return cashierBoardUnpaidOrders(data, state.cartMeta.channel).filter(
    order => cashierCheckoutBill(order) && (byCard || (order.channel === 'dine_in' && !tablesOf(order).length)),
  );
}

/** Asks which of several bills is meant. */
export function chooseCashierBill(bills: Order[], onSelect: (orderId: number) => void): void {
  // Shows what is still due, which is less than the total after a part payment.
  const choices = bills.map(
    bill =>
      html`<button type="button" class="button" data-bill="${bill.id}" data-no-translate><span>${bill.order_number}</span><span class="unseen"> · </span><strong>${idr(balanceDue(bill))}</strong></button>`,
  );
  modal({
    title: tr('Select bill'),
    body: html`<div class="bill-choices">${raw(choices)}</div>`,
    footer: html`<button type="button" class="button" id="cancel-bill-choice">${tr('Cancel')}</button>`,
  });
  // The buttons can be found only once modal has put them on the page.
  $('#cancel-bill-choice')!.addEventListener('click', () => closeModal());
  for (const choice of $$('.bill-choices [data-bill]')) {
    choice.addEventListener('click', () => {
      // Closed first, so that a dialog opened by onSelect isn't closed in its place.
      closeModal();
      onSelect(Number(choice.dataset['bill']));
    });
  }
}

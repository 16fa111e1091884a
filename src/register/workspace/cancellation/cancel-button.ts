/*
 * Ties the cancel button of a shown order to `orders.cancelOrder` and hands over the order at
 * hand. An order without a payment gets this only if it passes every check in `isWholeOnService`;
 * otherwise no listener is added.
 */
import type { Order } from '../../../shared/records';
import { $ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { offline, orders } from '../../../subsystems';
import { cancellationHasPayment } from '../../ticket/placed-order-rules';
import { isVersion } from './cancellation-errors';

/** Cancels what the receipt shows, without a new read, where that is whole. Else the page's own press reads it first. */
export function bindCashierOrderCancellation(panel: Element, order: Order): void {
  const button = $<HTMLButtonElement>('[data-cancel-order]', panel);
  if (!button || !(cancellationHasPayment(order) || isWholeOnService(order))) return;
  button.addEventListener('click', event => {
    // Keeps the press from handlers further up, which could start the cancellation a second time.
    event.stopPropagation();
    void orders.cancelOrder(order.id, button, order);
  });
}

function isWholeOnService({ id, store_id, update_time, offline_pending, lines, payments }: Order): boolean {
  return (
    !offline.localFirstEnabled() &&
    !state.offlineMode.active &&
    !offline_pending &&
    id > 0 &&
    store_id === state.storeId &&
    isVersion(update_time) &&
    Array.isArray(lines) &&
    Array.isArray(payments)
  );
}

import { isUnpaidYet } from '../../../shared/bills';
import { html, type Markup } from '../../../shared/page/html';
import type { Order } from '../../../shared/records';
import { sameId } from '../../../shared/row-by-id';
import { can } from '../../../shell/permissions';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { offline } from '../../../subsystems';
import { cancellationHasPayment } from '../../ticket/placed-order-rules';

/** Whether the quantities of a placed bill may still change: nobody has paid, and the stock hasn't moved. */
export function placedOrderItemsEditable(order: Order): boolean {
  const { id, store_id, lines } = order;
  return (
    can('orders', 'update') &&
    (id > 0 || (id < 0 && offline.localFirstEnabled())) &&
    sameId(store_id ?? state.storeId, state.storeId) &&
    isUnpaidYet(order) &&
    !cancellationHasPayment(order) &&
    !!lines?.length
  );
}

/** On the ticket that adds to the bill: the way to what it has already. */
export function placedOrderItemsShortcut(order: Order): Markup | null {
  if (!placedOrderItemsEditable(order)) return null;
  const [edit, approval] = [tr('Edit order'), tr('Admin approval')];
  return html`<button type="button" class="button" data-edit-placed-order="${order.id}" title="${approval}" aria-label="${edit} · ${approval}">${edit}</button>`;
}

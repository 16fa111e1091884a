/*
 * Checks permission, a running placement and the guest field, then carries the setup into the
 * ticket, through leaveForNext with a new header or by completing cartMeta in place, and opens the
 * catalog unless leaving is refused.
 */
import { $ } from '../../../shell/dom';
import { can } from '../../../shell/permissions';
import { state } from '../../../shell/state';
import { isSetupForNext, keepTypedInSetup, leaveForNext } from '../../ticket/channel/order-setup';
import { cashierChoice } from '../../ticket/channel/ticket-sales-type';
import { leaveBills } from '../../ticket/open-bill';
import { leaveTicket } from '../../ticket/ticket-in-hand';
import { refuseWhilePlacing } from '../../ticket/ticket-state';

/** From the setup of a new order to its products. */
export async function startCashierSetupOrder(): Promise<void> {
  if (!can('orders', 'create') || refuseWhilePlacing()) return;
  const field = $<HTMLInputElement>('#cashier-guests');
  if (field && !field.reportValidity()) return;
  // An empty or missing field becomes 1, and 1200 would become 999.
  const guests = Math.min(999, Math.max(1, Math.trunc(Number(field?.value)) || 1));

  if (isSetupForNext()) {
    // As the setup shows it, whatever the cashier had chosen before.
    const header = { ...cashierChoice(), channel: state.cartMeta.channel, guest_count: guests };
    if (!leaveForNext(header, leaveTicket)) return;
  } else {
    // While an order is being edited, its bill stays selected.
    if (!state.editingOrderId) leaveBills();
    state.cartMeta.guest_count = guests;
    keepTypedInSetup();
  }
  location.hash = '#pos/catalog';
}

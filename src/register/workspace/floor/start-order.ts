import { $ } from '../../../shell/dom';
import { can } from '../../../shell/permissions';
import { state } from '../../../shell/state';
import { ensureSalesTypeSelection } from '../../ticket/channel/ticket-sales-type';
import { saveCurrentTicketDraft } from '../../ticket/drafts/ticket-draft';
import { leaveBills } from '../../ticket/open-bill';
import { resetCurrentTicket } from '../../ticket/reset-ticket';
import { cashierUsesOrderCards } from '../../views/order-cards';
import { isBusy } from './selection';

/** From the setup of a new order to its products. */
export async function startCashierSetupOrder(): Promise<void> {
  if (!can('orders', 'create') || isBusy()) return;
  const field = $<HTMLInputElement>('#cashier-guests');
  if (field && !field.reportValidity()) return;
  const guests = Math.min(999, Math.max(1, Math.trunc(Number(field?.value)) || 1));

  if (cashierUsesOrderCards(state.posData)) {
    if (!leavePlacedBill()) return;
    state.cartMeta.table_id = '';
  } else if (!state.editingOrderId) leaveBills();
  state.cartMeta.guest_count = guests;
  location.hash = '#pos/catalog';
}

/** A new order keeps what was chosen for it, but nothing of the bill that was open; false when a ticket would be lost. */
function leavePlacedBill(): boolean {
  if (!state.editingOrderId && !state.order && !state.cashierTableOrder) return true;
  if (!saveCurrentTicketDraft()) return false;
  const { channel, sales_type_id, pickup_code, hold_all_items } = state.cartMeta;
  resetCurrentTicket();
  Object.assign(state.cartMeta, { channel, sales_type_id, pickup_code, hold_all_items });
  ensureSalesTypeSelection(state.posData!);
  return true;
}

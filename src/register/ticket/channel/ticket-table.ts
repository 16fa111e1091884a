import type { CartMeta, SalesType } from '../../../shared/records';
import { toast } from '../../../shell/dialogs/notices';
import { can } from '../../../shell/permissions';
import { state } from '../../../shell/state';
import { openRegisterView, repaintRegister } from '../../frame/register-navigation';
import { resumeCashierDraft } from '../drafts/resume-draft';
import { cashierSavedDrafts, saveCurrentTicketDraft } from '../drafts/ticket-draft';
import { resetCurrentTicket } from '../reset-ticket';
import { isPlacing } from '../ticket-state';
import { ensureSalesTypeSelection, salesTypeRows } from './ticket-sales-type';

/** Starts the ticket of a table, or goes on with the one that it has. */
export async function selectCashierTable(tableId: number | string): Promise<void> {
  if (isPlacing()) return;
  const table = String(tableId);
  const isOfTable = ({ channel, table_id }: CartMeta) => channel === 'dine_in' && String(table_id) === table;

  const draft = cashierSavedDrafts().find(({ meta }) => isOfTable(meta));
  if (draft) {
    await resumeCashierDraft(draft.id);
    return;
  }

  state.ticketDraftSelectionRequest = (state.ticketDraftSelectionRequest ?? 0) + 1;
  const salesType = dineInSalesType();
  if (!salesType) {
    toast('Configure an active dine-in Sales Type in back office.', 'error');
    return;
  }
  // The table's own ticket stays as it is: its lines may be priced by a menu that has closed since.
  if (!isOfTable(state.cartMeta) || state.editingOrderId) {
    const guests = guestsToSeat();
    if (!saveCurrentTicketDraft()) return;
    resetCurrentTicket();
    Object.assign(state.cartMeta, {
      channel: 'dine_in',
      table_id: table,
      sales_type_id: Number(salesType.id),
      guest_count: guests,
    });
  }
  ensureSalesTypeSelection(state.posData!);
  if (can('orders', 'create')) openRegisterView('catalog');
  else repaintRegister();
}

/** People are often counted before their table is chosen; those of another ticket stay with it. */
function guestsToSeat(): number {
  const { cart, cartMeta, editingOrderId } = state;
  return cart.length || cartMeta.table_id || editingOrderId ? 1 : cartMeta.guest_count;
}

function dineInSalesType(): SalesType | undefined {
  const types = state.posData ? salesTypeRows(state.posData).filter(({ channel }) => channel === 'dine_in') : [];
  return types.find(({ id }) => Number(id) === state.cartMeta.sales_type_id) ?? types[0];
}

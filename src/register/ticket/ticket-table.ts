/*
 * Answers the press on a table: a saved draft of that table is resumed, and otherwise the register
 * gets a ticket for it. The ticket in hand is saved before another takes its place.
 */
import type { SalesType } from '../../shared/records';
import { toast } from '../../shell/notices';
import { can } from '../../shell/permissions';
import { state } from '../../shell/state';
import { cashierSavedDrafts, resetCurrentTicket, resumeCashierDraft, saveCurrentTicketDraft } from './pending';
import { openRegisterView, repaintRegister } from './register-navigation';
import { salesTypeRows } from './ticket-sales-type';
import { isPlacing } from './ticket-state';

/** Starts the ticket of a table, or goes on with the one that it has. */
export async function selectCashierTable(tableId: number | string): Promise<void> {
  if (isPlacing()) return;
  // Ids come as numbers or as text, so both sides are compared as text.
  const table = String(tableId);
  const isOfTable = (meta: { channel: string; table_id: string | number }) =>
    meta.channel === 'dine_in' && String(meta.table_id) === table;

  const draft = cashierSavedDrafts().find(({ meta }) => isOfTable(meta));
  if (draft) {
    await resumeCashierDraft(draft.id);
    return;
  }

  state.ticketDraftSelectionRequest = (state.ticketDraftSelectionRequest ?? 0) + 1;
  // Looked up before anything is saved or reset: without a dine-in type, the ticket in hand stays
  // untouched.
  const salesType = dineInSalesType();
  if (!salesType) {
    toast('Configure an active dine-in Sales Type in back office.', 'error');
    return;
  }
  // A ticket that is already this table's and extends no bill keeps its lines.
  if (!isOfTable(state.cartMeta) || state.editingOrderId) {
    if (!saveCurrentTicketDraft()) return;
    resetCurrentTicket();
  }
  // Written last, or the saved draft would carry the new table.
  Object.assign(state.cartMeta, { channel: 'dine_in', table_id: table, sales_type_id: Number(salesType.id) });
  if (can('orders', 'create')) openRegisterView('catalog');
  else repaintRegister();
}

function dineInSalesType(): SalesType | undefined {
  const types = state.posData ? salesTypeRows(state.posData).filter(({ channel }) => channel === 'dine_in') : [];
  // A dine-in type already chosen is kept; otherwise the first one is taken.
  return types.find(({ id }) => Number(id) === state.cartMeta.sales_type_id) ?? types[0];
}

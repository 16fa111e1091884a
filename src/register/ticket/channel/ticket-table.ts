/*
 * Puts a table's ticket before the cashier. A saved draft of the table is resumed; otherwise the
 * ticket in hand is kept if it is the table's, or left for a new one with the table in its header.
 * Only then is the sales type settled and the catalog opened.
 */
import type { CartMeta } from '../../../shared/records';
import { toast } from '../../../shell/dialogs/notices';
import { can } from '../../../shell/permissions';
import { state } from '../../../shell/state';
import { openRegisterView, repaintRegister } from '../../frame/register-navigation';
import { resumeCashierDraft } from '../drafts/resume-draft';
import { cashierSavedDrafts, isGoneElsewhere } from '../drafts/ticket-draft';
import { leaveTicket } from '../ticket-in-hand';
import { refuseWhilePlacing } from '../ticket-state';
import { typedInSetup } from './order-setup';
import { cashierChoice, ensureSalesTypeSelection, firstSalesType } from './ticket-sales-type';

/** Starts the ticket of a table, or goes on with the one that it has. */
export async function selectCashierTable(tableId: number | string, button?: HTMLButtonElement): Promise<void> {
  if (refuseWhilePlacing()) return;
  const table = String(tableId);
  const isOfTable = ({ channel, table_id }: CartMeta) => channel === 'dine_in' && String(table_id) === table;

  // Drafts that add to a placed order are passed over.
  const draft = cashierSavedDrafts().find(({ meta, editingOrderId }) => !editingOrderId && isOfTable(meta));
  if (draft) {
    await resumeCashierDraft(draft.id, button);
    return;
  }

  state.ticketDraftSelectionRequest = (state.ticketDraftSelectionRequest ?? 0) + 1;
  // Checked before the ticket in hand is left, so that it survives when nothing can be sold at a
  // table.
  if (!state.posData || !firstSalesType(state.posData, 'dine_in')) {
    toast('Configure an active dine-in Sales Type in back office.', 'error');
    return;
  }
  // The table's own ticket stays as it is: its lines may be priced by a menu that has closed since.
  if (!isOfTable(state.cartMeta) || state.editingOrderId || isGoneElsewhere()) {
    // Empty until something was picked, hence the default. An id from another channel doesn't
    // last: ensureSalesTypeSelection looks only among dine-in types.
    const { sales_type_id = null } = cashierChoice();
    const header = { ...typedInSetup(), channel: 'dine_in', table_id: table, sales_type_id } as const;
    if (!leaveTicket({ header })) return;
  }
  ensureSalesTypeSelection(state.posData);
  // Without the right to create orders the view stays and is only repainted.
  if (can('orders', 'create')) openRegisterView('catalog');
  else repaintRegister();
}

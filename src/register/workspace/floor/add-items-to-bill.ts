import { isOpenBill } from '../../../shared/bills';
import { tablesOf } from '../../../shared/order-tables';
import type { Order } from '../../../shared/records';
import { sameId } from '../../../shared/row-by-id';
import { toast } from '../../../shell/dialogs/notices';
import { $ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { refreshPosProductGrid } from '../../catalog/products/product-grid';
import { openRegisterView } from '../../frame/register-navigation';
import { resumeCashierDraft } from '../../ticket/drafts/resume-draft';
import { cashierSavedDrafts, isGoneElsewhere, ticketDraftScope } from '../../ticket/drafts/ticket-draft';
import { extendBill } from '../../ticket/open-bill';
import { paintCartPanel } from '../../ticket/panel/ticket-panel';
import { addTicketTo, leaveTicket } from '../../ticket/ticket-in-hand';
import { isPlacing, refuseWhilePlacing } from '../../ticket/ticket-state';
import { refreshShownView } from '../../views/register-view-utilities';
import { tellFailure } from '../../views/tell-failure';
import { isPosCatalogView } from '../../views/view-resolution';
import { beginSelection, markBusy, readOrder } from './selection';

/** Goes on ordering on a placed bill, and says itself what goes wrong. */
export async function addItemsToTableOrder(orderId: number, button?: HTMLButtonElement | null): Promise<void> {
  if (button?.disabled || refuseWhilePlacing()) return;
  const selected = state.cashierPrintSelection;
  const tableId = sameId(selected?.orderId, orderId) ? selected!.tableId : null;
  const isWanted = beginSelection();
  const release = markBusy(button);
  try {
    const order = knownOrder(orderId) ?? (await readOrder(orderId));
    if (!isWanted() || isPlacing()) return;
    const refusal = refusalOf(order);
    if (refusal) toast(tr(refusal), 'error');
    else await orderOn(order, tableId);
  } catch (failure) {
    if (isWanted()) toast((failure as Error).message, 'error');
  } finally {
    release();
  }
}

/** What was typed for a bill goes on, or what its guests had on their ticket before they had one; else a new ticket begins. */
export async function orderOn(bill: Order, tableId: number | null): Promise<void> {
  const { cart, cartMeta, editingOrderId } = state;
  // What another window has ordered is on a bill by now, and mostly on this one.
  const isToOrder = cart.length > 0 && !isGoneElsewhere();
  const isTheirs = isToOrder && isForGuestsOf(bill, tableId);
  // What was sent without an answer may have become this very bill: only its next press tells.
  if ((isToOrder && sameId(editingOrderId, bill.id)) || (isTheirs && cartMeta.localPlacement?.sent)) {
    openCatalog();
    return;
  }
  if (isTheirs) addTicketTo(bill, tableId);
  else {
    const kept = cashierSavedDrafts().find(draft => sameId(draft.editingOrderId, bill.id));
    if (kept) return resumeFor(bill, tableId, kept.id);
    if (!leaveTicket({ bill, tableId })) return;
  }
  openCatalog();
  toast(`Adding items to ${bill.order_number}. Existing items stay on the bill.`);
}

/** One that is open already takes over the ticket at once: whoever is quick taps the next product before anything is read. */
function openCatalog(): void {
  const search = $<HTMLInputElement>('#pos-search');
  if (!isPosCatalogView(state.posView, state.cashierProfile, state.posData) || !search) {
    openRegisterView('catalog');
    return;
  }
  search.value = '';
  paintCartPanel();
  refreshPosProductGrid();
  tellFailure(refreshShownView());
}

/** Whoever types for a table may find that its guests have ordered by themselves meanwhile. */
function isForGuestsOf(bill: Order, tableId: number | null): boolean {
  const { cartMeta, editingOrderId } = state;
  const table = Number(cartMeta.table_id);
  const isTheirs = !!table && (table === tableId || tablesOf(bill).includes(table));
  return !editingOrderId && cartMeta.channel === 'dine_in' && bill.channel === 'dine_in' && isTheirs;
}

async function resumeFor(bill: Order, tableId: number | null, draftId: string): Promise<void> {
  const scope = ticketDraftScope();
  await resumeCashierDraft(draftId);
  const isHere = sameId(state.editingOrderId, bill.id) && ticketDraftScope() === scope;
  if (isHere) extendBill(state.order ?? bill, tableId);
}

function knownOrder(orderId: number): Order | undefined {
  const isUsable = (order: Order | null): order is Order =>
    sameId(order?.id, orderId) &&
    Array.isArray(order!.lines) &&
    (!order!.store_id || sameId(order!.store_id, state.storeId));
  return [state.cashierTableOrder, state.order].find(isUsable);
}

function refusalOf(order: Order | undefined): string | undefined {
  const isElsewhere = order?.store_id && !sameId(order.store_id, state.storeId);
  if (!Array.isArray(order?.lines) || isElsewhere) return 'Order not found in this outlet.';
  if (!isOpenBill(order)) return 'This table bill is already closed.';
  return undefined;
}

import { CLOSED } from '../../../shared/closed-orders';
import type { Order } from '../../../shared/records';
import { sameId } from '../../../shared/row-by-id';
import { toast } from '../../../shell/dialogs/notices';
import { emptyCartMeta, state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { resumeCashierDraft } from '../../ticket/drafts/resume-draft';
import { cashierSavedDrafts, saveCurrentTicketDraft, ticketDraftScope } from '../../ticket/drafts/ticket-draft';
import { extendBill } from '../../ticket/open-bill';
import { resetCurrentTicket } from '../../ticket/reset-ticket';
import { beginSelection, isBusy, markBusy, readOrder } from './selection';

/** Goes on ordering on a placed bill: with the ticket that was kept for it, else with a new one. */
export async function addItemsToTableOrder(orderId: number, button?: HTMLButtonElement | null): Promise<void> {
  if (button?.disabled || isBusy()) return;
  const selected = state.cashierPrintSelection;
  const tableId = sameId(selected?.orderId, orderId) ? selected!.tableId : null;
  const scope = ticketDraftScope();
  const isWanted = beginSelection();
  const release = markBusy(button);
  try {
    const order = knownOrder(orderId) ?? (await readOrder(orderId));
    if (!isWanted() || isBusy()) return;
    const refusal = refusalOf(order);
    if (refusal) {
      toast(tr(refusal), 'error');
      return;
    }
    const draft = cashierSavedDrafts().find(({ editingOrderId }) => sameId(editingOrderId, order.id));
    if (draft) {
      await resumeCashierDraft(draft.id);
      const isHere = sameId(state.editingOrderId, order.id) && ticketDraftScope() === scope;
      if (isHere) extendBill(state.order ?? order, tableId);
      return;
    }
    if (!saveCurrentTicketDraft()) return;
    beginTicketFor(order, tableId);
    location.hash = '#pos/catalog';
    toast(`Adding items to ${order.order_number}. Existing items stay on the bill.`);
  } catch (failure) {
    if (isWanted()) toast((failure as Error).message, 'error');
  } finally {
    release();
  }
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
  if (order.closed_time || CLOSED.includes(order.status)) return 'This table bill is already closed.';
  return undefined;
}

/** An empty ticket with the header of the bill: what it takes joins the placed lines. */
function beginTicketFor(order: Order, tableId: number | null): void {
  resetCurrentTicket();
  extendBill(order, tableId);
  const empty = emptyCartMeta();
  const { channel = 'dine_in', sales_type_id = null, table_id, member_id, guest_count, delivery, pickup_code } = order;
  state.cartMeta = {
    ...empty,
    channel,
    sales_type_id,
    table_id: channel === 'dine_in' ? String(table_id ?? '') : '',
    member_id: String(member_id ?? ''),
    guest_count: guest_count || 1,
    delivery: { ...empty.delivery, ...delivery },
    pickup_code: pickup_code ?? '',
    promotion_disabled: !!order.promotion_disabled,
  };
}

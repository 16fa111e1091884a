import type { CartLine, CartMeta, TicketDraft } from '../../../shared/records';
import { rowById, sameId } from '../../../shared/row-by-id';
import { state } from '../../../shell/state';
import { cashierUnpaidOrder } from '../placed-order-rules';
import { cashierSavedDrafts } from './ticket-draft';

/** What was typed for a placed bill and isn't ordered yet, in hand or kept. */
export function linesToAdd(billId: number, drafts = cashierSavedDrafts()): CartLine[] | undefined {
  const { cart, editingOrderId } = state;
  if (cart.length && sameId(editingOrderId, billId)) return cart;
  return drafts.find(draft => sameId(draft.editingOrderId, billId))?.cart;
}

/** The kept tickets that neither their table nor the card of their bill leads back to. */
export function ticketsWithoutPlace(drafts: readonly TicketDraft[] = cashierSavedDrafts()): TicketDraft[] {
  const open = new Set(state.posData?.orders.filter(cashierUnpaidOrder).map(({ id }) => Number(id)));
  // A table can go from the floor while its ticket is kept.
  const tables = state.posData?.tables.filter(({ active }) => active);
  const isOnFloor = (table: CartMeta['table_id']) => !!table && (!tables || !!rowById(tables, table));
  return drafts.filter(({ meta, editingOrderId }) => !isOnFloor(meta.table_id) && !open.has(Number(editingOrderId)));
}

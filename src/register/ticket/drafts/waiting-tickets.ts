import type { TicketDraft } from '../../../shared/records';
import { rowById } from '../../../shared/row-by-id';
import { state } from '../../../shell/state';
import { channelName } from '../../../shell/texts/name-text';
import { cashierSavedDrafts } from './ticket-draft';

/** For whom this person has typed dishes that nobody has ordered yet: the names of tables and bills, or how they are served. */
export function waitingTickets(): string[] {
  const { cart, cartMeta: meta, cartDraftId, editingOrderId } = state;
  const kept = cashierSavedDrafts().filter(({ id }) => id !== cartDraftId);
  return [...(cart.length ? [{ meta, editingOrderId }] : []), ...kept].map(placeOf);
}

/** For whom a ticket is, in a word. */
export function placeOf({ meta, editingOrderId }: Pick<TicketDraft, 'meta' | 'editingOrderId'>): string {
  const { posData } = state;
  const table = meta.channel === 'dine_in' ? rowById(posData?.tables, meta.table_id)?.name : undefined;
  return table ?? rowById(posData?.orders, editingOrderId)?.order_number ?? channelName(meta.channel);
}

import { CLOSED } from '../../../shared/closed-orders';
import { deepCopy } from '../../../shared/deep-copy';
import type { Order, PosData, TicketDraft } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import { toast } from '../../../shell/dialogs/notices';
import { ApiError } from '../../../shell/request/api-error';
import { api } from '../../../shell/request/request';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { offline } from '../../../subsystems';
import { openRegisterView } from '../../frame/register-navigation';
import { tableOpenOrder } from '../placed-order-rules';
import { addTicketTo, beginTicket, leaveTicket } from '../ticket-in-hand';
import { isPlacing } from '../ticket-state';
import { showTicketDraftConflict } from './draft-conflict';
import { cashierSavedDrafts, endPlacement, interruptedDraft, ticketDraftError, ticketDraftScope } from './ticket-draft';

/** Makes a kept ticket the current one; false when it can't be, or somebody chose another meanwhile. */
export async function resumeCashierDraft(id: string): Promise<boolean> {
  if (isPlacing()) return false;
  const scope = ticketDraftScope();
  const selection = (state.ticketDraftSelectionRequest ?? 0) + 1;
  state.ticketDraftSelectionRequest = selection;
  const isWanted = () =>
    state.ticketDraftSelectionRequest === selection && ticketDraftScope() === scope && !isPlacing();
  const draft = findDraft(id);
  if (!draft) return false;
  try {
    const place = await readPlace(draft);
    if (!isWanted()) return false;
    if ('conflict' in place) {
      showTicketDraftConflict(draft, place.conflict, place.order);
      return false;
    }
    if (findDraft(id)?.revision !== draft.revision) throw new Error(ticketDraftError(new Error('DRAFT_CHANGED')));
    if (!takeDraft(draft, scope, place.bill)) return false;
    openRegisterView('catalog');
    return true;
  } catch (failure) {
    const { message } = failure as Error;
    // One whose bill is gone would stay for good.
    const isRefused = failure instanceof ApiError && !offline.posGatewayUnavailable(failure);
    if (isRefused && isWanted()) showTicketDraftConflict(draft, message);
    else toast(message, 'error');
    return false;
  }
}

/** After the page went away while an order was being sent, its ticket comes back, and the cashier is told. */
export async function resumeInterruptedPlacement(): Promise<void> {
  const draft = interruptedDraft();
  if (!draft || state.cart.length || !(await resumeCashierDraft(draft.id))) return;
  endPlacement();
  toast(tr('This order was being sent when the page closed. Press Order again: it is placed only once.'), 'notice');
}

function findDraft(id: string): TicketDraft | undefined {
  return cashierSavedDrafts().find(draft => draft.id === id);
}

type Place = { bill: Order | null } | { conflict: string; order?: Order };

/** The placed bill that the draft adds to, or what has come in the draft's way since it was kept. */
async function readPlace({ editingOrderId, meta }: TicketDraft): Promise<Place> {
  if (editingOrderId) {
    const { data: bill } = await api<ReplyTo<'GET /api/orders/{id}'>>(`/api/orders/${editingOrderId}`);
    return CLOSED.includes(bill.status)
      ? { conflict: tr('This draft belongs to a closed bill. It cannot be added to a new customer’s bill.') }
      : { bill };
  }
  const taken = meta.table_id && tableOpenOrder({ orders: await readOrders() }, meta.table_id);
  // The ticket may have become that bill itself, without anybody hearing of it: placed again, it is the same order.
  const { sent, clientId } = meta.localPlacement ?? {};
  if (!taken || (sent && (taken.offline_client_id ?? clientId) === clientId)) return { bill: null };
  const conflict = tr('This table now has a placed bill. Close that bill before resuming this unplaced ticket.');
  return { conflict, order: taken };
}

async function readOrders(): Promise<PosData['orders']> {
  if (state.offlineMode.active) return state.posData?.orders ?? [];
  return (await api<ReplyTo<'GET /api/orders'>>(`/api/orders?store_id=${state.storeId}`)).data;
}

/** Puts the draft in the place of the current ticket, which is kept; false when that one would be lost. */
function takeDraft(draft: TicketDraft, scope: string, bill: Order | null): boolean {
  const isSame = state.cartDraftId === draft.id && state.cartDraftScope === scope;
  if (isSame && state.cartDraftRevision === draft.revision) return true;
  const question =
    'This draft changed in another window. Load the latest saved version? Your unsaved changes will be replaced.';
  const { cart, meta: header } = deepCopy(draft);
  const start = { cart, header, draft: { ...draft, scope } };
  if (!isSame && !leaveTicket(start)) return false;
  if (isSame) {
    if (!confirm(tr(question))) return false;
    beginTicket(start);
  }
  if (bill) addTicketTo(bill);
  return true;
}

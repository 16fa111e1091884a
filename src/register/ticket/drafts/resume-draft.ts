import { isOpenBill } from '../../../shared/bills';
import { deepCopy } from '../../../shared/deep-copy';
import type { Order, PosData, TicketDraft } from '../../../shared/records';
import { isRefusal } from '../../../shared/requests/refusal';
import type { ReplyTo } from '../../../shared/requests/service';
import { sameId } from '../../../shared/row-by-id';
import { toast } from '../../../shell/dialogs/notices';
import { noteScreen } from '../../../shell/late-replies';
import { ApiError } from '../../../shell/request/api-error';
import { api } from '../../../shell/request/request';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { offline } from '../../../subsystems';
import { openRegisterView } from '../../frame/register-navigation';
import { markBusy } from '../../workspace/floor/selection';
import { readOpenOrders } from '../../workspace/messages/message-alerts';
import { stopExtendingBill } from '../open-bill';
import { tableOpenOrder } from '../placed-order-rules';
import { billAfterMerge } from '../placing/closed-bill';
import { refuseOnItsWay } from '../placing/left-tickets';
import { addTicketTo, beginTicket, leaveTicket } from '../ticket-in-hand';
import { isPlacing, refuseWhilePlacing } from '../ticket-state';
import { showTicketDraftConflict } from './draft-conflict';
import {
  cashierSavedDrafts,
  endPlacement,
  interruptedDraft,
  isAwaitedElsewhere,
  ticketDraftError,
  ticketDraftScope,
} from './ticket-draft';

const READ_MS = 12_000;

/**
 * Makes a kept ticket the current one; false when it can't be, or somebody chose another meanwhile. Whoever pressed a
 * `button` for it may also have gone to another view.
 */
export async function resumeCashierDraft(id: string, button?: HTMLButtonElement): Promise<boolean> {
  if (refuseWhilePlacing() || refuseOnItsWay(id)) return false;
  const scope = ticketDraftScope();
  const selection = (state.ticketDraftSelectionRequest ?? 0) + 1;
  state.ticketDraftSelectionRequest = selection;
  const inView = button ? noteScreen() : () => true;
  const isWanted = () =>
    state.ticketDraftSelectionRequest === selection && ticketDraftScope() === scope && !isPlacing() && inView();
  const draft = findDraft(id);
  if (!draft) return false;
  const take = (bill: Order | null) => {
    if (findDraft(id)?.revision !== draft.revision) throw new Error(ticketDraftError(new Error('DRAFT_CHANGED')));
    if (!takeDraft(draft, scope, bill)) return false;
    openRegisterView('catalog');
    return true;
  };
  const release = markBusy(button);
  try {
    if (await isAwaitedElsewhere(id)) {
      if (isWanted()) toast(tr('This order is still being sent in another window.'), 'notice');
      return false;
    }
    const place = await readPlace(draft);
    if (!isWanted()) return false;
    if (!('message' in place)) return take(place.bill);
    const { label, bill, ...conflict } = place;
    showTicketDraftConflict(draft, { ...conflict, goOn: { label, run: () => tellFailure(() => take(bill)) } });
  } catch (failure) {
    const { message, status } = failure as ApiError;
    const isRefused = failure instanceof ApiError && !offline.posGatewayUnavailable(failure);
    const isGone = status === 404 && isRefusal(failure);
    // One whose bill is gone would stay for good.
    const goOn = { label: 'Order anew', run: () => tellFailure(() => take(null)) };
    if (isRefused && isWanted()) showTicketDraftConflict(draft, { message, ...(isGone && { goOn }) });
    else toast(message, 'error');
  } finally {
    release();
  }
  return false;
}

function tellFailure(act: () => unknown): void {
  try {
    act();
  } catch (failure) {
    toast((failure as Error).message, 'error');
  }
}

/** After the page went away while an order was being sent, its ticket comes back, and the cashier is told. */
export async function resumeInterruptedPlacement(): Promise<void> {
  const draft = interruptedDraft();
  if (!draft || (await isAwaitedElsewhere(draft.id))) return;
  if (state.cart.length || !(await resumeCashierDraft(draft.id))) return;
  endPlacement(draft.id);
  toast(tr('This order was being sent when the page closed. Press Order again: it is placed only once.'), 'notice');
}

function findDraft(id: string): TicketDraft | undefined {
  return cashierSavedDrafts().find(draft => draft.id === id);
}

/** The bill that the ticket adds to, if any. */
interface Place {
  bill: Order | null;
}

/** What has come in the way since the ticket was kept: how it can go on is the cashier's choice. */
interface Conflict extends Place {
  message: string;
  order?: Order;
  label: string;
}

async function readPlace({ editingOrderId, meta }: TicketDraft): Promise<Place | Conflict> {
  if (editingOrderId) {
    const { data: bill } = await api<ReplyTo<'GET /api/orders/{id}'>>(`/api/orders/${editingOrderId}`);
    if (isOpenBill(bill)) return { bill };
    const merged = await billAfterMerge(editingOrderId).catch(() => undefined);
    if (merged) return { bill: merged };
    const message = tr('This draft belongs to a closed bill. It cannot be added to a new customer’s bill.');
    return { message, label: 'Order anew', bill: null };
  }
  // What was sent without an answer may have become that bill itself: placed again, it is the same order.
  const row =
    meta.table_id && !meta.localPlacement?.sent && tableOpenOrder({ orders: await readOrders() }, meta.table_id);
  if (!row) return { bill: null };
  // The list may have it in short form only.
  const order = row.lines ? row : (await api<ReplyTo<'GET /api/orders/{id}'>>(`/api/orders/${row.id}`)).data;
  // Nobody pays more for having waited: a bill has the prices of one menu.
  const isSameMenu = sameId(order.sales_type_id, meta.sales_type_id);
  return isSameMenu
    ? { message: tr('This table has a placed bill by now.'), label: 'Add to the bill', bill: order, order }
    : {
        message: tr('This table has a placed bill by now, with the prices of another menu.'),
        label: 'Order anew',
        bill: null,
        order,
      };
}

async function readOrders(): Promise<PosData['orders']> {
  if (state.offlineMode.active) return state.posData?.orders ?? [];
  // The outlet's whole list only grows.
  return readOpenOrders(state.storeId!, null, { backgroundRead: false, timeoutMs: READ_MS });
}

/** Puts the draft in the place of the current ticket, which is kept; false when that one would be lost. */
function takeDraft(draft: TicketDraft, scope: string, bill: Order | null): boolean {
  const isSame = state.cartDraftId === draft.id && state.cartDraftScope === scope;
  const isInHand = isSame && state.cartDraftRevision === draft.revision;
  const question =
    'This draft changed in another window. Load the latest saved version? Your unsaved changes will be replaced.';
  const { cart, meta: header, editingOrderId } = deepCopy(draft);
  // Without the bill that they were for, the lines are another order.
  if (editingOrderId && !bill) delete header.localPlacement;
  const start = { cart, header, draft: { ...draft, scope } };
  if (!isSame && !leaveTicket(start)) return false;
  if (isSame && !isInHand) {
    if (!confirm(tr(question))) return false;
    beginTicket(start);
  }
  if (!bill) stopExtendingBill();
  else if (!sameId(state.editingOrderId, bill.id)) addTicketTo(bill);
  return true;
}

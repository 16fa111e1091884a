import type { TicketDraft } from '../../../shared/records';
import { toast } from '../../../shell/dialogs/notices';
import { keeper } from '../../../shell/kept-rows';
import { serviceBillId } from '../../../shell/known-bills';
import { pageStorage } from '../../../shell/page-storage';
import { noteSilentFailure } from '../../../shell/silent-failures';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { stockNumber } from '../../../shell/texts/money-text';
import { offline } from '../../../subsystems';
import { syncCartMeta } from '../panel/ticket-header-fields';
import { type DraftLink, linkDraft } from '../ticket-in-hand';
import { isPlacing, refuseWhilePlacing } from '../ticket-state';

const STAYS_BEHIND = 'The order was placed, but its local draft could not be removed. Do not place that draft again.';

/** Where this register keeps the unplaced tickets of the signed-in user in the current outlet. */
export function ticketDraftScope(): string {
  return `nalvo.ticket-drafts.v1.${keeper()}`;
}

/** The kept tickets, the last saved one first. What can't be read counts as none. */
export function cashierSavedDrafts(): TicketDraft[] {
  if (!globalThis.NalvoTicketDrafts || !state.boot?.user.id || !state.storeId) return [];
  try {
    return globalThis.NalvoTicketDrafts.read(localStorage, ticketDraftScope()).map(withBillOfNow);
  } catch {
    return [];
  }
}

/** A bill that was made on this device has another id once the service knows it, but never in a register database. */
function withBillOfNow(draft: TicketDraft): TicketDraft {
  if (offline.localFirstEnabled()) return draft;
  const id = draft.editingOrderId && serviceBillId({ id: draft.editingOrderId });
  return id ? { ...draft, editingOrderId: id } : draft;
}

/** Keeps the ticket that is being built; false when it would be lost. */
export function saveCurrentTicketDraft(): boolean {
  if (refuseWhilePlacing()) return false;
  if (!state.cart.length) return discardCurrentTicketDraft();
  syncCartMeta();
  const scope = ticketDraftScope();
  try {
    storeTicket(scope, state.cartDraftScope === scope);
    return true;
  } catch (failure) {
    toast(ticketDraftError(failure), 'error');
    return false;
  }
}

/** Another window has ordered or discarded the ticket: here it can neither be kept nor ordered any more. */
export function isGoneElsewhere(): boolean {
  const scope = ticketDraftScope();
  if (!state.cart.length || !state.cartDraftId || state.cartDraftScope !== scope || !hasKept(scope)) return false;
  try {
    return !globalThis.NalvoTicketDrafts!.read(localStorage, scope).some(({ id }) => id === state.cartDraftId);
  } catch {
    return false;
  }
}

/** Whoever leaves such a ticket throws it away, and is asked first. */
export function asksToGiveUp(): boolean {
  if (!isGoneElsewhere()) return false;
  const question =
    'This ticket was ordered or discarded in another window. Discard it here, too? Items added only here are on no bill.';
  return confirm(
    [tr(question), ...state.cart.map(({ quantity, name }) => `${stockNumber(quantity)} × ${name}`)].join('\n'),
  );
}

/** A list without tickets stays. Without any, somebody has cleared the browser's storage, and nobody has ordered anything. */
function hasKept(scope: string): boolean {
  return localStorage.getItem(scope) !== null;
}

/** Removes the kept copy of the current ticket; false when it would stay. */
export function discardCurrentTicketDraft(): boolean {
  return removeLinkedDraft(ticketDraftError);
}

/** The ticket is an order now; its kept copy must not become another one. `left`: it isn't the one in hand any more. */
export function finishCurrentTicketDraft(left?: DraftLink): boolean {
  return removeLinkedDraft(() => tr(STAYS_BEHIND), left);
}

/** Saves the ticket into its draft right before it is placed: another window may have changed that one. */
export function prepareTicketDraftPlacement(): void {
  const { cartDraftId, cartDraftScope } = state;
  if (!cartDraftId || !cartDraftScope) return;
  state.ticketDraftSelectionRequest = (state.ticketDraftSelectionRequest ?? 0) + 1;
  try {
    if (cartDraftScope !== ticketDraftScope()) throw new Error('DRAFT_CHANGED');
    storeTicket(cartDraftScope, true);
  } catch (failure) {
    throw new Error(ticketDraftError(failure));
  }
}

const PLACING = 'kuvo.placing-draft';

/**
 * Keeps the ticket with its identity until somebody has heard that it is an order: the page may go away meanwhile. Where it
 * can't be kept, it goes all the same.
 */
export function keepTicketWhileSent(): void {
  const scope = ticketDraftScope();
  try {
    if (!globalThis.NalvoTicketDrafts) return;
    storeTicket(scope, state.cartDraftScope === scope);
    // A browser that is closed, or a phone without power, leaves it to whichever window comes next.
    for (const storage of [pageStorage(), localStorage]) storage.setItem(PLACING, state.cartDraftId!);
    waitInSight(state.cartDraftId!);
  } catch (failure) {
    noteSilentFailure(failure);
  }
}

/** Ends the lock of each ticket whose answer this page waits for. */
const waits = new Map<string, () => void>();

/** By a lock, which ends with the page, other windows see that somebody still waits for the answer. */
function waitInSight(id: string): void {
  if (waits.has(id)) return;
  const answered = new Promise<void>(end => waits.set(id, end));
  navigator.locks?.request(`${PLACING}.${id}`, () => answered).catch(noteSilentFailure);
}

/** False also where a browser has no locks. */
export async function isAwaitedElsewhere(id: string): Promise<boolean> {
  const isTaken = (lock: Lock | null) => !lock;
  const asked = navigator.locks?.request(`${PLACING}.${id}`, { ifAvailable: true }, isTaken);
  return !!(await asked?.catch(noteSilentFailure));
}

/** This page is still there to tell what became of the ticket. Another window may be sending one, too. */
export function endPlacement(id = pageStorage().getItem(PLACING)): void {
  waits.get(id!)?.();
  waits.delete(id!);
  if (pageStorage().getItem(PLACING) === id) pageStorage().removeItem(PLACING);
  if (localStorage.getItem(PLACING) === id) localStorage.removeItem(PLACING);
}

/** The ticket that was on its way when the page went away. */
export function interruptedDraft(): TicketDraft | undefined {
  const id = pageStorage().getItem(PLACING) ?? localStorage.getItem(PLACING);
  return id ? cashierSavedDrafts().find(draft => draft.id === id) : undefined;
}

/** What a failure of the store means to the cashier. */
export function ticketDraftError(failure: unknown): string {
  const { message } = failure as Error;
  if (message === 'DRAFT_CHANGED')
    return tr('This draft changed in another window. Reopen the table before continuing.');
  if (message === 'TABLE_DRAFT_EXISTS')
    return tr('This table already has an unplaced ticket. Open the table to continue that ticket.');
  return tr('Could not save the unplaced ticket on this POS. Your current items have been kept.');
}

/** A page that goes away takes the ticket with it. */
export function preservePendingTicketOnPageHide(): void {
  if (state.boot && state.cart.length && !isPlacing()) saveCurrentTicketDraft();
}

/** `replaces`: the ticket has a draft here already. */
function storeTicket(scope: string, replaces: boolean): void {
  const { cart, cartMeta: meta, editingOrderId, cartDraftId, cartDraftRevision } = state;
  const known = replaces && hasKept(scope) ? { id: cartDraftId ?? null, revision: cartDraftRevision ?? null } : {};
  const { id, revision } = globalThis.NalvoTicketDrafts!.save(
    localStorage,
    scope,
    { cart, meta, editingOrderId },
    known,
  );
  linkDraft({ id, revision, scope });
}

function removeLinkedDraft(explain: (failure: unknown) => string, draft = linkedDraft()): boolean {
  if (!draft) return true;
  try {
    globalThis.NalvoTicketDrafts!.remove(localStorage, draft.scope, draft.id, draft.revision);
  } catch (failure) {
    toast(explain(failure), 'error');
    return false;
  }
  if (draft.id === state.cartDraftId) linkDraft(null);
  return true;
}

/** Where the ticket in hand is kept. */
export function linkedDraft(): DraftLink | undefined {
  const { cartDraftId: id, cartDraftRevision: revision, cartDraftScope: scope } = state;
  return id && scope ? { id, revision: revision!, scope } : undefined;
}

/*
 * Decides which bill a reservation's guests get at their table. It looks first for a ticket that
 * was typed but not placed, then for a placed bill that carries the reservation, and only then
 * starts a new ticket. Each refusal shows its reason and gives false, while true means that a bill
 * is being opened or was started. The ticket in hand, the saved drafts and the register's data in
 * the shared state are what it decides from.
 */
import type { CartMeta, Reservation } from '../../../shared/records';
import { sameId } from '../../../shared/row-by-id';
import { toast } from '../../../shell/dialogs/notices';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { salesTypeRows } from '../../ticket/channel/ticket-sales-type';
import { selectCashierTable } from '../../ticket/channel/ticket-table';
import { cashierSavedDrafts, ticketDraftError } from '../../ticket/drafts/ticket-draft';
import { leaveTicket } from '../../ticket/ticket-in-hand';
import { billsOfTable, openTableOrder } from '../floor/open-table-order';

/** Starts the one bill of a reservation's guests, or goes on with theirs; false when something is missing. */
export function startReservationBill(id: number): boolean {
  // The row's id is turned into a number because the strict comparison would miss one that is held
  // as text.
  const reservation = state.posData?.reservations?.find(row => Number(row.id) === id);
  if (!reservation) return refuse('Refresh reservations and try again.');
  const { table_id } = reservation;
  if (!table_id) return refuse(`${tr('Assign a table before starting this bill.')} ${whereTablesAre()}`);
  const typed = unplacedAt(table_id);
  // A table takes one unplaced ticket: with a second one, the cashier could go neither on nor back.
  if (typed?.reservation_id && !sameId(typed.reservation_id, id))
    return refuse(ticketDraftError(new Error('TABLE_DRAFT_EXISTS')));
  // What is left here is a ticket with no reservation or with this very one. Opening it goes on in
  // the background, so true comes back before the ticket is in hand.
  if (typed) {
    void goOnWithTyped(reservation, table_id);
    return true;
  }
  // A colleague may have begun it. Guests who still sit there have a bill of their own.
  const bill = billsOfTable(Number(table_id)).find(({ reservation_id }) => sameId(reservation_id, id));
  if (bill) {
    void openTableOrder(bill.id);
    return true;
  }
  return startBill(reservation);
}

/** What was typed for their table, before anybody thought of the reservation, is theirs. */
async function goOnWithTyped(reservation: Reservation, table: number): Promise<void> {
  await selectCashierTable(table);
  // Read only after the table was selected, since that may have changed which ticket is in hand.
  const { cart, cartMeta, editingOrderId } = state;
  const isInHand = cart.length > 0 && !editingOrderId && sameId(cartMeta.table_id, table);
  // A ticket that already names a reservation keeps its own guest count and member.
  if (!isInHand || cartMeta.reservation_id) return;
  const { member_id, ...guests } = guestsOf(reservation);
  // The member is overwritten only when the reservation has one: an empty `member_id` adds nothing
  // here, so a member chosen on the ticket stays.
  Object.assign(cartMeta, guests, member_id && { member_id });
}

function unplacedAt(table: number): CartMeta | undefined {
  const { cart, cartMeta: meta, editingOrderId } = state;
  // The ticket in hand is looked at before the drafts. An empty cart doesn't occupy a table, and
  // neither does a ticket that edits a placed order.
  return [{ cart, meta, editingOrderId }, ...cashierSavedDrafts()].find(
    ticket => ticket.cart.length > 0 && !ticket.editingOrderId && sameId(ticket.meta.table_id, table),
  )?.meta;
}

function startBill(reservation: Reservation): boolean {
  const salesType = salesTypeRows(state.posData!).find(({ channel }) => channel === 'dine_in');
  // Checked before leaveTicket, so that this refusal leaves the ticket in hand as it was.
  if (!salesType) return refuse('Configure an active dine-in Sales Type in back office.');

  const header = {
    channel: 'dine_in',
    table_id: String(reservation.table_id),
    ...guestsOf(reservation),
    sales_type_id: Number(salesType.id),
  } as const;
  // The cashier is taken to the catalog only if the ticket in hand could be left.
  if (!leaveTicket({ header })) return false;
  location.hash = 'pos/catalog';
  const tables = reservation.table_names?.join(', ') || 'reserved tables';
  toast(`${reservation.customer_name} · ${tables} · add items to one bill.`);
  return true;
}

function guestsOf({ id, member_id, party_size }: Reservation): Partial<CartMeta> {
  // A missing or zero party size counts as 1 guest, and no member becomes an empty text, which
  // goOnWithTyped relies on.
  return { reservation_id: id, member_id: String(member_id || ''), guest_count: Number(party_size) || 1 };
}

function whereTablesAre(): string {
  return state.posData?.tables?.length
    ? tr('Its reservation in the back office has the tables.')
    : tr('This outlet has none yet. Add tables, chairs or rooms in the back office under Tables.');
}

/**
 * The return type is the literal false, so a caller can report and leave in one statement.
 */
function refuse(reason: string): false {
  toast(reason, 'error');
  return false;
}

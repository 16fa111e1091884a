import type { CartMeta, Reservation } from '../../../shared/records';
import { sameId } from '../../../shared/row-by-id';
import { toast } from '../../../shell/dialogs/notices';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { salesTypeRows } from '../../ticket/channel/ticket-sales-type';
import { selectCashierTable } from '../../ticket/channel/ticket-table';
import { cashierSavedDrafts } from '../../ticket/drafts/ticket-draft';
import { leaveTicket } from '../../ticket/ticket-in-hand';
import { billsOfTable, openTableOrder } from '../floor/open-table-order';

/** Starts the one bill of a reservation's guests, or goes on with theirs; false when something is missing. */
export function startReservationBill(id: number): boolean {
  const reservation = state.posData?.reservations?.find(row => Number(row.id) === id);
  if (!reservation) return refuse('Refresh reservations and try again.');
  const { table_id } = reservation;
  if (!table_id) return refuse(`${tr('Assign a table before starting this bill.')} ${whereTablesAre()}`);
  const typed = unplacedAt(table_id);
  if (typed && sameId(typed.reservation_id, id)) {
    void selectCashierTable(table_id);
    return true;
  }
  // Theirs, if they have ordered by phone; or that of guests who still sit there. Who sees it knows.
  const [bill] = billsOfTable(Number(table_id));
  if (bill) {
    void openTableOrder(bill.id);
    return true;
  }
  return startBill(reservation);
}

function unplacedAt(table: number): CartMeta | undefined {
  const { cart, cartMeta: meta, editingOrderId } = state;
  return [{ cart, meta, editingOrderId }, ...cashierSavedDrafts()].find(
    ticket => ticket.cart.length > 0 && !ticket.editingOrderId && sameId(ticket.meta.table_id, table),
  )?.meta;
}

function startBill(reservation: Reservation): boolean {
  const salesType = salesTypeRows(state.posData!).find(({ channel }) => channel === 'dine_in');
  if (!salesType) return refuse('Configure an active dine-in Sales Type in back office.');

  const header = {
    channel: 'dine_in',
    reservation_id: reservation.id,
    table_id: String(reservation.table_id),
    member_id: reservation.member_id ? String(reservation.member_id) : '',
    guest_count: Number(reservation.party_size) || 1,
    sales_type_id: Number(salesType.id),
  } as const;
  if (!leaveTicket({ header })) return false;
  location.hash = 'pos/catalog';
  const tables = reservation.table_names?.join(', ') || 'reserved tables';
  toast(`${reservation.customer_name} · ${tables} · add items to one bill.`);
  return true;
}

function whereTablesAre(): string {
  return state.posData?.tables?.length
    ? tr('Its reservation in the back office has the tables.')
    : tr('This outlet has none yet. Add tables, chairs or rooms in the back office under Tables.');
}

function refuse(reason: string): false {
  toast(reason, 'error');
  return false;
}

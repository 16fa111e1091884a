import { toast } from '../../../shell/dialogs/notices';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { salesTypeRows } from '../../ticket/channel/ticket-sales-type';
import { leaveTicket } from '../../ticket/ticket-in-hand';

/** Starts the one bill of a reservation's guests; false when something is missing. */
export function startReservationBill(id: number): boolean {
  const reservation = state.posData?.reservations?.find(row => Number(row.id) === id);
  if (!reservation) return refuse('Refresh reservations and try again.');
  if (!reservation.table_id) return refuse(`${tr('Assign a table before starting this bill.')}${whereTablesAreMade()}`);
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

/** Nothing where there are tables to choose from. */
function whereTablesAreMade(): string {
  const text = 'This outlet has none yet. Add tables, chairs or rooms in the back office under Tables.';
  return state.posData?.tables?.length ? '' : ` ${tr(text)}`;
}

function refuse(reason: string): false {
  toast(reason, 'error');
  return false;
}

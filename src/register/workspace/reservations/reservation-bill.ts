import { isOff } from '../../../shared/flags';
import { html, raw } from '../../../shared/page/html';
import type { CartMeta, Order, Reservation, ReservationStatus, Table } from '../../../shared/records';
import type { SentTo } from '../../../shared/requests/service';
import { sameId } from '../../../shared/row-by-id';
import { currentStore } from '../../../shell/current-outlet';
import { withButtonOff } from '../../../shell/dialogs/busy-button';
import { closeModal, modal } from '../../../shell/dialogs/dialogs';
import { toast } from '../../../shell/dialogs/notices';
import { $, $$ } from '../../../shell/dom';
import { noteScreen } from '../../../shell/late-replies';
import { save } from '../../../shell/request/save';
import { lookUp } from '../../../shell/request/send-change';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { salesTypeRows } from '../../ticket/channel/ticket-sales-type';
import { selectCashierTable } from '../../ticket/channel/ticket-table';
import { cashierSavedDrafts, ticketDraftError } from '../../ticket/drafts/ticket-draft';
import { leaveTicket } from '../../ticket/ticket-in-hand';
import { billsOfTable, openTableOrder } from '../floor/open-table-order';

/** Starts the one bill of a reservation's guests, or goes on with theirs; false when something is missing. */
export function startReservationBill(id: number): boolean {
  const reservation = state.posData?.reservations?.find(row => Number(row.id) === id);
  if (!reservation) return refuse('Refresh reservations and try again.');
  // Theirs, if they have ordered by phone; or that of guests who still sit there.
  const [bill] = billsOfTable(Number(reservation.table_id));
  const typed = unplacedAt(reservation.table_id);
  if (typed && sameId(typed.reservation_id, id)) {
    void selectCashierTable(reservation.table_id!);
    return true;
  }
  return reservation.table_id && !bill && !typed ? startBill(reservation) : chooseTable(reservation, bill);
}

/** A table takes one unplaced ticket: with a second one, the cashier could go neither on nor back. */
function unplacedAt(table: number | null | undefined): CartMeta | undefined {
  const { cart, cartMeta: meta, editingOrderId } = state;
  return [{ cart, meta, editingOrderId }, ...cashierSavedDrafts()].find(
    ticket => !!table && ticket.cart.length > 0 && !ticket.editingOrderId && sameId(ticket.meta.table_id, table),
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

/** A party may have booked before anybody knew where it would sit, or its table has a bill: only people know whose. */
function chooseTable(reservation: Reservation, bill?: Order): boolean {
  const { tables = [], reservations = [] } = state.posData!;
  const kept = reservations.filter(row => isAtSameTime(row, reservation)).map(({ table_id }) => Number(table_id));
  const isFree = ({ id, active }: Table) =>
    !isOff(active) && !kept.includes(Number(id)) && !billsOfTable(id).length && !unplacedAt(id);
  const free = tables.filter(isFree);
  const needed = bill
    ? tr('This table has a bill already. Go on with it if it is theirs, or choose another table.')
    : reservation.table_id
      ? ticketDraftError(new Error('TABLE_DRAFT_EXISTS'))
      : tr('Assign a table before starting this bill.');
  if (!free.length && !bill) return refuse(`${needed}${whereTablesAreMade()}`);
  const fits = ({ capacity = 0 }: Table) => Number(capacity) >= Number(reservation.party_size);
  const choices = [...free.filter(fits), ...free.filter(table => !fits(table))].map(
    ({ id, name, capacity }) =>
      html`<button type="button" class="button" data-table="${id}"><strong data-no-translate>${name}</strong><span>${capacity} ${tr('seats')}</span></button>`,
  );
  const own = tables.find(({ id }) => sameId(id, reservation.table_id));
  const goOn =
    bill &&
    html`<button type="button" class="button" data-bill="${bill.id}"><strong data-no-translate>${own?.name}</strong><span>${tr('Add to the bill')}</span></button>`;
  modal({
    title: tr('Choose a table'),
    subtitle: needed,
    body: html`<div class="bill-choices">${raw(goOn)}${raw(choices)}</div>`,
    footer: html`<button type="button" class="button" id="cancel-table-choice">${tr('Cancel')}</button>`,
  });
  $('#cancel-table-choice')!.addEventListener('click', () => closeModal());
  $('.bill-choices [data-bill]')?.addEventListener('click', () => {
    closeModal();
    void openTableOrder(bill!.id, { addItems: true, tableId: Number(reservation.table_id) });
  });
  for (const button of $$<HTMLButtonElement>('.bill-choices [data-table]'))
    button.addEventListener('click', () => {
      const table = free.find(({ id }) => sameId(id, button.dataset['table']!))!;
      void withButtonOff(button, () => seat(reservation, table)).catch((failure: Error) =>
        toast(failure.message, 'error'),
      );
    });
  return true;
}

const HELD: readonly ReservationStatus[] = ['pending', 'confirmed', 'seated'];

/** Whether another party keeps its table while this one is there. */
function isAtSameTime(other: Reservation, own: Reservation): boolean {
  const end = ({ reservation_time, duration_minutes }: Reservation) =>
    reservation_time + (duration_minutes || 60) * 60_000;
  const overlaps = other.reservation_time < end(own) && end(other) > own.reservation_time;
  return !sameId(other.id, own.id) && HELD.includes(other.status) && overlaps;
}

async function seat(reservation: Reservation, table: Table): Promise<void> {
  const screen = noteScreen();
  const company = currentStore()?.company_id ?? '';
  const listed = `/api/resources/reservations?store_id=${state.storeId}&ids=${reservation.id}`;
  const [now = reservation] = (await lookUp<Reservation[]>(listed)) ?? [];
  await save(`/api/resources/reservations/${reservation.id}?company_id=${company}`, {
    method: 'PATCH',
    fields: { ...wordsOf(now), table_id: table.id } satisfies SentTo<'PATCH /api/resources/reservations/{id}'>,
    done: tr('Reservation updated.'),
  });
  if (!screen()) return;
  closeModal();
  startBill({ ...reservation, table_id: table.id, table_names: [table.name] });
}

/** A reservation goes out whole, as its form sends it. */
function wordsOf(row: Reservation) {
  const { customer_name, customer_phone, customer_email, member_id, party_size } = row;
  const { reservation_time, duration_minutes, status, notes } = row;
  const guest = { customer_name, customer_phone, customer_email, member_id, party_size };
  return { ...guest, reservation_time, duration_minutes, status, notes };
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

/*
 * Opens the dialog in which a document of an order is chosen for printing. At the register it
 * offers copies to preview along with the code of the table, in the back office the full list of
 * documents, and for a ticket without an order the table's code alone. Menus of an order note the
 * open dialog, wait for the order and give up if the cashier has gone on meanwhile. The cards only
 * carry data attributes that say what was chosen, so nothing prints from here.
 */
import { html } from '../../shared/page/html';
import { isPaidOrder } from '../../shared/printing/paid-order';
import type { Order } from '../../shared/records';
import { sameId } from '../../shared/row-by-id';
import { closeModal, modal, noteDialog } from '../../shell/dialogs/dialogs';
import { toast } from '../../shell/dialogs/notices';
import { $ } from '../../shell/dom';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { titleCase } from '../../shell/texts/name-text';
import { posTableQrCard, type TableTicket } from '../table-qr/table-qr-card';
import { currentOrRead } from './current-order';
import { posOrderForPrint, posOrderPrintDocuments } from './order-copies';
import { orderDocuments } from './order-documents';
import { printCard, printCards } from './print-card';

/** What can be printed of an order; at the register without one, of the ticket that is being built. */
export async function openPrintMenu(
  orderId?: number | null | undefined,
  activeTicket?: TableTicket | null,
): Promise<void> {
  // Outside the register the caller must give an order id, and a ticket given along with it is
  // ignored.
  if (state.route !== 'pos') await openDocumentMenu(orderId!);
  else if (orderId) await openCopyMenu(orderId, activeTicket);
  else openTicketMenu(activeTicket ?? state.cartMeta);
}

/** The print menu of the bill that is open, else of the ticket that is being built. */
export function openCurrentPosPrintMenu(): Promise<void> {
  // The ticket goes along even when a bill is open, because the copy menu may need it for the
  // table's code.
  const { channel, table_id } = state.cartMeta;
  return openPrintMenu(activeOrderId(), { channel, table_id });
}

/**
 * A bill opened from a table comes before one being edited. Null means that neither is there,
 * which leads to the ticket menu.
 */
function activeOrderId(): number | null {
  return state.cashierTableOrder?.id ?? state.editingOrderId;
}

/** A ticket that isn't placed has nothing to print but the code of its table. */
function openTicketMenu(ticket: TableTicket): void {
  const card = posTableQrCard(ticket);
  // Tells the two refusals apart: only a dine-in ticket can be helped by choosing a table.
  const needsTable = ticket.channel === 'dine_in' && !ticket.table_id;
  if (card) showMenu(tr('Print'), '', printCards([card], ''), tr('Close'));
  else toast(tr(needsTable ? 'Select a table first.' : 'Save the order before printing.'), 'error');
}

async function openCopyMenu(orderId: number, activeTicket: TableTicket | null | undefined): Promise<void> {
  // Has to come before the wait for the order, since the check after it compares with this moment.
  const stillHere = noteDialog();
  // Both are read before the wait too. A changed request means that another ticket was selected
  // meanwhile, and the menu would belong to the wrong one.
  const { ticketDraftSelectionRequest, cashierPrintSelection } = state;
  const isActive = sameId(activeOrderId(), orderId);
  const order = await posOrderForPrint(orderId);
  if (!stillHere() || state.ticketDraftSelectionRequest !== ticketDraftSelectionRequest) return;

  // A merged bill prints the code of the table from which it was opened.
  const { orderId: chosenOrder, tableId } = cashierPrintSelection ?? {};
  // An order without a list of tables counts as sitting at its single table.
  const tables = order.table_ids ?? [Number(order.table_id)];
  // The remembered table counts only for the active bill, outside the list of orders, and if it
  // was remembered for this same order. With tables 11 and 12 and a remembered 12, the code is
  // that of 12. Otherwise the ticket given by the caller decides, and without one the order.
  const isChosen = isActive && state.posView !== 'orders' && sameId(chosenOrder, orderId);
  const ticket: TableTicket =
    isChosen && tables.some(id => sameId(id, tableId))
      ? { channel: order.channel, table_id: tableId }
      : (activeTicket ?? order);

  // The card puts "data-" before these names. The copy's own enabled flag is passed on, so one
  // that can't be printed yet shows as a disabled button.
  const copies = posOrderPrintDocuments(order).map(copy =>
    printCard({ ...copy, action: 'Preview →', data: { 'print-order-copy': copy.copy, 'order-id': order.id } }),
  );
  const hint = tr(
    'Choose a copy to preview it here in POS. Cashier and finance copies use the receipt printer. Kitchen reprints use the kitchen printer settings. Nothing prints automatically.',
  );
  // The last card may be false when the table has no code, which printCards accepts.
  showMenu('Print order', order.order_number, printCards([...copies, posTableQrCard(ticket)], hint));
}

async function openDocumentMenu(orderId: number): Promise<void> {
  // As in the copy menu, noted before the order is read, which may take a request.
  const stillHere = noteDialog();
  const order: Order = await currentOrRead(orderId);
  if (!stillHere()) return;
  const payment = tr(isPaidOrder(order) ? 'Paid' : 'Payment pending');
  const cards = orderDocuments(order).map(row =>
    printCard({ ...row, action: 'Print →', data: { 'print-document': row.type, 'order-id': order.id } }),
  );
  const hint =
    'Documents use the store’s receipt language and branding. Kitchen tickets use the first configured kitchen printer and its paper width; if none is configured, choose a kitchen printer in the system dialog. Other documents use the receipt printer settings.';
  showMenu('Print order', `${order.order_number} · ${titleCase(order.channel)} · ${payment}`, printCards(cards, hint));
}

function showMenu(title: string, subtitle: string, body: ReturnType<typeof printCards>, close = 'Close'): void {
  const footer = html`<button type="button" class="button" id="close-print-menu">${close}</button>`;
  modal({ title, subtitle, wide: true, body, footer });
  // The button exists only once the dialog is on the page, so the listener comes after it.
  $('#close-print-menu')!.addEventListener('click', () => closeModal());
}

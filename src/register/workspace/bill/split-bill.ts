import type { Order, SplitBills } from '../../../shared/records';
import { closeModal } from '../../../shell/dialogs';
import { tr } from '../../../shell/language';
import { noteOwner } from '../../../shell/late-replies';
import { idr, number } from '../../../shell/money-text';
import { toast } from '../../../shell/notices';
import { can } from '../../../shell/permissions';
import { api } from '../../../shell/request';
import { emptyCartMeta, state } from '../../../shell/state';
import { checkout, offline, orders, ticket } from '../../../subsystems';
import { currentBill, readBill, replaceBill, showSavedBill } from './current-bill';
import { openPlainSplit } from './plain-split';

/** Moves a part of a bill to a new one, which is paid next. */
export async function openPlacedOrderSplit(orderId: number): Promise<void> {
  if (!ticket.saveCurrentTicketDraft()) return;
  const sameOwner = noteOwner();
  let bill = await currentBill(orderId);
  if (offline.localFirstEnabled()) bill = await readBill(orderId);
  if (!sameOwner() || Number(bill.store_id) !== Number(state.storeId)) return;
  if (bill !== state.cashierTableOrder) replaceBill(bill);

  const split = globalThis.NalvoCheckoutSplit;
  const data = state.posData!;
  if (!split) {
    openPlainSplit(bill);
    return;
  }
  split.open({
    order: bill,
    ...{ tr, idr, number, api, toast },
    tables: data.tables.filter(({ active }) => active),
    floors: data.tableGroups,
    channels: ticket.salesTypeRows(data),
    orders: data.orders,
    canSplit: can('orders', 'update'),
    onCancel: () => closeModal(),
    onComplete: payNewBill,
  });
}

async function payNewBill({ separated }: SplitBills): Promise<void> {
  closeModal();
  ticket.resetCurrentTicket();
  const { channel = 'dine_in', sales_type_id = null, table_id, member_id, guest_count } = separated;
  Object.assign(state, {
    order: separated,
    cashierTableOrder: separated,
    cartMeta: {
      ...emptyCartMeta(),
      channel,
      sales_type_id,
      table_id: String(table_id ?? ''),
      member_id: String(member_id ?? ''),
      guest_count: guest_count || 1,
    },
  } satisfies Partial<typeof state>);
  orders.invalidatePosTransactionData();
  tellSplit(separated);
  await showSavedBill();
  await checkout.openPayment(separated);
}

export function tellSplit({ order_number }: Order): void {
  toast(`${tr('Separate bill')} ${order_number} ${tr('created.')}`);
}

import type { PosData } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import { sameId } from '../../../shared/row-by-id';
import { toast } from '../../../shell/dialogs/notices';
import { rememberBill, serviceBillId } from '../../../shell/known-bills';
import { noteOwner } from '../../../shell/late-replies';
import { api } from '../../../shell/request/request';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { offline } from '../../../subsystems';
import { repaintCashierFloor } from '../../ticket/channel/floor-actions';
import { replaceBill } from '../../ticket/open-bill';
import { cashierUnpaidOrder } from '../../ticket/placed-order-rules';
import { closeTableOrder } from '../selected-bill';
import { readBill, takeNewerBill } from './current-bill';

/** What the floor was last drawn from: it is drawn again and again. */
let followed: PosData | undefined;

/** Brings the bill at the side of a floor that was read anew in step with it: others may have changed it, or paid. */
export async function followShownBill(data: PosData): Promise<void> {
  // A register's own database is never read anew: its rows change in their place.
  const hasDatabase = offline.localFirstEnabled();
  if (data === followed && !hasDatabase) return;
  followed = data;
  const shown = state.cashierTableOrder;
  if (!shown || state.offlineMode.active) return;
  if (!hasDatabase && (shown.id < 1 || shown.offline_pending)) return;
  const row = data.orders.find(({ id }) => sameId(id, shown.id));
  if (row ? row.update_time === shown.update_time : hasDatabase) return;
  const sameOwner = noteOwner();
  // The floor may know its bills in short form only. Reads in the background ask the service.
  const options = { backgroundRead: !hasDatabase };
  const reply = await api<ReplyTo<'GET /api/orders/{id}'>>(`/api/orders/${shown.id}`, options).catch(() => null);
  if (!reply || !sameOwner() || state.cashierTableOrder !== shown) return;
  if (cashierUnpaidOrder(reply.data)) {
    takeNewerBill(reply.data);
    return;
  }
  rememberBill(reply.data);
  toast(tr('This table bill is already closed.'), 'notice');
  await closeTableOrder();
}

/** The service has what this register saved, and bills in hand are its own again: a change of the device's copy would be refused. */
export async function takeDeliveredBills(): Promise<void> {
  const sameOwner = noteOwner();
  const inHand = new Set([state.order, state.cashierTableOrder]);
  for (const held of inHand) {
    const id = held && (held.offline_pending || held.id < 1) ? serviceBillId(held) : 0;
    const bill = id && (await readBill(id).catch(() => null));
    if (!bill || !sameOwner() || state.offlineMode.active) continue;
    rememberBill(bill, held!.id);
    if (replaceBill(bill, held!.id)) repaintCashierFloor();
  }
}

import type { Order } from '../../../shared/records';
import { closeModal } from '../../../shell/dialogs/dialogs';
import { toast } from '../../../shell/dialogs/notices';
import { beginCacheGeneration } from '../../../shell/request/request-cache';
import { noteSilentFailure } from '../../../shell/silent-failures';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { devices, orders } from '../../../subsystems';
import { printKitchenRevision } from '../../deeds/kitchen-change-tickets';
import { repaintCashierFloor } from '../../ticket/channel/floor-actions';
import { showBill } from '../../ticket/open-bill';
import { endBill } from '../../ticket/ticket-in-hand';
import { drawSaved } from '../../views/render-pos';
import type { CancellationFlow } from './cancellation-flow';

/** Brings the page in step with a cancelled order, and tells the kitchen. */
export async function afterCancellation(
  flow: CancellationFlow,
  record: Order,
  watermark: number | undefined,
  popup: Window | null,
): Promise<void> {
  const { returnsToRegister } = flow;
  if (!flow.isCurrent()) {
    popup?.close();
    return;
  }
  if (flow.isOpen()) closeModal();
  endBill(record, flow.order.id);
  if (flow.isInView() && !returnsToRegister) showBill(record);
  if (returnsToRegister) correctRows(record, flow.order.id);
  if (flow.isPaid || returnsToRegister) orders.invalidatePosTransactionData();
  else beginCacheGeneration();
  if (returnsToRegister && state.route === 'pos') {
    if (!orders.posLiveInputFocused()) repaintCashierFloor();
    orders.refreshPosFromLiveEvent();
  }

  const { mode, local_required } = record.kitchen_print ?? {};
  toast(tr(mode === 'queued' ? 'Order cancelled. Kitchen cancellation ticket queued.' : 'Order cancelled.'));
  if (watermark !== undefined) await updateDevice(record, watermark);
  // The service doesn't know the printer that only this register has.
  const ownPrinter = devices.registerKitchenPrinter();
  const printsHere = !!local_required || !!ownPrinter;
  if (!flow.isCurrent() || !printsHere) popup?.close();
  if (!flow.isCurrent()) return;
  if (printsHere) await printKitchenRevision(record, popup);
  if (mode === 'unconfigured' && !ownPrinter)
    toast(tr('No kitchen printer configured. Print the cancellation notice manually.'), 'error');
  if (returnsToRegister || !flow.isInView()) return;
  if (state.route === 'orders') await orders.renderOrders(true);
  else await drawSaved();
}

/** The floor and the lists show the order as cancelled before they are read again. No more of it needs to be in the answer. */
function correctRows(record: Order, localId: number): void {
  const { status, closed_time = null, paid_total, update_time } = record;
  for (const data of new Set([state.posData, state.offlineMode.snapshot?.posData]))
    for (const row of data?.orders ?? [])
      if ([localId, record.id].includes(row.id)) Object.assign(row, { status, closed_time, paid_total, update_time });
}

/** The order is cancelled, whatever becomes of the device's copy: the next catch-up corrects that. */
async function updateDevice(order: Order, watermark: number): Promise<void> {
  try {
    await orders.refreshLocalPushedOrder({ order_id: order.id }, { order, watermark });
  } catch (failure) {
    noteSilentFailure(failure);
  }
}

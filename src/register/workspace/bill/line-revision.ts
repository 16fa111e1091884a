import type { OperationReason, Order } from '../../../shared/records';
import { toast } from '../../../shell/notices';
import { refreshNotificationCount } from '../../../shell/notification-count';
import { api } from '../../../shell/request';
import { state } from '../../../shell/state';
import { ticket } from '../../../subsystems';
import { showRefusal, showSavedBill, takeSavedBill } from './current-bill';
import { printKitchenRevision } from './kitchen-change-tickets';

/** What a bill shall have of each of its lines; 0 takes the line off. */
export type LineQuantities = Pick<Order['lines'][number], 'id' | 'quantity'>[];

export async function sendLineRevision(
  { id, update_time }: Order,
  lines: LineQuantities,
  reasonId: number | null,
): Promise<Order> {
  const body = JSON.stringify({ expected_update_time: update_time, operation_reason_id: reasonId, lines });
  return (await api<{ data: Order }>(`/api/orders/${id}/lines`, { method: 'PATCH', body })).data;
}

/** Changes the quantities of a bill, tells the kitchen, and shows the result. */
export async function revisePlacedOrder(
  order: Order,
  lines: LineQuantities,
  reason: OperationReason | null,
  done: string,
): Promise<void> {
  const kitchenWindow = ticket.reserveKitchenPrintWindow();
  let revised: Order;
  try {
    revised = await sendLineRevision(order, lines, reason?.id ?? null);
  } catch (failure) {
    kitchenWindow?.close();
    await showRefusal(failure, order);
    return;
  }
  takeSavedBill(revised);
  void refreshNotificationCount(true);
  void tellKitchen(revised, kitchenWindow);
  toast(done);
  await showSavedBill();
}

/** The service prints by itself where it reaches the kitchen's printers. */
export async function tellKitchen(revised: Order, kitchenWindow: Window | null): Promise<void> {
  const { mode, local_required } = revised.kitchen_print ?? {};
  if (mode === 'queued' && !local_required) kitchenWindow?.close();
  else await printKitchenRevision(revised, kitchenWindow);
}

/** Saves quantities that were changed within the list of the selected bill. */
export async function saveTableOrderEdit(orderId: number): Promise<void> {
  const [order, edit] = [state.cashierTableOrder, state.cashierTableEdit];
  if (!order || Number(order.id) !== Number(orderId) || Number(edit?.orderId) !== Number(orderId)) return;
  const lines = order.lines.map(({ id, quantity }) => ({ id, quantity: edit!.quantities[id] ?? quantity }));
  const changes = lines.map((line, index) => line.quantity - order.lines[index]!.quantity);
  if (!changes.some(Boolean)) return toast('No order changes to save.', 'error');
  if (!lines.some(({ quantity }) => quantity > 0))
    return toast('Keep at least one item, or cancel the whole order.', 'error');
  const version = { ...order, update_time: edit!.expectedUpdateTime ?? order.update_time };
  const save = (reason: OperationReason | null) => revisePlacedOrder(version, lines, reason, 'Order items updated.');
  if (!changes.some(change => change < 0)) return save(null);
  await ticket.withOperationReason(
    'cancel_item',
    'Cancel selected items',
    'Choose why these placed items are being cancelled.',
    {},
    save,
    false,
  );
}

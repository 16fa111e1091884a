import { withButtonOff } from '../shell/dialogs/busy-button';
import { toast } from '../shell/dialogs/notices';
import { api } from '../shell/request/request';
import { viewOrder } from './view-order';

/** Says how far the kitchen is with an order, from the order's details. */
export function setKitchenStatus(orderId: number, status: string, button: HTMLButtonElement): Promise<void> {
  return withButtonOff(button, async () => {
    await api(`/api/kitchen/orders/${orderId}/status`, { method: 'PATCH', body: JSON.stringify({ status }) });
    toast('Kitchen progress updated.');
    await viewOrder(orderId);
  });
}

import { withButtonOff } from '../../shell/dialogs/busy-button';
import { save } from '../../shell/request/save';
import { viewOrder } from './order-detail';

/** Says how far the kitchen is with an order, from the order's details. */
export function setKitchenStatus(orderId: number, status: string, button: HTMLButtonElement): Promise<void> {
  return withButtonOff(button, async () => {
    await save(`/api/kitchen/orders/${orderId}/status`, {
      method: 'PATCH',
      fields: { status },
      done: 'Kitchen progress updated.',
    });
    await viewOrder(orderId);
  });
}

import { withButtonOff } from '../../shell/dialogs/busy-button';
import { toast } from '../../shell/dialogs/notices';
import { api } from '../../shell/request/request';
import { renderOperations } from './pending';

/** Says how far a delivery is. */
export function setDeliveryStatus(id: number, status: string, button: HTMLButtonElement): Promise<void> {
  return withButtonOff(button, async () => {
    await api(`/api/deliveries/${id}`, { method: 'PATCH', body: JSON.stringify({ status }) });
    toast('Delivery status updated.');
    void renderOperations(true);
  });
}

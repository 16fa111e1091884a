/*
 * Sends a delivery's new status from within withButtonOff, and after the save starts
 * renderOperations without waiting for it to finish.
 */
import { withButtonOff } from '../../shell/dialogs/busy-button';
import { save } from '../../shell/request/save';
import { renderOperations } from './store-operations';

/** Says how far a delivery is. */
export function setDeliveryStatus(id: number, status: string, button: HTMLButtonElement): Promise<void> {
  return withButtonOff(button, async () => {
    await save(`/api/deliveries/${id}`, { method: 'PATCH', fields: { status }, done: 'Delivery status updated.' });
    void renderOperations(true);
  });
}

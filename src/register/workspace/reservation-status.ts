/*
 * Sends a reservation's new status for the button that was pressed and redraws the register once
 * it is saved.
 */
import { currentStore } from '../../shell/current-outlet';
import { withButtonOff } from '../../shell/dialogs/busy-button';
import { save } from '../../shell/request/save';
import { renderPOS } from '../views/render-pos';

/** Confirms a reservation, seats its guests, or turns it down. */
export function setReservationStatus(status: string, button: HTMLButtonElement): Promise<void> {
  return withButtonOff(button, async () => {
    // Without a current outlet the company goes out as an empty value.
    const company = currentStore()?.company_id ?? '';
    await save(`/api/resources/reservations/${Number(button.dataset['id'])}?company_id=${company}`, {
      method: 'PATCH',
      fields: { status },
      done: 'Reservation updated.',
    });
    await renderPOS(true);
  });
}

import { currentStore } from '../../shell/current-outlet';
import { withButtonOff } from '../../shell/dialogs/busy-button';
import { toast } from '../../shell/dialogs/notices';
import { api } from '../../shell/request/request';
import { state } from '../../shell/state';
import { renderPOS } from '../views/render-pos';

/** Confirms a reservation, seats its guests, or turns it down. */
export function setReservationStatus(status: string, button: HTMLButtonElement): Promise<void> {
  return withButtonOff(button, async () => {
    const company = currentStore()?.company_id ?? '';
    await api(`/api/resources/reservations/${Number(button.dataset['id'])}?company_id=${company}`, {
      method: 'PATCH',
      body: JSON.stringify({ status }),
    });
    state.cache = {};
    toast('Reservation updated.');
    await renderPOS(true);
  });
}

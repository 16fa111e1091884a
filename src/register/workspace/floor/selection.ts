import type { Order } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import { noteScreen } from '../../../shell/late-replies';
import { api } from '../../../shell/request/request';
import { state } from '../../../shell/state';

const READ_MS = 6500;

/** Begins choosing a bill. The returned question tells whether nobody has chosen anything else since. */
export function beginSelection(): () => boolean {
  const selection = (state.ticketDraftSelectionRequest ?? 0) + 1;
  state.ticketDraftSelectionRequest = selection;
  const inView = noteScreen();
  return () => state.ticketDraftSelectionRequest === selection && inView();
}

export async function readOrder(id: number): Promise<Order> {
  return (await api<ReplyTo<'GET /api/orders/{id}'>>(`/api/orders/${id}`, { timeoutMs: READ_MS })).data;
}

/** Takes a pressed control out of use, which then says what is happening; answers how to give it back. */
export function markBusy(button: HTMLButtonElement | null | undefined, text?: string): () => void {
  if (!button) return () => {};
  const sign = text ? button.querySelector('.cashier-table-state') : null;
  const before = sign?.textContent ?? '';
  button.disabled = true;
  button.setAttribute('aria-busy', 'true');
  if (sign) sign.textContent = text!;
  return () => {
    if (!button.isConnected) return;
    button.disabled = false;
    button.removeAttribute('aria-busy');
    // The floor may have been drawn anew meanwhile, and say something else there.
    if (sign && sign.textContent === text) sign.textContent = before;
  };
}

import type { PosData } from '../../../shared/records';
import { $ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { ticket } from '../../../subsystems';
import { isAccessFresh } from '../painted-data';
import { renderPOS } from '../render-pos';

/** Binds the fields in which the register asks for whom and how a ticket is. */
export function bindTicketHeader(data: PosData): void {
  onInput('cashier-guests', text => {
    state.cartMeta.guest_count = Math.min(999, Math.max(1, Math.trunc(Number(text)) || 1));
  });
  onInput('cashier-pickup-code', text => {
    state.cartMeta.pickup_code = text;
  });
  for (const id of ['cashier-sales-type', 'cashier-multi-menu']) {
    const select = $<HTMLSelectElement>(`#${id}`);
    const shown = select?.value ?? '';
    select?.addEventListener('change', async () => {
      if (!(await changeSalesType(data, Number(select.value)))) select.value = shown;
    });
  }
}

function onInput(id: string, take: (text: string) => void): void {
  const field = $<HTMLInputElement>(`#${id}`);
  field?.addEventListener('input', () => take(field.value));
}

/** Lines keep the prices of their sales type: they stay behind as a ticket of their own. False when nothing changed. */
async function changeSalesType(data: PosData, id: number): Promise<boolean> {
  if (state.cart.length && id !== Number(state.cartMeta.sales_type_id)) {
    if (!ticket.saveCurrentTicketDraft()) return false;
    ticket.resetCurrentTicket();
  }
  if (!ticket.selectPosSalesType(data, id)) return false;
  await renderPOS(false, isAccessFresh());
  return true;
}

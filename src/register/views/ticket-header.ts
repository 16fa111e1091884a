import type { PosData } from '../../shared/records';
import { $ } from '../../shell/dom';
import { state } from '../../shell/state';
import { isSetupForNext, leaveForNext, typeInSetup } from '../ticket/channel/order-setup';
import { selectPosSalesType } from '../ticket/channel/ticket-sales-type';
import { setTicketAside } from '../ticket/drafts/new-ticket';
import { isAccessFresh } from './opening/painted-data';
import { renderPOS } from './render-pos';
import { tellFailure } from './tell-failure';

/** Binds the fields in which the register asks for whom and how a ticket is. */
export function bindTicketHeader(data: PosData): void {
  onInput('cashier-guests', text => {
    typeInSetup({ guest_count: Math.min(999, Math.max(1, Math.trunc(Number(text)) || 1)) });
  });
  onInput('cashier-pickup-code', text => typeInSetup({ pickup_code: text }));
  for (const id of ['cashier-sales-type', 'cashier-multi-menu']) {
    const select = $<HTMLSelectElement>(`#${id}`);
    if (!select) continue;
    const shown = select.value;
    select.onchange = () => {
      if (takeSalesType(data, Number(select.value))) tellFailure(renderPOS(false, isAccessFresh()));
      else select.value = shown;
    };
  }
}

function onInput(id: string, take: (text: string) => void): void {
  const field = $<HTMLInputElement>(`#${id}`);
  if (field) field.oninput = () => take(field.value);
}

/** Lines keep the prices of their sales type: they stay behind as a ticket of their own. False when nothing changed. */
function takeSalesType(data: PosData, id: number): boolean {
  const { cart, cartMeta, editingOrderId } = state;
  const isLeft = isSetupForNext() || ((cart.length > 0 || editingOrderId) && id !== Number(cartMeta.sales_type_id));
  if (isLeft && !leaveForNext({}, setTicketAside)) return false;
  return selectPosSalesType(data, id);
}

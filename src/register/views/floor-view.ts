import type { PosData } from '../../shared/records';
import { $$ } from '../../shell/dom';
import { state } from '../../shell/state';
import { ticket, workspace } from '../../subsystems';
import { renderPOS } from './render-pos';
import { tellFailure } from './tell-failure';
import { bindTicketHeader } from './ticket-header';

/** Whoever draws the floor gives its fields their meaning again. A field may have been there before. */
export function bindFloor(data: PosData): void {
  void workspace.followShownBill(data);
  bindTicketHeader(data);
  ticket.mountCashierTableNameSort();
  ticket.bindCashierOlderOrders();
  for (const field of $$<HTMLInputElement>('[data-table-line-quantity]'))
    field.onchange = () => {
      if (!state.cashierTableEdit) return;
      state.cashierTableEdit.quantities[field.dataset['tableLineQuantity']!] = Math.max(0, Number(field.value) || 0);
      tellFailure(renderPOS());
    };
}

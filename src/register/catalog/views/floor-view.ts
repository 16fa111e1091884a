/*
 * Connects the fields of a freshly drawn floor with shared state, where a changed quantity is kept
 * before the register is drawn again.
 */
import type { PosData } from '../../../shared/records';
import { $$ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { ticket } from '../../../subsystems';
import { renderPOS } from '../render-pos';
import { bindTicketHeader } from './ticket-header';

/** Whoever draws the floor gives its fields their meaning again. */
export function bindFloor(data: PosData): void {
  bindTicketHeader(data);
  ticket.mountCashierTableNameSort();
  ticket.bindCashierOlderOrders();
  for (const field of $$<HTMLInputElement>('[data-table-line-quantity]'))
    field.addEventListener('change', () => {
      if (!state.cashierTableEdit) return;
      // Text that is no number and negative numbers become 0: "abc" and "-2" both give 0, "3"
      // gives 3.
      state.cashierTableEdit.quantities[field.dataset['tableLineQuantity']!] = Math.max(0, Number(field.value) || 0);
      void renderPOS();
    });
}

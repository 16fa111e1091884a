/*
 * Gives a drawn floor its behaviour: it announces the floor through `news`, lets other modules
 * bind their parts, and ties the quantity fields to the table edit in `state`.
 */
import type { PosData } from '../../shared/records';
import { $$ } from '../../shell/dom';
import { state } from '../../shell/state';
import { news } from '../data/news';
import { bindCashierOlderOrders } from '../ticket/channel/floor-actions';
import { mountCashierTableNameSort } from '../ticket/channel/table-name-sort';
import { renderPOS } from './render-pos';
import { tellFailure } from './tell-failure';
import { bindTicketHeader } from './ticket-header';

/** Whoever draws the floor gives its fields their meaning again. A field may have been there before. */
export function bindFloor(data: PosData): void {
  news.floorDrawn(data);
  bindTicketHeader(data);
  mountCashierTableNameSort();
  bindCashierOlderOrders();
  // Assigning `onchange` replaces an earlier handler, so a field bound twice still draws once.
  for (const field of $$<HTMLInputElement>('[data-table-line-quantity]'))
    field.onchange = () => {
      if (!state.cashierTableEdit) return;
      // Negative or unreadable input is stored as 0, while "1.5" stays 1.5.
      state.cashierTableEdit.quantities[field.dataset['tableLineQuantity']!] = Math.max(0, Number(field.value) || 0);
      tellFailure(renderPOS());
    };
}

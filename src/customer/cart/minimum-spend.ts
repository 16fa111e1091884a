/*
 * Keeps one paragraph before the cart button that names the table's minimum spend. It is created
 * when first needed, then hidden or shown again as the table and the way of ordering change.
 */
import { idr } from '../../shared/money/rupiah';
import { draw, html } from '../../shared/page/html';
import { state } from '../frame/menu-state';
import { onlineOrderChannel } from '../frame/order-channels';

/** Tells what the table asks for, ahead of the cart button. It holds no order back. */
export function renderMinimumSpend(cartButton: Element): void {
  const { table } = state.data ?? {};
  const isAsked = !!table?.minimum_spend_enabled && onlineOrderChannel() === 'dine_in';
  let line = document.getElementById('guest-table-minimum');
  if (line) line.hidden = !isAsked;
  if (!isAsked) return;
  if (!line) {
    line = document.createElement('p');
    line.id = 'guest-table-minimum';
    line.className = 'minimum-spend';
    line.setAttribute('role', 'status');
    cartButton.before(line);
  }
  const text = html`<span>Minimum spend</span>: <b>${idr(table.minimum_spend)}</b>`;
  // The amount drawn last is kept on the element, so cart updates with the same amount don't
  // redraw the status text.
  if (line.dataset['amount'] === String(table.minimum_spend)) return;
  line.dataset['amount'] = String(table.minimum_spend);
  draw(line, text);
}

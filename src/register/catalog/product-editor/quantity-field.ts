import { html, type Markup } from '../../../shared/page/html';
import { MOST_OF_A_LINE } from '../../../shared/prices/cart-lines';
import { tr } from '../../../shell/texts/language';
import { number } from '../../../shell/texts/money-text';
import { field } from './editor';

/** Holds the tablet's keyboard away from the field: its buttons are enough for pieces, but not for 735 g. */
const BUTTONS_ONLY = 'cashier-product-editor-quantity';

/** How many of a product, and the fewest that are sold at once. */
export function quantityField(minimum: number, quantity: number = minimum, isWeighed = false): Markup {
  return html`<div class="product-editor-quantity">
      <span><b>${tr('Quantity')}</b><small class="quiet" data-part="minimum">${minimumText(minimum)}</small></span>
      <span class="stepper ${!isWeighed && BUTTONS_ONLY}">
        <button type="button" data-step="-1" aria-label="${tr('Decrease quantity')}">−</button>
        <input type="number" name="quantity" inputmode="numeric" required step="1" min="${minimum}" max="${MOST_OF_A_LINE}" value="${Math.max(minimum, quantity)}" aria-label="${tr('Quantity')}">
        <button type="button" data-step="1" aria-label="${tr('Increase quantity')}">+</button>
      </span>
    </div>`;
}

export function minimumText(minimum: number): string {
  return `${tr('Minimum order')}: ${number(minimum)}`;
}

/** Takes the pressed button's step, if it is one of the field's; false for any other press. */
export function stepQuantity(form: HTMLFormElement, { target }: Event): boolean {
  const step = Number((target as Element).closest<HTMLElement>('[data-step]')?.dataset['step']);
  if (!step) return false;
  const quantity = field(form, 'quantity');
  const wanted = Math.min(MOST_OF_A_LINE, (Number(quantity.value) || 0) + step);
  quantity.value = String(Math.max(Number(quantity.min) || 1, wanted));
  return true;
}

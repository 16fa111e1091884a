import { typeKey } from '../../../shared/checkout/amount-entry';
import { html, type Markup, raw } from '../../../shared/page/html';
import { MOST_OF_A_LINE } from '../../../shared/prices/cart-lines';
import { quantityKind, saleUnitSnapshot } from '../../../shared/prices/sale-units';
import { quantity } from '../../../shared/quantity';
import type { Item } from '../../../shared/records';
import { amountIn, decimalInput, writeAmount } from '../../../shared/screen/fields';
import { tr } from '../../../shell/texts/language';
import { number } from '../../../shell/texts/money-text';
import { keypad } from '../../ticket/panel/keypad';
import { field } from './editor';

/** Holds the tablet's keyboard away from the field, which has keys of its own; a weight needs more than those. */
const OWN_KEYS = 'cashier-product-editor-quantity';
const KEYS = ['1', '2', '3', '4', '5', '6', '7', '8', '9', '0', 'back'];

type Sold = Partial<Pick<Item, 'is_weighing_item' | 'selling_unit'>>;

/** How many of a product, and the fewest that are sold at once: 0 for any weight. */
export function quantityField(least: number, wanted = least || 1, item: Sold = {}): Markup {
  const value = Math.max(least, wanted);
  const input = decimalInput(value, quantityKind(saleUnitSnapshot(item).unit));
  return html`<div class="product-editor-quantity">
      <span><b>${tr('Quantity')}</b><small class="quiet" data-part="minimum">${minimumText(least)}</small></span>
      <span class="stepper ${!item.is_weighing_item && OWN_KEYS}">
        <button type="button" data-step="-1" aria-label="${tr('Decrease quantity')}">−</button>
        <input name="quantity" ${raw(input)} required${raw(!item.is_weighing_item && html` step="1"`)} min="${least}" max="${MOST_OF_A_LINE}" aria-label="${tr('Quantity')}">
        <button type="button" data-step="1" aria-label="${tr('Increase quantity')}">+</button>
      </span>
    </div>
    ${raw(!item.is_weighing_item && html`<div data-quantity-keys hidden>${raw(keypad(KEYS, { back: tr('Delete last digit') }))}</div>`)}`;
}

export function minimumText(least: number): string {
  return least ? `${tr('Minimum order')}: ${number(least)}` : '';
}

/** Takes the pressed button's step, if it is one of the field's; false for any other press. */
export function stepQuantity(form: HTMLFormElement, { target }: Event): boolean {
  const typed = field(form, 'quantity');
  pressKey(form, typed, target as Element);
  const step = Number((target as Element).closest<HTMLElement>('[data-step]')?.dataset['step']);
  if (!step) return false;
  const now = Number(amountIn(typed)) || 0;
  const wanted = Math.min(MOST_OF_A_LINE, quantity(now + step));
  // Less than one of a weight is still sold.
  if (wanted > 0 || Number(typed.min)) writeAmount(typed, Math.max(Number(typed.min) || 0, wanted));
  return true;
}

/** A tap on the quantity shows its keys, the first of which takes the place of what stood there. */
function pressKey(form: HTMLFormElement, typed: HTMLInputElement, target: Element): void {
  const keys = form.querySelector<HTMLElement>('[data-quantity-keys]');
  if (!keys) return;
  if (target === typed) {
    keys.hidden = false;
    keys.scrollIntoView({ block: 'nearest' });
    keys.dataset['replaces'] = typed.value;
  }
  const key = target.closest<HTMLElement>('[data-quantity-keys] [data-key]')?.dataset['key'];
  if (!key) return;
  const before = typed.value === keys.dataset['replaces'] && key !== 'back' ? '' : typed.value;
  const next = typeKey(before, key);
  if (Number(next) > MOST_OF_A_LINE) return;
  delete keys.dataset['replaces'];
  typed.value = next;
  typed.dispatchEvent(new Event('input', { bubbles: true }));
}

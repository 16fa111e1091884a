/*
 * Keeps what the editor shows in step with its form: least quantity, prices, measure and the marks
 * on choices. syncEditor reads the selection once and hands it to the price display, while
 * showMeasure can also run alone during typing. draftPrice serves both this display and the saving
 * of a changed price.
 */
import { sum } from '../../../shared/money/money';
import { selectionError, setsPrice } from '../../../shared/prices/variant-pricing';
import { amountIn, writeAmount } from '../../../shared/screen/fields';
import { tr } from '../../../shell/texts/language';
import { idr } from '../../../shell/texts/money-text';
import { type PriceTier, posItemPrice, tierPrice } from '../../ticket/prices/client-pricing';
import { measuredQuantity } from '../../ticket/prices/line-measures';
import { leastQuantity } from '../item-choices';
import { type Editor, field, part, readSelection, type Selection } from './editor';
import { minimumText } from './quantity-field';

/** Brings prices, minimum and marks in step with what is chosen. */
export function syncEditor(editor: Editor): void {
  const { form, item } = editor;
  const selection = readSelection(editor);
  const least = leastQuantity(item, selection.option);
  const quantity = field(form, 'quantity');
  quantity.min = String(least);
  // Only ever raises the quantity: a least of 5 turns 3 into 5, and a later least of 1 leaves the
  // 5. It comes before showMeasure, which reads the field.
  if (Number(amountIn(quantity)) < least) writeAmount(quantity, least);
  part(editor, 'minimum').textContent = minimumText(least);
  showPrices(editor, selection);
  showMeasure(editor);
  for (const choice of form.querySelectorAll('.choice')) {
    const isOn = choice.querySelector('input')!.checked;
    choice.classList.toggle(choice.classList.contains('line-flag') ? 'active' : 'selected', isOn);
  }
}

/** While it is typed, too: the cashier compares it with the scale. */
export function showMeasure({ form, item }: Editor): void {
  const measure = form.querySelector('[data-part="measure"]');
  if (measure) measure.textContent = measuredQuantity(item, Number(amountIn(field(form, 'quantity'))) || 0);
}

function showPrices(editor: Editor, selection: Selection): void {
  const { item, choices, form } = editor;
  const { option, variants } = selection;
  // True while no option is chosen, no chosen variant sets a price and the selection is still
  // incomplete.
  const needsPriced = !option && !variants.some(setsPrice) && !!selectionError(choices.variants, variants, option);
  // Each priced variant is then tried alone and the lowest price shown: 18000 and 22000 give
  // "From" 18000. Otherwise the one list holds the actual choice.
  const shown = needsPriced ? choices.variants.filter(setsPrice).map(variant => [variant]) : [variants];
  const lowest = (tier: PriceTier) => {
    const amount = idr(Math.min(...shown.map(chosen => tierPrice(tier, item, chosen, option))));
    return needsPriced ? `${tr('From')} ${amount}` : amount;
  };
  part(editor, 'general').textContent = lowest('none');
  part(editor, 'member').textContent = lowest('member_price');
  part(editor, 'price').textContent = field(form, 'is_gift').checked
    ? tr('Free · Rp0')
    : needsPriced
      ? tr('Choose a priced variant')
      : idr(draftPrice(editor, selection));
}

/** One unit with its toppings. */
export function draftPrice(editor: Editor, selection: Selection): number {
  return basePrice(editor, selection) + sum(selection.toppings.map(({ price, quantity }) => price * quantity));
}

export function basePrice({ item, priceOverride }: Editor, { variants, option }: Selection): number {
  // An override of 0 stands; only a missing one falls through to the item's price.
  return priceOverride ?? posItemPrice(item, variants, option);
}

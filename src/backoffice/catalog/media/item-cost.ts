/*
 * Draws the cost price field of an item's form and keeps it equal to the sum of the ticked
 * ingredients for as long as there are any. The recipe must be in the form before the controls are
 * mounted, because its quantity fields are looked up once, while the ticked boxes and the option
 * and variant fields are looked up at each change.
 */
import { money, sum } from '../../../shared/money/money';
import { html, type Markup, raw } from '../../../shared/page/html';
import type { Item } from '../../../shared/records';
import { amountIn, moneyCell, moneyText } from '../../../shared/screen/fields';
import { costWords } from './item-media-texts';

/** What one piece costs the outlet, in the sheet of prices: typed, or the sum of its ingredients. */
export function costMarkup({ cost_price }: Partial<Item>, language: string): Markup {
  const { label } = costWords(language);
  return html`<div class="item-cost-field">${raw(moneyCell({ name: 'cost_price', label, value: cost_price }))}</div>`;
}

/** Follows the recipe. The typed cost waits in `data-manual-cost`, which is what a save sends. */
export function mountCostControls(form: HTMLFormElement, language: string): (() => void) | undefined {
  const cost = form.querySelector<HTMLInputElement>('[name="cost_price"]');
  const recipe = form.querySelector('.catalog-ingredient-section');
  if (!cost || !recipe) return undefined;
  const { recipe: reason } = costWords(language);
  const box = cost.closest('.item-cost-field');
  const quantities = new Map(
    [...recipe.querySelectorAll<HTMLInputElement>('.recipe-qty')].map(field => [field.dataset['ingredientId'], field]),
  );
  const costOf = ({ dataset }: HTMLElement) => {
    const quantity = quantities.get(dataset['ingredientId']);
    // A missing, unreadable or negative quantity counts as 0: -3 × 12.25 and 2 × 4000 add up to
    // 8000.
    return Math.max(0, (quantity && Number(amountIn(quantity))) || 0) * (Number(dataset['unitCost']) || 0);
  };

  const follow = () => {
    const ingredients = [...recipe.querySelectorAll<HTMLInputElement>('.recipe-check:checked')];
    const isAutomatic = ingredients.length > 0;
    // Read before the field is locked. A disabled field holds the sum, which would overwrite the
    // typed amount.
    if (!cost.disabled) cost.dataset['manualCost'] = amountIn(cost);
    if (isAutomatic) cost.value = moneyText(money(sum(ingredients.map(costOf))));
    else if (cost.disabled) cost.value = moneyText(cost.dataset['manualCost']);
    cost.disabled = isAutomatic;
    box?.classList.toggle('from-ingredients', isAutomatic);
    for (const field of form.querySelectorAll<HTMLInputElement>('.catalog-option-cost, .catalog-variant-cost')) {
      field.disabled = isAutomatic;
      field.title = isAutomatic ? reason : '';
    }
  };
  // Options and variants that come later follow as well.
  for (const change of ['input', 'change']) form.addEventListener(change, follow);
  follow();
  // Lets a caller work the cost out again after a change that fires no event.
  return follow;
}

/*
 * Draws the recipe in an item's form and makes it work. `markup` merges the recipe's lines by
 * ingredient, looks up the units and hands the shared checklist one row for each ingredient.
 * `bind` comes after the markup is in the page, and ties each tick box to its quantity. The two
 * meet only through class names such as `recipe-qty`, which must stay the same in both.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import { quantity } from '../../../shared/quantity';
import { bindChecklist, type Checklist, type ChecklistRow, checklistMarkup } from '../../../shared/screen/checklist';
import { checklistWords } from '../../../shared/screen/checklist-texts';
import { decimalInput } from '../../../shared/screen/fields';
import { wordsIn } from '../../../shared/texts/own-words';
import { matches } from '../../../shared/texts/word-match';
import type { Ingredient, RecipeLine, Unit } from '../catalog-records';
import { ingredientWords } from './ingredient-texts';

/**
 * The recipe's own words come last, so they win over shared ones with the same key.
 */
const textsIn = (language: string) => wordsIn({ ...checklistWords, ...ingredientWords }, language);

type Offered = Pick<Ingredient, 'id' | 'name'> & Partial<Ingredient>;

interface RecipeSection {
  ingredients?: readonly Offered[];
  recipe?: readonly RecipeLine[];
  /**
   * Needed only for ingredients that don't bring a symbol themselves.
   */
  units?: readonly Pick<Unit, 'id' | 'symbol'>[];
  language?: string;
}

/** The recipe in the item's form: each ticked ingredient has the quantity that one sold item takes from stock. */
export function markup({ ingredients = [], recipe = [], units = [], language = 'en' }: RecipeSection): Markup {
  const texts = textsIn(language);
  const lines = new Map<number, RecipeLine>();
  // The ingredients' own pages may have one of them on several lines.
  for (const line of recipe) {
    const id = Number(line.ingredient_id);
    // Lines of 0.01 and 0.008 for one ingredient become a single 0.018. The other fields are those
    // of the last line.
    lines.set(id, { ...line, quantity: quantity(Number(line.quantity) + Number(lines.get(id)?.quantity ?? 0)) });
  }
  const symbols = new Map(units.map(({ id, symbol }) => [Number(id), symbol]));
  return checklistMarkup({
    className: 'catalog-ingredient-section ingredient-picker',
    texts,
    heads: html`<span>${texts.ingredient}</span><span>${texts.quantity}</span>`,
    rows: ingredients.map(ingredient => {
      // The ingredient's own symbol goes first, then that of its unit in the list; with neither,
      // the unit stays empty.
      const unit = ingredient.symbol || symbols.get(Number(ingredient.unit_id)) || '';
      return ingredientRow(ingredient, lines.get(Number(ingredient.id)), unit, texts.quantity);
    }),
  });
}

function ingredientRow(
  ingredient: Offered,
  line: RecipeLine | undefined,
  unit: string,
  quantityLabel: string,
): ChecklistRow {
  const { id, name, sku, category_name, category_code, cost_per_unit } = ingredient;
  // Gives "Susu · Qty / item (l)", and no brackets when there is no unit.
  const label = `${name} · ${quantityLabel}${unit && ` (${unit})`}`;
  const about = [sku, category_name].filter(Boolean).join(' · ');
  return {
    isChosen: !!line,
    words: [name, sku, category_name, category_code, unit],
    content: html`<label><input type="checkbox" class="tick-box recipe-check" data-ingredient-id="${id}" data-unit-cost="${Number(cost_per_unit) || 0}"${!!line && ' checked'}><span><strong>${name}</strong>${raw(about && html`<small>${about}</small>`)}</span></label>
      <span class="field"><input ${raw(decimalInput(line?.quantity ?? 1))} class="recipe-qty" data-ingredient-id="${id}" min="0" aria-label="${label}"${!line && ' disabled'}><span class="unit">${unit}</span></span>`,
  };
}

/** Makes the recipe of a form work; nothing without one, or when it works already. */
export function bind(form: ParentNode, language = 'en'): Pick<Checklist, 'refresh'> | undefined {
  const section = form.querySelector<HTMLDetailsElement>('.ingredient-picker');
  if (!section) return undefined;
  const checklist = bindChecklist(section, textsIn(language), (row, isTicked) => {
    // A disabled field is neither sent with the form nor validated, so an ingredient without a
    // tick leaves no quantity behind and can't hold up saving.
    row.querySelector<HTMLInputElement>('.recipe-qty')!.disabled = !isTicked;
  });
  // Leaves before the listener below is added, so that a section that already works doesn't get a
  // second one.
  if (!checklist) return undefined;
  // "invalid" doesn't bubble, so the section hears of it only while capturing, hence the `true` at
  // the end.
  section.addEventListener(
    'invalid',
    ({ target }) => {
      // The browser can only point at what is in sight.
      checklist.showChosen();
      (target as Element).scrollIntoView({ block: 'nearest' });
    },
    true,
  );
  return { refresh: checklist.refresh };
}

export { matches };

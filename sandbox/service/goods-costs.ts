import { money } from '../../src/shared/money/money';
import type { Item, OrderLine, RecipeLine } from '../../src/shared/records';
import type { Row } from './demo/demo-business';
import type { Service } from './service';

/** A thing that is sold, with what was chosen of it. */
export type Sold = Pick<OrderLine, 'item_id' | 'option_id' | 'variant_ids'>;
interface ChoiceRecipe extends Row {
  item_id: number;
  choice_kind: string;
  choice_id: number;
  ingredients: RecipeLine[];
}
export type Costed = Row & Partial<Record<'cost_price' | 'cost_per_unit' | 'cogs_per_unit', number | null>>;

/** What one of an item is made of, wherever it was written down. */
export function recipeOf({ records }: Service, { id }: Pick<Row, 'id'>): (Row & RecipeLine)[] {
  return records.list<Row & RecipeLine>('item-recipes', { where: { item_id: id }, sort: 'id' });
}

/** What goes into what was sold: a size or variant with a recipe of its own doesn't go by the item's. */
export function ingredientsIn(service: Service, { item_id, option_id, variant_ids = [] }: Sold): readonly RecipeLine[] {
  const own = choiceRecipes(service, item_id ?? 0).filter(({ choice_kind, choice_id }) =>
    choice_kind === 'option' ? choice_id === option_id : variant_ids.includes(choice_id),
  );
  return own.length ? own.flatMap(({ ingredients }) => ingredients) : recipeOf(service, { id: item_id ?? 0 });
}

/** What one costs now: by its recipe, or by what was typed for its variant, its size or the item. */
export function costOf(service: Service, sold: Sold): number {
  const { records } = service;
  const byRecipe = costOfIngredients(service, ingredientsIn(service, sold));
  if (byRecipe) return byRecipe;
  const variants = (sold.variant_ids ?? []).map(id => records.get<Costed>('variants', id)?.cost_price);
  const size = records.get<Costed>('options', sold.option_id ?? 0)?.cost_price;
  const item = records.get<Costed>('items', sold.item_id ?? 0)?.cost_price;
  return Number(variants.find(Number) || size || item || 0);
}

/** Lists, documents and registers read what a recipe costs from the item and its choices. */
export function renewCosts(service: Service, item_id: number): void {
  const { records } = service;
  const item = records.get<Item & Row>('items', item_id);
  if (!item) return;
  const recipe = recipeOf(service, item);
  const cost = recipe.length ? costOfIngredients(service, recipe) : Number(item.cost_price ?? 0);
  const cogs_source = recipe.length ? 'recipe' : 'manual';
  if (cost !== item.cogs_per_unit || cogs_source !== item.cogs_source)
    records.change('items', item, { cogs_per_unit: cost, cogs_source });
  const own = choiceRecipes(service, item_id);
  for (const [type, kind] of [
    ['options', 'option'],
    ['variants', 'variant'],
  ] as const)
    for (const choice of records.list<Costed>(type, { where: { item_id } })) {
      const lines = own.filter(({ choice_kind, choice_id }) => choice_kind === kind && choice_id === choice.id);
      const cogs = lines.length
        ? costOfIngredients(
            service,
            lines.flatMap(({ ingredients }) => ingredients),
          )
        : null;
      if (cogs !== (choice.cogs_per_unit ?? null)) records.change(type, choice, { cogs_per_unit: cogs });
    }
}

/** An ingredient costs something else now, and so does all that it goes into. */
export function renewCostsWith(service: Service, ingredient_id: number): void {
  const { records } = service;
  const base = records.list<Row & { item_id: number }>('item-recipes', { where: { ingredient_id } });
  const own = records.list<ChoiceRecipe>('ratio-groups', { where: { 'ingredients[].ingredient_id': ingredient_id } });
  for (const item of new Set([...base, ...own].map(({ item_id }) => item_id))) renewCosts(service, item);
}

function choiceRecipes({ records }: Service, item_id: number): ChoiceRecipe[] {
  return records.list<ChoiceRecipe>('ratio-groups', { where: { item_id } });
}

function costOfIngredients({ records }: Service, lines: readonly RecipeLine[]): number {
  const costs = lines.map(
    ({ ingredient_id, quantity }) =>
      quantity * Number(records.get('ingredients', ingredient_id)?.['cost_per_unit'] ?? 0),
  );
  return money(costs.reduce((sum, cost) => sum + cost, 0));
}

import { money } from '../../../../src/shared/money/money';
import type { RecipeLine } from '../../../../src/shared/records';
import type { Row } from '../../demo/demo-business';
import type { Service } from '../../service';
import type { Fields } from '../../store/records';

/** What one of an item is made of, wherever it was written down. */
export function recipeOf({ records }: Service, { id }: Pick<Row, 'id'>): (Row & RecipeLine)[] {
  return records.list<Row & RecipeLine>('item-recipes', { where: { item_id: id }, sort: 'id' });
}

export function saveRecipe(service: Service, item: Row, lines: readonly RecipeLine[]): void {
  const { records } = service;
  const { id: item_id, store_id, company_id } = item;
  records.together(() => {
    for (const row of recipeOf(service, item)) records.remove('item-recipes', row);
    for (const line of lines) records.create('item-recipes', { ...line, item_id, store_id, company_id });
    // Whoever keeps the catalog hears of it through the item.
    records.change('items', records.get('items', item.id)!, costOfRecipe(service, item, lines));
  });
}

/** The register counts with what the ingredients cost; without any, with the typed cost. */
function costOfRecipe(service: Service, { cost_price }: Row, lines: readonly RecipeLine[]): Fields {
  if (!lines.length) return { cogs_per_unit: cost_price, cogs_source: 'manual' };
  return { cogs_per_unit: costOfIngredients(service, lines), cogs_source: 'recipe' };
}

export function costOfIngredients({ records }: Service, lines: readonly RecipeLine[]): number {
  const costs = lines.map(
    ({ ingredient_id, quantity }) => quantity * Number(records.get('ingredients', ingredient_id)?.cost_per_unit ?? 0),
  );
  return money(costs.reduce((sum, cost) => sum + cost, 0));
}

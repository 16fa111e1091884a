/*
 * Replaces an item's recipe lines as one step.
 */
import type { RecipeLine } from '../../../../src/shared/records';
import type { Row } from '../../demo/demo-business';
import { recipeOf, renewCosts } from '../../goods-costs';
import type { Service } from '../../service';

export function saveRecipe(service: Service, item: Row, lines: readonly RecipeLine[]): void {
  const { records } = service;
  const { id: item_id, store_id, company_id } = item;
  records.together(() => {
    for (const row of recipeOf(service, item)) records.remove('item-recipes', row);
    for (const line of lines) records.create('item-recipes', { ...line, item_id, store_id, company_id });
    // Comes last, so that costs are worked out from the new lines. The item's own ids are spread
    // last above, so a line can't name another item.
    renewCosts(service, item.id);
  });
}

/*
 * Narrows the records in two steps that must both pass: the search text, then the chosen group or
 * category. The choice is turned into one predicate before the pass, so a category's branch is
 * worked out once and not per record.
 */
import { categoryBranchIds } from '../../../shared/catalog/category-tree';
import { sameId } from '../../../shared/row-by-id';
import type { Modifier, ModifierOptions } from './modifier-records';

/** What a search finds of each record: all of it. */
const texts = new WeakMap<Modifier, string>();

/**
 * Kept per record object: one changed in place would still be found by its old text. Being JSON,
 * it holds property names too, so "price" finds records that have that field.
 */
function textOf(record: Modifier): string {
  const known = texts.get(record);
  if (known !== undefined) return known;
  const text = JSON.stringify(record).toLowerCase();
  texts.set(record, text);
  return text;
}

/** The records that the search and the chosen group leave, in their order. */
export function filtered<Row extends Modifier>(records: readonly Row[], options: ModifierOptions): Row[] {
  const needle = (options.query ?? '').trim().toLowerCase();
  const isChosen = choiceOf(options);
  return records.filter(record => (!needle || textOf(record).includes(needle)) && isChosen(record));
}

function choiceOf({ type, selected, categories = [] }: ModifierOptions): (record: Modifier) => boolean {
  if (!selected) return () => true;
  if (type === 'variants')
    return selected === 'ungrouped'
      ? ({ group_name }) => !group_name?.trim()
      : ({ variant_catalog_group_id }) => sameId(variant_catalog_group_id, selected);
  // Missing, null and 0 all count as no category.
  if (selected === 'uncategorised') return ({ category_id }) => !Number(category_id);
  const branch = categoryBranchIds(categories, selected);
  return ({ category_id }) => branch.has(Number(category_id));
}

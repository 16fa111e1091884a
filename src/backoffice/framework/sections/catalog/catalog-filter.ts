import { categoryBranchIds } from '../../../../shared/catalog/category-tree';
import { state } from '../../../../shell/state';
import type { CatalogFilter } from '../../../../shell/state-fields';
import type { CatalogRecords, CatalogRow } from './catalog-reads';
import type { CatalogTab } from './catalog-tabs';

export const PAGE_SIZES = [10, 15, 20];
const USUAL_SIZE = 15;
const SIZE_KEY = 'nalvo.catalog.items.page_size';

/** What a list is narrowed down to; each outlet has its own. */
export function filterOf(tab: CatalogTab): CatalogFilter {
  const key = `${state.storeId}:${tab}`;
  state.catalogFilters[key] ??= { query: '', category: '' };
  return state.catalogFilters[key];
}

/** Forgets choices that are no longer there. */
export function dropLostChoices(filter: CatalogFilter, tab: CatalogTab, { categories, groups }: CatalogRecords): void {
  const { category, variantGroup = '' } = filter;
  const isKnown =
    category === 'uncategorised' ||
    (category === 'recommended' && tab !== 'toppings') ||
    categories.some(({ id }) => String(id) === category);
  if (!isKnown) filter.category = '';
  if (variantGroup !== 'ungrouped' && !groups.some(({ id }) => String(id) === variantGroup))
    Object.assign(filter, { variantGroup: '', variantGroupName: '' });
}

/** The rows that the choice of a category and a code leave. */
export function narrowed(
  rows: readonly CatalogRow[],
  { category, code = '' }: CatalogFilter,
  categories: CatalogRecords['categories'],
): readonly CatalogRow[] {
  const needle = code.trim().toLowerCase();
  const inCategory = categoryTest(category, categories);
  if (!needle && !inCategory) return rows;
  return rows.filter(
    row => (!inCategory || inCategory(row)) && `${row.sku ?? ''} ${row.barcode ?? ''}`.toLowerCase().includes(needle),
  );
}

function categoryTest(
  category: string,
  categories: CatalogRecords['categories'],
): ((row: CatalogRow) => boolean) | null {
  if (!category) return null;
  if (category === 'uncategorised') return row => !Number(row.category_id);
  if (category === 'recommended') return row => !!row.is_recommended;
  const branch = categoryBranchIds(categories, category);
  return row => branch.has(Number(row.category_id));
}

/** How many items a page shows: as chosen here, else as chosen last on this device. */
export function pageSize({ pageSize: chosen }: CatalogFilter): number {
  return [chosen, storedSize()].find(size => PAGE_SIZES.includes(size!)) ?? USUAL_SIZE;
}

function storedSize(): number {
  try {
    return Number(localStorage.getItem(SIZE_KEY));
  } catch {
    return 0;
  }
}

export function rememberPageSize(size: number): void {
  try {
    localStorage.setItem(SIZE_KEY, String(size));
  } catch {
    // Private windows may have no storage; the choice then holds as long as the page.
  }
}

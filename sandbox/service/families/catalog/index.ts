/*
 * Joins the catalog's route families, its collections and its indexes on `item_id` into one object
 * that the service can take in. A `written` hook sees a row before and after its change, and here
 * refuses it, fills in gaps or tidies up after a deletion. An `exported` hook gets rows and the
 * query, narrows them to a category or group where one is asked for, and puts names where ids
 * stood. `asImported`, `comesLast` and `ofCategory` are called while this object is built, which
 * works because function declarations are hoisted; as `const` arrows below it they would fail at
 * load.
 */
import { categoryBranchIds } from '../../../../src/shared/catalog/category-tree';
import type { Category, Item } from '../../../../src/shared/records';
import { requireStore } from '../../access';
import type { Row } from '../../demo/demo-business';
import type { KeptRow, Write } from '../../rows/collections';
import type { Service } from '../../service';
import type { Fields } from '../../store/records';
import type { Subsystem } from '../../subsystem';
import { importSheets } from '../migration/import-sheets';
import { withSizes } from '../migration/item-sizes';
import { soldPer } from '../migration/sold-per';
import { freeBarcodes, refuseBarcodeTwice } from './barcodes';
import { comboRelations, combos } from './combos';
import { itemBatches } from './item-batches';
import { itemFields, itemWritten } from './item-fields';
import { itemLabels } from './item-labels';
import { itemRelations } from './item-relations';
import { menuAccess } from './menu-access';
import { menuPrices } from './menu-prices';
import { rowOrders } from './row-orders';
import { saleLimits } from './sale-limits';
import { salesTypes } from './sales-types';
import { sharedVariants } from './shared-variants';
import { uploads } from './uploads';
import { groupWritten, variantLibrary } from './variant-library';

/** What an outlet sells, and for how much. */
export const catalog: Subsystem = {
  families: [
    comboRelations,
    itemLabels,
    itemRelations,
    menuAccess,
    menuPrices,
    saleLimits,
    uploads,
    rowOrders,
    itemBatches,
    variantLibrary,
    sharedVariants,
  ],
  collections: {
    items: {
      right: 'items',
      required: ['name'],
      fields: itemFields,
      revalidated: true,
      // The barcode check stands before `itemWritten`, which fills in the row and ends by writing
      // the barcode, so a refusal comes before any of that.
      written: write => {
        refuseBarcodeTwice(write);
        itemWritten(write);
      },
      ...asImported('items'),
      exported: (service, rows, query) => {
        // Rows are filtered while `category_id` is still an id. Once `withCategoryNames` has put a
        // name there, `ofCategory` could no longer match it.
        const shown = ofCategory('categories')(service, rows, query).map(row => ({ ...row, sold_per: soldPer(row) }));
        return withSizes(service, withCategoryNames(service, 'categories', shown));
      },
    },
    combos,
    options: {
      ...{ right: 'items', required: ['name'], parent: 'item_id', revalidated: true },
      written(write) {
        // Runs first, so that nobody frees the barcodes of an option whose item is sold in an
        // outlet they don't work for.
        requireOwnItem(write);
        const { service, row, before } = write;
        // Without `row` the option was deleted, and `before` is then the only place that still
        // tells its item and id.
        if (!row) freeBarcodes(service, Number(before!.item_id), before!.id);
      },
    },
    variants: {
      right: 'variants',
      parent: 'item_id',
      revalidated: true,
      written: requireOwnItem,
      workbook: { name: 'Variant', group_name: 'Group', sku: 'Code', general_price: 'General price' },
      exported: ofGroup,
    },
    categories: {
      right: 'categories',
      required: ['name'],
      fields: { parent_category_id: 'number', sort_order: 'number' },
      revalidated: true,
      shown: withItemCounts,
      written: comesLast('categories'),
      ...asImported('categories', { bilingual_name: 'Name in other language', item_count: 'Items', active: 'Active' }),
      exported: parentsFirst,
    },
    'variant-groups': { path: '/api/variant-groups', right: 'variants', required: ['name'], written: groupWritten },
    toppings: {
      right: 'toppings',
      required: ['name'],
      initial: { is_for_sale: true },
      fields: { category_id: 'number', price: 'number' },
      written: comesLast('toppings'),
      ...asImported('toppings'),
      exported: (service, rows, query) =>
        withCategoryNames(service, 'topping-categories', ofCategory('topping-categories')(service, rows, query)),
    },
    'topping-categories': {
      right: 'toppings',
      required: ['name'],
      fields: { parent_category_id: 'number', sort_order: 'number' },
    },
    fees: { right: 'fees', required: ['name', 'value'], fields: { value: 'number' }, revalidated: true },
    'sales-types': salesTypes,
    'seasonal-prices': {
      path: '/api/seasonal-prices',
      right: 'seasonal_prices',
      readable: true,
      beside: ({ now }) => ({ epoch_time: now() }),
    },
  },
  // Every line that is sold looks these up.
  indexes: Object.fromEntries(
    ['options', 'variants', 'item-recipes', 'item-toppings', 'item-fees', 'item-barcodes', 'seasonal-prices'].map(
      type => [type, ['item_id']],
    ),
  ),
};

/** Sizes and variants are the business of those who work where their item is sold. */
function requireOwnItem({ service, account, row, before }: Write<KeptRow<'options' | 'variants'>>): void {
  // Both the old and the new item are checked, so a row can't be moved out of another outlet's
  // item or into one. A creation has no `before` and a deletion no `row`; the empty array in its
  // place vanishes in `flat`.
  for (const { item_id } of [before ?? [], row ?? []].flat())
    requireStore(account, service.records.get('items', Number(item_id ?? 0))?.store_id);
}

/**
 * One grouped query serves all rows, instead of one query for each category. It counts items that
 * stand directly in a category, not those in the categories below it, and leaves out deleted ones.
 */
function withItemCounts({ records }: Service, rows: KeptRow<'categories'>[]): KeptRow<'categories'>[] {
  const counts = new Map<unknown, number>();
  const sql = "SELECT body ->> 'category_id' AS id, count(*) AS count FROM items WHERE delete_time IS NULL GROUP BY 1";
  for (const { id, count } of records.query<{ id: number; count: number }>(sql, {})) counts.set(id, count);
  // A category without items has no group in the result, hence the 0.
  return rows.map(row => ({ ...row, item_count: counts.get(row.id) ?? 0 }));
}

/** One outlet's menu can be changed in a workbook, or taken to the next outlet. What the import doesn't read is `more`. */
function asImported(importer: 'items' | 'categories' | 'toppings', more: Record<string, string> = {}) {
  // The titles come from the import's own columns, so an exported workbook has the headings that
  // the import looks for. A column `price: { title: 'Price' }` becomes `price: 'Price'`; on the
  // same field, `more` wins because it is spread last.
  const { name, columns } = importSheets[importer]!;
  const titles = Object.entries(columns).map(([field, { title }]) => [field, title]);
  return { worksheet: name, workbook: { ...Object.fromEntries(titles), ...more } };
}

function withCategoryNames(
  { records }: Service,
  type: 'categories' | 'topping-categories',
  rows: (Row & Pick<Item, 'category_id'>)[],
): Fields[] {
  // The names are read once into a map. An item without a category looks up `Number(null)`, which
  // is 0, and like one whose category isn't listed it gets null.
  const names = new Map(records.list(type).map(({ id, name }) => [id, name]));
  return rows.map(row => ({ ...row, category_id: names.get(Number(row.category_id)) ?? null }));
}

/** The import knows a parent by its name, once its row has been read. */
function parentsFirst(_service: Service, rows: KeptRow<'categories'>[]): Fields[] {
  const names = new Map(rows.map(({ id, name }) => [id, name]));
  // Starts with the rows whose parent isn't among these rows: those at the top, and those whose
  // parent wasn't exported along with them.
  const sorted = rows.filter(row => !names.has(Number(row.parent_category_id)));
  // The loop also visits what it appends, as `for...of` reads an array's length anew at each step.
  // With 3 below 2 and 2 below 1, `sorted` grows from [1] to [1, 2] and then [1, 2, 3], so a
  // parent stands before its children.
  for (const { id } of sorted) sorted.push(...rows.filter(row => Number(row.parent_category_id) === id));
  return sorted.map(row => ({ ...row, parent_category_id: names.get(Number(row.parent_category_id)) ?? null }));
}

/** What is new stands at the end, until somebody moves it. */
function comesLast(type: 'categories' | 'toppings') {
  return ({ service: { records }, row }: Write<KeptRow<typeof type>>): void => {
    // Only a missing or null order is filled in; 0 is a real place, the first one. Reordering
    // numbers rows from 0, so as long as ids count up, a new row's id lies beyond the places in
    // use: after rows at 0, 1 and 2, a row with id 4 comes last.
    if (row && (row.sort_order ?? null) === null) records.change(type, row, { sort_order: row.id });
  };
}

/** A category's rows are also those of all below it. */
function ofCategory(type: 'categories' | 'topping-categories') {
  return <Kept extends Pick<Item, 'category_id' | 'is_recommended'>>(
    { records }: Service,
    rows: Kept[],
    { category }: Record<string, string>,
  ): Kept[] => {
    // The two fixed words have to be handled before the value is taken for a category's id.
    // `recommended` goes by the row's own flag, whatever its category; without a category in the
    // query nothing is filtered.
    if (!category) return rows;
    if (category === 'recommended') return rows.filter(row => row.is_recommended);
    if (category === 'uncategorised') return rows.filter(row => !row.category_id);
    const branch = categoryBranchIds(records.list(type) as (Row & Category)[], category);
    return rows.filter(row => branch.has(Number(row.category_id)));
  };
}

function ofGroup(
  { records }: Service,
  rows: KeptRow<'variants'>[],
  { group_id }: Record<string, string>,
): KeptRow<'variants'>[] {
  if (!group_id) return rows;
  // Variants carry the name of their group and not its id, so the id is turned into a name before
  // comparing. For `ungrouped` that name isn't used: the filter then keeps variants whose group
  // name is empty or missing.
  const name = records.get('variant-groups', Number(group_id))?.name;
  return rows.filter(({ group_name }) => (group_id === 'ungrouped' ? !group_name : group_name === name));
}

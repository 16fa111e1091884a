/*
 * Puts together all that concerns stock: the route families, the indexes, and the collections with
 * their rights, fields and initial values. Ingredients do more than keep what is written: a write
 * also goes to the stock book and renews costs. Before ingredients and their categories are shown,
 * `withNames` and `withCounts` add fields read from other collections.
 */
import { companyFor, listedStores, requireRight } from '../../access';
import { renewCostsWith } from '../../goods-costs';
import { queryOf } from '../../request-body';
import type { KeptRow } from '../../rows/collections';
import { newRoutes, type Routes, type Service } from '../../service';
import { bookDifference } from '../../stock-book';
import type { Subsystem } from '../../subsystem';
import { ingredientDocuments, ingredientMovements } from './ingredient-documents';
import { ingredientWorkspace } from './ingredient-workspace';
import { itemDocuments, itemStock } from './item-stock';
import { stockBatch } from './stock-batch';

/** What an outlet has in stock, and from whom. */
export const inventory: Subsystem = {
  families: [
    companyIngredients,
    ingredientWorkspace,
    ingredientDocuments,
    ingredientMovements,
    itemStock,
    itemDocuments,
    stockBatch,
  ],
  indexes: { 'stock-rows': ['thing', 'source'], 'ratio-groups': ['item_id'] },
  collections: {
    // Whoever works with ingredients reads in which unit.
    units: { right: 'units', readable: true, required: ['name', 'symbol'] },
    ingredients: {
      right: 'ingredients',
      required: ['name'],
      fields: { cost_per_unit: 'number', stock_quantity: 'number', low_stock_threshold: 'number' },
      initial: { cost_per_unit: 0, stock_quantity: 0, low_stock_threshold: 0, inventory_warning_enabled: true },
      // A changed ingredient has its new stock compared with the row before, and the difference is
      // booked. A new one has nothing to compare with, so its first stock becomes its
      // `initial_quantity`. Created with 10 and later set to 7, it keeps 10 as its initial
      // quantity.
      written({ service, row, before }) {
        if (row && before) bookDifference(service, 'ingredients', before, row.stock_quantity, 'record');
        else if (row) service.records.change('ingredients', row, { initial_quantity: row.stock_quantity });
        // Runs after new and changed rows alike, since `cost_per_unit` may have been written in
        // either case.
        if (row) renewCostsWith(service, row.id);
      },
      shown: withNames,
    },
    'ingredient-categories': {
      right: 'ingredients',
      required: ['name'],
      fields: { sort_order: 'number', active: 'flag' },
      initial: { active: true, sort_order: 0 },
      shown: withCounts,
    },
    suppliers: {
      right: 'inventory',
      required: ['name'],
      fields: { active: 'flag' },
      initial: { active: true },
      workbook: {
        name: 'Supplier',
        code: 'Code',
        address: 'Address',
        province: 'Province',
        city: 'City',
        district: 'District',
        contact_first_name: 'First name',
        contact_last_name: 'Last name',
        phone: 'Phone',
        email: 'Email',
        active: 'Active',
      },
    },
  },
};

/**
 * Reads each of the three lists once and looks names up in maps, instead of searching the records
 * for each row. An ingredient whose category, unit or store isn't found is still listed, with that
 * name undefined.
 */
function withNames({ records }: Service, rows: KeptRow<'ingredients'>[]): KeptRow<'ingredients'>[] {
  const byId = <Type extends 'ingredient-categories' | 'units' | 'stores'>(type: Type) =>
    new Map(records.list<KeptRow<Type>>(type).map(row => [row.id, row]));
  const [categories, units, stores] = [byId('ingredient-categories'), byId('units'), byId('stores')];
  return rows.map(row => {
    const category = categories.get(Number(row.category_id));
    return {
      ...row,
      category_name: category?.name,
      category_code: category?.code,
      symbol: units.get(Number(row.unit_id))?.symbol,
      store_name: stores.get(Number(row.store_id))?.name,
    };
  });
}

function withCounts(
  { records }: Service,
  rows: KeptRow<'ingredient-categories'>[],
  store?: number,
): KeptRow<'ingredient-categories'>[] {
  const counts = records.query<{ id: number; count: number }>(
    `SELECT CAST(body ->> 'category_id' AS INTEGER) AS id, count(*) AS count FROM ingredients
      WHERE delete_time IS NULL AND store_id = ifnull(@store, store_id) GROUP BY 1`,
    { store: store ?? null },
  );
  // A category without ingredients has no line in the result, hence the 0.
  return rows.map(row => ({ ...row, ingredient_count: counts.find(({ id }) => id === row.id)?.count ?? 0 }));
}

/** The ingredients of all outlets that the person works in. */
function companyIngredients(service: Service): Routes {
  return newRoutes().get('/api/inventory/overview', c => {
    const { account } = c.var;
    requireRight(account, 'ingredients', 'read');
    // With the scope 'company' a `store_id` sent along is ignored, and `listedStores` decides as
    // if none had been chosen.
    const { scope, store_id } = queryOf(c);
    const rows = service.records.list<KeptRow<'ingredients'>>('ingredients', {
      company: companyFor(account),
      store: listedStores(account, scope === 'company' ? undefined : store_id),
    });
    return { data: { ingredients: withNames(service, rows) } };
  });
}

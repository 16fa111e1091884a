import type { Subsystem } from '../../subsystem';

/** What an outlet has in stock, and from whom. */
export const inventory: Subsystem = {
  collections: {
    units: { right: 'units', required: ['name', 'symbol'] },
    ingredients: {
      right: 'ingredients',
      required: ['name', 'unit_id'],
      fields: {
        ...{ category_id: 'number', unit_id: 'number', cost_per_unit: 'number' },
        ...{ stock_quantity: 'number', low_stock_threshold: 'number' },
      },
      initial: { cost_per_unit: 0, stock_quantity: 0, low_stock_threshold: 0, active: true },
      shown({ category_id, unit_id, store_id }, { records }) {
        const category = records.get('ingredient-categories', Number(category_id));
        return {
          category_name: category?.name,
          category_code: category?.code,
          symbol: records.get('units', Number(unit_id))?.symbol,
          store_name: records.get('stores', Number(store_id))?.name,
        };
      },
    },
    'ingredient-categories': {
      right: 'ingredients',
      required: ['name'],
      fields: { sort_order: 'number' },
      shown: ({ id }, { records }) => ({
        ingredient_count: records.count('ingredients', { where: { category_id: id } }),
      }),
    },
    suppliers: { right: 'inventory', required: ['name'] },
  },
  indexes: { ingredients: ['category_id'] },
};

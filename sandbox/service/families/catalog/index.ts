import type { Subsystem } from '../../subsystem';
import { comboRelations, combos } from './combos';
import { itemFields, itemWritten } from './item-fields';
import { itemLabels } from './item-labels';
import { itemRelations } from './item-relations';
import { menuAccess } from './menu-access';
import { menuPrices } from './menu-prices';
import { saleLimits } from './sale-limits';
import { salesTypes } from './sales-types';
import { uploads } from './uploads';

/** What an outlet sells, and for how much. */
export const catalog: Subsystem = {
  families: [comboRelations, itemLabels, itemRelations, menuAccess, menuPrices, saleLimits, uploads],
  collections: {
    items: { right: 'items', required: ['name'], fields: itemFields, revalidated: true, written: itemWritten },
    combos,
    options: { right: 'items', required: ['name'], parent: 'item_id', revalidated: true },
    variants: { right: 'variants', parent: 'item_id', revalidated: true },
    categories: {
      right: 'categories',
      required: ['name'],
      fields: { parent_category_id: 'number', sort_order: 'number' },
      revalidated: true,
    },
    toppings: { right: 'toppings', required: ['name'], fields: { category_id: 'number', price: 'number' } },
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

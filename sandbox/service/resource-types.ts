import type { Resource } from '../../src/shared/records';

export interface ResourceType {
  /** The right that its rows fall under. */
  right: Resource;
  /** The field that names the row it belongs to; lists can be asked for one such row. */
  parent?: string;
  /** Customers' addresses name the row by a public id. */
  publicId?: boolean;
}

/** The record collections behind /api/resources/, by their name in the address. */
export const RESOURCE_TYPES: Partial<Record<string, ResourceType>> = {
  items: { right: 'items' },
  combos: { right: 'items' },
  options: { right: 'items', parent: 'item_id' },
  variants: { right: 'variants', parent: 'item_id' },
  categories: { right: 'categories' },
  toppings: { right: 'toppings' },
  'topping-categories': { right: 'toppings' },
  fees: { right: 'fees' },
  units: { right: 'units' },
  ingredients: { right: 'ingredients' },
  'ingredient-categories': { right: 'ingredients' },
  suppliers: { right: 'inventory' },
  tables: { right: 'tables' },
  'table-groups': { right: 'tables' },
  reservations: { right: 'reservations', publicId: true },
  members: { right: 'members', publicId: true },
  promotions: { right: 'promotions' },
  vouchers: { right: 'vouchers' },
  stores: { right: 'stores', publicId: true },
  roles: { right: 'roles' },
  shifts: { right: 'users' },
};

/** Lists that registers keep and ask about again by their entity tag. */
export const REVALIDATED = new Set(['items', 'categories', 'variants', 'options', 'fees', 'combos']);

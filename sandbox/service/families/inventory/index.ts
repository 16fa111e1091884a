import type { Subsystem } from '../../subsystem';

/** What an outlet has in stock, and from whom. */
export const inventory: Subsystem = {
  collections: {
    units: { right: 'units' },
    ingredients: { right: 'ingredients' },
    'ingredient-categories': { right: 'ingredients' },
    suppliers: { right: 'inventory' },
  },
};

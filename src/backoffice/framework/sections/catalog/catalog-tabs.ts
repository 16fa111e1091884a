import type { Resource } from '../../../../shared/records';

export type CatalogTab = keyof typeof catalogLists;

/** What is special about the list of one kind of record. */
interface CatalogList {
  /** The right that its records fall under. */
  right: Resource;
  /** A list whose names its rows show, and the right to it. */
  names?: readonly [type: 'categories' | 'topping-categories' | 'units', right: Resource];
  /** Registers show its records in the order that is set here. */
  order?: { help: string; saved: string; failed: string };
  /** Can be had as a workbook. */
  workbook?: true;
}

const lists = <Lists extends Record<string, CatalogList>>(of: Lists): { [Tab in keyof Lists]: CatalogList } => of;

export const catalogLists = lists({
  items: {
    right: 'items',
    names: ['categories', 'categories'],
    order: {
      help: 'Drag items to set their POS order. Changes save automatically.',
      saved: 'Item order saved.',
      failed: 'Item order was not saved.',
    },
    workbook: true,
  },
  categories: {
    right: 'categories',
    order: {
      help: 'Drag categories to set their POS order. Changes save automatically.',
      saved: 'Category order saved.',
      failed: 'Category order was not saved.',
    },
    workbook: true,
  },
  variants: {
    right: 'variants',
    order: {
      help: 'Drag variants to set their POS order. Changes save automatically.',
      saved: 'Variant order saved.',
      failed: 'Variant order was not saved.',
    },
    workbook: true,
  },
  combos: {
    right: 'items',
    names: ['categories', 'categories'],
    order: {
      help: 'Drag combos to set their POS order. Changes save automatically.',
      saved: 'Combo order saved.',
      failed: 'Combo order was not saved.',
    },
  },
  toppings: {
    right: 'toppings',
    names: ['topping-categories', 'toppings'],
    order: {
      help: 'Drag toppings to set their POS order. Changes save automatically.',
      saved: 'Topping order saved.',
      failed: 'Topping order was not saved.',
    },
    workbook: true,
  },
  ingredients: { right: 'ingredients', names: ['units', 'units'] },
  units: { right: 'units' },
  fees: { right: 'fees' },
});

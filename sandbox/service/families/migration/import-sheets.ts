import type { Resource } from '../../../../src/shared/records';
import { renewCostsWith } from '../../goods-costs';
import type { Collection } from '../../rows/collections';
import type { Fields } from '../../store/records';
import { combos } from '../catalog/combos';
import { itemWritten } from '../catalog/item-fields';

/** One column of a worksheet, and how its cells are read. */
export interface ImportColumn {
  title: string;
  kind?: 'amount' | 'flag' | 'parts' | 'measure';
  required?: true;
  /** Workbooks that were saved before there was such a column lack it. */
  mayLack?: true;
  /** No two rows may have the same. The sizes of an item share its code. */
  unique?: 'row' | 'item';
  /** The cell names a record of this type, which must be there. */
  refers?: string;
  choices?: string[];
  /** How many characters it may have. */
  longest?: number;
}

/** A worksheet holds records of one type. */
export interface ImportSheet {
  name: string;
  type: string;
  right: Resource;
  description: string;
  /** By the field that they fill. */
  columns: Record<string, ImportColumn>;
  /** What new records have besides. */
  initial?: Fields;
  /** All outlets of the company share them. */
  shared?: true;
  written?: Collection['written'];
}

const name: ImportColumn = { title: 'Name', required: true, longest: 120 };
const sku: ImportColumn = { title: 'Code / SKU', unique: 'item' };
const category: ImportColumn = { title: 'Category', refers: 'categories' };
const description: ImportColumn = { title: 'Description' };
const price: ImportColumn = { title: 'General price', kind: 'amount', required: true };
const member: ImportColumn = { title: 'Member price', kind: 'amount' };

/** By the name of their importer, in the order in which they lean on each other. */
export const importSheets: Readonly<Record<string, ImportSheet>> = {
  units: {
    name: 'Units',
    type: 'units',
    right: 'units',
    description: 'What ingredients are measured in.',
    shared: true,
    columns: {
      name,
      symbol: { title: 'Symbol', required: true },
      unit_type: { title: 'Type', choices: ['weight', 'volume', 'count', 'custom'] },
    },
    initial: { unit_type: 'custom' },
  },
  ingredients: {
    ...{
      name: 'Ingredient library',
      type: 'ingredients',
      right: 'ingredients',
      description: 'What items are made of.',
    },
    columns: {
      name,
      sku,
      category_id: { title: 'Category', refers: 'ingredient-categories' },
      unit_id: { title: 'Unit', refers: 'units', required: true },
      cost_per_unit: { title: 'Cost per unit', kind: 'amount' },
      low_stock_threshold: { title: 'Low-stock threshold', kind: 'amount' },
    },
    initial: {
      ...{ stock_quantity: 0, initial_quantity: 0, cost_per_unit: 0, low_stock_threshold: 0, active: true },
      inventory_warning_enabled: true,
    },
    written: ({ service, row }) => row && renewCostsWith(service, row.id),
  },
  categories: {
    name: 'Categories',
    type: 'categories',
    right: 'categories',
    description: 'What the menu is sorted by.',
    columns: { name, parent_category_id: { title: 'Parent category', refers: 'categories' } },
    initial: { active: true },
  },
  fees: {
    name: 'Fees & tax',
    type: 'fees',
    right: 'fees',
    description: 'What is charged on top.',
    columns: {
      name,
      fee_type: { title: 'Type', choices: ['tax', 'service', 'tip', 'other'], required: true },
      calculation: { title: 'Calculation', choices: ['percentage', 'fixed'], required: true },
      value: { title: 'Value', kind: 'amount', required: true },
    },
    initial: { enabled: true, is_global: false, apply_scope: 'order' },
  },
  variants: {
    name: 'Variants',
    type: 'shared-variants',
    right: 'variants',
    description: 'Choices that items share.',
    columns: { name, group_name: { title: 'Group' } },
    initial: { selection_type: 'single', is_required: false, is_for_sale: true },
  },
  toppings: {
    name: 'Toppings',
    type: 'toppings',
    right: 'toppings',
    description: 'Extras with a price of their own.',
    columns: {
      name,
      category_id: { title: 'Category', refers: 'topping-categories' },
      description,
      price: { title: 'Price', kind: 'amount', required: true },
    },
  },
  items: {
    name: 'Menu items',
    type: 'items',
    right: 'items',
    description: 'Everything that is sold.',
    columns: {
      name,
      size: { title: 'Size', longest: 120, mayLack: true },
      sku,
      barcode: { title: 'Barcode', unique: 'row' },
      category_id: category,
      description,
      // An item with sizes has its prices in their rows.
      sell_price: { title: 'General price', kind: 'amount' },
      member_price: member,
      cost_price: { title: 'Cost price', kind: 'amount' },
      is_for_sale: { title: 'For sale', kind: 'flag' },
      sold_per: { title: 'Sold per', kind: 'measure', mayLack: true },
    },
    // A register that doesn't know how an item is taxed can't sell it alone.
    initial: { min_order: 1, is_for_sale: true, menu_access_json: '{}', tax_mode: 'store' },
    written: itemWritten,
  },
  combos: {
    name: 'Combos',
    type: 'combos',
    right: 'items',
    description: 'Items that are sold together.',
    columns: {
      name,
      sku,
      category_id: category,
      description,
      sell_price: price,
      member_price: member,
      items: { title: 'Items', kind: 'parts', required: true },
    },
    initial: { min_order: 1 },
    written: combos.written!,
  },
};

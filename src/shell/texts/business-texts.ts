/*
 * Words the catalog, records, form labels and business choices to suit the outlet's type of
 * business. The catalog's words come from one of two tables, picked anew at each call, and record
 * names and form labels go through the same choice. The list of business types stands last, which
 * works because it is read only when the options are built.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import type { BusinessType } from '../../shared/records';
import { currentBusinessType } from '../current-outlet';
import { tr } from './language';

/**
 * The shape of this table is also the type of the other one, so a key added here must be added
 * there as well.
 */
const MENU_TERMS = {
  fnb: true,
  catalog: 'Menu',
  nav: 'Menu & stock',
  item: 'menu item',
  itemLabel: 'Menu item',
  itemsLabel: 'Menu items',
  heading: 'Menu & inventory',
  subtitle: 'Build a menu that stays connected to stock.',
  search: 'Search menu or scan a barcode',
  empty: 'No menu items',
  tray: 'Choose a menu item to begin.',
  customer: 'Customer menu',
  customerPage: 'Customer menu',
  customerOpen: 'Open customer menu',
};

/**
 * Without "as const" the value true widens to boolean and the texts to string, which lets the shop
 * table hold false and words of its own.
 */
export type CatalogTerms = Readonly<typeof MENU_TERMS>;

const ITEM_TERMS: CatalogTerms = {
  fnb: false,
  catalog: 'Items',
  nav: 'Items & stock',
  item: 'item',
  itemLabel: 'Item',
  itemsLabel: 'Items',
  heading: 'Items & inventory',
  subtitle: 'Manage sellable items and keep them connected to stock.',
  search: 'Search items or scan a barcode',
  empty: 'No items',
  tray: 'Choose an item to begin.',
  customer: 'Customer items',
  customerPage: 'Customer items page',
  customerOpen: 'Open customer items',
};

/** What the catalog is called here: restaurants have a menu, shops have items. */
export function catalogTerms(): CatalogTerms {
  // Every type but "fnb" gets the item words, so "hospitality" has items and no menu.
  return currentBusinessType() === 'fnb' ? MENU_TERMS : ITEM_TERMS;
}

/**
 * "items" is absent because its word depends on the business.
 */
const RESOURCE_NAMES: Readonly<Record<string, string>> = {
  categories: 'category',
  'topping-categories': 'topping category',
  variants: 'variant',
  combos: 'combo',
  toppings: 'topping',
  units: 'unit',
  'ingredient-categories': 'ingredient category',
  ingredients: 'ingredient',
  suppliers: 'supplier',
  fees: 'fee',
  'table-groups': 'table group',
  tables: 'table',
  members: 'member',
  'member-levels': 'loyalty tier',
  promotions: 'promotion',
  vouchers: 'voucher',
  roles: 'role',
  users: 'user',
  stores: 'store',
  shifts: 'shift',
  reservations: 'reservation',
  'provider-users': 'provider administrator',
};

/** One record of a resource, by name. */
export function resourceName(type: string): string {
  // A type that isn't in the table comes back as it was given. "items" gives "menu item" in a
  // restaurant and "item" elsewhere.
  return type === 'items' ? catalogTerms().item : (RESOURCE_NAMES[type] ?? type);
}

/** A form field's definition, with its label in the words of this business. */
export function contextualField<Field extends readonly [name: string, label: string, ...rest: unknown[]]>(
  type: string,
  field: Field,
): Field {
  // Builds a new tuple and leaves the given one as it is. The cast is needed because the compiler
  // can't see that the rebuilt tuple still has the type Field.
  const [name, label, ...rest] = field;
  return [name, contextualLabel(type, name, label), ...rest] as unknown as Field;
}

function contextualLabel(type: string, name: string, label: string): string {
  // The name field of an item gets its label whatever the definition says. Elsewhere only the
  // exact label "Menu item" changes, to "Item" in a shop.
  const { fnb, itemLabel } = catalogTerms();
  if (type === 'items' && name === 'name') return fnb ? 'Menu item name' : 'Item name';
  return label === 'Menu item' ? itemLabel : label;
}

export function businessTypeOptions(selected?: BusinessType): Markup {
  // Only the label is translated; the value stays the same in every language. Without a selected
  // type no option is marked.
  const options = BUSINESS_TYPES.map(
    ([value, label]) =>
      html`<option value="${value}"${raw(value === selected && html` selected`)}>${tr(label)}</option>`,
  );
  return html`${raw(options)}`;
}

/** In the order in which people choose; labels in English, as the dictionaries know them. */
export const BUSINESS_TYPES: readonly (readonly [value: BusinessType, label: string])[] = [
  ['fnb', 'Food & Beverage'],
  ['retail', 'Retail'],
  ['services', 'General Services'],
  ['beauty_wellness', 'Beauty & Wellness'],
  ['healthcare', 'Healthcare'],
  ['professional_services', 'Professional Services'],
  ['education', 'Education'],
  ['entertainment', 'Entertainment & Recreation'],
  ['hospitality', 'Hospitality'],
  ['other', 'Other'],
];

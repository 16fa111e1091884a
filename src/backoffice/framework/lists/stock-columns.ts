/*
 * Describes the columns of the lists about stock and tables: ingredients with their categories,
 * units and suppliers, and tables with their groups. As with the other lists, each function builds
 * the columns when called, with headings and cells from the builders in cells. Most cells format
 * one field; a few fall back to a second field, a loaded record or the current store when the
 * first is blank.
 */
import { html, raw } from '../../../shared/page/html';
import type { Ingredient, IngredientCategory, Supplier, Table, TableGroup, Unit } from '../../../shared/records';
import type { Column } from '../../../shared/screen/data-table';
import { currentStore } from '../../../shell/current-outlet';
import { tr } from '../../../shell/texts/language';
import { idr, number, stockNumber } from '../../../shell/texts/money-text';
import { titleCase } from '../../../shell/texts/name-text';
import { activity, figures, joined, loaded, named, plain, words } from './cells';

/**
 * An ingredient without a store name shows that of the current store. The status compares numbers,
 * not text, since "10" would come before "9" as text. Reaching the threshold already counts as
 * low: 5 on hand with a threshold of 5 is "Low", 6 is "Healthy". A threshold of null counts as 0.
 */
export const ingredientColumns = (): Column<Ingredient>[] => [
  words('Ingredient', ({ name, sku }) => named(name, sku || tr('No SKU'))),
  words('Category', ({ category_name, category_code }) =>
    category_name
      ? html`${category_name}<small>${category_code}</small>`
      : html`<span class="quiet">${tr('Uncategorised')}</span>`,
  ),
  words('Store', ({ store_name }) => plain(store_name || currentStore()?.name)),
  figures('Unit cost', ingredient => idr(ingredient.cost_per_unit)),
  figures('On hand', ingredient => joined([stockNumber(ingredient.stock_quantity), symbolOf(ingredient)], ' ')),
  figures('Threshold', ingredient => stockNumber(ingredient.low_stock_threshold)),
  words('Status', ({ stock_quantity, low_stock_threshold }) =>
    Number(stock_quantity) <= Number(low_stock_threshold)
      ? html`<span class="badge cancelled">${tr('Low')}</span>`
      : html`<span class="badge paid">${tr('Healthy')}</span>`,
  ),
];

/**
 * The symbol on the ingredient itself wins; otherwise the unit is looked up by its id among the
 * loaded units. If that has no match either, the result is undefined and the quantity stands
 * without a symbol.
 */
function symbolOf({ symbol, unit_id }: Ingredient): string | undefined {
  return symbol || loaded<Unit>('units').find(({ id }) => id === unit_id)?.symbol;
}

export const unitColumns = (): Column<Unit>[] => [
  words('Unit', ({ name }) => named(name)),
  words('Symbol', ({ symbol }) => html`${symbol}`),
  words('Type', ({ unit_type }) => html`${titleCase(unit_type)}`),
];

/**
 * Fills the swatch of a category that has no colour of its own.
 */
const COLOUR = '#139b52';

/**
 * The colour is written into the fill of a small drawing, so the swatch needs no style attribute.
 * It is hidden from screen readers, as the name beside it says what matters.
 */
export const ingredientCategoryColumns = (): Column<IngredientCategory>[] => [
  words(
    'Ingredient category',
    ({ name, color }) =>
      html`<span class="colour-name"><svg class="swatch" aria-hidden="true"><rect width="100%" height="100%" rx="3" fill="${color || COLOUR}"/></svg>${raw(named(name))}</span>`,
  ),
  words('Code', ({ code }) => plain(code)),
  words('Description', ({ description }) => plain(description)),
  figures('Ingredients', category => number(category.ingredient_count)),
  figures('Sort order', category => number(category.sort_order)),
  activity(),
];

/**
 * The small line of the contact holds one thing: the phone number, or the email address where
 * there is no phone. Both parts of the contact's name may be missing, and a dash takes their
 * place.
 */
export const supplierColumns = (): Column<Supplier>[] => [
  words('Supplier', ({ name, address }) => named(name, address || tr('No address'))),
  words('Code', ({ code }) => plain(code)),
  words('Location', ({ province, city, district }) => plain(joined([province, city, district], ', '))),
  words(
    'Contact',
    ({ contact_first_name, contact_last_name, phone, email }) =>
      html`${joined([contact_first_name, contact_last_name], ' ') || '—'}<small>${phone || email}</small>`,
  ),
  activity(),
];

/**
 * Both counts come ready with the group; the tables and items themselves are not loaded or counted
 * here.
 */
export const areaColumns = (): Column<TableGroup>[] => [
  words('Table group', ({ name, description }) => named(name, description)),
  figures('Tables', area => number(area.table_count)),
  figures('Allowed items', area => number(area.item_count)),
  activity(),
];

/**
 * The group is shown by the name that comes with the table, so no lookup among the loaded groups
 * is needed; a table without one reads "Ungrouped".
 */
export const tableColumns = (): Column<Table>[] => [
  words('Table', ({ name }) => named(name)),
  words('Code', ({ code }) => html`${code}`),
  words('Group', ({ table_group_name }) => html`${table_group_name || tr('Ungrouped')}`),
  figures('Capacity', ({ capacity }) => `${number(capacity)} ${tr('guests')}`),
  activity(),
];

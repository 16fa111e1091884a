import type { SaleSchedule, SalesRules, SalesType, Table } from '../../shared/records';
import type { DataOf } from '../../shared/requests/module-request';
import type { ServiceRequest } from '../../shared/requests/service';
import type { RecordTypes } from '../../shared/requests/service/records';
import { can } from '../../shell/permissions';
import { api } from '../../shell/request/request';
import { resource } from '../../shell/request/request-cache';
import { state } from '../../shell/state';
import type { Fee, Ingredient, Option, RecipeLine, Topping, ToppingLink, Unit, Variant } from './catalog-records';

/** What belongs to an item, and the outlet's lists that it chooses from. */
export interface ItemRelations {
  /** None for people who may not see ingredients: the recipe stays as it is. */
  ingredients: Ingredient[] | null;
  units: Unit[];
  toppings: Topping[];
  fees: Fee[];
  tables: Table[];
  rules: SalesRules;
  salesTypes: SalesType[];

  options: Option[];
  variants: Variant[];
  recipe: RecipeLine[];
  toppingLinks: ToppingLink[];
  linkedFees: RecordTypes['fees'][];
  windows: SaleSchedule[];
}

export async function readItemRelations(id: number | null, salesTypes: Promise<SalesType[]>): Promise<ItemRelations> {
  const seesIngredients = can('ingredients');
  const own = <Part extends 'recipe' | 'toppings' | 'fees' | 'schedules'>(part: Part) =>
    id === null ? none<never>() : dataOf<`GET /api/items/{id}/${Part}`>(`/api/items/${id}/${part}`);
  const [[ingredients, units, toppings, fees, tables, rules, types], relations] = await Promise.all([
    Promise.all([
      seesIngredients ? resource('ingredients', false, 'picker=1') : null,
      seesIngredients ? resource('units') : [],
      // Without the right, those of the item stay as they are.
      can('toppings') ? resource('toppings') : [],
      can('fees') ? resource('fees') : null,
      can('tables') ? resource('tables') : [],
      readSalesRules(),
      salesTypes,
    ]),
    Promise.all([
      readOptions(id),
      readVariants(id),
      seesIngredients ? own('recipe') : [],
      own('toppings'),
      own('fees'),
      own('schedules'),
    ]),
  ]);
  const [options, variants, recipe, toppingLinks, linkedFees, windows] = relations;
  return {
    ingredients,
    units,
    toppings,
    // Whoever may not see the others still sees those that the item has.
    fees: fees ?? linkedFees,
    tables,
    rules,
    salesTypes: types,
    options,
    variants,
    recipe,
    toppingLinks,
    linkedFees,
    windows,
  };
}

/** Past what the page remembers: the next save rests on them. */
export function readOptions(itemId: number | null): Promise<Option[]> {
  return itemId === null ? none() : resource('options', true, `parent_id=${itemId}`);
}

export function readVariants(itemId: number | null): Promise<Variant[]> {
  return itemId === null ? none() : resource('variants', true, `parent_id=${itemId}`);
}

/** What the outlet charges at all. */
export async function readSalesRules(): Promise<SalesRules> {
  if (!can('features')) return {};
  const { rules } = await dataOf<'GET /api/sales-settings'>(`/api/sales-settings?store_id=${state.storeId}`);
  return rules ?? {};
}

export function readSalesTypes(): Promise<SalesType[]> {
  return can('orders') ? dataOf<'GET /api/sales-types'>(`/api/sales-types?store_id=${state.storeId}`) : none();
}

/** What a request answers: `dataOf<'GET /api/item-labels'>(path)`. */
export async function dataOf<Request extends ServiceRequest>(path: string): Promise<DataOf<Request>> {
  const { data } = await api<{ data: DataOf<Request> }>(path);
  return data;
}

function none<Row>(): Promise<Row[]> {
  return Promise.resolve([]);
}

import type { MultiMenu, MultiMenuItem, SalesType } from '../records';
import { sameId } from '../row-by-id';

export type ProductKind = MultiMenuItem['kind'];
type ChoiceRule = NonNullable<MultiMenuItem['choices']>[number];

/** What was chosen for a product: an option, by its row or its id, or variants. */
export interface MenuSelection {
  option?: { id?: number } | null;
  option_id?: number | null;
  variants?: { id?: number; variant_id?: number; general_price?: number | string | null }[] | null;
}

/** The menu that a sales type brings along. */
export function menuConfig(type: SalesType | null | undefined): MultiMenu | null {
  return type?.multi_menu ?? type?.data?.multi_menu ?? null;
}

/** A sales type that is no menu is a base that menus hang under. */
export function isMenu(type: SalesType | null | undefined): boolean {
  return Boolean(type?.platform || menuConfig(type));
}

/** The menu's base among the rows. */
export function menuBase(menu: SalesType, rows: SalesType[]): SalesType | null {
  const id = Number(menuConfig(menu)?.parent_sales_type_id ?? 0);
  const bases = rows.filter(row => !isMenu(row));
  return bases.find(row => (id ? Number(row.id) === id : row.channel === menu.channel)) ?? null;
}

/** The rows to choose from. Of a row and its duplicate, only the selected one shows; else the original. */
export function visibleSalesTypes(rows: SalesType[], selectedId?: number | string | null): SalesType[] {
  const isSelected = (row: SalesType) => sameId(row.id, selectedId ?? 0);
  const original = Number(rows.find(isSelected)?.duplicate_of_sales_type_id ?? 0);
  return rows.filter(row => (isSelected(row) || !row.duplicate_of_sales_type_id) && Number(row.id) !== original);
}

/** Whether the menu sells the product, with this choice if one is given. */
export function menuAllows(
  menu: SalesType | null | undefined,
  kind: ProductKind,
  id: number,
  selection?: MenuSelection | null,
): boolean {
  const rule = itemRule(menu, kind, id);
  if (!rule) return menuConfig(menu)?.all_items !== false;
  return !selection || rule.all_choices !== false || Boolean(choiceRule(rule, selection));
}

/** The choice that prices the selection. */
export function selectionChoice(selection: MenuSelection | null | undefined): Pick<ChoiceRule, 'kind' | 'id'> | null {
  const option = selection?.option?.id ?? selection?.option_id;
  if (option) return { kind: 'option', id: Number(option) };
  const variant = selection?.variants?.find(({ general_price: price }) => (price ?? '') !== '');
  return variant ? { kind: 'variant', id: Number(variant.id ?? variant.variant_id) } : null;
}

export function choiceRule(
  rule: MultiMenuItem | undefined,
  selection: MenuSelection | null | undefined,
): ChoiceRule | undefined {
  const choice = selectionChoice(selection);
  return choice ? rule?.choices?.find(({ kind, id }) => kind === choice.kind && Number(id) === choice.id) : undefined;
}

/** Every tile and every line asks for its rule at each redraw. */
const indexes = new WeakMap<MultiMenuItem[], { length: number; rules: Map<string, MultiMenuItem> }>();

/** What the menu says of the product; the first of two rules counts. */
export function itemRule(menu: SalesType | null | undefined, kind: ProductKind, id: number): MultiMenuItem | undefined {
  const items = menuConfig(menu)?.items;
  if (!Array.isArray(items)) return undefined;
  let index = indexes.get(items);
  if (index?.length !== items.length) {
    const entries = items.map((rule): [string, MultiMenuItem] => [`${rule.kind}:${Number(rule.id)}`, rule]);
    index = { length: items.length, rules: new Map(entries.reverse()) };
    indexes.set(items, index);
  }
  return index.rules.get(`${kind}:${Number(id)}`);
}

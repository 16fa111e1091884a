import { categoryBranchIds } from '../../../shared/catalog/category-tree';
import { html, type Markup, raw } from '../../../shared/page/html';
import { type PricePair, setsPrice, variantPrices } from '../../../shared/prices/variant-pricing';
import type { Category, Combo, ComboItem, Item, Option, SalesType, Variant } from '../../../shared/records';
import { sameId } from '../../../shared/row-by-id';
import type { Translate } from '../../../shared/screen/services';

export type GroupMode = NonNullable<ComboItem['group_mode']>;

/** A component as the builder holds it. */
export interface ComboEntry extends Pick<ComboItem, 'item_id' | 'item_name' | 'variant_name'> {
  variant_id: number | null;
  quantity: number;
  price_delta: number;
  /** What stands in the field of the upgrade price while it is no price. */
  typed_price?: string;
}

/** The first group is part of every combo and has no name; customers choose from all others. */
export interface ComboGroup {
  name: string;
  name_zh: string;
  mode: GroupMode;
  count: number;
  entries: ComboEntry[];
}

/** What the builder chooses from, and what it has so far. */
export interface ComboModel {
  items: readonly Item[];
  variants: readonly Variant[];
  /** Sizes with prices of their own. */
  options?: readonly Option[];
  categories: readonly Category[];
  salesTypes: readonly SalesType[];
  record: Partial<Combo>;
  groups: ComboGroup[];
  idr: (amount: number) => string;
  tr: Translate;
}

/** What is sent for a component. */
export type ComboItemBody = Required<
  Pick<ComboItem, 'item_id' | 'quantity' | 'price_delta' | 'group_name' | 'group_mode' | 'required_quantity'>
> & { variant_id: number | null; group_name_zh: string | null };

const sameName = (one: string, other: string) => one.trim().toLowerCase() === other.trim().toLowerCase();

/** Whether a name is free for a group; without a name it can't be one. */
export function isNameFree(name: string, others: readonly ComboGroup[]): boolean {
  return !!name.trim() && !others.some(other => sameName(other.name, name));
}

/** The stored components by their groups, which follow the order of their first ones. */
export function groupsFrom(stored: readonly Omit<ComboItem, 'id'>[]): ComboGroup[] {
  const groups: ComboGroup[] = [newGroup()];
  for (const entry of stored) {
    const name = (entry.group_name ?? '').trim();
    let group = groups.find(one => sameName(one.name, name));
    if (!group) {
      group = {
        name,
        name_zh: entry.group_name_zh ?? '',
        mode: entry.group_mode ?? 'quantity',
        count: Number(entry.required_quantity ?? 1),
        entries: [],
      };
      groups.push(group);
    }
    const { quantity = 1, price_delta = 0 } = entry;
    group.entries.push({
      ...entry,
      variant_id: entry.variant_id ?? null,
      quantity: Number(quantity),
      price_delta: Number(price_delta),
    });
  }
  return groups;
}

export function newGroup(): ComboGroup {
  return { name: '', name_zh: '', mode: 'quantity', count: 1, entries: [] };
}

/** An item, or one variant of it, which a combo has at most once. */
export function identityOf({ item_id, variant_id }: Pick<ComboEntry, 'item_id' | 'variant_id'>): string {
  return `${Number(item_id)}:${Number(variant_id ?? 0)}`;
}

export interface Candidate {
  id: string;
  item: Item;
  variant: Variant | null;
}

/** What an item is sold for; where its sizes say that, from the lowest of theirs. */
export function priceOf(
  { variants, options = [], idr, tr }: Pick<ComboModel, 'variants' | 'options' | 'idr' | 'tr'>,
  item: Item,
  variant: Variant | null | undefined,
  tier: keyof PricePair,
): Markup {
  const isOwn = ({ item_id }: Option | Variant) => sameId(item_id, item.id);
  const sizes = [
    ...options.filter(isOwn).map(option => variantPrices(item, variant, option)),
    ...(variant ? [] : variants.filter(one => isOwn(one) && setsPrice(one)).map(size => variantPrices(item, size))),
  ];
  const prices = (sizes.length ? sizes : [variantPrices(item, variant)]).map(pair => pair[tier]);
  const lowest = Math.min(...prices);
  const from = prices.some(price => price > lowest) && html`<small>${tr('From')}</small> `;
  return html`${raw(from)}${idr(lowest)}`;
}

/** All that can be part of a combo: each item, and below it each of its variants. */
export function candidatesFor({ items, variants }: Pick<ComboModel, 'items' | 'variants'>): Candidate[] {
  const ofItem = new Map<number, Variant[]>();
  for (const variant of variants) {
    const own = ofItem.get(Number(variant.item_id));
    if (own) own.push(variant);
    else ofItem.set(Number(variant.item_id), [variant]);
  }
  return items.flatMap(item =>
    [null, ...(ofItem.get(Number(item.id)) ?? [])].map(variant => ({
      id: identityOf({ item_id: item.id, variant_id: variant?.id ?? null }),
      item,
      variant,
    })),
  );
}

interface CandidateFilters {
  name?: string;
  code?: string;
  category?: number | string | null;
  selectedOnly?: boolean;
  selected?: ReadonlySet<number | string>;
}

export function filterCandidates(
  { categories }: Pick<ComboModel, 'categories'>,
  rows: readonly Candidate[],
  { name = '', code = '', category, selectedOnly, selected }: CandidateFilters,
): Candidate[] {
  const branch = category ? categoryBranchIds(categories, category) : null;
  return rows.filter(
    row =>
      (!branch || branch.has(Number(row.item.category_id))) &&
      (!selectedOnly || !!selected?.has(row.id)) &&
      hasName(row, name) &&
      hasCode(row, code),
  );
}

export function hasName(candidate: Candidate, typed: string): boolean {
  return textsOf(candidate).name.includes(typed.trim().toLowerCase());
}

export function hasCode(candidate: Candidate, typed: string): boolean {
  return textsOf(candidate).code.includes(typed.trim().toLowerCase());
}

/** Each key asks all of them again. */
const texts = new WeakMap<Candidate, { name: string; code: string }>();

function textsOf(candidate: Candidate): { name: string; code: string } {
  const known = texts.get(candidate);
  if (known) return known;
  const { item, variant } = candidate;
  const made = {
    name: [item.name, item.name_zh, item.bilingual_name, variant?.name].join(' ').toLowerCase(),
    code: [item.id, item.sku, item.barcode].join(' ').toLowerCase(),
  };
  texts.set(candidate, made);
  return made;
}

/** The components as they are sent. Throws what is wrong with them, in English. */
export function collectItems(groups: readonly ComboGroup[]): ComboItemBody[] {
  const seen = new Set<string>();
  const items = groups.flatMap((group, index) => {
    if (index) requireGroup(group, groups.slice(1, index));
    return group.entries.map(entry => {
      requireEntry(entry);
      const identity = identityOf(entry);
      if (seen.has(identity)) throw new Error('Each item and variant can only appear once in a combo.');
      seen.add(identity);
      return {
        item_id: Number(entry.item_id),
        variant_id: entry.variant_id,
        quantity: entry.quantity,
        price_delta: entry.price_delta,
        ...(index
          ? {
              group_name: group.name.trim(),
              group_name_zh: group.name_zh,
              group_mode: group.mode,
              required_quantity: group.count,
            }
          : { group_name: '', group_name_zh: null, group_mode: 'quantity' as const, required_quantity: 1 }),
      };
    });
  });
  if (!items.length) throw new Error('Add at least one included item or choice group to this combo.');
  return items;
}

function requireGroup({ name, entries, count }: ComboGroup, before: readonly ComboGroup[]): void {
  if (!isNameFree(name, before)) throw new Error('Each custom category needs a unique group name.');
  if (!entries.length) throw new Error(`Add at least one choice to ${name}, or remove the empty group.`);
  if (!Number.isInteger(count) || count < 1 || count > 100)
    throw new Error(`Choose a selection count between 1 and 100 for ${name}.`);
}

function requireEntry({ quantity, price_delta }: ComboEntry): void {
  if (!(quantity > 0 && quantity <= 999_999))
    throw new Error('Every included item needs a quantity greater than zero.');
  if (!isPrice(price_delta)) throw new Error(NO_PRICE);
}

export const NO_PRICE = 'Upgrade prices must be zero or a positive amount.';

/** Whether a component can cost that much more. */
export function isPrice(price: number): boolean {
  return price >= 0 && price <= 999_999_999;
}

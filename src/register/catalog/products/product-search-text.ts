/*
 * Joins everything a product can be found by into one searchable string. Items take their choices
 * from the catalog's index, while combos carry their parts and barcodes themselves. Both begin
 * with the names that `namesOf` gathers.
 */
import type { Combo, Item } from '../../../shared/records';
import { searchable } from '../../../shared/texts/word-match';
import { type CatalogIndex, type GridData, posCatalogIndex } from '../catalog-index';

type Texts = (string | null | undefined)[];

/** What an item is found by: all its names, its codes, and those of its choices. */
export function posItemSearchText(data: GridData, item: Item, index: CatalogIndex = posCatalogIndex(data)): string {
  // Missing fields may go in as they are, since `joined` leaves them out.
  const texts: Texts = [namesOf(item), item.sku, item.barcode, item.description];
  for (const { name, sku } of index.options.get(item.id) ?? []) texts.push(name, sku);
  for (const { name, sku, barcode } of index.variants.get(item.id) ?? []) texts.push(name, sku, barcode);
  for (const { barcode, option_name } of index.barcodes.get(item.id) ?? []) texts.push(barcode, option_name);
  return joined(texts);
}

export function posComboSearchText(combo: Combo): string {
  const texts: Texts = [namesOf(combo), combo.sku, combo.barcode, combo.description];
  for (const { item_name, variant_name } of combo.items ?? []) texts.push(item_name, variant_name);
  for (const { barcode } of combo.barcodes ?? []) texts.push(barcode);
  return joined(texts);
}

/** In every language, and with the pinyin of Chinese names. */
export function namesOf(row: object): string {
  const language = globalThis.NalvoPosMenuLanguage;
  // Where the page has this helper, its text is used as it comes; the plain list of name fields
  // serves only without it.
  if (language) return language.searchText(row);
  const names = row as Record<string, string | undefined>;
  return joined(NAMES.map(name => names[name]));
}

const NAMES = ['name', 'bilingual_name', 'name_en', 'name_id', 'name_zh', 'name_ko', 'name_ja'];

/**
 * Empty values are dropped before joining, so that no 'null' or 'undefined' can be found as a
 * word.
 */
function joined(texts: Texts): string {
  return searchable(texts.filter(Boolean).join(' '));
}

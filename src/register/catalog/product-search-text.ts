/*
 * Gathers the words by which a product can be found into one lower-case text, so that a search
 * needs only a single substring test per product. Items take their options, variants and barcodes
 * from the index by item id, while combos carry theirs in their own row.
 */
import type { Combo, Item } from '../../shared/records';
import { type CatalogIndex, type GridData, posCatalogIndex } from './catalog-index';

/** What an item is found by: all its names, its codes, and those of its choices. */
export function posItemSearchText(data: GridData, item: Item, index: CatalogIndex = posCatalogIndex(data)): string {
  const options = index.options.get(item.id) ?? [];
  const variants = index.variants.get(item.id) ?? [];
  const barcodes = index.barcodes.get(item.id) ?? [];
  return joined(
    namesOf(item),
    ...[item.sku, item.barcode, item.description],
    ...options.flatMap(({ name, sku }) => [name, sku]),
    ...variants.flatMap(({ name, sku, barcode }) => [name, sku, barcode]),
    ...barcodes.flatMap(({ barcode, option_name }) => [barcode, option_name]),
  );
}

export function posComboSearchText(combo: Combo): string {
  return joined(
    namesOf(combo),
    ...[combo.sku, combo.barcode, combo.description],
    ...(combo.items ?? []).flatMap(({ item_name, variant_name }) => [item_name, variant_name]),
    ...(combo.barcodes ?? []).map(({ barcode }) => barcode),
  );
}

/** With the pinyin of Chinese names. */
function namesOf(row: object): string {
  // Where the menu language helper is loaded, its text replaces the plain list of name fields
  // below.
  const language = globalThis.NalvoPosMenuLanguage;
  if (language) return language.searchText(row);
  const { name, bilingual_name, name_en, name_id, name_zh, name_ko, name_ja } = row as Record<
    string,
    string | undefined
  >;
  return joined(name, bilingual_name, name_en, name_id, name_zh, name_ko, name_ja);
}

function joined(...texts: (string | null | undefined)[]): string {
  // Empty parts are dropped before joining, and the space keeps neighbours apart: 'Tea', null,
  // 'T1' becomes 'tea t1'.
  return texts.filter(Boolean).join(' ').toLowerCase();
}

/*
 * Chooses the names to show for a catalog row or a ticket line: a main one by language, the
 * original and a second line. labels decides for one row. lineLabels first merges what the line
 * was saved with and its catalog row, then leaves the choice to labels, and lineMarkup turns the
 * result into markup.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import { hasHan, isChineseName } from './chinese-text';
import { cleanName, type NamedRow } from './name-record';

export interface NameLabels {
  primary: string;
  /** The name as it was before any translation. */
  original: string;
  /** For a smaller second line; empty when it would repeat the first. */
  secondary: string;
}

type LabelledRow = NamedRow & { item_name_zh?: unknown };

/** A line of a ticket or an order. The names that it was saved with win over those of the catalog. */
export interface NamedLine extends LabelledRow {
  item_original_name?: unknown;
  item_id?: unknown;
  itemId?: unknown;
  combo_id?: unknown;
  comboId?: unknown;
}

type CatalogRow = NamedRow & { id?: unknown };

export interface NamedCatalog {
  items?: readonly CatalogRow[];
  /** All items, where `items` holds only those on sale now. */
  catalogItems?: readonly CatalogRow[];
  combos?: readonly CatalogRow[];
}

/**
 * With name "Beef" and name_zh "牛肉", "zh-CN" gives "牛肉" above "Beef", while "en" gives "Beef" and
 * no second line. Languages other than Chinese and English keep the current name.
 */
export function labels(given: LabelledRow | null | undefined, language = 'en'): NameLabels {
  const row = given ?? {};
  const original = firstName(row.original_name, row.name_en, row.item_name, row.name);
  const current = firstName(row.name, row.item_name) || original;
  // The first Chinese name in this order wins. One with kana or Hangul is passed over.
  const chinese =
    [row.name_zh, row.item_name_zh, row.bilingual_name, row.item_bilingual_name, current, original]
      .map(cleanName)
      .find(isChineseName) ?? '';
  const inChinese = speaks(language, 'zh');

  let primary = current;
  if (inChinese) primary = chinese || current;
  else if (speaks(language, 'en')) primary = cleanName(row.name_en) || current;

  let secondary = firstName(row.bilingual_name, row.item_bilingual_name);
  if (inChinese && chinese && primary !== original) secondary = original;
  return { primary, original, secondary: secondary === primary ? '' : secondary };
}

export function lineLabels(line: NamedLine, catalog: NamedCatalog = {}, language = 'en'): NameLabels {
  const row = catalogRow(line, catalog);
  const name = firstName(line.item_name, line.name, row.name);
  const original = firstName(line.original_name, line.item_original_name) || originalName(name, row);
  // An empty second name that was saved still means that the line has none.
  const saved =
    line.item_bilingual_name ?? line.bilingual_name ?? (firstName(line.item_name_zh, line.name_zh) || undefined);
  // A saved second name, even an empty one, shuts out the catalog's name_zh. The search in labels
  // can still find the saved text through bilingual_name.
  return labels(
    {
      name,
      name_en: original,
      original_name: original,
      name_zh: saved === undefined ? row.name_zh : '',
      bilingual_name: saved ?? row.bilingual_name ?? row.name_zh,
    },
    language,
  );
}

export function lineMarkup(line: NamedLine, catalog?: NamedCatalog, language?: string, prefix = ''): Markup {
  const { primary, secondary } = lineLabels(line, catalog, language);
  const second = secondary && html`<small class="pos-menu-original" data-no-translate>${secondary}</small>`;
  return html`<strong data-no-translate>${prefix}${primary}</strong>${raw(second || null)}`;
}

function catalogRow(line: NamedLine, { items = [], catalogItems = items, combos = [] }: NamedCatalog): CatalogRow {
  // A combo id wins over an item id, and the row is then sought among the combos alone. Ids are
  // compared as numbers, so "7" finds 7; with none given the result is NaN, which matches no row.
  const combo = Number(line.combo_id || line.comboId);
  const id = combo || Number(line.item_id || line.itemId);
  return (combo ? combos : catalogItems).find(row => Number(row.id) === id) ?? {};
}

function originalName(name: string, row: CatalogRow): string {
  // A line named "牛肉" whose catalog row has name_en "Beef" gets "Beef" as its original; without
  // name_en the Chinese name stays.
  return hasHan(name) ? cleanName(row.name_en) || name : name;
}

function firstName(...values: unknown[]): string {
  // Blanks and anything but text are passed over: 5, " " and "Tea" give "Tea".
  return values.map(cleanName).find(Boolean) ?? '';
}

function speaks(language: string, code: string): boolean {
  // The added hyphen lets "zh" and "zh-CN" match "zh", but not a longer code such as "zha".
  return `${language.toLowerCase()}-`.startsWith(`${code}-`);
}

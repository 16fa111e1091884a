/*
 * Lets the user tick items or their choices in the item library and hands the ticked ones back as
 * document lines. Items become entries, each with a key and a ready line; a selection keyed the
 * same way starts from the document's present lines, is changed by ticking, and reaches the caller
 * through apply when the library is done. The entries and the category order are worked out by
 * exported functions that don't depend on an open picker.
 */
import type { Category } from '../../../shared/records';
import {
  isInCategory,
  type LibraryChoice,
  type LibraryItem,
  libraryCategories,
  openItemLibrary,
} from '../../../shared/stock/item-library';
import type { StockChoice, StockItemRow } from '../../../shared/stock/stock-items';
import type { DocumentsPage } from '../../framework/stock-workspaces';
import { choicesOf, type GoodsCatalog, type GoodsLine, keyOf, lineFrom } from './goods-records';

interface StockItemPicker {
  lines: readonly GoodsLine[];
  isReadOnly: boolean;
  apply: (lines: GoodsLine[]) => void;
}

/** Something of an item that a document can have a line for. */
interface Entry extends LibraryChoice {
  line: GoodsLine;
}

/** Chooses the lines of a document among items, sizes and variants. */
export function openStockItemPicker(
  page: DocumentsPage,
  { items, categories }: GoodsCatalog,
  { lines, isReadOnly, apply }: StockItemPicker,
): void {
  const { tr } = page;
  // The lines as they were on opening. It stays unchanged, so that an entry unticked and ticked
  // again gets its old line back.
  const before = new Map(lines.map(line => [keyOf(line), line]));
  // Starts with every line of the document, also those whose item is not in the catalog: no entry
  // can untick them, so they go back through apply.
  const selection = new Map(before);
  const entries = new Map(items.map(item => [item.id, entriesOf(page, item)]));
  const all = [...entries.values()].flat().length;
  const rows = items.map((item): LibraryItem => {
    const { general, member } = pricesOf(item, null);
    const path = item.category_id && page.categoryPathLabel(categories, item.category_id);
    // An item without choices still has its one entry in the map, for ticking and counting, but
    // shows no list of choices.
    return {
      ...item,
      general,
      member,
      category: path || item.category_name || tr('Uncategorised'),
      choices: choicesOf(item).length ? entries.get(item.id)! : [],
      barcodes: [item, ...choicesOf(item)].map(({ barcode }) => barcode),
    };
  });
  const choose = ({ key, line }: Entry, on: boolean) => {
    // An entry that is already chosen keeps its line, so ticking a whole item doesn't reset
    // quantities. One taken out and chosen again moves to the end of the lines, as a Map keeps the
    // order of insertion.
    if (!on) selection.delete(key);
    else if (!selection.has(key)) selection.set(key, before.get(key) ?? line);
  };
  const chosenIn = ({ id }: LibraryItem) => entries.get(id)!.filter(({ key }) => selection.has(key)).length;

  openItemLibrary({
    page,
    items: rows,
    categories: libraryCategories(tr, categoryRows(categories)),
    isWithin: ({ category_id }, category) => isInCategory(categories, category_id, category),
    // Full and partial exclude each other: with 3 entries, 3 chosen is full, 1 or 2 is partial and
    // 0 is neither.
    isChosen: item => chosenIn(item) > 0 && chosenIn(item) === entries.get(item.id)!.length,
    isPartly: item => chosenIn(item) > 0 && chosenIn(item) < entries.get(item.id)!.length,
    has: key => selection.has(key),
    pick({ id }, on) {
      for (const entry of entries.get(id)!) choose(entry, on);
      return [];
    },
    choose({ id }, key, on) {
      choose(entries.get(id)!.find(entry => entry.key === key)!, on);
      return [];
    },
    count: () => `${tr('Selected')} ${selection.size}/${all}`,
    empty: tr('No matching items.'),
    isReadOnly,
    done: () => apply([...selection.values()]),
  });
}

/** The item itself stands among its choices where it is counted besides them. */
export function entriesOf({ tr }: Pick<DocumentsPage, 'tr'>, item: StockItemRow): Entry[] {
  const choices = choicesOf(item);
  // Stock is kept on the item itself only if it is tracked and can be sold without picking an
  // option. With two choices such an item has three entries, otherwise two; without choices it has
  // one in either case.
  const isCounted = !!item.stock_tracking_enabled && !item.option_selection_required;
  const entry = (choice: StockChoice | null): Entry => {
    const line = lineFrom(item, choice);
    return { key: keyOf(line), name: choice?.name ?? tr('Default'), ...pricesOf(item, choice), line };
  };
  return [...(!choices.length || isCounted ? [entry(null)] : []), ...choices.map(entry)];
}

function pricesOf(item: StockItemRow, choice: StockChoice | null): { general: number; member: number } {
  const base = Number(item.sell_price ?? 0);
  if (!choice) return { general: base, member: item.member_price ?? base };
  const delta = Number(choice.price_delta ?? 0);
  // A choice's own price wins over the item's price plus the difference. With an item at 10, 8 for
  // members, and a difference of 2, the choice costs 12 and 10. If the item has no member price,
  // members pay the choice's general price.
  const general = choice.general_price ?? base + delta;
  return { general, member: choice.member_price ?? (item.member_price == null ? general : item.member_price + delta) };
}

/** Each category right below its parent, in the order of the list; those in a ring or without their parent come last. */
export function categoryRows(categories: readonly Category[]): { id: number; name: string; depth: number }[] {
  const rows: { id: number; name: string; depth: number }[] = [];
  const listed = new Set<number>();
  const list = (category: Category, depth: number) => {
    const id = Number(category.id);
    // An id is listed once, so a second category with the same id is dropped.
    if (listed.has(id)) return;
    listed.add(id);
    rows.push({ id, name: category.name, depth });
    for (const child of categories) if (Number(child.parent_category_id) === id) list(child, depth + 1);
  };
  // A parent of null or 0 marks a top category.
  for (const category of categories) if (!Number(category.parent_category_id)) list(category, 0);
  // Whatever no top category leads to, such as two categories that are each other's parent, would
  // be missing without this pass. They all get depth 0.
  for (const category of categories) {
    const id = Number(category.id);
    if (listed.has(id)) continue;
    listed.add(id);
    rows.push({ id, name: category.name, depth: 0 });
  }
  return rows;
}

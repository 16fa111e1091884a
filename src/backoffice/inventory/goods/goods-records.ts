/*
 * Describes the documents that move or count stock, with the titles and reasons of their movement
 * types, and turns catalogue items into document lines. `readCatalog` loads items and categories;
 * `choicesOf` then gives an item's choices, `lineFrom` makes a line of one, and `keyOf` identifies
 * that line. `isLost` holds a stored line against the same catalogue. No state is kept between
 * calls.
 */
import type { Category, Supplier } from '../../../shared/records';
import type { ListedDocument } from '../../../shared/stock/document-table';
import { stockCost } from '../../../shared/stock/goods-cost';
import type { StockLine } from '../../../shared/stock/line-sheet';
import { type StockChoice, type StockItemRow, withMissing } from '../../../shared/stock/stock-items';
import type { DocumentsPage } from '../../framework/stock-workspaces';

export type MovementType = 'in' | 'out' | 'opname' | 'adjustment';

export interface GoodsLine extends StockLine {
  item_id: number;
  option_id: number | null;
  variant_id: number | null;
  item_name?: string;
  choice_name?: string | null;
  stock_unit?: string;
  /** Of lines that were imported. */
  unit_name?: string;
  /**
   * What a count found, as against the difference in `quantity`: a posted line can have -34 there
   * and 150 here.
   */
  counted_quantity?: number | null;
  enable_tracking?: true;
}

export interface ListedGoodsDocument extends ListedDocument {
  reference?: string;
  movement_type: MovementType;
  stock_reason?: string;
}

export interface GoodsDocument extends ListedGoodsDocument {
  original_document_number?: string;
  create_time?: number;
  creator_name?: string;
  posted_time?: number;
  poster_name?: string;
  lines: GoodsLine[];
  removed_lines?: GoodsLine[];
  history?: { create_time: number; name: string }[];
}

export const PATH = '/api/item-stock/documents';

export const TITLES: Record<MovementType, string> = {
  in: 'Stock In',
  out: 'Stock Out',
  opname: 'Stock Profit/Loss',
  adjustment: 'Stock Profit/Loss',
};

const REASONS: Record<string, string> = {
  purchase: 'Purchase',
  others: 'Others',
  return: 'Return',
  loss: 'Loss',
  profit: 'Profit',
  count: 'Count',
  adjustment: 'Adjustment',
};

/** What people choose from; the first is that of a new document. */
export const offeredReasons: Record<MovementType, readonly string[]> = {
  in: ['others', 'purchase'],
  out: ['return', 'others'],
  opname: ['loss', 'profit'],
  adjustment: [],
};

/** Of documents that were stored without one. */
export const missingReason: Record<MovementType, string> = {
  in: 'purchase',
  out: 'return',
  opname: 'count',
  adjustment: 'adjustment',
};

/**
 * An unknown or missing reason gives an empty string, not the raw code.
 */
export function reasonLabel(reason: string | undefined): string {
  return REASONS[reason ?? ''] ?? '';
}

/** A document has one line for each. */
export function keyOf({
  item_id,
  option_id,
  variant_id,
}: Pick<GoodsLine, 'item_id' | 'option_id' | 'variant_id'>): string {
  // Null and undefined both become 0, so they give the same key. Item 5 with option 1 is `5:1:0`,
  // with variant 1 `5:0:1`; the order of the parts keeps the two apart.
  return [item_id, option_id ?? 0, variant_id ?? 0].join(':');
}

/** The sizes and variants of an item that are sold or counted. */
export function choicesOf(item: StockItemRow): StockChoice[] {
  // One flag is enough: a size that is no longer sold stays on offer while its stock is tracked.
  const offered = ({ is_for_sale, stock_tracking_enabled }: StockChoice) => !!is_for_sale || !!stock_tracking_enabled;
  // The id is repeated as `option_id`, and below as `variant_id`, because `lineFrom` tells the two
  // kinds apart by that field.
  const options = (item.options ?? []).filter(offered).map(option => ({ ...option, option_id: option.id }));
  // Where an option must be selected, variants are left out even if they are sold.
  if (item.option_selection_required) return options;
  return [
    ...options,
    ...(item.variants ?? []).filter(offered).map(variant => ({ ...variant, variant_id: variant.id })),
  ];
}

/** Its item, size or variant was deleted since: no document with it can be saved. */
export function isLost({ items }: GoodsCatalog, { item_id, option_id, variant_id }: GoodsLine): boolean {
  const item = items.find(({ id }) => id === item_id);
  // An id of null or 0 asks for nothing and counts as found.
  const isIn = (rows: readonly { id: number }[] = [], wanted?: number | null) =>
    !wanted || rows.some(({ id }) => id === wanted);
  // Looks through the full lists, not just what `choicesOf` offers: a size that is merely no
  // longer sold isn't lost.
  return !item || !isIn(item.options, option_id) || !isIn(item.variants, variant_id);
}

/**
 * Without a choice the line stands for the item itself, and both ids are null.
 */
export function lineFrom(item: StockItemRow, choice: StockChoice | null): GoodsLine {
  return {
    item_id: item.id,
    option_id: choice?.option_id ?? null,
    variant_id: choice?.variant_id ?? null,
    item_name: item.name,
    choice_name: choice?.name ?? null,
    stock_unit: item.stock_unit || 'pcs',
    quantity: 0,
    unit_cost: stockCost(item, choice),
    enable_tracking: true,
  };
}

/** What a document's form and its picker read when one opens. */
export interface GoodsCatalog {
  items: StockItemRow[];
  categories: Category[];
}

/** Without the right to read categories, the items name theirs. */
export async function readCatalog({ directStockItems, resource, can, tr }: DocumentsPage): Promise<GoodsCatalog> {
  // `true` forces both reads, rather than take what the cache has.
  const [items, known] = await Promise.all([
    directStockItems(true),
    can('categories', 'read') ? resource('categories', true) : [],
  ]);
  return { items, categories: withMissing(known, items, tr('Uncategorised')) };
}

export function supplierLabel({ name, code }: Pick<Supplier, 'name' | 'code'>): string {
  return [name, code].filter(Boolean).join(' · ');
}

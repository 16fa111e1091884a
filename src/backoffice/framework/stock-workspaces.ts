import type { Flag, Item } from '../../shared/records';
import type { ReplyTo } from '../../shared/requests/service';
import type { Services } from '../../shared/screen/services';
import { type StockItemRow, withMeasures } from '../../shared/stock/stock-items';
import { noteOpening } from '../../shell/dialogs/dialogs';
import { notePage } from '../../shell/late-replies';
import { route } from '../../shell/navigation/router';
import { can } from '../../shell/permissions';
import { api } from '../../shell/request/request';
import { beginCacheGeneration, cachedPosRequest, resource } from '../../shell/request/request-cache';
import { services } from '../../shell/services';
import { state } from '../../shell/state';
import { registerCatalog } from '../../subsystems';

/** What the pages of ingredients are handed. */
export interface StockPage extends Services {
  /** For a page, before it reads. */
  notePage: typeof notePage;
  /** For a dialog, before it reads. */
  noteOpening: typeof noteOpening;
  beginCacheGeneration: typeof beginCacheGeneration;
  /** Draws the page again with what the service has now, or says why it can't be read. */
  refresh: () => Promise<void>;
  categoryPathLabel: typeof registerCatalog.categoryPathLabel;
}

/** What a page may leave out. */
export type SpareStockService = 'notePage' | 'noteOpening' | 'beginCacheGeneration' | 'tr' | 'languageText';

/** What the pages of stock documents are handed. */
export interface DocumentsPage extends StockPage {
  directStockItems: typeof directStockItems;
}

type IngredientWorkspace = ReturnType<NonNullable<typeof globalThis.NalvoIngredientWorkspace>['create']>;
type TrackingDocuments = ReturnType<NonNullable<typeof globalThis.NalvoTrackingDocuments>['create']>;

let ingredients: IngredientWorkspace | undefined;
let documents: TrackingDocuments | undefined;

/** The pages of ingredients, made when first needed; none without their script. */
export function ingredientWorkspace(): IngredientWorkspace | undefined {
  ingredients ??= globalThis.NalvoIngredientWorkspace?.create(stockPage());
  return ingredients;
}

/** The pages of stock documents, likewise. */
export function trackingDocuments(): TrackingDocuments | undefined {
  documents ??= globalThis.NalvoTrackingDocuments?.create({
    ...stockPage(),
    directStockItems,
  });
  return documents;
}

function stockPage(): StockPage {
  const { categoryPathLabel } = registerCatalog;
  return { ...services, notePage, noteOpening, beginCacheGeneration, refresh: () => route(true), categoryPathLabel };
}

/** What the outlet's items themselves have in stock, apart from recipes. */
export function directStockItems(force = false): Promise<StockItemRow[]> {
  const load = async () => {
    const [{ data }, items] = await Promise.all([
      api<ReplyTo<'GET /api/item-stock/items'>>(`/api/item-stock/items?store_id=${state.storeId}`),
      can('items', 'read') ? resource('items', force) : [],
    ]);
    return withMeasures(data, items);
  };
  return cachedPosRequest(`item-stock:${state.storeId}`, force, load, Number.POSITIVE_INFINITY);
}

/** An item's stock, or that of one of its options or variants. */
export interface StockEntry {
  item: Pick<Item, 'stock_tracking_enabled' | 'option_selection_required'>;
  option?: object | null;
  variant?: object | null;
  row: {
    inventory_warning_enabled?: Flag;
    stock_quantity?: number | null;
    low_stock_threshold?: number | null;
  };
}

export function trackingStockIsLow({ item, option, variant, row }: StockEntry): boolean {
  const counts = option || variant || (item.stock_tracking_enabled && !item.option_selection_required);
  const warns = row.inventory_warning_enabled !== 0 && row.inventory_warning_enabled !== false;
  return !!counts && warns && Number(row.stock_quantity ?? 0) <= Number(row.low_stock_threshold ?? 0);
}

import type {
  GoodsDocument,
  GoodsLine,
  ListedGoodsDocument,
  MovementType,
} from '../../../backoffice/inventory/goods/goods-records';
import type { StockBatchPreview } from '../../../backoffice/inventory/goods/item-stock-batch';
import type { DocumentLine } from '../../../backoffice/inventory/goods/tracking-document-list';
import type {
  IngredientDocument,
  IngredientLine,
} from '../../../backoffice/inventory/ingredients/ingredient-document-editor';
import type { ListedIngredientDocument } from '../../../backoffice/inventory/ingredients/ingredient-documents';
import type { ItemRatio, RecipeSummary } from '../../../backoffice/inventory/ingredients/ratio-records';
import type { Epoch, Ingredient } from '../../records';
import type { ListedStockItem } from '../../stock/stock-items';

/** Written as a draft, or finished at once: then it moves the stock. */
interface SentDocument {
  store_id: number | null;
  status: 'draft' | 'posted';
  document_time: Epoch | null;
  supplier_id: number | string | null;
  notes: string;
}

interface SentGoods extends SentDocument {
  movement_type: MovementType;
  stock_reason: string;
  reference: string;
  lines: Pick<
    GoodsLine,
    'item_id' | 'option_id' | 'variant_id' | 'enable_tracking' | 'quantity' | 'counted_quantity' | 'unit_cost'
  >[];
}

interface SentIngredients extends SentDocument {
  ingredient_reason: string;
  lines: IngredientLine[];
}

/** Its initial quantity is what there was when counting began. What it is counted in stays once it is there. */
interface SentIngredient
  extends Required<Pick<Ingredient, 'name' | 'cost_per_unit' | 'initial_quantity' | 'low_stock_threshold'>> {
  store_id: number | null;
  sku: string;
  category_id: number | string | null;
  unit_id: number;
  inventory_warning_enabled: boolean;
}

/** Where the reply is but an object, pages only ask whether it was done. */
export interface InventoryRequests {
  // ingredients
  'GET /api/inventory/overview': {
    /** `scope=company`: those of all outlets. */
    query: 'store_id' | 'scope';
    reply: { data: { ingredients: Ingredient[] } };
  };
  'POST /api/inventory/movements': {
    /** Amounts as they were typed. */
    sent: { ingredient_id: number; movement_type: string; quantity: string; unit_cost: string; notes: string };
    reply: object;
  };
  'POST /api/ingredient-workspace/ingredients': { sent: SentIngredient; reply: { data: Ingredient } };
  'PATCH /api/ingredient-workspace/ingredients/{id}': { sent: SentIngredient; reply: { data: Ingredient } };
  'POST /api/ingredient-workspace/bulk': {
    /** The quantity from which on all of them warn, or what all of them had at first. */
    sent: { store_id: number | null; ids: number[]; kind: 'warning' | 'initial'; value: number };
    reply: object;
  };

  // what an item uses up
  'GET /api/ingredient-workspace/recipes': { query: 'store_id'; reply: RecipeSummary };
  'GET /api/ingredient-workspace/recipes/{id}': { reply: { data: ItemRatio } };
  'PUT /api/ingredient-workspace/recipes/{id}': { sent: ItemRatio; reply: object };

  // their documents
  'GET /api/ingredient-workspace/documents': { query: 'store_id'; reply: { data: ListedIngredientDocument[] } };
  'GET /api/ingredient-workspace/documents/{id}': { reply: { data: IngredientDocument } };
  'POST /api/ingredient-workspace/documents': { sent: SentIngredients; reply: object };
  'PATCH /api/ingredient-workspace/documents/{id}': { sent: SentIngredients; reply: object };
  'DELETE /api/ingredient-workspace/documents/{id}': { reply: null };
  /** Takes its quantities back. */
  'POST /api/ingredient-workspace/documents/{id}/withdraw': { reply: object };

  // goods
  'GET /api/item-stock/items': { query: 'store_id'; reply: { data: ListedStockItem[] } };
  'GET /api/item-stock/documents': {
    /** "opname" also stands for adjustments. */
    query: 'store_id' | 'movement_type';
    reply: { data: ListedGoodsDocument[] };
  };
  'GET /api/item-stock/documents/{id}': { reply: { data: GoodsDocument } };
  'POST /api/item-stock/documents': { sent: SentGoods; reply: object };
  'PATCH /api/item-stock/documents/{id}': { sent: SentGoods; reply: object };
  'DELETE /api/item-stock/documents/{id}': { reply: null };
  'POST /api/item-stock/documents/{id}/withdraw': { reply: object };
  'GET /api/item-stock/document-lines': { query: 'store_id' | 'movement_type'; reply: { data: DocumentLine[] } };
  'POST /api/item-stock/batch/preview': {
    query: 'store_id';
    /** Goes as a form. */
    sent: { file: File };
    reply: { data: StockBatchPreview };
  };
  'POST /api/item-stock/batch/commit': { query: 'store_id'; sent: { token: string }; reply: object };
}

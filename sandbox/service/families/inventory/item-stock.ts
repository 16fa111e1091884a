/*
 * Shows the stock of items, options and variants, exports it as a workbook, and keeps the
 * documents that change it. Reading starts from `stockItems`, which `thingsOf` lays out as single
 * things, each with its item and its own row. Writing goes through `documentRoutes`: `read` checks
 * a body and adds names, and `moves` turns the lines into signed stock moves. A count differs from
 * the other reasons, because its move comes from the stock at that moment.
 */
import type { GoodsDocument, GoodsLine, MovementType } from '../../../../src/backoffice/inventory/goods/goods-records';
import { categoryBranchIds } from '../../../../src/shared/catalog/category-tree';
import { quantity } from '../../../../src/shared/quantity';
import type { Category } from '../../../../src/shared/records';
import { type Choice, stockCost } from '../../../../src/shared/stock/goods-cost';
import { listedStores, requireRight } from '../../access';
import type { Row } from '../../demo/demo-business';
import { queryOf } from '../../request-body';
import type { KeptRow } from '../../rows/collections';
import { workbookFile } from '../../rows/workbook';
import { type Family, newRoutes, type Service } from '../../service';
import { notFound, ServiceError } from '../../service-error';
import type { StockMove } from '../../stock-book';
import type { Fields } from '../../store/records';
import { type DocumentKind, documentRoutes, readLine, supplierOf } from './stock-documents';
import { isLow, isTracked, type StockThing, stockItems, thingsOf } from './stock-items';

/** The stock of what is sold as it is. */
export const itemStock: Family = service =>
  newRoutes()
    .get('/api/item-stock/items', c => {
      requireRight(c.var.account, 'inventory', 'read');
      return { data: stockItems(service, listedStores(c.var.account, queryOf(c).store_id)) };
    })
    .get('/api/item-stock/report.xlsx', c => {
      requireRight(c.var.account, 'inventory', 'read');
      const store = listedStores(c.var.account, c.req.query('store_id'));
      const things = thingsOf(stockItems(service, store)).filter(isTracked);
      // The page's filters are applied here again, so the workbook holds the same rows as the
      // screen.
      const shown = things.filter(thingsAskedFor(service, c.req.query()));
      return workbookFile('item-stock.xlsx', REPORT, shown.map(reportRow));
    })
    .get('/api/item-stock/document-lines', c => {
      requireRight(c.var.account, 'inventory', 'read');
      const { store_id, movement_type } = queryOf(c);
      const store = listedStores(c.var.account, store_id);
      const where = ofType({ movement_type }) as Record<string, string[]>;
      const documents = service.records.list<GoodsDocument & Row>('item-documents', {
        store,
        where,
        sort: '-document_time',
      });
      return { data: documents.flatMap(linesOf) };
    });

/**
 * Makes one row of each line, with the facts of its document repeated on it. `shared` is spread
 * last, so the document's value wins where a line has a field of the same name.
 */
function linesOf({ id, lines, ...document }: GoodsDocument) {
  const { document_number, stock_reason, document_time, supplier_name, notes, status } = document;
  const shared = { document_id: id, document_number, stock_reason, document_time, supplier_name, notes, status };
  return lines.map(line => ({ ...line, ...shared, stock_count_mode: stock_reason === 'count' ? 'counted' : null }));
}

const REPORT = {
  item: 'Item',
  code: 'Code',
  size: 'Size',
  unit: 'Unit',
  category: 'Category',
  cost: 'Cost',
  stock: 'Remaining inventory',
  warning: 'Inventory warning',
};

function reportRow({ item, row, type }: StockThing): Fields {
  return {
    item: item.name,
    code: row.sku || item.sku || row.barcode,
    size: type === 'items' ? null : row.name,
    unit: item.stock_unit || 'pcs',
    category: item.category_name,
    cost: stockCost(item, type === 'items' ? null : (row as Choice)),
    stock: row.stock_quantity ?? 0,
    warning: row.low_stock_threshold,
  };
}

/** The rows that the page shows with these filters. */
function thingsAskedFor({ records }: Service, { query = '', category = '', warning }: Record<string, string>) {
  const words = query.trim().toLowerCase();
  // Choosing a category also brings in the things of the categories below it.
  const branch = categoryBranchIds(records.list('categories') as (Row & Category)[], category);
  return (thing: StockThing): boolean => {
    const { item, row } = thing;
    const texts = [item.name, item.bilingual_name, row.name, row.sku, row.barcode, item.sku, item.category_name];
    // 'uncategorised' is no category but a word of its own, for items that have none.
    const isIn = !category || (category === 'uncategorised' ? !item.category_id : branch.has(Number(item.category_id)));
    // The words are searched as one piece in all the texts joined together: "green tea" doesn't
    // find "tea, green". Texts that are missing join as nothing.
    return isIn && (warning !== '1' || isLow(thing)) && texts.join(' ').toLowerCase().includes(words);
  };
}

/**
 * A count is missing here on purpose of the check in `read`: it has no fixed direction, since its
 * sign comes out of the comparison with the stock.
 */
const DIRECTIONS: Record<string, 1 | -1> = { purchase: 1, others: 1, return: -1, loss: -1, profit: 1, adjustment: 1 };

/** Counts and adjustments stand in the list of what was lost and found. */
function ofType({ movement_type }: { movement_type?: string | undefined }): Fields {
  return movement_type
    ? { movement_type: movement_type === 'opname' ? ['opname', 'adjustment'] : [movement_type] }
    : {};
}

/**
 * `kind` may stand below, because it is read only when this function is called.
 */
export const itemDocuments: Family = service => documentRoutes(service, kind);

const kind: DocumentKind<GoodsDocument> = {
  path: '/api/item-stock/documents',
  type: 'item-documents',
  filter: ofType,
  read(service, body) {
    const { stock_reason, document_time, notes = '', reference = '' } = body;
    const movement_type = body.movement_type as MovementType;
    // Keeps unknown reasons out, so that `moveOf` can rely on finding a direction for whatever
    // isn't a count.
    if (!DIRECTIONS[String(stock_reason)] && stock_reason !== 'count')
      throw new ServiceError(422, 'INVALID_REASON', 'Choose why the stock changes.');
    const lines = ((body.lines ?? []) as Fields[]).map(line => ({
      ...readLine(line, stock_reason === 'adjustment'),
      ...namesOf(service, line),
    }));
    const supplier = supplierOf(service, body.supplier_id);
    return {
      movement_type,
      stock_reason: String(stock_reason),
      document_time: Number(document_time),
      notes: String(notes),
      reference: String(reference),
      lines,
      ...supplier,
    };
  },
  moves: (service, document) => document.lines.map(line => moveOf(service, document, line)),
  isCount: ({ stock_reason }) => stock_reason === 'count',
};

/**
 * Works out the move of one line, and isn't a mere calculation: it may also change the row of the
 * thing it looks up.
 */
function moveOf({ records }: Service, { movement_type, stock_reason }: GoodsDocument, line: GoodsLine): StockMove {
  const thing = thingIn(line);
  const row = records.get(thing.type, thing.id);
  if (!row) throw notFound(String(line.item_name));
  // Whatever stands in a document is tracked from then on, even if tracking was off.
  if (!row.stock_tracking_enabled) records.change(thing.type, row, { stock_tracking_enabled: true });
  // With 10 in stock and 8 counted the move is -2. A line without a counted quantity counts as 0,
  // and takes away all there is.
  if (stock_reason === 'count')
    return { ...thing, quantity: quantity(Number(line.counted_quantity ?? 0) - Number(row.stock_quantity ?? 0)) };
  // 'out' wins over the table: 5 for 'others' is +5, but -5 in a document of type 'out'.
  const direction = movement_type === 'out' ? -1 : DIRECTIONS[String(stock_reason)]!;
  return { ...thing, quantity: line.quantity * direction };
}

function thingIn({
  item_id,
  option_id,
  variant_id,
}: { [Name in keyof GoodsLine]?: unknown }): Pick<StockMove, 'type' | 'id'> {
  // A line for a choice names its item as well, so the choice is looked at first; the item itself
  // is meant only when there is neither option nor variant.
  if (option_id) return { type: 'options', id: Number(option_id) };
  return variant_id ? { type: 'variants', id: Number(variant_id) } : { type: 'items', id: Number(item_id) };
}

function namesOf({ records }: Service, line: Fields) {
  const item = records.get<KeptRow<'items'>>('items', Number(line.item_id));
  const { type, id } = thingIn(line);
  const choice = type === 'items' ? null : records.get<KeptRow<'options' | 'variants'>>(type, id);
  // Null says that the line means the item itself, undefined that its choice wasn't found. The
  // strict comparison keeps the two apart.
  if (!item || choice === undefined) throw notFound('An item of this document');
  return {
    item_id: item.id,
    option_id: type === 'options' ? id : null,
    variant_id: type === 'variants' ? id : null,
    item_name: item.name,
    choice_name: choice?.name ?? null,
    stock_unit: item.stock_unit || 'pcs',
  };
}

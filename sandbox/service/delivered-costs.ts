import { money } from '../../src/shared/money/money';
import type { Item } from '../../src/shared/records';
import { stockCost, stockPerSale } from '../../src/shared/stock/goods-cost';
import type { Row } from './demo/demo-business';
import { type Costed, renewCosts, renewCostsWith } from './goods-costs';
import type { Service } from './service';
import { addStockRow, type StockMove, type StockRow } from './stock-book';

type Thing = Pick<StockMove, 'type' | 'id'>;

/**
 * What is delivered at another price changes what each of it is worth, so that the stock stands in the books with what was
 * paid for it. `book` writes deliveries or takes them back: the cost is counted anew from the first on, as if what was taken
 * back had never been.
 */
export function followDeliveries(service: Service, moved: readonly Thing[], book: () => void): void {
  const things = [...new Map(moved.map(({ type, id }) => [`${type} ${id}`, { type, id }])).values()];
  for (const thing of things) noteTypedCost(service, thing);
  book();
  for (const thing of things) renewAverage(service, thing);
}

/** The source of rows that move nothing: somebody had typed another cost since the last delivery. */
const TYPED = 'cost';

function noteTypedCost(service: Service, thing: Thing): void {
  const { row, item } = boughtThing(service, thing) ?? {};
  if (!row) return;
  const cost = row[costField(thing)] ?? null;
  const last = rowsOf(service, thing).findLast(hasCost);
  if (last && last.source !== TYPED && last.cost === cost) return;
  const unit_cost = item ? stockCost(item, thing.type === 'items' ? null : row) : Number(cost);
  addStockRow(service, row, { ...thing, quantity: 0, unit_cost }, TYPED, cost);
}

function renewAverage(service: Service, thing: Thing): void {
  const { row, item } = boughtThing(service, thing) ?? {};
  const rows = rowsOf(service, thing);
  const last = rows.findLast(hasCost);
  if (!row || !last) return;
  const average = averageOf(rows);
  // A gram costs a fraction of a rupiah: rounded like money, a sack would be worth something else.
  const paid = item ? money(average * (thing.type === 'items' ? stockPerSale(item) : 1)) : Number(average.toFixed(4));
  const cost = last.source === TYPED ? last.cost : paid;
  service.records.change('stock-rows', last, { cost });
  service.records.change(thing.type, row, { [costField(thing)]: cost });
  if (item) renewCosts(service, item.id);
  else renewCostsWith(service, thing.id);
}

function averageOf(rows: readonly StockRow[]): number {
  let [stock, cost] = [0, 0];
  for (const { quantity, unit_cost, source } of rows) {
    const before = Math.max(0, stock);
    const left = before + quantity;
    if (source === TYPED) cost = unit_cost!;
    // What nobody has priced yet is worth what the next of it costs.
    else if (unit_cost && left > 0) cost = Math.max(0, (before * (cost || unit_cost) + quantity * unit_cost) / left);
    stock += quantity;
  }
  return cost;
}

/** With its item, unless it is an ingredient. What is made here costs what goes into it, whatever was paid. */
function boughtThing({ records }: Service, { type, id }: Thing): { row: Costed; item?: Item & Row } | null {
  const row = records.get<Costed>(type, id);
  if (!row || type === 'ingredients') return row ? { row } : null;
  const item = records.get<Item & Row>('items', Number(type === 'items' ? id : row['item_id']));
  const isMade = item?.cogs_source === 'recipe' || (type !== 'items' && row.cogs_per_unit);
  return item && !isMade ? { row, item } : null;
}

function rowsOf({ records }: Service, { type, id }: Thing): (Row & StockRow)[] {
  return records.list<Row & StockRow>('stock-rows', { where: { thing: `${type} ${id}` }, sort: 'id' });
}

const hasCost = ({ unit_cost, source }: StockRow): boolean => !!unit_cost || source === TYPED;

const costField = ({ type }: Thing) => (type === 'ingredients' ? 'cost_per_unit' : 'cost_price');

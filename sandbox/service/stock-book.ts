import { quantity } from '../../src/shared/quantity';
import type { Row } from './demo/demo-business';
import type { Service } from './service';
import { notFound } from './service-error';

/** What has a stock of its own. */
export type Stocked = 'ingredients' | 'items' | 'options' | 'variants';

export interface StockMove {
  type: Stocked;
  id: number;
  /** Below 0 for what goes out. */
  quantity: number;
  /** What was paid for each that was delivered. */
  unit_cost?: number;
}

/**
 * Books what came and went. A stock is the sum of its rows, and is written together with them. `source` names what they
 * belong to, such as "order 12".
 */
export function bookStock(service: Service, source: string, moves: readonly StockMove[]): void {
  const { records } = service;
  records.together(() => {
    for (const move of moves) {
      if (!move.quantity) continue;
      const row = stockedRow(service, move);
      addStockRow(service, row, move, source);
      writeBalance(service, move);
    }
  });
}

/** Takes back all that belongs to a source, or to several. Returns how many stocks that has changed. */
export function takeBackStock(service: Service, source: string | readonly string[]): number {
  const { records } = service;
  return records.together(() => {
    const rows = records.list<Row & StockRow>('stock-rows', { where: { source } });
    for (const row of rows) records.remove('stock-rows', row);
    const moved = new Map(rows.map(row => [row.thing, row]));
    for (const { stocked, stocked_id } of moved.values()) writeBalance(service, { type: stocked, id: stocked_id });
    return moved.size;
  });
}

/** Somebody has written another stock into a record: the difference is booked. */
export function bookDifference(service: Service, type: Stocked, before: Row, now: unknown, source: string): void {
  const move = { type, id: before.id, quantity: quantity(Number(now ?? 0) - Number(before.stock_quantity ?? 0)) };
  if (!move.quantity) return;
  service.records.together(() => {
    addStockRow(service, before, move, source);
    writeBalance(service, move);
  });
}

export interface StockRow {
  /** "ingredients 7" */
  thing: string;
  stocked: Stocked;
  stocked_id: number;
  quantity: number;
  source: string;
  unit_cost?: number;
  /** What its record said from then on that it costs. */
  cost?: number | null;
}

export function stockRow({ type, id, ...moved }: StockMove, source: string): StockRow {
  return { thing: `${type} ${id}`, stocked: type, stocked_id: id, ...moved, source };
}

/** What was there before the first row is a row as well. */
export function addStockRow(
  { records }: Service,
  row: Row,
  move: StockMove,
  source: string,
  cost?: number | null,
): void {
  const { company_id, store_id } = row;
  const opening = Number(row.stock_quantity ?? 0);
  const add = (moved: StockMove, from: string, more?: object) =>
    records.create('stock-rows', { ...stockRow(moved, from), ...more, company_id, store_id });
  if (!records.count('stock-rows', { where: { thing: `${move.type} ${move.id}` } }))
    add({ type: move.type, id: move.id, quantity: opening }, 'opening');
  add(move, source, { cost });
}

function writeBalance(service: Service, { type, id }: Pick<StockMove, 'type' | 'id'>): void {
  const sql =
    "SELECT sum(body ->> 'quantity') AS total FROM stock_rows WHERE delete_time IS NULL AND body ->> 'thing' = @thing";
  const [sum] = service.records.query<{ total: number | null }>(sql, { thing: `${type} ${id}` });
  const row = service.records.get(type, id);
  if (!row) return;
  const stock_quantity = quantity(sum?.total ?? 0);
  // Whoever sells the last one has to hear that it was the last.
  const isNews = stock_quantity > 0 !== Number(row.stock_quantity ?? 0) > 0;
  if (isNews) service.changes.byItself(() => service.records.change(type, row, { stock_quantity }));
  else service.records.change(type, row, { stock_quantity }, 'counted');
}

function stockedRow({ records }: Service, { type, id }: StockMove): Row {
  const row = records.get(type, id);
  if (!row) throw notFound('What this stock belongs to');
  return row;
}

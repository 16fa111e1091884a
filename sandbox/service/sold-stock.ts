import { PAID } from '../../src/shared/closed-orders';
import { money } from '../../src/shared/money/money';
import type { CashierProfile, Item, Member, OrderLine } from '../../src/shared/records';
import { stockPerSale } from '../../src/shared/stock/goods-cost';
import type { OrderRow } from './bills';
import type { Row } from './demo/demo-business';
import { ingredientsIn, type Sold as SoldThing } from './goods-costs';
import type { Service } from './service';
import { ServiceError } from './service-error';
import { bookStock, type StockMove, takeBackStock } from './stock-book';

/**
 * A paid order uses up what its dishes are made of, and the goods themselves; one that is open again gives it back.
 * Its member has spent so much more, or less.
 */
export function bookSale(service: Service, before: Pick<OrderRow, 'status'> | null, order: OrderRow): void {
  const [wasPaid, isPaid] = [PAID.includes(before?.status ?? ''), PAID.includes(order.status)];
  const source = `order ${order.id}`;
  if (isPaid && !wasPaid)
    bookStock(
      service,
      source,
      order.lines.flatMap(line => usedBy(service, line)),
    );
  else if (wasPaid && !isPaid) takeBackStock(service, source);
  if (isPaid !== wasPaid) noteSpending(service, order, isPaid ? order.grand_total : -order.grand_total);
}

/** Where the outlet doesn't sell below zero, what open bills will use up is gone already. */
export function requireStock(service: Service, store: number, lines: OrderLine[], soldAt: number): void {
  const { records } = service;
  const profile = records.get<Row & Partial<CashierProfile>>('cashier-profiles', store);
  if (profile?.behavior?.allow_negative_inventory !== false) return;
  const used = new Map<string, number>();
  const use = (line: OrderLine) =>
    usedBy(service, line).map(({ type, id, quantity }) => {
      const left = (used.get(`${type} ${id}`) ?? Number(records.get(type, id)?.stock_quantity ?? 0)) + quantity;
      used.set(`${type} ${id}`, left);
      return { row: records.get(type, id), left };
    });
  const open = records.list<OrderRow>('orders', { store, where: { closed_time: null } });
  for (const line of open.flatMap(order => order.lines)) use(line);
  for (const line of lines)
    if (use(line).some(({ row, left }) => left < 0 && soldAt >= Number(row?.update_time ?? 0)))
      throw new ServiceError(409, 'ITEM_SOLD_OUT', `${line.item_name} is sold out.`);
}

function noteSpending({ records }: Service, { member_id }: OrderRow, amount: number): void {
  const member = records.get<Member & Row>('members', Number(member_id ?? 0));
  if (member) records.change('members', member, { total_spend: money(Number(member.total_spend ?? 0) + amount) });
}

type Sold = SoldThing & Pick<OrderLine, 'quantity'>;

function usedBy(service: Service, line: OrderLine): StockMove[] {
  const parts = (line.combo_items ?? []).map(part => ({ ...part, quantity: part.quantity * line.quantity }));
  return [line, ...parts].flatMap(sold => [...ingredientsOf(service, sold), ...goodsOf(service, sold)]);
}

function ingredientsOf(service: Service, sold: Sold): StockMove[] {
  const { records } = service;
  const { item_id, quantity } = sold;
  if (!item_id) return [];
  return ingredientsIn(service, sold)
    .filter(({ ingredient_id }) => records.get('ingredients', ingredient_id))
    .map(line => ({ type: 'ingredients', id: line.ingredient_id, quantity: -line.quantity * quantity }));
}

/** The size or variant that was sold has a stock, or the item itself. */
function goodsOf({ records }: Service, { item_id, option_id, variant_ids = [], quantity }: Sold): StockMove[] {
  const choices = [
    ...(option_id ? [['options', option_id] as const] : []),
    ...variant_ids.map(id => ['variants', id] as const),
  ].filter(([type, id]) => records.get(type, id)?.stock_tracking_enabled);
  if (choices.length) return choices.map(([type, id]) => ({ type, id, quantity: -quantity }));
  const item = records.get<Item & Row>('items', item_id ?? 0);
  if (!item?.stock_tracking_enabled || item.option_selection_required) return [];
  return [{ type: 'items', id: item.id, quantity: -quantity * stockPerSale(item) }];
}

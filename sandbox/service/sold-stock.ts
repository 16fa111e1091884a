/*
 * Turns order lines into stock moves, below 0 for what goes out, covering both ingredients and the
 * goods themselves. When an order becomes paid, its moves are booked under a source made from its
 * id; when it stops being paid, that same source finds them again to take them back. The check
 * before a sale writes nothing: it counts down stocks in memory, first by the open orders, then by
 * each new line, and throws at the first line that doesn't fit.
 */
import { PAID } from '../../src/shared/bills';
import { money } from '../../src/shared/money/money';
import { quantity } from '../../src/shared/quantity';
import type { CashierProfile, Member, OrderLine } from '../../src/shared/records';
import { type GoodsRow, goodsUsed, withParts } from '../../src/shared/stock/sold-goods';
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
export function bookSale(
  service: Service,
  before: Pick<OrderRow, 'status' | 'grand_total'> | null,
  order: OrderRow,
): void {
  // Without an order before, it counts as unpaid, so one that is created as paid is booked at
  // once. Only a step from unpaid to paid, or back, books anything.
  const [wasPaid, isPaid] = [PAID.includes(before?.status ?? ''), PAID.includes(order.status)];
  const source = `order ${order.id}`;
  if (isPaid && !wasPaid)
    bookStock(
      service,
      source,
      order.lines.flatMap(line => usedBy(service, line)),
    );
  else if (wasPaid && !isPaid) takeBackStock(service, source);
  // A tip goes with the payment that brought it: what is taken back is what was noted.
  if (isPaid !== wasPaid) noteSpending(service, order, isPaid ? order.grand_total : -before!.grand_total);
}

/** What is left of each stock: what open bills will use up is gone already. */
function stocksLeft(service: Service, store: number) {
  const { records } = service;
  const stocks = new Map<string, number>();
  // The record is read until a move has touched its stock; from then on the map holds the count. A
  // stock without a record counts as 0.
  const leftOf = ({ type, id }: Pick<StockMove, 'type' | 'id'>) =>
    stocks.get(`${type} ${id}`) ?? Number(records.get(type, id)?.stock_quantity ?? 0);
  const use = (moves: readonly StockMove[]) => {
    for (const move of moves) stocks.set(`${move.type} ${move.id}`, quantity(leftOf(move) + move.quantity));
  };
  const open = records.list<OrderRow>('orders', { store, where: { closed_time: null } });
  for (const line of open.flatMap(order => order.lines)) use(usedBy(service, line));
  return { leftOf, use };
}

/**
 * Only an explicit false forbids it: a store without a profile, or without this setting, sells on.
 */
function sellsBelowZero({ records }: Service, store: number): boolean {
  const profile = records.get<Row & Partial<CashierProfile>>('cashier-profiles', store);
  return profile?.behavior?.allow_negative_inventory !== false;
}

/**
 * Each line leaves less for the next. With 5 left and lines of 3 and 4, the second finds 2, and 2
 * - 4 is below 0.
 */
export function requireStock(service: Service, store: number, lines: OrderLine[], soldAt: number): void {
  if (sellsBelowZero(service, store)) return;
  const { records } = service;
  const { leftOf, use } = stocksLeft(service, store);
  for (const [place, line] of lines.entries()) {
    const moves = together(usedBy(service, line));
    // A sale made before the record's last change isn't refused for that stock.
    const short = moves.filter(
      move =>
        quantity(leftOf(move) + move.quantity) < 0 &&
        soldAt >= Number(records.get(move.type, move.id)?.update_time ?? 0),
    );
    if (short.length) {
      const name = nameOf(line, short);
      // Earlier lines of the same name are added back, so the message speaks of the whole request:
      // 3 taken and 2 more make "only 5 left".
      const before = lines.slice(0, place).filter(other => nameOf(other, short) === name);
      const taken = before.reduce((sum, other) => sum + other.quantity, 0);
      // The scarcest stock decides. If a line of 4 needs 600 and 450 are left, 450 * 4 / 600 = 3
      // would do.
      const more = Math.min(...short.map(move => (leftOf(move) * line.quantity) / -move.quantity));
      throw soldOut(name, taken + Math.max(0, more), line);
    }
    use(moves);
  }
}

type Measured = Pick<OrderLine, 'sale_unit' | 'sale_unit_amount'>;

/** Refuses a sale, and says how much of it would do. */
export function soldOut(name: string, left: number, { sale_unit, sale_unit_amount }: Measured = {}, details?: object) {
  const isWeighed = !!sale_unit && sale_unit !== 'min';
  const [unit, finest] = isWeighed ? [Number(sale_unit_amount ?? 1), 1000] : [1, 1];
  // Rounded down, so that no more is offered than there is: to thousandths for what is weighed, to
  // whole ones for the rest.
  const amount = Math.floor(quantity(left * unit) * finest) / finest;
  const text = `${amount.toLocaleString('id-ID')}${isWeighed ? ` ${sale_unit}` : ''}`;
  const message = amount > 0 ? `${name}: only ${text} left.` : `${name} is sold out.`;
  return new ServiceError(409, 'ITEM_SOLD_OUT', message, details);
}

/** With its size or variant, where that is what is missing. */
function nameOf({ item_name, option_name, variant_name }: OrderLine, short: readonly StockMove[]): string {
  const isChoice = short.some(({ type }) => type === 'options' || type === 'variants');
  const choice = isChoice && [option_name, variant_name].filter(Boolean).join(' · ');
  return choice ? `${item_name} (${choice})` : item_name;
}

/** What a set holds twice is needed at once. */
function together(moves: readonly StockMove[]): StockMove[] {
  const all = new Map<string, StockMove>();
  for (const move of moves) {
    const key = `${move.type} ${move.id}`;
    // Moves of -2 and -1 on one stock become -3. Checked apart, each would pass with 2 left.
    all.set(key, { ...move, quantity: move.quantity + (all.get(key)?.quantity ?? 0) });
  }
  return [...all.values()];
}

function noteSpending({ records }: Service, { member_id }: OrderRow, amount: number): void {
  // An order without a member asks for id 0, which no created record has, so nothing is noted.
  const member = records.get<Member & Row>('members', Number(member_id ?? 0));
  if (member) records.change('members', member, { total_spend: money(Number(member.total_spend ?? 0) + amount) });
}

type Sold = SoldThing & Pick<OrderLine, 'quantity'>;

/**
 * One line can give several moves on the same stock: requireStock joins them first, while
 * bookStock writes a row for each.
 */
function usedBy(service: Service, line: OrderLine): StockMove[] {
  return withParts<Sold>(line).flatMap(sold => [...ingredientsOf(service, sold), ...goodsOf(service, sold)]);
}

function ingredientsOf(service: Service, sold: Sold): StockMove[] {
  const { records } = service;
  const { item_id, quantity } = sold;
  if (!item_id) return [];
  // Ingredients without a record are left out, since bookStock throws for them and the sale would
  // fail. The rest is multiplied by how many were sold: 0.2 each, sold 3 times, goes out as -0.6.
  return ingredientsIn(service, sold)
    .filter(({ ingredient_id }) => records.get('ingredients', ingredient_id))
    .map(line => ({ type: 'ingredients', id: line.ingredient_id, quantity: -line.quantity * quantity }));
}

function goodsOf({ records }: Service, sold: Sold): StockMove[] {
  const used = goodsUsed(sold, (type, id) => records.get<GoodsRow & Row>(type, id));
  return used.map(({ quantity, ...stock }) => ({ ...stock, quantity: -quantity }));
}

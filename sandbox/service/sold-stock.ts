import { money } from '../../src/shared/money';
import type { Item, Member, OrderLine } from '../../src/shared/records';
import type { OrderRow } from './bills';
import type { Row } from './demo/demo-business';
import type { Service } from './service';
import { bookStock, type StockMove, takeBackStock } from './stock-book';

/**
 * A paid order uses up what its dishes are made of, and the goods themselves; one that is open again gives it back.
 * Its member has spent so much more, or less.
 */
export function bookSale(service: Service, before: Pick<OrderRow, 'status'> | null, order: OrderRow): void {
  const [wasPaid, isPaid] = [before?.status === 'completed', order.status === 'completed'];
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

function noteSpending({ records }: Service, { member_id }: OrderRow, amount: number): void {
  const member = records.get<Member & Row>('members', Number(member_id ?? 0));
  if (member) records.change('members', member, { total_spend: money(Number(member.total_spend ?? 0) + amount) });
}

/** A thing that was sold, with what was chosen of it. */
interface Sold {
  item_id?: number | null;
  option_id?: number | null;
  variant_ids: readonly number[];
  quantity: number;
}

function usedBy(service: Service, line: OrderLine): StockMove[] {
  const parts = (line.combo_items ?? []).map(
    (part): Sold => ({
      item_id: part.item_id ?? null,
      variant_ids: [],
      quantity: part.quantity * line.quantity,
    }),
  );
  return [{ ...line, variant_ids: line.variant_ids ?? [] }, ...parts].flatMap(sold => [
    ...ingredientsOf(service, sold),
    ...goodsOf(service, sold),
  ]);
}

interface Ingredients {
  ingredient_id: number;
  quantity: number;
}

/** A size or variant with a recipe of its own doesn't go by the item's. */
function ingredientsOf({ records }: Service, { item_id, option_id, variant_ids, quantity }: Sold): StockMove[] {
  if (!item_id) return [];
  const where = { item_id };
  const own = records
    .list<Row & { choice_kind: string; choice_id: number; ingredients: Ingredients[] }>('ratio-groups', { where })
    .filter(({ choice_kind, choice_id }) =>
      choice_kind === 'option' ? choice_id === option_id : variant_ids.includes(choice_id),
    );
  const lines = own.length
    ? own.flatMap(({ ingredients }) => ingredients)
    : records.list<Row & Ingredients>('item-recipes', { where });
  return lines
    .filter(({ ingredient_id }) => records.get('ingredients', ingredient_id))
    .map(line => ({ type: 'ingredients', id: line.ingredient_id, quantity: -line.quantity * quantity }));
}

/** The size or variant that was sold has a stock, or the item itself. */
function goodsOf({ records }: Service, { item_id, option_id, variant_ids, quantity }: Sold): StockMove[] {
  const choices = [
    ...(option_id ? [['options', option_id] as const] : []),
    ...variant_ids.map(id => ['variants', id] as const),
  ].filter(([type, id]) => records.get(type, id)?.stock_tracking_enabled);
  if (choices.length) return choices.map(([type, id]) => ({ type, id, quantity: -quantity }));
  const item = records.get<Item & Row>('items', item_id ?? 0);
  if (!item?.stock_tracking_enabled || item.option_selection_required) return [];
  const isMeasured = item.is_weighing_item && item.stock_unit === item.selling_unit;
  return [
    { type: 'items', id: item.id, quantity: -quantity * (isMeasured ? Number(item.quantity_multiplier ?? 1) : 1) },
  ];
}

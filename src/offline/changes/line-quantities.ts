import { money } from '../../shared/money/money';
import type { Order, OrderLine } from '../../shared/records';
import type { Fields } from './change';
import { type KitchenChange, localKitchenChange } from './kitchen-change';

/** By line id. */
type Quantities = ReadonlyMap<number, number>;

/** The quantities that a change of placed items asks for. */
export function newQuantities({ lines = [] }: Fields): Quantities {
  return new Map(
    (lines as Pick<OrderLine, 'id' | 'quantity'>[]).map(({ id, quantity }) => [Number(id), read(quantity)]),
  );
}

function read(value: unknown): number {
  const quantity = value === null || value === '' ? Number.NaN : Number(value);
  if (!(quantity >= 0 && quantity < Number.POSITIVE_INFINITY)) throw new Error('Review the changed item quantity.');
  return quantity;
}

export function withQuantity(line: OrderLine, quantities: Quantities): OrderLine {
  const quantity = quantities.get(Number(line.id));
  return quantity === undefined ? line : { ...line, quantity, line_total: money(line.unit_price * quantity) };
}

/** What the kitchen must hear of them. */
export function kitchenChangesOf(lines: OrderLine[], quantities: Quantities): KitchenChange[] {
  return lines.flatMap(line => {
    const quantity = quantities.get(Number(line.id));
    const change = quantity === undefined ? undefined : localKitchenChange(line, quantity);
    return change ? [change] : [];
  });
}

/** The reply tells the kitchen's changes; the bill itself doesn't keep them. */
export function withKitchenChanges(order: Order, changes: KitchenChange[]): Order {
  return changes.length ? { ...order, kitchen_revision: { type: 'change', changes } } : order;
}

/** A bill that was read after its quantities were changed: only the reply would have told the kitchen's changes. */
export function withKitchenNews(now: Order, before: OrderLine[], lines: Pick<OrderLine, 'id' | 'quantity'>[]): Order {
  return withKitchenChanges(now, kitchenChangesOf(before, newQuantities({ lines })));
}

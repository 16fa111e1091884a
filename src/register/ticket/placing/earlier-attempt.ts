import type { LocalPlacement, Order, OrderLine, OrderPayload, OrderPayloadLine } from '../../../shared/records';
import { sameId } from '../../../shared/row-by-id';
import { toast } from '../../../shell/dialogs/notices';
import { api } from '../../../shell/request/request';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { offline } from '../../../subsystems';
import { printPlacedKitchenLines } from '../../kitchen/placed-kitchen-print';
import { extendBill } from '../open-bill';

const LOOK_UP_MS = 5500;
/** The service's clock and this one don't agree to the second. */
const CLOCKS_DIFFER_MS = 60_000;

/** The orders that this page was told of: none of them is one that it never heard of. */
const heard = new Set<number>();

export function noteHeardOrder({ id }: Order): void {
  heard.add(id);
}

/** The order that a ticket has become without anybody hearing of it. Fails when the service can't be asked. */
export async function findPlacedOrder(placement: LocalPlacement): Promise<Order | undefined> {
  const { clientId, deviceId, key } = placement;
  const asked = JSON.parse(key) as OrderPayload;
  const order = deviceId
    ? await offline.findSavedOrder({ storeId: asked.store_id, deviceId, clientId })
    : (await readOrders(asked.store_id)).find(order => !heard.has(order.id) && isPlacedOrder(order, placement));
  if (!order) return undefined;
  noteHeardOrder(order);
  // The service's own word for the kitchen was lost with its reply.
  return { ...order, kitchen_print: kitchenPrintOf(order.lines) };
}

async function readOrders(storeId: number): Promise<Order[]> {
  const options = { cache: 'no-store', timeoutMs: LOOK_UP_MS, backgroundRead: true } as const;
  return (await api<{ data: Order[] }>(`/api/orders?store_id=${storeId}`, options)).data;
}

/** Whether a ticket has become this order: by its name, or by all that it says where it has none. */
export function isPlacedOrder(order: Order, { clientId, deviceId, capturedAt, key }: LocalPlacement): boolean {
  if (deviceId || order.offline_client_id) return order.offline_client_id === clientId;
  const asked = JSON.parse(key) as OrderPayload;
  return (
    order.create_time > capturedAt - CLOCKS_DIFFER_MS &&
    sameId(order.staff_id ?? state.boot?.user.id, state.boot?.user.id) &&
    order.channel === asked.channel &&
    sameId(order.table_id || 0, asked.table_id || 0) &&
    (order.notes || '') === asked.notes &&
    order.lines.length === asked.lines.length &&
    order.lines.every((line, index) => isLineOf(line, asked.lines[index]!))
  );
}

export function isLineOf(
  line: OrderLine,
  { item_id, combo_id, option_id, quantity, notes }: OrderPayloadLine,
): boolean {
  const same = (one: unknown, other: unknown) => Number(one || 0) === Number(other || 0);
  return (
    same(line.item_id, item_id) &&
    same(line.combo_id, combo_id) &&
    same(line.option_id, option_id) &&
    same(line.quantity, quantity) &&
    (line.notes || '') === (notes || '')
  );
}

/** These lines are new to the kitchen, but for those that wait. */
export function kitchenPrintOf(lines: OrderLine[]): NonNullable<Order['kitchen_print']> {
  const line_ids = lines.filter(({ kitchen_hold }) => !kitchen_hold).map(({ id }) => id);
  return { mode: line_ids.length ? 'device' : 'held', line_ids };
}

/**
 * An earlier form of the ticket had arrived: from now on the ticket adds to that order what is new. True when something is.
 */
export function continueOn(order: Order, { key }: LocalPlacement, payload: OrderPayload): boolean {
  const textOf = ({ quantity: _quantity, ...line }: OrderPayloadLine) => JSON.stringify(line);
  const placed = new Map<string, number>();
  for (const line of (JSON.parse(key) as OrderPayload).lines)
    placed.set(textOf(line), (placed.get(textOf(line)) ?? 0) + Number(line.quantity));
  const added = state.cart.flatMap((line, index) => {
    const text = textOf(payload.lines[index]!);
    const known = Math.min(placed.get(text) ?? 0, Number(line.quantity));
    placed.set(text, (placed.get(text) ?? 0) - known);
    return Number(line.quantity) > known ? [{ ...line, quantity: Number(line.quantity) - known }] : [];
  });
  if ([...placed.values()].some(left => left > 0))
    toast(
      tr(`The ticket had already arrived as ${order.order_number}. Take off there what you have taken off here.`),
      'error',
    );
  if (!added.length) return false;
  void printPlacedKitchenLines(order, null);
  delete state.cartMeta.localPlacement;
  state.cart = added;
  extendBill(order);
  return true;
}

import { serviceIdOf } from '../../shared/bills';
import { deepCopy } from '../../shared/deep-copy';
import type { LocalChange, LocalIdMappings, Order, OrderLine } from '../../shared/records';
import { CodedError } from '../../shared/requests/coded-error';
import { sameId } from '../../shared/row-by-id';

type MaybeOrder = Order | null | undefined;

/**
 * Which ids the service gave to an order that the device made, and to its lines; and the order's version there. `known` are
 * the ids of lines that it gave before.
 */
export function acknowledgements(
  local: MaybeOrder,
  order: MaybeOrder,
  known?: LocalIdMappings['order_lines'],
): LocalIdMappings {
  if (!local || !order) return { orders: {}, order_lines: {}, order_versions: {} };
  const pairs = pairedLines(local, order, known);
  return {
    orders: { [local.id]: Number(order.id) },
    order_lines: Object.fromEntries([...pairs].map(([line, own]) => [own.id, Number(line.id)])),
    order_versions: { [local.id]: Number(order.update_time) },
  };
}

/** The service's order as the device goes on with it: under the ids that its bills, prints and payments name. */
export function acknowledgedOrder(
  local: MaybeOrder,
  order: MaybeOrder,
  known: Record<string, number> = {},
): LocalChange[] {
  if (!local?.lines || !order?.lines) return [];
  if (!isSameOrder(local, order))
    throw new CodedError('LOCAL_ORDER_IDENTITY_CONFLICT', 'The synchronized order identity needs reconciliation.');
  const pairs = pairedLines(local, order, known);
  const ownIds = new Map(Object.entries(known).map(([own, id]) => [Number(id), Number(own)]));

  const { local_lan_host: host, offline_mutation_id: mutation } = local;
  const value = {
    ...deepCopy(order),
    id: local.id,
    server_id: order.id,
    order_number: local.order_number || order.order_number,
    server_order_number: order.order_number,
    offline_pending: false,
    offline_client_id: local.offline_client_id || order.offline_client_id || '',
    ...(mutation !== undefined && { offline_mutation_id: mutation }),
    ...(host !== undefined && { local_lan_host: host }),
    lines: order.lines.map(line => {
      const id = pairs.get(line)?.id ?? ownIds.get(Number(line.id)) ?? line.id;
      return { ...deepCopy(line), id, server_id: line.id, order_id: local.id };
    }),
  };
  return [{ section: 'data.orders', key: String(local.id), value }];
}

function isSameOrder(local: Order, order: Order): boolean {
  const agree = (one: unknown, other: unknown) => !one || !other || String(one) === String(other);
  return (
    isIdPair(local.id, order.id) &&
    agree(local.offline_client_id, order.offline_client_id) &&
    agree(local.store_id, order.store_id) &&
    agree((local as Owned).company_id, (order as Owned).company_id)
  );
}

type Owned = Order & { company_id?: number };

/** An id of the device's own beside the service's, or the service's on both sides. */
function isIdPair(local: number, service: number): boolean {
  const known = Number.isSafeInteger(local) && local !== 0 && Number.isSafeInteger(service) && service >= 1;
  return known && (local < 0 || local === service);
}

/**
 * The device's line for each of the service's that it has. Those that both know have their ids; for new ones, what was
 * ordered must tell. Other registers may have added lines meanwhile, or taken some away.
 */
function pairedLines(
  { lines: own = [] }: Order,
  { lines = [] }: Order,
  known: Record<string, number> = {},
): Map<OrderLine, OrderLine> {
  const pairs = new Map<OrderLine, OrderLine>();
  const serviceId = (line: OrderLine) => serviceIdOf(line, known);
  const ownById = new Map(own.map(line => [serviceId(line), line]));
  const named = new Set(Object.values(known).map(Number));
  const isNew = (line: OrderLine) => !ownById.has(Number(line.id)) && !named.has(Number(line.id));
  for (const line of lines) {
    const before = ownById.get(Number(line.id));
    if (before) pairs.set(line, before);
  }
  const [left, made] = [lines.filter(isNew), own.filter(line => !serviceId(line))];
  for (const isAlike of [isSameLine, isSameProduct])
    for (const line of [...made]) {
      const place = left.findIndex(other => isAlike(line, other));
      if (place < 0) continue;
      pairs.set(left.splice(place, 1)[0]!, line);
      made.splice(made.indexOf(line), 1);
    }
  return pairs;
}

function isSameLine(own: OrderLine, line: OrderLine): boolean {
  const isAsOrdered = Number(own.quantity) === Number(line.quantity) && (own.notes || '') === (line.notes || '');
  return isSameProduct(own, line) && isAsOrdered && sameId(own.option_id || 0, line.option_id || 0);
}

function isSameProduct(own: OrderLine, line: OrderLine): boolean {
  return (
    sameId(own.combo_id || 0, line.combo_id || 0) && (!!own.combo_id || sameId(own.item_id || 0, line.item_id || 0))
  );
}

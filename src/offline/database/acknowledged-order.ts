import { CodedError } from '../../shared/coded-error';
import { deepCopy } from '../../shared/deep-copy';
import type { LocalChange, LocalIdMappings, Order, OrderLine } from '../../shared/records';

type MaybeOrder = Order | null | undefined;

/** Which ids the service gave to an order that the device made, and to its lines; and the order's version there. */
export function acknowledgements(local: MaybeOrder, order: MaybeOrder): LocalIdMappings {
  if (!local || !order) return { orders: {}, order_lines: {}, order_versions: {} };
  const pairs = pairedLines(local, order);
  return {
    orders: { [local.id]: Number(order.id) },
    order_lines: Object.fromEntries(pairs.map(([own, line]) => [own.id, Number(line.id)])),
    order_versions: { [local.id]: Number(order.update_time) },
  };
}

/** The service's order as the device goes on with it: under the ids that its bills, prints and payments name. */
export function acknowledgedOrder(local: MaybeOrder, order: MaybeOrder): LocalChange[] {
  if (!local?.lines || !order?.lines) return [];
  if (!isSameOrder(local, order))
    throw new CodedError('LOCAL_ORDER_IDENTITY_CONFLICT', 'The synchronized order identity needs reconciliation.');
  const pairs = pairedLines(local, order);
  if (!pairs.every(([own, line]) => isIdPair(own.id, line.id))) throw lineConflict();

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
    lines: pairs.map(([own, line]) => ({ ...deepCopy(line), id: own.id, server_id: line.id, order_id: local.id })),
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

/** The lines have no id in common, so their places must tell. */
function pairedLines({ lines: own = [] }: Order, { lines = [] }: Order): [own: OrderLine, line: OrderLine][] {
  if (own.length !== lines.length || !own.every((line, index) => isSameLine(line, lines[index]!))) throw lineConflict();
  return own.map((line, index) => [line, lines[index]!]);
}

function isSameLine(own: OrderLine, line: OrderLine): boolean {
  return (
    Number(own.combo_id || 0) === Number(line.combo_id || 0) &&
    (!!own.combo_id || Number(own.item_id || 0) === Number(line.item_id || 0)) &&
    Number(own.quantity) === Number(line.quantity)
  );
}

function lineConflict(): CodedError {
  return new CodedError('LOCAL_LINE_IDENTITY_CONFLICT', 'The synchronized order lines need reconciliation.');
}

import { clientIdOf, isOpenBill, serviceIdOf } from '../../shared/bills';
import type { LocalIdMappings, Order, PosData } from '../../shared/records';
import { sameId } from '../../shared/row-by-id';
import { serviceBillId } from '../../shell/known-bills';
import { state } from '../../shell/state';
import { localFirstEnabled } from '../device-support';
import { offlineData } from '../offline-data';
import { refusalReason } from '../refusal-notes';

const KEPT_CLOSED = 200;

/** Orders of the service under the ids that this register made for them: its bills and prints name those. */
export function normalizeLocalServerOrders(
  orders: readonly Order[],
  mappings: LocalIdMappings = state.offlineMode.mappings ?? {},
): Order[] {
  const ownOrders = offlineData()?.orders?.filter(({ id }) => id < 0) ?? [];
  const delivered = ownOrders.map(own => [serviceIdOf(own), own.id] as const);
  const localIds = new Map([...delivered, ...reversed(mappings.orders)]);
  const lineIds = reversed(mappings.order_lines);
  const madeHereAs = new Map(ownOrders.map(own => [clientIdOf(own) || own.id, own.id]));
  const known = new Map(offlineData()?.orders?.map(order => [Number(order.id), order]));
  return orders.map(order => {
    // The service may have an order whose sender never heard of it.
    const localId = localIds.get(Number(order.id)) ?? madeHereAs.get(clientIdOf(order));
    const id = localId ?? order.id;
    const before = known.get(Number(id));
    const own = localId === undefined ? undefined : before;
    const lines = order.lines?.map(line => ({
      ...line,
      server_id: line.id,
      id: lineIds.get(Number(line.id)) ?? line.id,
      order_id: id,
    }));
    return {
      ...order,
      ...(own && madeHere(order, own)),
      ...(before?.local_lan_host !== undefined && { local_lan_host: before.local_lan_host }),
      server_id: order.id,
      server_order_number: order.order_number,
      order_number: own?.order_number ?? (localId && order.local_order_number) ?? order.order_number,
      id,
      ...(lines && { lines }),
    } as Order;
  });
}

/** Service ids to those of the device. */
function reversed(ids: Record<string, number> = {}): Map<number, number> {
  return new Map(
    Object.entries(ids).flatMap(([local, id]) => (Number(local) < 0 ? [[Number(id), Number(local)]] : [])),
  );
}

function madeHere(order: Order, own: Order): Partial<Order> {
  const mutation = order.offline_mutation_id ?? own.offline_mutation_id;
  return {
    offline_client_id: order.offline_client_id ?? own.offline_client_id ?? '',
    ...(mutation !== undefined && { offline_mutation_id: mutation }),
  };
}

/** Keeps open bills, and of the closed ones those among the newest; the device's database has the rest. */
export function trimLocalWorkingOrders(data: PosData | undefined = offlineData()): void {
  if (!localFirstEnabled() || !data?.orders) return;
  const own = data.orders.filter(({ id }) => id < 0);
  const known = new Set(own.flatMap(order => [serviceBillId(order), clientIdOf(order) || undefined]));
  const isDoubled = (order: Order) => order.id > 0 && (known.has(order.id) || known.has(clientIdOf(order)));
  const orders = data.orders.filter(order => !isDoubled(order) && !isLeftToColleague(order));
  const newest = new Set(
    [...orders].sort((a, b) => Number(b.create_time || 0) - Number(a.create_time || 0)).slice(0, KEPT_CLOSED),
  );
  // The list stays the same: the saved copy has it too.
  data.orders.splice(0, data.orders.length, ...orders.filter(order => isOpenBill(order) || newest.has(order)));
}

/**
 * An order that the service has refused is seen to by whoever placed it here, at the next sign-in. Nobody else can take money
 * for it, and dishes of the next guests would wait with it.
 */
export function isLeftToColleague(order: Order): boolean {
  const { id, assigned_staff_id, offline_device_id } = order;
  if (id > 0 || !assigned_staff_id || serviceBillId(order)) return false;
  const isOwn = sameId(assigned_staff_id, state.boot?.user.id);
  const isMadeHere = offline_device_id === state.offlineMode.status?.deviceId;
  return isMadeHere && !isOwn && refusalReason(clientIdOf(order)) !== undefined;
}

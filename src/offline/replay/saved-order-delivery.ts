import { clientIdOf, plainId } from '../../shared/bills';
import type { LocalChange, LocalIdMappings, Order, OrderPayload, StoredOrder } from '../../shared/records';
import type { ReplyTo } from '../../shared/requests/service';
import { sameId } from '../../shared/row-by-id';
import type { api } from '../../shell/request/request';
import { state } from '../../shell/state';
import { workspace } from '../../subsystems';
import { isSavedOrderUuid } from '../device-ids';
import { takeStatus } from '../status/offline-status';
import { withLinesPutRight } from './lines-put-right';

const GIVE_UP_AFTER_MS = 12_000;

interface Delivery {
  /** As `api`. */
  request: typeof api;
  /** Whether the register still is the one that sends. */
  isCurrent: () => boolean;
  /** What the reply must be beyond the order that was sent. */
  accepts?: (order: Order) => boolean;
}

/** Sends one saved order to the service and takes it off the device; nothing when the register changed meanwhile. */
export async function replayLegacyOfflineOrder(
  entry: StoredOrder,
  { request, isCurrent, accepts = () => true }: Delivery,
): Promise<Order | undefined> {
  if (!isCurrent()) return undefined;
  const identity = identityOf(entry);
  const { data: order } = await request<ReplyTo<'POST /api/orders'>>('/api/orders', {
    method: 'POST',
    body: JSON.stringify(orderBody(entry)),
    offlineReplay: true,
    timeoutMs: GIVE_UP_AFTER_MS,
  });
  if (!isCurrent()) return undefined;
  if (!isOrderOf(order, identity) || !accepts(order))
    throw new Error('The server returned a different saved bill. The saved copy remains on this POS.');

  const ownDatabase = Number(state.offlineMode.status?.localDatabase) === 1;
  const acknowledgement = ownDatabase ? legacyOrderAcknowledgement(entry.localOrder, order) : undefined;
  const { status } = await globalThis.POSBridge!.resolveOfflineOrder(entry.clientId, acknowledgement);
  if (!isCurrent()) return undefined;
  rememberLegacyOrderMappings(acknowledgement?.mappings ?? newIdOf(entry, order));
  takeStatus(status);
  noteNewTotal(entry, order);
  if (entry.localOrder && sameId(state.cashierSelectedOrderId, entry.localOrder.id))
    workspace.followDeliveredOrder(entry.localOrder, order);
  return order;
}

/** A saved order as it goes to the service, which has numbers of its own for what the device made before it. */
export function orderBody({ payload }: StoredOrder): OrderPayload {
  const { reservation_id: reservation } = payload;
  const known = state.offlineMode.mappings?.reservations?.[String(reservation)];
  return withLinesPutRight(Number(reservation) < 0 ? { ...payload, reservation_id: known ?? null } : payload);
}

function newIdOf({ localOrder }: StoredOrder, order: Order): LocalIdMappings {
  return Number(localOrder?.id) < 0 ? idsOf(localOrder, order) : {};
}

/** Which ids the service gave to a bill and its lines: what comes later may name them by those of the device. */
export function idsOf(own: Order, order: Order): LocalIdMappings {
  const known = state.offlineMode.mappings?.order_lines;
  const { order_lines = {} } =
    (own.lines && order.lines && globalThis.KuvoLocalPos?.acknowledgements(own, order, known)) || {};
  return { orders: { [own.id]: Number(order.id) }, order_lines };
}

/** Who made a bill, and where. */
export interface BillIdentity {
  storeId: number;
  deviceId: string;
  clientId: string;
}

function identityOf({ clientId: entryId, storeId: entryStore, payload }: StoredOrder): BillIdentity {
  // Older apps wrote the stamp in the other spelling.
  const stamp: { client_id?: string; clientId?: string; device_id?: string; deviceId?: string } =
    payload?._offline ?? {};
  const clientId = plainId(stamp.client_id || stamp.clientId);
  const deviceId = plainId(stamp.device_id || stamp.deviceId);
  const storeId = Number(entryStore || payload?.store_id);
  const known = isSavedOrderUuid(clientId) && isSavedOrderUuid(deviceId) && clientId === plainId(entryId);
  if (!known || !storeId || storeId !== Number(payload.store_id))
    throw new Error('The saved bill identity is unavailable. It remains on this POS.');
  return { storeId, deviceId, clientId };
}

/** Whether the service's order is this bill. */
export function isOrderOf(order: Order | null | undefined, { storeId, deviceId, clientId }: BillIdentity): boolean {
  return (
    Number.isSafeInteger(order?.id) &&
    order!.id > 0 &&
    Number(order!.store_id) === storeId &&
    clientIdOf(order) === clientId &&
    plainId(order!.offline_device_id) === deviceId
  );
}

/** What the device's register database learns from the service's copy of an order that the device made. */
export function legacyOrderAcknowledgement(
  local: Order | null | undefined,
  order: Order,
): { mappings: LocalIdMappings; projection: LocalChange[] } | undefined {
  const store = globalThis.KuvoLocalPos;
  if (!store || !local || !(Number(local.id) < 0) || !local.lines || !order.lines) return undefined;
  return { mappings: store.acknowledgements(local, order), projection: store.acknowledgedOrder(local, order) };
}

/** Keeps which ids the service gave to records that the device made. */
export function rememberLegacyOrderMappings(mapping: LocalIdMappings | null | undefined): void {
  state.offlineMode.mappings ??= {};
  const known = state.offlineMode.mappings;
  for (const [group, ids] of Object.entries(mapping ?? {}) as [keyof LocalIdMappings, Record<string, number>][])
    known[group] = { ...known[group], ...ids };
}

/** The device's database knows them all. */
export function replaceMappings(mappings: LocalIdMappings): void {
  state.offlineMode.mappings = mappings;
}

/** The cashier took another amount than the service now has. */
export function noteNewTotal(
  { clientId, localOrder }: Pick<StoredOrder, 'clientId' | 'localOrder'>,
  order: Order,
): void {
  const [localTotal, serverTotal] = [localOrder, order].map(bill => Number(bill?.grand_total || 0)) as [number, number];
  if (Math.abs(localTotal - serverTotal) > 0.009)
    state.offlineMode.adjustments.push({ clientId, orderNumber: order.order_number, localTotal, serverTotal });
}

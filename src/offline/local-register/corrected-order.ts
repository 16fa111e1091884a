import { billIdIn } from '../../shared/bills';
import type { OrderLine, SavedRequest, StoredMutation, StoredOrder } from '../../shared/records';
import { sameId } from '../../shared/row-by-id';
import { serviceBillId } from '../../shell/known-bills';
import type { ApiError } from '../../shell/request/api-error';
import { orders } from '../../subsystems';
import { offlineQueuedMutations, setSettled } from '../device-queues';
import type { Entry } from '../saved-entries';
import { type Sender, sendEntry } from './sync-entry';

/** Whether a change takes back something of what was ordered. */
export function isCorrection({ request: { method, path } }: StoredMutation): boolean {
  return method === 'PATCH' && /^\/api\/orders\/-\d+\/lines$/.test(path);
}

export function isCancellation({ request: { method, path, body } }: StoredMutation): boolean {
  return method === 'PATCH' && /^\/api\/orders\/-\d+\/status$/.test(path) && body['status'] === 'cancelled';
}

export function isOf({ request }: StoredMutation, { localOrder }: StoredOrder): boolean {
  return sameId(billIdIn(request.path), localOrder.id);
}

/**
 * The service has never had an order that it refuses. When something was taken off it since, it goes out again without that:
 * a dish that is sold out would hold back the whole bill.
 */
export async function sendWithCorrections(
  entry: Extract<Entry, { kind: 'order' }>,
  failure: ApiError,
  sender: Sender,
): Promise<boolean> {
  const corrections = (await offlineQueuedMutations()).filter(
    change => isCorrection(change) && isOf(change, entry.order) && isWithin(change, entry.order),
  );
  const order = corrections.reduce(withCorrection, entry.order);
  if (order === entry.order || !order.payload.lines.length) throw failure;
  if (!(await sendEntry({ ...entry, order }, sender))) return false;
  // They are part of the order now.
  for (const { mutationId } of corrections) await setSettled('mutation', mutationId);
  const id = serviceBillId(order.localOrder);
  if (id) orders.storePushedOrder(id);
  return true;
}

/** What was added later goes to the service by itself. */
function isWithin({ request }: StoredMutation, { localOrder }: StoredOrder): boolean {
  return linesOf(request).every(({ id }) => localOrder.lines.some(line => sameId(line.id, id)));
}

function linesOf({ body }: SavedRequest): Pick<OrderLine, 'id' | 'quantity'>[] {
  return (body['lines'] ?? []) as Pick<OrderLine, 'id' | 'quantity'>[];
}

function withCorrection(order: StoredOrder, { request }: StoredMutation): StoredOrder {
  const wanted = linesOf(request);
  const { payload, localOrder } = order;
  const quantities = localOrder.lines.map(
    ({ id, quantity }) => wanted.find(line => sameId(line.id, id))?.quantity ?? quantity,
  );
  if (quantities.every((quantity, place) => Number(quantity) === Number(localOrder.lines[place]!.quantity)))
    return order;
  const corrected = <Line extends { quantity: number }>(lines: Line[]) =>
    lines
      .map((line, place) => ({ ...line, quantity: Number(quantities[place]) }))
      .filter(({ quantity }) => quantity > 0);
  const { expected: _told, ...stamp } = payload._offline!;
  return {
    ...order,
    payload: { ...payload, _offline: stamp, lines: corrected(payload.lines) },
    localOrder: { ...localOrder, lines: corrected(localOrder.lines) },
  };
}

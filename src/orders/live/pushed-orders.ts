import type { Order, OrderEvent } from '../../shared/records';
import type { ReplyTo } from '../../shared/requests/service';
import { sameId } from '../../shared/row-by-id';
import { rememberBill } from '../../shell/known-bills';
import { noteOwner } from '../../shell/late-replies';
import { api } from '../../shell/request/request';
import { noteSilentFailure } from '../../shell/silent-failures';
import { state } from '../../shell/state';
import { offline } from '../../subsystems';
import { refreshPosFromLiveEvent } from './live-refresh';
import { refreshBillsInHand } from './shown-bill';

const GIVE_UP_AFTER_MS = 8000;

/** Each with whether the register still works in the outlet that it was announced in. */
const waiting = new Map<number, () => boolean>();
let isStoring = false;

/**
 * Brings an order that changed elsewhere into the register's own database. The device takes only so many requests at a
 * time, and the cashier's come first: one order after another, and each once, however often it was announced.
 */
export function storePushedOrder(orderId: number): void {
  waiting.set(orderId, noteOwner());
  if (!isStoring) void storeWaiting();
}

async function storeWaiting(): Promise<void> {
  isStoring = true;
  try {
    for (const [orderId, sameOwner] of waiting) {
      waiting.delete(orderId);
      if (!sameOwner()) continue;
      const stored = await refreshLocalPushedOrder({ order_id: orderId });
      // A main register hears of its own changes, too.
      await refreshBillsInHand(new Map([[stored?.id ?? orderId, undefined]]));
    }
  } catch (failure) {
    noteSilentFailure(failure);
    // All that is still missing comes by revision.
    waiting.clear();
    offline.catchUpLocalRegister().catch(noteSilentFailure);
  } finally {
    isStoring = false;
  }
}

/**
 * Writes an order that the service changed into the register's own database, which was at `watermark` before. Callers that
 * have just changed it give it along.
 */
export async function refreshLocalPushedOrder(
  { order_id }: Pick<OrderEvent, 'order_id'>,
  committed?: { order: Order; watermark: number },
): Promise<Order | undefined> {
  const sameOwner = noteOwner();
  const isCurrent = () => sameOwner() && (!!committed || offline.localFirstEnabled());
  const bridge = globalThis.POSBridge!;
  // What the register itself changes from here on is newer than the order that is read next.
  const watermark = committed?.watermark ?? (await bridge.localPosData({ action: 'watermark' })).revision;
  const served = committed?.order ?? (await readOrder(Number(order_id)));
  if (!isCurrent() || !sameId(served.store_id, state.storeId)) return undefined;
  // One that was made here stays under its own id, also while the device hasn't heard yet that it arrived.
  const order = served.id > 0 ? offline.normalizeLocalServerOrders([served])[0]! : served;
  const { applied, order: stored } = await bridge.localPosData({ action: 'remote-order', order, watermark });
  if (!isCurrent()) return undefined;
  if (!applied && !committed) offline.holdOrder(Number(order_id));
  if (!applied || !stored) return undefined;

  rememberBill(stored);
  if (state.posData) offline.trimLocalWorkingOrders(state.posData);
  if (!committed && isIdle()) refreshPosFromLiveEvent();
  return stored;
}

export async function readOrder(id: number): Promise<Order> {
  const options = { offlineReplay: true, backgroundRead: true, timeoutMs: GIVE_UP_AFTER_MS };
  return (await api<ReplyTo<'GET /api/orders/{id}'>>(`/api/orders/${id}`, options)).data;
}

/** Whatever else the cashier has in hand, the drawing itself waits for. */
function isIdle(): boolean {
  const { route, cart, posPendingWrites } = state;
  return route === 'pos' && !cart.length && !posPendingWrites;
}

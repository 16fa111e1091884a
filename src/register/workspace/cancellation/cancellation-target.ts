/*
 * Finds the order as the service is to cancel it, or throws the reason why that can't be done. A
 * paid order is judged by its own marks alone. An unpaid one may first be replaced by the device's
 * copy and then compared with the service's, unless an admin approves on a register with its own
 * database.
 */
import type { Order } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import { api } from '../../../shell/request/request';
import { state } from '../../../shell/state';
import { languageText, tr } from '../../../shell/texts/language';
import { offline } from '../../../subsystems';
import { cancellationHasPayment } from '../../ticket/placed-order-rules';
import { changedError, isVersion, reconnectError } from './cancellation-errors';
import { type CancellationFlow, localApproval } from './cancellation-flow';
import { cancellationServerOrderId } from './server-order-id';

const READ_TIMEOUT_MS = 12_000;

/** The order as the service has to find it: under its id, in the state that is to be cancelled. Null: nobody waits. */
export async function cancellationTarget(flow: CancellationFlow): Promise<Order | null> {
  if (flow.isPaid) return paidTarget(flow.order);
  // The device changes its own copy, and the service follows.
  if (localApproval(flow) === 'admin') return flow.order;
  return unpaidTarget(flow);
}

async function paidTarget(order: Order): Promise<Order> {
  const id = cancellationServerOrderId(order);
  // A refusal that is already known for this bill says more than the general request to reconnect.
  if (id === null) throw (await offline.refusalOf([order.id])) ?? reconnectError();
  if (!isVersion(order.update_time) || (order.store_id && order.store_id !== state.storeId)) throw changedError();
  return { ...order, id };
}

async function unpaidTarget(flow: CancellationFlow): Promise<Order | null> {
  if (state.offlineMode.active) throw reconnectError();
  const onDatabase = offline.localFirstEnabled();
  const copy = (onDatabase && (await deviceCopy(flow.order))) || flow.order;
  // The dialog may have been closed during the wait, here and after the read below.
  if (!flow.isOpen()) return null;
  const id = cancellationServerOrderId(copy);
  if (id === null) throw (await offline.refusalOf([copy.id])) ?? (onDatabase ? stillSyncing() : reconnectError());

  const acknowledged = copy.offline_pending === false && copy.store_id === state.storeId && isVersion(copy.update_time);
  // An acknowledged copy needs no read. Otherwise a register with its own database asks the
  // service, and one without it asks only when the id was translated, as from -5 to 9.
  const asksService = !acknowledged && (onDatabase || id !== copy.id);
  const target = asksService ? await serviceCopy(id) : { ...copy, id };
  if (!flow.isOpen()) return null;
  // An answer from the service must name this outlet; a shown order that names none is let
  // through.
  const elsewhere = (asksService || target.store_id) && target.store_id !== state.storeId;
  // A copy from time 900 against an answer from 901 means that somebody changed the order since.
  const newer = asksService && target.update_time !== copy.update_time;
  if (target.id !== id || elsewhere || newer || cancellationHasPayment(target)) throw changedError();
  if (target.status === 'cancelled') throw new Error(tr('This order is already cancelled.'));
  return target;
}

async function deviceCopy({ id }: Order): Promise<Order | null | undefined> {
  return (await globalThis.POSBridge!.localPosData({ action: 'order', id: String(id) })).order;
}

async function serviceCopy(id: number): Promise<Order> {
  const options = { timeoutMs: READ_TIMEOUT_MS, cache: 'no-store', offlineReplay: true } as const;
  return (await api<ReplyTo<'GET /api/orders/{id}'>>(`/api/orders/${id}`, options)).data;
}

function stillSyncing(): Error {
  // Also asks for a sync, so that a later try can find the order under its service id.
  offline.queueLocalSync(0, { wake: true });
  return new Error(
    languageText({
      en: 'This order is still syncing. Try again once it has synced.',
      id: 'Pesanan ini masih disinkronkan. Coba lagi setelah sinkronisasi selesai.',
      'zh-CN': '此订单仍在同步，请在同步完成后重试。',
    }),
  );
}

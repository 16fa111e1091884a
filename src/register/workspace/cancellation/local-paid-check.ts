/*
 * Compares a paid order with the copy in the register's own database before it is cancelled.
 * Success gives the database's revision as the watermark; a mismatch, a failed read or a timeout
 * is returned as `error`, not thrown.
 */
import type { Order } from '../../../shared/records';
import { state } from '../../../shell/state';
import { offline } from '../../../subsystems';
import { cancellationHasPayment } from '../../ticket/placed-order-rules';
import { changedError } from './cancellation-errors';
import { cancellationServerOrderId } from './server-order-id';

const GIVE_UP_AFTER_MS = 6000;

export type PaidCheck = { watermark: number; error?: never } | { error: Error };

/** Whether the register's own database has a paid order as it is to be cancelled, and how far that database is. */
export async function prepareLocalPaidCancellation(
  order: Order,
  serverId: number,
  version: number,
): Promise<PaidCheck> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const tooLate = new Promise<never>((_, fail) => {
    timer = setTimeout(() => fail(offline.localPosReadPending()), GIVE_UP_AFTER_MS);
  });
  try {
    // The race only ends the waiting: a slow read goes on, and its result is ignored.
    const [{ revision }, { order: copy }] = await Promise.race([readDevice(order.id), tooLate]);
    // A missing copy is accepted for an id above 0, such as 31. A missing copy of order -8 counts
    // as a change.
    const agrees = copy ? isSame(copy, order, serverId, version) : order.id > 0;
    return agrees && Number.isInteger(revision) && revision >= 0 ? { watermark: revision } : { error: changedError() };
  } catch (failure) {
    return { error: failure as Error };
  } finally {
    // Without this the timer would go on running after a quick answer.
    clearTimeout(timer);
  }
}

function readDevice(id: number) {
  const bridge = globalThis.POSBridge!;
  return Promise.all([
    bridge.localPosData({ action: 'watermark' }),
    bridge.localPosData({ action: 'order', id: String(id) }),
  ]);
}

function isSame(copy: Order, order: Order, serverId: number, version: number): boolean {
  return (
    copy.id === order.id &&
    copy.store_id === state.storeId &&
    cancellationServerOrderId(copy) === serverId &&
    copy.update_time === version &&
    copy.status !== 'cancelled' &&
    cancellationHasPayment(copy)
  );
}

/*
 * Fills up order rows that came without lines or payments, one after the other and in the order
 * given. completeOrders takes the reading as a function; pacedOrderReads makes one that holds back
 * while the cashier works and between reads. The earliest time for the next read belongs to that
 * one function, so reads keep their distance only when they go through the same one.
 */
import { deepCopy } from '../../shared/deep-copy';
import type { Order } from '../../shared/records';
import type { ReplyTo } from '../../shared/requests/service';
import { sameId } from '../../shared/row-by-id';
import { $ } from '../../shell/dom';
import type { ApiError } from '../../shell/request/api-error';
import { state } from '../../shell/state';
import { normalizeOfflineOrder } from '../offline-data';
import { type Progress, readService } from './read-pool';

const GIVE_UP_AFTER_MS = 8000;
const LOOK_AGAIN_MS = 250;
const TRIES = 3;
const DEFERRED_MS = 2000;
const SHORTEST_PAUSE_MS = 1600;
const LONGEST_PAUSE_MS = 12_100;

/** Completes orders with their lines and payments. A single one that can't be had fails them all. */
export async function completeOrders(
  rows: readonly Order[],
  read: (url: string) => Promise<Order>,
  progress: Progress,
): Promise<Order[]> {
  const orders: Order[] = [];
  for (const row of rows) {
    progress(orders.length + 1, rows.length);
    // The complete row is copied, so that the result shares no lines or payments with the caller's
    // row.
    const order = isComplete(row) ? deepCopy(row) : { ...row, ...(await readComplete(row, read)) };
    orders.push(normalizeOfflineOrder(order)!);
  }
  return orders;
}

function isComplete({ lines, payments }: Order): boolean {
  return Array.isArray(lines) && Array.isArray(payments);
}

async function readComplete({ id }: Order, read: (url: string) => Promise<Order>): Promise<Order> {
  const order = await read(`/api/orders/${id}?snapshot=1`);
  // An answer for another id, or without both lists, must not be kept as this order.
  if (!sameId(order?.id, id) || !isComplete(order)) throw new Error('The saved order response was incomplete.');
  return order;
}

/**
 * Reads orders one by one, as long as `isCurrent`. Hundreds of them are to be had while somebody sells: each read waits
 * for a pause in that work, and leaves the service a longer one than it took.
 */
export function pacedOrderReads(isCurrent: () => boolean): (url: string) => Promise<Order> {
  let earliest = Date.now();
  const waitForPause = async () => {
    // isCurrent is asked at each look, so a change of outlet ends the wait after about 250 ms and
    // not after the whole pause.
    while (isCurrent() && (Date.now() < earliest || isCashierBusy()))
      await new Promise(done => setTimeout(done, LOOK_AGAIN_MS));
    if (!isCurrent()) throw new Error('The saved outlet changed during its update.');
  };
  const readOnce = async (url: string) => {
    await waitForPause();
    const begun = Date.now();
    try {
      return await readService<ReplyTo<'GET /api/orders/{id}'>['data']>(url, GIVE_UP_AFTER_MS);
    } finally {
      // A read of 200 ms gives 500, raised to 1600; one of 3000 gives 6100; from 6000 on it stays
      // at 12,100. A failed read counts as well.
      const pause = 2 * (Date.now() - begun) + 100;
      earliest = Date.now() + Math.min(LONGEST_PAUSE_MS, Math.max(SHORTEST_PAUSE_MS, pause));
    }
  };
  return async url => {
    for (let attempt = 1; ; attempt++) {
      try {
        return await readOnce(url);
      } catch (failure) {
        const { status, code, retryAfterMs = 0 } = failure as ApiError;
        if (status !== 503 || code !== 'ORDER_SNAPSHOT_DEFERRED' || attempt === TRIES) throw failure;
        // At least 2 seconds after the first refusal and 4 after the second; the third is thrown.
        // A longer pause set by readOnce stays.
        earliest = Math.max(earliest, Date.now() + Math.max(retryAfterMs, DEFERRED_MS * attempt));
      }
    }
  };
}

function isCashierBusy(): boolean {
  const { posPendingWrites, submittingOrder, checkoutOpening } = state;
  const isDrawing = $('#main-content')?.getAttribute('aria-busy') === 'true';
  return posPendingWrites > 0 || !!submittingOrder || !!checkoutOpening || isDrawing;
}

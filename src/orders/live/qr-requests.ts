/*
 * Reads the guests' requests that still wait and passes each to `handleOrderPush` in the shape of
 * a pushed event, so that missed requests take the same path as live ones. The answer is true only
 * after a full read, which lets callers tell it from one that was skipped, failed or overtaken.
 */
import type { OrderEvent } from '../../shared/records';
import type { ReplyTo } from '../../shared/requests/service';
import { noteOwner } from '../../shell/late-replies';
import { can } from '../../shell/permissions';
import { page, state } from '../../shell/state';
import { handleOrderPush } from './order-events';
import { readPosQrApprovals } from './qr-backlog';

/** A customer's order that waits for a cashier. */
export interface QrRequest {
  id: number;
  public_id?: string;
  create_time: number;
  channel: string;
  table_name?: string;
  guest_name?: string;
  guest_count?: number;
  /** Who sits at the table now, of so many seats; orders without a table have none. */
  seated?: number;
  capacity?: number;
  items?: { quantity: number; name: string }[];
}

/** Reads the customers' orders that wait for approval, and announces those that nobody heard of yet. */
export async function catchUpQrOrders(): Promise<true | undefined> {
  const { storeId, boot, offlineMode, route } = state;
  // Offline mode alone doesn't stop the reading, as long as the main is reported reachable. An
  // unknown status counts as unreachable.
  const isCutOff = offlineMode.active && page.zazavevoPresence.status?.mainReachable !== true;
  if (page.qrCatchUpPending || route !== 'pos' || !boot || !storeId || isCutOff || !can('orders')) return undefined;
  page.qrCatchUpPending = true;
  const sameOwner = noteOwner();
  try {
    const { data } = await readPosQrApprovals<ReplyTo<'GET /api/qr-approvals'>>(storeId);
    if (!sameOwner()) return undefined;
    for (const request of data) handleOrderPush(eventOf(request, storeId));
    return true;
  } catch {
    console.warn('Incoming QR order catch-up will retry.');
    return undefined;
  } finally {
    page.qrCatchUpPending = false;
  }
}

/**
 * The event id depends only on the request, so reading it twice gives the same id. Quantities go
 * through `Number`, so '2' and 3 add up to 5 instead of being joined as text.
 */
function eventOf(request: QrRequest, store_id: number): OrderEvent {
  const { id, public_id, create_time, channel, table_name, guest_name, items = [] } = request;
  return {
    event_type: 'qr.requested',
    event_id: `qr-request:${public_id || id}`,
    store_id,
    request_id: id,
    create_time,
    channel,
    order_number: 'Incoming QR order',
    ...(public_id && { request_public_id: public_id }),
    ...(table_name && { table_name }),
    ...(guest_name && { customer_name: guest_name }),
    item_count: items.reduce((count, { quantity }) => count + Number(quantity), 0),
  };
}

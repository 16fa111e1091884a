/*
 * Gathers what this register holds in memory about an order and its outlet, and hands it to
 * buildReceiptData, which makes the document without a request. The order comes from the caller's
 * snapshot if that fits, else from the offline store.
 */
import type { KitchenRevision, Order, Store } from '../../shared/records';
import { sameId } from '../../shared/row-by-id';
import { currentStore } from '../../shell/current-outlet';
import { state } from '../../shell/state';
import { offline } from '../../subsystems';
import { buildReceiptData } from '../document/build-receipt-data';
import type { ReceiptData, ReceiptProfile } from '../document/receipt-data';

/**
 * What the service would answer about a document, from what this register holds. Nothing when it doesn't hold the
 * order; fails with the reason when the order may not have that document.
 */
export function offlineReceiptData(
  orderId: number,
  type = 'bill',
  lineIds: readonly number[] = [],
  routeId: string | null = '',
  selection: KitchenRevision | null = null,
  orderSnapshot: Order | null = null,
): ReceiptData | undefined {
  const data = offline.offlineData();
  // When the outlet's record isn't at hand its id alone will do to compare the snapshot with.
  const store: Partial<Store> = currentStore() ?? { id: state.storeId! };
  // A snapshot goes before the stored order, so the document shows the order just as the caller
  // had it.
  const order = isOf(orderSnapshot, orderId, store) ? orderSnapshot : offline.offlineFindOrder(orderId);
  if (!data || !order) return undefined;
  const { items, combos, categories, cashierProfile, offlineViews } = data;
  return buildReceiptData(
    {
      order,
      store,
      items,
      combos,
      categories,
      cashierProfile,
      company: state.boot?.company ?? {},
      user: state.boot?.user ?? {},
      receiptProfile: offlineViews?.receiptProfile as ReceiptProfile | undefined,
      branding: offlineViews?.branding as ReceiptData['logos'],
    },
    { type, lineIds, routeId, selection },
  );
}

/**
 * A snapshot counts only with its lines, the asked id and the current outlet. One that fails is
 * passed over without an error, and the stored order is used instead.
 */
function isOf(snapshot: Order | null, orderId: number, store: Partial<Store>): snapshot is Order {
  if (!snapshot || !Array.isArray(snapshot.lines)) return false;
  return sameId(snapshot.id, orderId) && sameId(snapshot.store_id, store.id);
}

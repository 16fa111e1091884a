import { notBuilt } from '../shared/not-built';
import { drawPlaceholder } from '../shell/navigation/placeholder-screen';

/** Orders that an earlier system handed over. */
export const openImportedOrderRequests = notBuilt('Imported orders cannot be shown yet.');

/** Places what was saved of an order but never sent. */
export const placeLegacyOrderDrafts = notBuilt<[orderId: number]>('Saved items cannot be placed yet.');

export async function renderLibraryOrders(_force = false): Promise<unknown> {
  return drawPlaceholder('Order');
}

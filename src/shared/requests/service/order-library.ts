import type { ImportedRequest } from '../../../orders/imported/imported-request';
import type { LibraryOrder } from '../../../orders/library/library-state';
import type { Epoch, Order } from '../../records';

/** Orders that are done with, and those that an earlier system left open. */
export interface OrderLibraryRequests {
  'GET /api/order-library': {
    query: 'store_id' | 'page' | 'page_size' | 'type' | 'source' | 'recycle' | 'start' | 'end';
    reply: { data: LibraryOrder[]; meta: { page: number; page_count: number; total: number } };
  };
  'POST /api/order-library/recycle': {
    sent: { store_id: number | null; order_ids: number[]; action: 'archive' | 'restore' };
    reply: null;
  };

  'GET /api/imported-order-requests': { query: 'store_id'; reply: { data: ImportedRequest[] } };
  'POST /api/imported-order-requests/{id}/preview': {
    sent: { table_id: number | null };
    reply: { data: { grand_total: number } };
  };
  'POST /api/imported-order-requests/{id}/review': {
    sent: {
      action: 'restored' | 'dismissed';
      expected_update_time: Epoch;
      reason: string;
      table_id: number | null;
      accept_current_prices: boolean;
    };
    /** The bill that came of the request. */
    reply: { data: { order: Pick<Order, 'id'> | null } };
  };
  /** Items that were saved but never sent to the kitchen; another register may have been faster. */
  'POST /api/orders/{id}/legacy-drafts/place': {
    sent: { event_ids: number[]; expected_update_time: Epoch };
    reply: { data: Order; already_placed: boolean };
  };
}

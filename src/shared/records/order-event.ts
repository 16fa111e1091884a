import type { Epoch } from './values';

/** Something that happened to an order, a customer's order request or the outlet, as the service tells registers. */
export interface OrderEvent {
  event_type: 'qr.requested' | 'order.created' | 'order.updated' | 'outlet.changed' | 'order.test' | 'guest.called';
  event_id?: string | null;
  store_id: number;
  /** The register that made the change. */
  origin_device_id?: string;

  // the order
  order_id?: number | null;
  order_number?: string;
  channel?: string;
  status?: string;
  item_count?: number;
  added_item_count?: number;
  grand_total?: number;
  sales_source?: string;
  table_name?: string;
  customer_name?: string;
  create_time?: Epoch;
  update_time?: Epoch;

  /** The waiting request of "qr.requested". */
  request_id?: number;
  request_public_id?: string;
  /** The request that an order was made from. */
  qr_request_id?: number;
  qr_request_public_id?: string;
  qr_auto_approved?: boolean;
  qr_submitted_time?: Epoch;

  // what else changed in the outlet
  entity_type?: string;
  entity_id?: number;
  action?: string;
  actor_user_id?: number;
  revision?: { catalog?: number; orders?: number };
}

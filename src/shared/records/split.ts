import type { Order } from './order';
import type { Channel, Epoch } from './values';

/** Moves quantities of a placed bill to a new one. */
export interface SplitRequest {
  expected_update_time: Epoch;

  // where the new bill goes
  channel: Channel;
  sales_type_id: number;
  table_id: number | null;
  /** It stays on a table of the old one. */
  separate_same_table: boolean;

  /** Whose member price each bill has. */
  source_member_id: number | null;
  separated_member_id: number | null;

  lines: { id: number; quantity: number }[];
  /** For the new bill alone. */
  delivery?: SplitDelivery;
  notes?: string;
}

export interface SplitDelivery {
  customer_name: string;
  customer_phone: string;
  address: string;
  province: string;
  city: string;
}

/** The two bills after it. */
export interface SplitBills {
  source: Order;
  separated: Order;
}

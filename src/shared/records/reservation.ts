import type { Epoch } from './values';

export type ReservationStatus = 'pending' | 'confirmed' | 'seated' | 'completed' | 'cancelled' | 'no_show';

/** A table that guests have booked. */
export interface Reservation {
  /** Below 1 until the service knows it. */
  id: number;
  status: ReservationStatus;
  customer_name: string;
  customer_phone: string;
  customer_gender?: 'female' | 'male' | 'unspecified';
  party_size: number;
  reservation_time: Epoch;
  table_category?: string | null;
  table_id?: number | null;
  table_names?: string[];
  notes?: string | null;
  member_id?: number | null;
  /** The guests' bill, once it was started. */
  order_id?: number | null;
  order_status?: string | null;
}

/** Which tables can still be booked for the hour that was asked for. */
export interface ReservationAvailability {
  rules: { start_time: string; end_time: string };
  categories: { name: string; min_people: number; max_people: number; remaining: number }[];
}

import type { Epoch, Weekday } from './values';

export type ReservationStatus = 'pending' | 'confirmed' | 'seated' | 'completed' | 'cancelled' | 'no_show';

/** A table that guests have booked. */
export interface Reservation {
  /** Below 1 until the service knows it. */
  id: number;
  public_id?: string;
  store_id?: number | null;
  status: ReservationStatus;
  customer_name: string;
  customer_phone: string;
  customer_gender?: 'female' | 'male' | 'unspecified';
  customer_email?: string | null;
  party_size: number;
  reservation_time: Epoch;
  /** An hour where nothing is said. */
  duration_minutes?: number;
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

/** What guests can book on the day that they asked for. Days are year-month-day, by the outlet's clock. */
export interface GuestAvailability {
  today: string;
  max_date: string;
  weekdays?: Weekday[];
  timezone: string;
  slots: ReservationSlot[];
}

export interface ReservationSlot {
  time: Epoch;
  /** As the outlet's clock shows them. */
  start: string;
  end: string;
  available: boolean;
  choices: ReservationChoice[];
}

export interface ReservationChoice {
  /** "auto" for any table. */
  key: string;
  name: string;
  min_people: number;
  max_people: number;
  remaining: number;
  /** For so many guests. */
  available: boolean;
  table_id?: number;
  table_category?: string;
}

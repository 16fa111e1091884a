import type { Point } from '../map/location-policy';
import type { Epoch, Flag, Weekday } from './values';

/** "HH:MM" by the outlet's clock. An end before the start lies on the next day. */
export interface HourRange {
  start: string;
  end: string;
}

/** How far an outlet delivers, when, and for how much. */
export interface DeliveryRules {
  /** Distances count from here. */
  pickup_location: Point | null;
  active: boolean;
  area_km: number;
  /** Of the items, before taxes and fees. */
  minimum_order_amount: number;
  fee_mode: 'time' | 'distance';
  opening_hours: (HourRange & { id: string })[];
  /** The first that reaches far enough counts. */
  distance_fees: { id: string; max_km: number; fee: number }[];
  /** The first whose hours hold the time counts; equal hours hold the whole day. */
  time_fees: (HourRange & { id: string; fee: number })[];
}

/** Which tables can be booked, and when. */
export interface ReservationRules {
  active: boolean;
  weekdays: Weekday[];
  advance_days: number;
  /** The first and the last hour at which a booking may begin. */
  start_time: string;
  end_time: string;
  /** Bookings an hour, where there are no categories. */
  capacity_per_slot: number;
  table_categories?: TableCategory[];
}

export interface TableCategory {
  name: string;
  min_people: number;
  max_people: number;
  /** Bookings an hour. */
  capacity: number;
}

/** What an outlet's public screens show. */
export interface PublicLibrary {
  public_url?: string;
  public_path?: string;
  posters: { id: number; url: string; alt_text: string }[];
  poster_interval_seconds: number;
  draft_enabled: boolean;
  draft_interval_seconds: number;
  show_queue: boolean;
  drafts: DraftSlide[];
}

export interface DraftSlide {
  id: string | number;
  title: string;
  body: string;
  color: string;
}

/** A kind of table that guests queue for. */
export interface QueueCategory {
  id: number | null;
  name: string;
  /** What its numbers begin with. */
  serial: string;
  min_people: number;
  max_people: number;
}

/** Somebody who can't order, queue or book here. Either the phone or the e-mail address is set. */
export interface BlockedContact {
  id: number;
  name: string;
  code: string;
  active: Flag;
  status?: string;
  store_id: number;
  create_time: Epoch;
  data?: { phone?: string | null; email?: string | null; reason?: string };
}

/** Somebody who waits for a table. */
export interface QueueEntry {
  id: number;
  code: string;
  name: string;
  status: string;
  create_time: Epoch;
}

/** A small record of a named kind; its own fields stand in `data`. */
export interface FeatureRecord {
  id: number;
  name: string;
  code: string | null;
  status: string;
  active?: Flag;
  store_id: number;
  company_id: number | null;
  data?: Record<string, unknown>;
  create_time: Epoch;
}

/** Lets another system read the company's data. */
export interface IntegrationKey {
  public_id: string;
  name: string;
  token_prefix: string;
  scopes: string[];
  active: Flag;
  create_time: Epoch;
  created_by_name?: string;
  last_used_time?: Epoch | null;
  expires_time?: Epoch | null;
}

/** When an outlet is open, and what its page tells about it. */
export interface OnlineOutletRules {
  by_week: boolean;
  daily_hours: HourRange & { enabled: boolean };
  /** None: all tables, also those to come. */
  table_ids: number[] | null;
  days: OutletDayHours[];
  info: OutletInfo;
  delivery_hours: { by_week: true; days: OutletDayHours[] } | null;
}

export interface OutletDayHours extends HourRange {
  day: Weekday;
  enabled: boolean;
  intervals: OpeningPeriod[];
}

export interface OpeningPeriod extends HourRange {
  all_day?: true;
}

export type OutletLabels = 'food_types' | 'dietary' | 'meal_times' | 'features';

export interface OutletInfo extends Record<OutletLabels, string[]> {
  price_min: number | null;
  price_max: number | null;
  introduction: string;
}

export interface OutletPhoto {
  id: number;
  url: string;
  alt_text: string;
}

export interface OnlineOutletRecord {
  rules: Partial<OnlineOutletRules>;
  tables: { id: number; name: string }[];
  photos: OutletPhoto[];
}

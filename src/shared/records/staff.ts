import type { User } from './session';
import type { Epoch, Flag } from './values';

/** Somebody who works for the company, as the back office lists people. */
export interface Employee extends User {
  email?: string | null;
  phone?: string | null;
  /** The outlets that they work in. */
  store_ids?: number[];
  role_profile_id?: number | null;
  active: Flag;
}

/** A planned working day, and what became of it. */
export interface StaffShift {
  id: number;
  user_id: number;
  /** Year-month-day. */
  shift_date: string;
  /** "HH:MM". */
  start_time: string;
  end_time: string;
  status: string;
  notes?: string | null;

  attendance_id?: number | null;
  check_in_time?: Epoch | null;
  check_out_time?: Epoch | null;
  check_in_distance_m?: number | null;
  check_out_distance_m?: number | null;
}

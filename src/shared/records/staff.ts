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
  gender?: 'male' | 'female' | 'unspecified';
  /** Year-month-day. */
  dob?: string | null;
  /** The number of the identity card. */
  nik?: string | null;
  create_time?: Epoch;
}

/** A reusable set of permissions, which people are given. */
export interface StaffRole {
  id: number;
  name: string;
  description?: string;
  permissions_json?: string;
  active: Flag;
  employee_count?: number;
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

/** Somebody's shifts at an outlet today, as the register records who comes and goes. */
export interface AttendanceDay {
  store: { name: string; attendance_enabled: Flag; attendance_radius_m: number };
  /** Year-month-day at the outlet. */
  current_date: string;
  shifts: AttendanceShift[];
  /** Whom the register may record. */
  employees: { id: number; name: string; has_pos_pin: Flag }[];
  employee_id: number;
}

export type AttendanceShift = Omit<StaffShift, 'user_id'>;

/** Who came and went on a day, with what was recorded of it. */
export interface AttendanceRecord {
  attendance_id: number;
  employee_name: string;
  role: string;
  shift_date: string;
  check_in_time?: Epoch | null;
  check_out_time?: Epoch | null;
  check_in_photo_available?: Flag;
  check_out_photo_available?: Flag;
  check_in_notes?: string | null;
  check_out_notes?: string | null;
  check_in_address?: string | null;
  check_out_address?: string | null;
}

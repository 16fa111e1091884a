import type { AttendanceDay, AttendanceRecord, Employee } from '../../records';

/** The company's people, and when they come and go. */
export interface StaffRequests {
  'GET /api/users': { query: 'company_id'; reply: { data: Employee[] } };
  /** The roles that people can be given, also for who may not see what these allow. */
  'GET /api/users/role-options': {
    query: 'company_id';
    reply: { data: { id: number; name: string; active: Employee['active'] }[] };
  };
  'POST /api/users': { query: 'company_id'; sent: SentEmployee; reply: SavedEmployee };
  /** Only what changes; the role stays for good. */
  'PATCH /api/users/{id}': { query: 'company_id'; sent: Partial<SentEmployee>; reply: SavedEmployee };
  'DELETE /api/users/{id}': { query: 'company_id'; reply: null };

  'GET /api/attendance/me': {
    /** `user_id` is a colleague's. */
    query: 'store_id' | 'user_id';
    reply: { data: AttendanceDay | null };
  };
  'GET /api/attendance/history': { query: 'store_id' | 'date'; reply: { data: AttendanceRecord[] } };
  /** "check-in" or "check-out". */
  'POST /api/attendance/{action}': { sent: SentAttendance; reply: { message: string } };
  'GET /api/attendance/{id}/photo/{action}': { reply: Blob };
}

interface SentEmployee
  extends Partial<
    Pick<Employee, 'phone' | 'gender' | 'role' | 'role_profile_id' | 'store_ids' | 'work_mode' | 'dob' | 'nik'>
  > {
  name: string;
  email: string;
  active: boolean;
  employee_number?: string | null;
  password?: string;
  confirm_password?: string;
  pos_pin?: string;
}

interface SavedEmployee {
  data: Employee;
  /** Shown once, and kept nowhere. */
  generated_pos_pin?: string;
}

interface SentAttendance {
  photo: File;
  notes: string;
  shift_id: number;
  store_id: number;
  employee_id: number;
  /** A colleague's. */
  pin?: string;
  latitude: number;
  longitude: number;
  accuracy: number;
}

import type { AttendanceDay, AttendanceShift } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import { api, type RequestOptions } from '../../../shell/request/request';
import { cachedPosRequest } from '../../../shell/request/request-cache';
import { state } from '../../../shell/state';
import { cacheKeys } from '../../data/cache-keys';

const FRESH_MS = 5000;
export const READ_MS = 7500;

export type AttendanceAction = 'check-in' | 'check-out';

export const ACTION_LABELS = { 'check-in': 'Check in', 'check-out': 'Check out' } as const;

/** The signed-in person's own day, which other views read as well; `force` reads it anew. */
export function ownDay(force: boolean, signal: AbortSignal | null): Promise<AttendanceDay | null> {
  const read = () => readDay(null, { signal });
  return cachedPosRequest(cacheKeys.attendance(), force, read, FRESH_MS, signal);
}

/** The day of a colleague, or without an id one's own. */
export async function readDay(employeeId: number | null, options: RequestOptions): Promise<AttendanceDay | null> {
  const person = employeeId ? `&user_id=${employeeId}` : '';
  const url = `/api/attendance/me?store_id=${state.storeId}${person}`;
  return (await api<ReplyTo<'GET /api/attendance/me'>>(url, { timeoutMs: READ_MS, ...options })).data;
}

/** Somebody has come, and not gone yet. */
export function isOpen({ check_in_time, check_out_time }: AttendanceShift): boolean {
  return !!check_in_time && !check_out_time;
}

/** Planned for today, and nobody has come yet. */
export function isNext({ check_in_time, status, shift_date }: AttendanceShift, today: string): boolean {
  return !check_in_time && status === 'scheduled' && shift_date === today;
}

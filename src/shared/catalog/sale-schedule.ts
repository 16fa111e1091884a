import type { Epoch, SaleSchedule, Table } from '../records';
import { sameId } from '../row-by-id';
import { wallClock } from '../time/wall-clock';

/** Schedules that are switched on; a product without any sells at all times. */
export function enabledSchedules(schedules: readonly SaleSchedule[] | undefined): SaleSchedule[] {
  return schedules?.filter(({ enabled }) => Number(enabled ?? 1) !== 0) ?? [];
}

/** Whether a schedule lets its product sell at a time by the outlet's clock, at that table or at none. */
export function isOpenAt(schedule: SaleSchedule, at: Epoch, timeZone: string, table: Partial<Table> | null): boolean {
  const { start_time, end_time, table_group_id, table_ids } = schedule;
  if (start_time && start_time > at) return false;
  if (end_time && end_time < at) return false;
  if (!isOpenToday(schedule, at, timeZone)) return false;
  if (table_group_id != null && !sameId(table_group_id, table?.table_group_id ?? 0)) return false;
  return !table_ids?.length || table_ids.some(id => Number(id) === table?.id);
}

function isOpenToday(schedule: SaleSchedule, at: Epoch, timeZone: string): boolean {
  const { weekdays, daily_start_time: start, daily_end_time: end } = schedule;
  const [date, clock] = wallClock(at, timeZone).split('T') as [string, string];
  const time = clock.slice(0, 5);
  let weekday = new Date(`${date}T00:00:00Z`).getUTCDay();
  const isOvernight = !!start && !!end && start > end;
  // Past midnight it is still the day before that counts.
  if (isOvernight && time <= end) weekday = (weekday + 6) % 7;
  if (!weekdaysOf(weekdays).includes(weekday)) return false;
  if (isOvernight) return time >= start || time <= end;
  return !(start && time < start) && !(end && time > end);
}

function weekdaysOf(weekdays: SaleSchedule['weekdays']): number[] {
  const days = typeof weekdays === 'string' ? weekdays.split(',').filter(Boolean) : (weekdays ?? []);
  return days.length ? days.map(Number) : [0, 1, 2, 3, 4, 5, 6];
}

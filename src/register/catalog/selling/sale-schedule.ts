import type { Epoch, SaleSchedule, Table } from '../../../shared/records';
import { sameId } from '../../../shared/row-by-id';
import { wallClock } from '../../../shared/time/wall-clock';
import { currentTimeZone } from '../../../shell/current-outlet';
import { state } from '../../../shell/state';
import { ticketChannel } from '../ticket-access';

/** Schedules that are switched on; a product without any sells at all times. */
export function enabledSchedules(schedules: readonly SaleSchedule[] | undefined): SaleSchedule[] {
  return schedules?.filter(({ enabled }) => Number(enabled ?? 1) !== 0) ?? [];
}

/** Whether a schedule lets its product sell at a time, at the ticket's table. */
export function isScheduleOpen(schedule: SaleSchedule, at: Epoch): boolean {
  const { start_time, end_time, table_group_id, table_ids } = schedule;
  if (start_time && start_time > at) return false;
  if (end_time && end_time < at) return false;
  if (!isOpenToday(schedule, at)) return false;
  if (table_group_id == null && !table_ids?.length) return true;

  const tableId = ticketChannel() === 'dine_in' ? Number(state.cartMeta.table_id) || null : null;
  if (table_group_id != null && !sameId(table_group_id, tableOf(tableId)?.table_group_id ?? 0)) return false;
  return !table_ids?.length || table_ids.some(id => Number(id) === tableId);
}

function isOpenToday({ weekdays, daily_start_time: start, daily_end_time: end }: SaleSchedule, at: Epoch): boolean {
  const [date, clock] = wallClock(at, currentTimeZone()).split('T') as [string, string];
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

/** The back office judges by the tables that it has read. */
function tableOf(id: number | null): Table | undefined {
  const loaded = state.route === 'pos' ? state.posData?.tables : state.cache[`tables:${state.storeId}:`];
  return (loaded as Table[] | undefined)?.find(table => Number(table.id) === id);
}

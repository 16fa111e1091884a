import type {
  DeliveryRules,
  Epoch,
  HourRange,
  OnlineOutletRules,
  OutletDayHours,
  OutletPublicInfo,
  Weekday,
} from '../records';
import { wallClock } from './wall-clock';

/** As people read a week. */
export const WEEK: readonly (readonly [day: Weekday, name: string])[] = [
  [1, 'Monday'],
  [2, 'Tuesday'],
  [3, 'Wednesday'],
  [4, 'Thursday'],
  [5, 'Friday'],
  [6, 'Saturday'],
  [0, 'Sunday'],
];

type OutletHours = Pick<Partial<OnlineOutletRules>, 'by_week' | 'daily_hours' | 'days'>;

/** Whether an outlet is open at a moment, by its own clock. */
export function isOutletOpen({ by_week, daily_hours, days }: OutletHours, at: Epoch, timeZone?: string): boolean {
  const clock = wallClock(at, timeZone);
  if (by_week) return holdsInWeek(days, clock);
  return !daily_hours?.enabled || holds([daily_hours], clock);
}

/** Whether an outlet delivers at a moment. A schedule for deliveries takes the place of its opening hours. */
export function isDeliveryOpen(
  { opening_hours = [] }: Pick<Partial<DeliveryRules>, 'opening_hours'>,
  outlet: Partial<OnlineOutletRules>,
  at: Epoch,
  timeZone?: string,
): boolean {
  const clock = wallClock(at, timeZone);
  if (opening_hours.length && !holds(opening_hours, clock)) return false;
  return outlet.delivery_hours ? holdsInWeek(outlet.delivery_hours.days, clock) : isOutletOpen(outlet, at, timeZone);
}

/** Past midnight, the hours of an evening still belong to its weekday. */
function holdsInWeek(days: readonly OutletDayHours[] | undefined, clock: string): boolean {
  const today = new Date(`${clock.slice(0, 10)}T00:00:00Z`).getUTCDay();
  const time = clock.slice(11, 16);
  const hoursOf = (weekday: number): readonly HourRange[] => {
    const day = days?.find(({ day }) => day === weekday);
    return day?.enabled ? periodsOf(day) : [];
  };
  const begun = ({ start, end }: HourRange) => start === end || (time >= start && (time < end || end < start));
  const goesOn = ({ start, end }: HourRange) => end < start && time < end;
  return hoursOf(today).some(begun) || hoursOf((today + 6) % 7).some(goesOn);
}

/** Hours that are the same every day, by a wall clock. Equal ones hold the whole day. */
export function holds(hours: readonly HourRange[], clock: string): boolean {
  const time = clock.slice(11, 16);
  return hours.some(({ start, end }) => {
    if (start < end) return time >= start && time < end;
    return start === end || time >= start || time < end;
  });
}

const periodsOf = (day: OutletDayHours): readonly HourRange[] => (day.intervals?.length ? day.intervals : [day]);

/** Hours as guests read them: 22:00 – 02:00 (+1). */
export function hoursText({ start, end }: HourRange): string {
  const isAllDay = start === '00:00' && end === start;
  return `${start} – ${isAllDay ? '24:00' : end}${start > end ? ' (+1)' : ''}`;
}

/** Of a weekday; none when the outlet stays closed. */
export function dayHoursText(days: OutletPublicInfo['days'], weekday: Weekday): string {
  const day = days?.find(({ day }) => day === weekday);
  return day?.enabled ? hoursText(day) : '';
}

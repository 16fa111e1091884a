import type { DialogTools } from '../../shared/page/page-dialog';
import type { GuestAvailability, PublicMember, PublicMenuReply, Weekday } from '../../shared/records';
import { DEFAULT_TIME_ZONE, wallClock } from '../../shared/time/wall-clock';

/** What the page's translation gives the flow. */
export interface FlowLanguage {
  lang?: string;
  locale?: string;
  t?: (text: string) => string;
}

export interface ReservationContext extends DialogTools {
  data: Pick<PublicMenuReply, 'store'> & Partial<Pick<PublicMenuReply, 'ordering_rules'>>;
  member?: PublicMember | null;
  /** Of the outlet's public requests. */
  url: string;
  request<Reply>(url: string, options?: RequestInit): Promise<Reply>;
  i18n?: FlowLanguage | undefined;
  /** Tells what became of a request whose dialog was closed. */
  toast?(message: string, kind: 'error'): void;
}

/** Which days can be chosen, and which one is. Days are year-month-day by the outlet's clock. */
export interface CalendarState {
  today: string;
  date: string;
  /** A day of the month on screen. */
  view: string;
  max_date: string;
  weekdays?: Weekday[] | undefined;
  locale: string;
}

export interface FlowState extends CalendarState {
  party: number;
  duration: number;
}

const USUAL_DAYS = 14;

/** Always there: its script comes before this one. */
export function calendar(): NonNullable<typeof globalThis.NalvoOrderCalendar> {
  return globalThis.NalvoOrderCalendar!;
}

export function localDate(time: number, zone?: string): string {
  return wallClock(time, zone || DEFAULT_TIME_ZONE).slice(0, 10);
}

export function newFlow({ data, i18n }: ReservationContext): FlowState {
  const { advance_days, weekdays } = data.ordering_rules?.reservation ?? {};
  const today = localDate(Date.now(), data.store.timezone);
  const max_date = calendar().addDays(today, Number(advance_days) || USUAL_DAYS)!;
  const date = firstDay({ today, max_date, weekdays });
  return { today, date, view: date, max_date, weekdays, locale: i18n?.locale || 'en-ID', party: 2, duration: 90 };
}

/** The first that can be booked; today when there is none. */
function firstDay(rules: Pick<CalendarState, 'today' | 'max_date' | 'weekdays'>): string {
  for (let day = rules.today; day <= rules.max_date; day = calendar().addDays(day, 1)!)
    if (canSelect(day, rules)) return day;
  return rules.today;
}

export function canSelect(
  key: string,
  { today, max_date, weekdays }: Pick<CalendarState, 'today' | 'max_date' | 'weekdays'>,
): boolean {
  const day = calendar().parseDate(key);
  if (!day || key < today || key > max_date) return false;
  return !weekdays || weekdays.includes(day.getUTCDay() as Weekday);
}

/** A day in words, whatever the clocks of this phone show. */
export function dayText(key: string, locale: string, parts: Intl.DateTimeFormatOptions = LONG): string {
  const options = { ...parts, calendar: 'gregory', numberingSystem: 'latn', timeZone: 'UTC' };
  return new Intl.DateTimeFormat(locale || 'en-ID', options).format(calendar().parseDate(key)!);
}

const LONG: Intl.DateTimeFormatOptions = { day: 'numeric', month: 'long', year: 'numeric' };

export type Availability = Pick<GuestAvailability, 'slots'> & Partial<GuestAvailability>;

import { reversedDate } from '../../../shared/reports/report-cells';
import {
  addDays,
  type DayKey,
  firstOfMonth,
  parseDate,
  SUNDAY,
  selectRange,
  shiftMonth,
  weekday,
} from '../../../shared/time/calendar-days';
import { exceeds, MAX_DAYS, message } from '../../../shared/time/date-range-limit';
import { DEFAULT_TIME_ZONE, wallClock } from '../../../shared/time/wall-clock';
import { copy, type RangeText, spoken } from './report-date-range-texts';

/** What an open panel shows. */
export interface RangeModel {
  start: DayKey | null;
  end: DayKey | null;
  today: DayKey;
  /** The last day that can be chosen. */
  max: DayKey | null;
  /** First day of the month at the left. */
  month: DayKey;
  focused: DayKey;
  language: string;
  /** Whether the range has times, too. */
  timed: boolean;
  fromTime: string;
  toTime: string;
}

/** A range as the service reads it: days, or days with their time, on the outlet's clock. */
export interface RangeTexts {
  from: string;
  to: string;
}

export const [DAY_BEGINS, DAY_ENDS] = ['00:00', '23:59'];

const PRESETS = {
  week: { label: 'This Week', start: (today: DayKey) => addDays(today, -weekday(today, SUNDAY)) },
  seven: { label: '7 Days', start: (today: DayKey) => addDays(today, -6) },
  month: { label: 'This Month', start: firstOfMonth },
  thirty: { label: '30 Days', start: (today: DayKey) => addDays(today, -29) },
  sixty: { label: '60 Days', start: (today: DayKey) => addDays(today, -59) },
} as const;

export const PRESET_KEYS = Object.keys(PRESETS) as (keyof typeof PRESETS)[];

export function presetLabel(key: keyof typeof PRESETS): RangeText {
  return PRESETS[key].label;
}

export function preset(key: string, today: DayKey): { start: DayKey; end: DayKey } | null {
  if (!Object.hasOwn(PRESETS, key) || !parseDate(today)) return null;
  const start = PRESETS[key as keyof typeof PRESETS].start(today);
  return start ? { start, end: today } : null;
}

export function today(timeZone: string = DEFAULT_TIME_ZONE, now: number = Date.now()): DayKey {
  return wallClock(now, timeZone).slice(0, 10);
}

export function validTime(text: string): boolean {
  return /^([01]\d|2[0-3]):[0-5]\d$/.test(text);
}

/** The panel's range; null while it isn't one that the service may be asked for. */
export function values(model: RangeModel): RangeTexts | null {
  const { start, end, max, timed, fromTime, toTime } = model;
  if (!start || !end || !parseDate(start) || !parseDate(end) || start > end || (max && end > max)) return null;
  if (timed && !(validTime(fromTime) && validTime(toTime))) return null;
  const [from, to] = timed ? [`${start}T${fromTime}`, `${end}T${toTime}`] : [start, end];
  const last = addDays(start, MAX_DAYS - 1);
  return from <= to && (!last || end <= last) ? { from, to } : null;
}

/** Why the panel's range is refused. */
export function complaint({ start, end, timed, fromTime, toTime, language }: RangeModel): string {
  const words = copy(language);
  if (start && end && exceeds(start, end)) return message(spoken(language));
  const badTime = timed && !(validTime(fromTime) && validTime(toTime));
  return badTime ? words['Use a valid 24-hour time (HH:mm).'] : words['End must not be before start.'];
}

export function rangeLabel(from: string, to: string, timed: boolean): string {
  const side = (text: string) => {
    const [date = '', time] = text.split('T');
    if (!parseDate(date)) return '—';
    return timed ? `${reversedDate(date)} ${time || DAY_BEGINS}` : reversedDate(date);
  };
  return `${side(from)}  ~  ${side(to)}`;
}

/** The panel as it opens on what the form holds. */
export function openedModel(
  { from, to }: RangeTexts,
  { today, allowFuture, ...rest }: Pick<RangeModel, 'today' | 'language' | 'timed'> & { allowFuture: boolean },
): RangeModel {
  const dayOf = (text: string) => (parseDate(text.slice(0, 10)) ? text.slice(0, 10) : null);
  const start = dayOf(from) ?? today;
  return {
    ...rest,
    start,
    end: dayOf(to) ?? start,
    today,
    max: allowFuture ? null : today,
    month: firstOfMonth(start),
    focused: start,
    fromTime: from.slice(11, 16) || DAY_BEGINS!,
    toTime: to.slice(11, 16) || DAY_ENDS!,
  };
}

export function chosenDay(model: RangeModel, day: DayKey): RangeModel {
  return { ...model, ...selectRange(model.start, model.end, day), focused: day };
}

/** The day takes the focus; its month comes into view when it isn't. */
export function focusedDay(model: RangeModel, day: DayKey): RangeModel {
  const month = firstOfMonth(day);
  const isShown = month === model.month || month === shiftMonth(model.month, 1);
  return { ...model, focused: day, month: isShown ? model.month : month };
}

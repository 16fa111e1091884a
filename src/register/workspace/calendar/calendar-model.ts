import {
  type DayKey,
  firstOfMonth,
  LAST_YEAR,
  parseDate,
  selectRange,
  shiftMonth,
} from '../../../shared/time/calendar-days';

/** What an open calendar shows. */
export interface CalendarModel {
  selectedDate: DayKey | 'all';
  today: DayKey;
  locale: string;
  /** A day of the month or year on show, and the day that takes the keyboard focus. */
  viewDate: DayKey;
  focusedDate: DayKey;
  mode: 'days' | 'months' | 'years';
  /** First year of the page of years. */
  yearStart?: number | undefined;
  error: string;
  /** The choice is being carried out. */
  busy: boolean;
  /** The shortcuts stand in the body, not in the dialog's footer. */
  embeddedShortcuts: boolean;
  range: boolean;
  rangeStart: DayKey | null;
  rangeEnd: DayKey | null;
}

export const YEARS_SHOWN = 12;

export function yearOf(key: DayKey): number {
  return Number(key.slice(0, 4));
}

export function firstYearShown({ yearStart, viewDate }: Pick<CalendarModel, 'yearStart' | 'viewDate'>): number {
  return heldYear(yearStart ?? yearOf(viewDate) - 5);
}

function heldYear(year: number): number {
  return Math.min(Math.max(year, 1), LAST_YEAR - YEARS_SHOWN + 1);
}

/** Where "‹" (-1) and "›" (1) lead: a change of the model, or null at the end of time. */
export function turnedPage(model: CalendarModel, direction: number): Partial<CalendarModel> | null {
  if (model.mode === 'years') {
    const first = firstYearShown(model);
    const yearStart = heldYear(first + direction * YEARS_SHOWN);
    return yearStart === first ? null : { yearStart };
  }
  return shownDay(shiftMonth(model.viewDate, direction * (model.mode === 'months' ? 12 : 1)));
}

export function shownDay(key: DayKey | null): Partial<CalendarModel> | null {
  return key === null ? null : { viewDate: key, focusedDate: key };
}

export function chosenYear({ viewDate }: CalendarModel, year: string): Partial<CalendarModel> {
  return { mode: 'months', viewDate: firstOfMonth(`${year.padStart(4, '0')}${viewDate.slice(4)}`) };
}

/** One more press on a day of a range. */
export function pressedDay({ rangeStart, rangeEnd }: CalendarModel, key: DayKey): Partial<CalendarModel> {
  const { start, end } = selectRange(rangeStart, rangeEnd, key);
  return { ...shownDay(key), rangeStart: start, rangeEnd: end, error: '' };
}

export function isDay(key: DayKey | null | undefined): key is DayKey {
  return !!parseDate(key);
}

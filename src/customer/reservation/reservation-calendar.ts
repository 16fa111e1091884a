/*
 * Draws one month as a grid of day buttons and works out which day a pressed key leads to. Days
 * travel as year-month-day text, so comparing them as text also orders them by date, and
 * calendar() does the arithmetic. Grid and keys both keep to the range from today to max_date.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import { type CalendarState, calendar, canSelect, dayText } from './reservation-state';
import type { Words } from './reservation-texts';

/** The month on screen, from Sunday to Saturday. */
export function calendarMarkup(state: CalendarState, t: Words): Markup {
  const { view, today, date, max_date, locale } = state;
  const month = view.slice(0, 7);
  const first = `${month}-01`;
  // The weekday of the first is the number of empty cells before it: 0 for a Sunday, 1 for
  // February 2027, which starts on a Monday.
  const blanks = calendar().parseDate(first)!.getUTCDay();
  const days = daysOf(first);
  // Rounded up to whole weeks: 1 blank and 28 days need 29 places, so 35 cells. Place 1 holds day
  // 1, place 28 holds day 28, and the others are null.
  const cells = Array.from({ length: Math.ceil((blanks + days) / 7) * 7 }, (_, place) => {
    const day = place - blanks + 1;
    return day >= 1 && day <= days ? `${month}-${String(day).padStart(2, '0')}` : null;
  });
  // The first of 2023 was a Sunday.
  const names = Array.from({ length: 7 }, (_, day) => dayText(`2023-01-0${day + 1}`, locale, { weekday: 'short' }));
  const step = (by: number, label: string, sign: string, isOff: boolean) =>
    html`<button type="button" class="button icon-only" data-month="${by}" aria-label="${t(label)}"${isOff && ' disabled'}>${sign}</button>`;
  const full = { weekday: 'long', day: 'numeric', month: 'long', year: 'numeric' } as const;
  const dayCell = (key: string | null) =>
    key
      ? html`<button type="button" data-day="${key}" aria-label="${dayText(key, locale, full)}" aria-pressed="${String(key === date)}"${raw(key === today && html` aria-current="date"`)}${!canSelect(key, state) && ' disabled'}>${Number(key.slice(8))}</button>`
      : html`<span></span>`;
  // The head names the chosen day, which may lie outside the month on screen.
  return html`<div class="booking-head"><h3>${t('Reservation date')}</h3>
      <span data-no-translate>${dayText(date, locale, { day: '2-digit', month: 'short', year: 'numeric' })}</span></div>
    <div class="month-head">${raw(step(-1, 'Previous month', '‹', month <= today.slice(0, 7)))}
      <b aria-live="polite" data-no-translate>${dayText(first, locale, { month: 'long', year: 'numeric' })}</b>
      ${raw(step(1, 'Next month', '›', month >= max_date.slice(0, 7)))}</div>
    <div class="month-days" role="group" aria-label="${t('Choose date')}" data-no-translate>
      ${raw(names.map(name => html`<span aria-hidden="true">${name}</span>`))}${raw(cells.map(dayCell))}</div>`;
}

function daysOf(first: string): number {
  // One day back from the first of the next month: 2027-02-01 leads to 2027-03-01, then to
  // 2027-02-28, so 28.
  const next = calendar().shiftMonth(first, 1)!;
  return Number(calendar().addDays(next, -1)!.slice(8));
}

const STEPS: Record<string, (key: string) => string | null> = {
  ArrowLeft: key => calendar().addDays(key, -1),
  ArrowRight: key => calendar().addDays(key, 1),
  ArrowUp: key => calendar().addDays(key, -7),
  ArrowDown: key => calendar().addDays(key, 7),
  PageUp: key => calendar().shiftMonth(key, -1),
  PageDown: key => calendar().shiftMonth(key, 1),
};

/** The day that a key leads to from another; nothing for other keys and for days that can't be booked yet or any more. */
export function dayByKey(pressed: string, from: string, { today, max_date }: CalendarState): string | null {
  const day = STEPS[pressed]?.(from);
  // Only the range is checked, not the weekday. From 2027-01-30 as today, ArrowDown gives
  // 2027-02-06, while ArrowLeft gives the 29th and so null.
  return day && day >= today && day <= max_date ? day : null;
}

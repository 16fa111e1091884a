/*
 * Attaches the listeners to a dashboard that is already drawn: the range form, the outlet choice
 * and the ranking pictures. The chosen range lives in the page itself, as days in the text of two
 * buttons and times in two fields; refresh joins them into the local fields that submitting reads.
 * A valid range goes to apply and another outlet to switchOutlet, with the old choice restored if
 * that fails.
 */
import { businessDayMinutes, lastDayOf, monthToDate } from '../../../shared/time/business-date';
import { addDays, parseDate } from '../../../shared/time/calendar-days';
import { breakdown } from './breakdown-chart';
import type { DashboardCallbacks, DashboardData, DashboardOptions, DashboardRange } from './dashboard-options';
import { wordsFor } from './dashboard-texts';
import { validRange } from './range-filter';
import { base } from './summary-base';

const ENDS = ['start', 'end'] as const;
type End = (typeof ENDS)[number];

/** Brings a drawn dashboard to life. Nothing of it is kept: each choice goes to the callbacks. */
export function bind(
  root: HTMLElement,
  reply: DashboardData,
  options: DashboardOptions,
  callbacks: DashboardCallbacks,
): void {
  base().bind(root, reply, options, callbacks, breakdown);
  const fold = root.querySelector<HTMLDetailsElement>('.range-fold');
  if (fold) bindFold(fold, reply, options, callbacks);
  const outlet = root.querySelector<HTMLSelectElement>('[data-dashboard-outlet]');
  outlet?.addEventListener('change', () => void switchOutlet(outlet, options, callbacks));
  // An image's error event doesn't bubble, so each picture needs a listener of its own.
  for (const picture of root.querySelectorAll('[data-ranking-picture]'))
    picture.addEventListener('error', () => picture.remove(), { once: true });
}

function bindFold(
  fold: HTMLDetailsElement,
  { business_day, range: shown }: DashboardData,
  { lang, stores = [], storeId }: DashboardOptions,
  { apply, calendar }: DashboardCallbacks,
): void {
  const texts = wordsFor(lang);
  // Falsy without a valid business day; the calendar and the month button then do nothing.
  const today = parseDate(business_day) && business_day;
  const form = fold.querySelector('form')!;
  const error = form.querySelector('.range-error')!;
  const field = (name: string) => form.elements.namedItem(name) as HTMLInputElement;
  const dayButton = (end: End) => form.querySelector<HTMLElement>(`[data-dashboard-day="${end}"]`)!;
  const minute = (end: End, day: string | null) => `${day}T${field(`${end}_time`).value}`;
  const outlet = stores.find(({ id }) => id === storeId) ?? {};
  // The date is arbitrary: slice keeps just the time at which the outlet's day begins.
  const begins = businessDayMinutes('2000-01-01', outlet).from.slice(11);
  /** The last day that was chosen, though its night ends on the next one. The outlet that was shown before may have other nights. */
  const lastOf = (from: string, to: string) =>
    [outlet, { daily_closing_time: from.slice(11) }].map(each => lastDayOf(from, to, each)).sort()[0]!;
  const shownEnds = () => ENDS.map(end => minute(end, dayButton(end).textContent)) as [string, string];
  const lastDay = () => {
    const [from, to] = shownEnds();
    // A bare date sorts before all its minutes, so the first comparison holds from 00:00 on; the
    // upper limit takes in the hours after midnight that still belong to today.
    const isTonight = today && to > today && to <= businessDayMinutes(today, outlet).to;
    return isTonight ? today : lastOf(from, to);
  };
  /** The minutes that chosen days stand for. Whole business days may end after midnight. */
  const minutesOf = (days: DashboardRange): DashboardRange => {
    const chosen = { start: minute('start', days.start), end: minute('end', days.end) };
    // The end on show lies a calendar day after the day it counts for, so a new end moves along:
    // if 02:00 on the 21st counts for the 20th, choosing the 24th gives 02:00 on the 25th.
    if (lastOf(...shownEnds()) !== dayButton('end').textContent)
      return { ...chosen, end: minute('end', addDays(days.end, 1)) };
    const { from, to } = businessDayMinutes(today || days.end, outlet);
    const now = shown?.end_local ?? '';
    // The chosen minutes stand unless the range on show ends within today's business day and that
    // time is still in the field.
    if (now < from || to < now || !now.endsWith(field('end_time').value)) return chosen;
    // "Until now" says nothing about a day that is over.
    if (field('start_time').value === begins)
      return { ...chosen, end: days.end === today ? now : businessDayMinutes(days.end, outlet).to };
    // With another start time than the outlet's own, a past day runs to 23:59.
    return days.end < (today || '') ? { ...chosen, end: `${days.end}T23:59` } : chosen;
  };
  const refresh = () => {
    for (const end of ENDS) field(`${end}_local`).value = minute(end, dayButton(end).textContent);
  };
  const close = () => {
    fold.open = false;
    fold.querySelector('summary')!.focus();
  };

  form.addEventListener('submit', event => {
    event.preventDefault();
    // Times may have been edited since the last refresh, and the checks below read the joined
    // fields.
    refresh();
    if (!form.reportValidity()) return;
    const range = { start: field('start_local').value, end: field('end_local').value };
    const isValid = validRange(range.start, range.end);
    error.textContent = isValid ? '' : texts.invalid;
    if (isValid) apply(range);
  });
  form.addEventListener('input', ({ target }) => {
    error.textContent = '';
    // An earlier end than that of the night is on the chosen day itself.
    if (target === field('end_time') && field('end_time').value >= begins)
      dayButton('end').textContent = lastOf(field('start_local').value, field('end_local').value);
  });
  form.querySelector('[data-dashboard-close]')!.addEventListener('click', close);
  fold.addEventListener('keydown', event => {
    if (event.key !== 'Escape' || !fold.open) return;
    event.stopPropagation();
    close();
  });
  for (const end of ENDS)
    dayButton(end).addEventListener('click', () => {
      if (!calendar || !today) return;
      globalThis.NalvoOrderCalendar?.openRange({
        ...calendar,
        startDate: dayButton('start').textContent,
        endDate: lastDay(),
        activeDate: end,
        today,
        trigger: dayButton(end),
        validate(range) {
          const { start, end } = minutesOf(range);
          return validRange(start, end) ? '' : texts.invalid;
        },
        onSelect(range) {
          // The dashboard may have been drawn anew meanwhile.
          if (!form.isConnected) return;
          // Worked out before the loop, because minutesOf reads the buttons and fields that the
          // loop overwrites.
          const minutes = minutesOf(range);
          for (const each of ENDS)
            [dayButton(each).textContent, field(`${each}_time`).value] = minutes[each].split('T') as [string, string];
          refresh();
          error.textContent = '';
        },
      });
    });
  form.querySelector('[data-dashboard-month]')!.addEventListener('click', () => {
    if (today) apply(monthToDate(today, outlet), true);
  });
}

/** One switch at a time; without success the choice goes back to the outlet on show. */
async function switchOutlet(
  outlet: HTMLSelectElement,
  { storeId }: DashboardOptions,
  callbacks: DashboardCallbacks,
): Promise<void> {
  outlet.disabled = true;
  // A missing callback gives undefined and a rejection false; both bring the old outlet back.
  const isDone = await callbacks.switchOutlet?.(Number(outlet.value)).catch(() => false);
  // If the dashboard was drawn anew, this select is no longer in the page and needs no restoring.
  if (!outlet.isConnected) return;
  if (!isDone) outlet.value = String(storeId);
  outlet.disabled = false;
}

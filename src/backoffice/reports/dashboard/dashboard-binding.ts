import { businessDayMinutes } from '../../../shared/time/business-date';
import { firstOfMonth, parseDate } from '../../../shared/time/calendar-days';
import { breakdown } from './breakdown-chart';
import type { DashboardCallbacks, DashboardData, DashboardOptions } from './dashboard-options';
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
  const today = parseDate(business_day) && business_day;
  const form = fold.querySelector('form')!;
  const error = form.querySelector('.range-error')!;
  const field = (name: string) => form.elements.namedItem(name) as HTMLInputElement;
  const dayButton = (end: End) => form.querySelector<HTMLElement>(`[data-dashboard-day="${end}"]`)!;
  const minute = (end: End, day: string | null) => `${day}T${field(`${end}_time`).value}`;
  const refresh = () => {
    for (const end of ENDS) field(`${end}_local`).value = minute(end, dayButton(end).textContent);
  };
  const close = () => {
    fold.open = false;
    fold.querySelector('summary')!.focus();
  };

  form.addEventListener('submit', event => {
    event.preventDefault();
    refresh();
    if (!form.reportValidity()) return;
    const range = { start: field('start_local').value, end: field('end_local').value };
    const isValid = validRange(range.start, range.end);
    error.textContent = isValid ? '' : texts.invalid;
    if (isValid) apply(range);
  });
  form.addEventListener('input', () => {
    error.textContent = '';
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
        endDate: dayButton('end').textContent,
        activeDate: end,
        today,
        trigger: dayButton(end),
        validate: range => (validRange(minute('start', range.start), minute('end', range.end)) ? '' : texts.invalid),
        onSelect(range) {
          // The dashboard may have been drawn anew meanwhile.
          if (!form.isConnected) return;
          for (const each of ENDS) dayButton(each).textContent = range[each];
          // "Until now" says nothing about a day that is over.
          const untilNow = `${today}T${field('end_time').value}` === shown?.end_local;
          if (untilNow && range.end < today) field('end_time').value = '23:59';
          refresh();
          error.textContent = '';
        },
      });
    });
  form.querySelector('[data-dashboard-month]')!.addEventListener('click', () => {
    const outlet = stores.find(({ id }) => id === storeId) ?? {};
    const first = today && firstOfMonth(today);
    if (first) apply({ start: businessDayMinutes(first, outlet).from, end: businessDayMinutes(today, outlet).to });
  });
}

/** One switch at a time; without success the choice goes back to the outlet on show. */
async function switchOutlet(
  outlet: HTMLSelectElement,
  { storeId }: DashboardOptions,
  callbacks: DashboardCallbacks,
): Promise<void> {
  outlet.disabled = true;
  const isDone = await callbacks.switchOutlet?.(Number(outlet.value)).catch(() => false);
  if (!outlet.isConnected) return;
  if (!isDone) outlet.value = String(storeId);
  outlet.disabled = false;
}

/*
 * Turns an outlet's opening and delivery hours into form fields and back. Two functions build the
 * markup, followHours and followDayTime keep the fields in step while someone edits, and hoursIn
 * collects the rules for saving. Each weekday has both a pair of time fields and a text that can
 * name several periods; on reading, the text comes first. The field names end in the day's number,
 * which ties markup, following and reading together.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import type { OnlineOutletRules, OpeningPeriod, OutletDayHours, Weekday } from '../../../shared/records';
import type { Translate } from '../../../shared/screen/services';
import { guestWord } from '../../../shared/texts/guest-texts';
import { type OwnWords, wordsIn } from '../../../shared/texts/own-words';
import { WEEK } from '../../../shared/time/opening-hours';

const DAYS: readonly Weekday[] = [0, 1, 2, 3, 4, 5, 6];
/**
 * Fills in wherever a day or a time has nothing stored.
 */
const USUAL = { start: '08:00', end: '22:00' };

/** A text of periods that is none, and the field in which it stands. */
export class PeriodError extends Error {
  constructor(readonly field: string) {
    super('Enter periods such as 08:00-12:00, 17:00-22:00.');
  }
}

/**
 * Hours need two digits, so 8:00 is no match. 24:00 is accepted as an end but not as a start, and
 * spaces may surround the hyphen.
 */
const PERIOD = /^((?:[01]\d|2[0-3]):[0-5]\d) *- *((?:[01]\d|2[0-3]):[0-5]\d|24:00)$/;

/**
 * One part that doesn't match makes the whole text null, whereas an empty text gives an empty
 * list. Stray commas are ignored. Start and end aren't compared, so an overnight 22:00-02:00
 * passes.
 */
export function parsePeriods(text: string): OpeningPeriod[] | null {
  const parts = text
    .split(',')
    .map(part => part.trim())
    .filter(Boolean);
  const found = parts.map(part => PERIOD.exec(part));
  if (found.includes(null)) return null;
  return found.map(match => {
    const [, start = '', end = ''] = match!;
    const isAllDay = start === '00:00' && end === '24:00';
    // An end of 24:00 is stored as 00:00, so 17:00-24:00 becomes 17:00 to 00:00. For 00:00-24:00
    // that would leave two equal times, and all_day records that the full day is meant.
    return { start, end: end === '24:00' ? '00:00' : end, ...(isAllDay && { all_day: true as const }) };
  });
}

/**
 * The way back from parsePeriods: an all-day period is written as 00:00-24:00 so that it reads the
 * same again. A day without intervals shows its start and end as one period.
 */
function periodsText(day: Partial<OutletDayHours> = USUAL): string {
  const { intervals = [], start = USUAL.start, end = USUAL.end } = day;
  const text = (period: OpeningPeriod) => (period.all_day ? '00:00-24:00' : `${period.start}-${period.end}`);
  return (intervals.length ? intervals : [{ start, end }]).map(text).join(', ');
}

const dayOf = (days: readonly OutletDayHours[] | undefined, day: Weekday) => days?.find(row => row.day === day);

const timeInput = (name: string, value: string, label: string): Markup =>
  html`<span class="field"><input type="time" name="${name}" value="${value}" required aria-label="${label}"></span>`;

/** Every day alike, or a week of its own. */
export function hoursMarkup(rules: Partial<OnlineOutletRules>, tr: Translate): Markup {
  const { by_week = false, daily_hours, days } = rules;
  // These defaults replace undefined; a time that is empty or null is replaced where the field is
  // drawn.
  const { start = USUAL.start, end = USUAL.end, enabled = false } = daily_hours ?? {};
  const rows = WEEK.map(([day, name]) => {
    // A weekday that isn't stored is shown as open from 08:00 to 22:00.
    const { enabled, ...hours } = dayOf(days, day) ?? { enabled: true, ...USUAL };
    return html`<div class="rule-row week-row">
      <label class="tick-line"><input type="checkbox" class="tick-box" name="day_${day}"${enabled && ' checked'}><span>${tr(name)}</span></label>
      ${raw(timeInput(`start_${day}`, hours.start, `${tr(name)} · ${tr('Opening time')}`))}${raw(timeInput(`end_${day}`, hours.end, `${tr(name)} · ${closingTime()}`))}
      <span class="field"><input name="periods_${day}" value="${periodsText(hours)}" placeholder="08:00-12:00, 17:00-22:00" aria-label="${tr(name)} · ${tr('Opening periods')}"></span>
    </div>`;
  });
  // The box for applying hours is ticked for a weekly schedule too, because hoursIn counts the
  // week just while that box is on.
  return html`<section class="settings-part">
    <h2>${tr('Opening hours')}</h2>
    <label class="tick-line"><input type="checkbox" class="tick-box" name="hours_enabled"${(by_week || enabled) && ' checked'}><span>${tr('Apply opening hours')}</span></label>
    <span class="rule-hours">${raw(timeInput('daily_start', start || USUAL.start, tr('Opening time')))} – ${raw(timeInput('daily_end', end || USUAL.end, closingTime()))}</span>
    <p class="quiet" data-hours-note></p>
    <label class="switch-line"><span><strong>${guestWord('Set by week', tr)}</strong></span><input type="checkbox" role="switch" name="by_week"${by_week && ' checked'}></label>
    <div data-week>${raw(rows)}<p class="quiet">${tr('Overnight closing times apply to the following day.')}</p></div>
  </section>`;
}

export function deliveryHoursMarkup({ delivery_hours }: Partial<OnlineOutletRules>, tr: Translate): Markup {
  const rows = WEEK.map(([day, name]) => {
    // A day that is closed or not stored gets an empty field, which hoursIn reads as closed again.
    const hours = dayOf(delivery_hours?.days, day);
    return html`<label class="labelled-field"><span>${tr(name)}</span><span class="field"><input name="delivery_periods_${day}" value="${hours?.enabled ? periodsText(hours) : ''}" placeholder="08:00-22:00"></span></label>`;
  });
  return html`<details class="settings-part">
    <summary>${tr('Delivery hours')}</summary>
    <label class="tick-line"><input type="checkbox" class="tick-box" name="delivery_hours_enabled"${!!delivery_hours?.by_week && ' checked'}><span>${tr('Apply a separate delivery schedule')}</span></label>
    <p class="quiet">${tr('Use HH:MM-HH:MM; separate multiple periods with commas. Leave a weekday blank to close delivery that day.')}</p>
    <div class="settings-grid">${raw(rows)}</div>
  </details>`;
}

type Field = (name: string) => HTMLInputElement;

/** What can't count now is out of use. */
export function followHours(form: HTMLFormElement, field: Field, tr: Translate): void {
  // Each level depends on the one above: the week counts if hours apply, and a day's fields count
  // if the week does and the day is ticked. Disabled inputs keep their values, so ticking a box
  // again brings the old times back.
  const applies = field('hours_enabled').checked;
  const byWeek = applies && field('by_week').checked;
  field('by_week').disabled = !applies;
  for (const name of ['daily_start', 'daily_end']) field(name).disabled = !applies || byWeek;
  form.querySelector<HTMLElement>('[data-week]')!.hidden = !byWeek;
  for (const day of DAYS) {
    field(`day_${day}`).disabled = !byWeek;
    for (const name of ['start', 'end', 'periods'])
      field(`${name}_${day}`).disabled = !byWeek || !field(`day_${day}`).checked;
    field(`delivery_periods_${day}`).disabled = !field('delivery_hours_enabled').checked;
  }
  const overnight = 'Overnight closing times apply to the following day.';
  const everyDay = 'Opening hours apply every day unless a weekly schedule is enabled.';
  form.querySelector('[data-hours-note]')!.textContent = tr(
    applies ? (byWeek ? overnight : everyDay) : 'No opening-hour restriction',
  );
}

/** A changed time field stands for the day's first period. */
export function followDayTime(field: Field, name: string): void {
  // Names other than start_ or end_ with one digit yield no day, so the function can be called for
  // any field.
  const [, day] = /^(?:start|end)_(\d)$/.exec(name) ?? [];
  if (!day) return;
  const periods = field(`periods_${day}`);
  // Later periods are kept. If the text is 08:00-12:00, 17:00-22:00 and the day's start is set to
  // 09:00 with its end at 12:00, it becomes 09:00-12:00, 17:00-22:00.
  const others = periods.value.split(',').slice(1);
  const first = `${field(`start_${day}`).value}-${field(`end_${day}`).value}`;
  periods.value = [first, ...others.map(part => part.trim())].join(', ');
}

function intervalsIn(field: Field, name: string): OpeningPeriod[] {
  const periods = parsePeriods(field(name).value);
  // The error carries the field's name, so whoever catches it can point to the text at fault.
  if (!periods) throw new PeriodError(name);
  return periods;
}

/**
 * Weekdays are collected even while the weekly schedule is off, so their times aren't dropped from
 * the saved rules.
 */
export function hoursIn(field: Field): Pick<OnlineOutletRules, 'by_week' | 'daily_hours' | 'days' | 'delivery_hours'> {
  const applies = field('hours_enabled').checked;
  const days = DAYS.map((day): OutletDayHours => {
    // The first period sets the day's start and end. An empty text falls back to the time fields,
    // and those to the usual hours.
    const intervals = intervalsIn(field, `periods_${day}`);
    return {
      day,
      enabled: field(`day_${day}`).checked,
      start: intervals[0]?.start ?? (field(`start_${day}`).value || USUAL.start),
      end: intervals[0]?.end ?? (field(`end_${day}`).value || USUAL.end),
      intervals,
    };
  });
  // A function, so the delivery texts are parsed just when the separate schedule is ticked;
  // otherwise what stands in them can't stop a save.
  const deliveryDays = () =>
    DAYS.map((day): OutletDayHours => {
      const intervals = intervalsIn(field, `delivery_periods_${day}`);
      // A blank day is saved as closed, with the usual times filling its start and end.
      const { start, end } = intervals[0] ?? USUAL;
      return { day, enabled: intervals.length > 0, start, end, intervals };
    });
  return {
    by_week: applies && field('by_week').checked,
    daily_hours: {
      enabled: applies,
      start: field('daily_start').value || USUAL.start,
      end: field('daily_end').value || USUAL.end,
    },
    days,
    delivery_hours: field('delivery_hours_enabled').checked ? { by_week: true, days: deliveryDays() } : null,
  };
}

/** The books of the sales settings close as well, in other words. */
const WORDS = { closing: ['Closing time', 'Jam tutup', '打烊时间'] } as const satisfies OwnWords<string>;

/**
 * Looked up at each call rather than once on loading. It may stand below hoursMarkup because that
 * runs after the module has loaded.
 */
const closingTime = () => wordsIn(WORDS).closing;

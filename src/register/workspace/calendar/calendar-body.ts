/*
 * Turns a calendar model into markup, and neither touches the page nor keeps any state. `render`
 * fills the gaps in the model, picks the translator and then draws one of three pages: days,
 * months or years. The buttons carry a `data-calendar` action, and those that stand for a day,
 * month or year also a `value`, which together tell a click handler what was pressed. With `range`
 * set, the line with the selected date gives way to a summary of both ends, and the shortcuts end
 * in applying instead of picking at once.
 */
import { ChevronDown, ChevronLeft, ChevronRight } from 'lucide';
import { html, type Markup, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import { addDays, type DayKey, dateLabel, dayText, monthGrid } from '../../../shared/time/calendar-days';
import { type CalendarModel, firstYearShown, isDay, turnedPage, YEARS_SHOWN, yearOf } from './calendar-model';
import { rangeTranslator, type Translate } from './calendar-texts';

const AS_WRITTEN: Translate = text => text;
/**
 * `weekdayNames` counts on from this day, so the headers run from Monday to Sunday. A date on
 * another weekday would shift them against the columns of days below.
 */
const A_MONDAY = '2024-01-01';

/** The calendar without its dialog; empty when there is no day to show. */
export function render(given: Partial<CalendarModel>, translate: Translate = AS_WRITTEN): Markup {
  const model = completed(given);
  if (!isDay(model.viewDate)) return html``;
  // Only a range falls back on the built-in words; a calendar for a single day shows what the
  // page's translator returns.
  const tr = model.range ? rangeTranslator(translate, model.locale) : translate;
  const pages = { days: daysPage, months: monthsPage, years: yearsPage };
  return html`<section class="calendar" aria-busy="${String(model.busy)}">
    ${raw(!model.range && selectionLine(model, tr))}
    ${raw(pages[model.mode](model, tr))}
    ${raw(model.range && model.mode === 'days' && rangeSummary(model, tr))}
    ${raw(model.embeddedShortcuts && html`<div class="calendar-shortcuts">${raw(shortcuts(model, tr))}</div>`)}
    ${raw(!!model.error && html`<p class="calendar-error" role="alert">${model.error}</p>`)}
  </section>`;
}

/**
 * The order of the spread matters: what is given replaces the defaults before it, even when a key
 * is present with the value undefined. `locale` comes after the spread, so an empty one also
 * becomes 'en-ID'. Without a `focusedDate` the viewed day takes the focus, which leaves one day
 * cell reachable by Tab.
 */
function completed(given: Partial<CalendarModel>): CalendarModel {
  const viewDate = given.viewDate ?? '';
  return {
    selectedDate: 'all',
    today: '',
    viewDate,
    focusedDate: viewDate,
    mode: 'days',
    error: '',
    busy: false,
    embeddedShortcuts: false,
    range: false,
    rangeStart: null,
    rangeEnd: null,
    ...given,
    locale: given.locale || 'en-ID',
  };
}

function selectionLine({ selectedDate, locale }: CalendarModel, tr: Translate): Markup {
  const parts = { weekday: 'short', day: 'numeric', month: 'long', year: 'numeric' } as const;
  const day = selectedDate === 'all' ? tr('All dates') : dayText(selectedDate, locale, parts);
  return html`<p class="calendar-selection"><span>${tr('Selected date')}</span> <strong>${day}</strong></p>`;
}

function heading(model: CalendarModel, title: Markup, before: string, after: string): Markup {
  // `turnedPage` is asked here only whether there is a page to turn to. With `viewDate` 9999-12-01
  // on the days page it returns null for direction 1, so "next" is disabled while "previous" still
  // works.
  const turn = (action: string, direction: number, name: string, sign: Markup) => html`<button type="button"
    class="button plain icon-only" data-calendar="${action}" aria-label="${name}"
    ${(model.busy || !turnedPage(model, direction)) && 'disabled'}>${raw(sign)}</button>`;
  return html`<header class="calendar-heading">
    ${raw(turn('previous', -1, before, icon(ChevronLeft)))}
    ${raw(title)}
    ${raw(turn('next', 1, after, icon(ChevronRight)))}
  </header>`;
}

/**
 * `action` names the page that the title leads to: from days to months, from months to years. The
 * label joins both texts, as in "October 2024 · Choose month", because the visible text alone does
 * not say what a press does.
 */
function titleButton(model: CalendarModel, action: string, text: string, purpose: string): Markup {
  return html`<button type="button" class="button plain" data-calendar="${action}" title="${purpose}"
    aria-label="${text} · ${purpose}" ${model.busy && 'disabled'}>${text}${raw(icon(ChevronDown))}</button>`;
}

function daysPage(model: CalendarModel, tr: Translate): Markup {
  const { viewDate, locale, range } = model;
  const month = dayText(viewDate, locale, { month: 'long', year: 'numeric' });
  const title = titleButton(model, 'months', month, tr('Choose month'));
  return html`${raw(heading(model, title, tr('Previous month'), tr('Next month')))}
    <div class="calendar-grid" role="grid" aria-label="${month}" aria-multiselectable="${String(range)}">
      <div class="calendar-week" role="row">${raw(weekdayNames(locale))}</div>
      ${raw(weeks(model).map(week => html`<div class="calendar-week" role="row">${raw(week.map(day => dayCell(model, day, tr)))}</div>`))}
    </div>`;
}

function weekdayNames(locale: string): Markup[] {
  return Array.from({ length: 7 }, (_, index) => {
    // Index 0 gives the Monday itself and index 6 the Sunday after it, each named in the given
    // locale.
    const name = dayText(addDays(A_MONDAY, index)!, locale, { weekday: 'short' });
    return html`<span role="columnheader">${name}</span>`;
  });
}

/** A range needs only the weeks of the month itself. */
function weeks({ viewDate, range }: CalendarModel): (DayKey | null)[][] {
  const grid = monthGrid(viewDate);
  // Cuts the flat grid into six weeks of seven cells. Without a range all six stay, whatever the
  // month. A range drops the rows that hold no day of the month: September 2024 begins on a Sunday
  // and keeps six, February 2027 begins on a Monday and keeps four.
  const rows = Array.from({ length: 6 }, (_, week) => grid.slice(week * 7, week * 7 + 7));
  return range ? rows.filter(week => week.some(day => day && sameMonth(day, viewDate))) : rows;
}

/**
 * Compares year and month as text, the first seven characters, and so relies on keys padded like
 * 2024-09-30.
 */
function sameMonth(one: DayKey, other: DayKey): boolean {
  return one.slice(0, 7) === other.slice(0, 7);
}

function dayCell(model: CalendarModel, day: DayKey | null, tr: Translate): Markup {
  // A place in the grid without a day still gets a cell, or the days after it would slide under
  // the wrong weekday.
  if (!day) return html`<span role="gridcell"></span>`;
  const { selectedDate, today, viewDate, focusedDate, locale, range, rangeStart, rangeEnd, busy } = model;
  const starts = range && day === rangeStart;
  const ends = range && day === rangeEnd;
  // In a range only the two ends count as selected, and the days between them are merely marked.
  // If start and end are the same day, that cell gets both marks.
  const selected = range ? starts || ends : day === selectedDate;
  // Padded keys sort as text in the order of time, so plain comparison is enough. Both ends are
  // included, and nothing is marked until both are valid days.
  const between = range && isDay(rangeStart) && isDay(rangeEnd) && rangeStart <= day && day <= rangeEnd;
  const marks = [
    !sameMonth(day, viewDate) && 'outside',
    selected && 'selected',
    day === today && 'today',
    between && 'in-range',
    starts && 'range-start',
    ends && 'range-end',
  ];
  const name = [
    dayText(day, locale, { weekday: 'long', day: 'numeric', month: 'long', year: 'numeric' }),
    starts && tr('Start date'),
    ends && tr('End date'),
  ];
  // Only the focused day has tabindex 0, so Tab stops once in the grid instead of at each day. The
  // button's value is the full key, while its text drops the leading zero: 2024-10-07 shows 7.
  return html`<span role="gridcell" aria-selected="${String(selected)}"><button type="button"
    class="calendar-day ${marks.filter(Boolean).join(' ')}" data-calendar="day" value="${day}"
    aria-label="${name.filter(Boolean).join(' · ')}" ${raw(day === today && html`aria-current="date"`)}
    tabindex="${day === focusedDate ? 0 : -1}" ${busy && 'disabled'}>${Number(day.slice(8))}</button></span>`;
}

function monthsPage(model: CalendarModel, tr: Translate): Markup {
  const { viewDate, locale } = model;
  // Stays text with its four digits, since the month keys below are built from it; only the title
  // turns it into a number and loses leading zeros.
  const year = viewDate.slice(0, 4);
  const title = titleButton(model, 'years', String(Number(year)), tr('Choose year'));
  const months = Array.from({ length: 12 }, (_, index) => {
    // A month is handed on as its first day, so pressing February in 2016 gives 2016-02-01.
    const first = `${year}-${String(index + 1).padStart(2, '0')}-01`;
    return choice(model, 'month', first, dayText(first, locale, { month: 'short' }), sameMonth(first, viewDate));
  });
  return html`${raw(heading(model, title, tr('Previous year'), tr('Next year')))}
    <div class="calendar-choices">${raw(months)}</div>`;
}

function yearsPage(model: CalendarModel, tr: Translate): Markup {
  // Without a `yearStart` the page begins five years before the viewed one: 2024 gives 2019 –
  // 2030. After turning pages the viewed year may not be among the twelve, and then none is marked
  // as selected.
  const first = firstYearShown(model);
  const title = html`<strong>${first} – ${first + YEARS_SHOWN - 1}</strong>`;
  const years = Array.from({ length: YEARS_SHOWN }, (_, index) => {
    const year = first + index;
    return choice(model, 'year', String(year), String(year), year === yearOf(model.viewDate));
  });
  return html`${raw(heading(model, title, tr('Previous years'), tr('Next years')))}
    <div class="calendar-choices">${raw(years)}</div>`;
}

function choice(model: CalendarModel, action: string, value: string, text: string, selected: boolean): Markup {
  return html`<button type="button" class="button ${selected && 'selected'}" data-calendar="${action}" value="${value}"
    aria-pressed="${String(selected)}" ${model.busy && 'disabled'}>${text}</button>`;
}

function rangeSummary({ rangeStart, rangeEnd, locale }: CalendarModel, tr: Translate): Markup {
  const end = (name: string, key: DayKey | null) =>
    html`<span><small>${tr(name)}</small> <strong>${(key && dateLabel(key, locale)) || '—'}</strong></span>`;
  // Asks for the end only while a start stands alone; with no end or with both, it describes the
  // whole choice from the beginning.
  const hint = rangeStart && !rangeEnd ? 'Select an end date.' : 'Select a start date, then an end date.';
  return html`<div class="calendar-range">
      ${raw(end('Start date', rangeStart))} <span aria-hidden="true">→</span> ${raw(end('End date', rangeEnd))}
    </div>
    <p class="quiet">${tr(hint)}</p>`;
}

/** The buttons that stay in place while the page above them changes. */
export function shortcuts(model: CalendarModel, tr: Translate): Markup {
  // While the choice is being carried out, `busy` disables what would start another one. Cancel
  // and Close stay enabled, so the dialog can still be left.
  const { busy, range, rangeStart, rangeEnd, selectedDate } = model;
  const today = html`<button type="button" class="button" data-calendar="today" ${busy && 'disabled'}>${tr('Today')}</button>`;
  if (range) {
    // Checks only that both ends are valid days. A range that is too long still leaves Apply
    // enabled.
    const incomplete = busy || !isDay(rangeStart) || !isDay(rangeEnd);
    return html`${raw(today)}
      <button type="button" class="button" data-calendar="close">${tr('Cancel')}</button>
      <button type="button" class="button primary" data-calendar="apply" ${incomplete && 'disabled'}>${tr('Apply')}</button>`;
  }
  const all = selectedDate === 'all';
  return html`${raw(today)}
    <button type="button" class="button ${all && 'selected'}" data-calendar="all" aria-pressed="${String(all)}"
      ${busy && 'disabled'}>${tr('All dates')}</button>
    <button type="button" class="button" data-calendar="close">${tr('Close')}</button>`;
}

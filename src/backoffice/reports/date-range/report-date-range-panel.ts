/*
 * Turns a `RangeModel` into the markup of the date range panel: presets, two months side by side,
 * the chosen days with their times, and the buttons. `render` is the way in, and the other
 * functions each draw one piece from the same model. Nothing is kept between calls and no events
 * are handled here; the `data-range-` attributes mark what can be clicked or typed into.
 */
import { ChevronLeft, ChevronRight, ChevronsLeft, ChevronsRight, type IconNode } from 'lucide';
import { html, type Markup, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import {
  addDays,
  type DayKey,
  dateLabel,
  dayText,
  monthGrid,
  SUNDAY,
  shiftMonth,
} from '../../../shared/time/calendar-days';
import { PRESET_KEYS, preset, presetLabel, type RangeModel } from './report-date-range-model';
import { copy, type RangeText } from './report-date-range-texts';

type Words = Readonly<Record<RangeText, string>>;

/**
 * Any Sunday would do: the names of the weekdays are read off the seven days that start with it.
 */
const A_SUNDAY = '2024-01-07';

/** The panel's content. */
export function render(model: RangeModel): Markup {
  const words = copy(model.language);
  const { start, end } = model;
  // A start without an end means that one day has been clicked and the second is awaited.
  const hint = words[start && !end ? 'Select an end date.' : 'Select a start date, then an end date.'];
  // Apply stays disabled until there is an end. The paragraph for errors comes out empty from
  // every call, so a message has to be put in after drawing.
  return html`<div class="range-body">
      <div class="range-presets" role="group" aria-label="${words['Date range']}">${raw(PRESET_KEYS.map(key => presetButton(model, key, words)))}</div>
      <div class="range-months">${raw(month(model, 0, words))}${raw(month(model, 1, words))}</div>
    </div>
    <div class="range-foot">
      <p class="range-hint" aria-live="polite">${hint}</p>
      ${raw(side(model, 'From', words))}${raw(side(model, 'To', words))}
      <div class="range-buttons"><button type="button" class="button" data-range-cancel>${words.Cancel}</button><button type="button" class="button primary" data-range-apply${!end && ' disabled'}>${words.Apply}</button></div>
      <p class="range-error" role="alert"></p>
    </div>`;
}

function presetButton({ start, end, today }: RangeModel, key: (typeof PRESET_KEYS)[number], words: Words): Markup {
  const range = preset(key, today);
  // Pressed only if both days match, however they were chosen: on 2026-10-20 the range from
  // 2026-10-14 to 2026-10-20 marks `seven`.
  const isChosen = !!range && range.start === start && range.end === end;
  return html`<button type="button" data-range-preset="${key}" aria-pressed="${String(isChosen)}">${words[presetLabel(key)]}</button>`;
}

function turn({ month }: RangeModel, months: number, name: string, sign: IconNode): Markup {
  // The steps count from the month at the left, also for the buttons above the right one. A step
  // for which `shiftMonth` has no month is disabled.
  return html`<button type="button" class="button plain icon-only" data-range-turn="${months}" aria-label="${name}" title="${name}"${!shiftMonth(month, months) && ' disabled'}>${raw(icon(sign))}</button>`;
}

function month(model: RangeModel, offset: 0 | 1, words: Words): Markup {
  const first = shiftMonth(model.month, offset);
  // There may be no month to the right of the last one that `shiftMonth` can reach.
  if (!first) return html``;
  const locale = localeOf(model.language);
  const name = dayText(first, locale, { month: 'long', year: 'numeric' });
  const back = html`${raw(turn(model, -12, words['Previous year'], ChevronsLeft))}${raw(turn(model, -1, words['Previous month'], ChevronLeft))}`;
  const on = html`${raw(turn(model, 1, words['Next month'], ChevronRight))}${raw(turn(model, 12, words['Next year'], ChevronsRight))}`;
  // Starts on Sunday like the grid below; the two must change together, or the days stand under
  // the wrong names.
  const names = Array.from({ length: 7 }, (_, index) => {
    const weekday = dayText(addDays(A_SUNDAY, index)!, locale, { weekday: 'short' });
    return html`<span role="columnheader">${weekday}</span>`;
  });
  const days = monthGrid(first, SUNDAY).map(day => dayCell(model, day, first, locale));
  // Six rows whatever the month, so the panel's rows don't change in number as months are turned.
  const weeks = Array.from({ length: 6 }, (_, week) => days.slice(week * 7, week * 7 + 7));
  return html`<section class="range-month">
    <header>${raw(offset === 0 && back)}<strong>${name}</strong>${raw(offset === 1 && on)}</header>
    <div role="grid" aria-label="${name}" aria-multiselectable="true">
      <div class="range-week" role="row">${raw(names)}</div>
      ${raw(weeks.map(week => html`<div class="range-week" role="row">${raw(week)}</div>`))}
    </div>
  </section>`;
}

function dayCell(model: RangeModel, day: DayKey | null, month: DayKey, locale: string): Markup {
  if (!day) return html`<span role="gridcell"></span>`;
  const { start, end, today, max, focused } = model;
  const isOutside = day.slice(0, 7) !== month.slice(0, 7);
  // Day keys are year, month and day with leading zeros, so comparing them as text compares the
  // dates.
  const isOff = isOutside || (!!max && day > max);
  const isBetween = !!start && !!end && start <= day && day <= end;
  const isEnd = day === start || day === end;
  // The marks for start and end wait for a complete range. A range of one day gets both.
  const marks = [
    isOutside && 'outside',
    isBetween && 'in-range',
    end && day === start && 'range-start',
    end && day === end && 'range-end',
    isEnd && 'selected',
  ];
  const name = dayText(day, locale, { weekday: 'long', day: 'numeric', month: 'long', year: 'numeric' });
  // Only the focused day can be reached with Tab. A day that stands in both grids is disabled
  // where it is outside the month, so there are never two such stops.
  return html`<span role="gridcell" aria-selected="${String(isBetween || isEnd)}"><button type="button" class="${marks.filter(Boolean).join(' ')}" data-range-day="${day}" aria-label="${name}"${raw(day === today && html` aria-current="date"`)} tabindex="${day === focused && !isOff ? 0 : -1}"${isOff && ' disabled'}>${Number(day.slice(8))}</button></span>`;
}

function side(model: RangeModel, name: 'From' | 'To', words: Words): Markup {
  const [day, time] = name === 'From' ? [model.start, model.fromTime] : [model.end, model.toTime];
  const label = words[`${name} time`];
  // Shows the text as it was typed, valid or not; `values` in the model judges it.
  const field = html`<span class="field"><input type="text" inputmode="numeric" maxlength="5" placeholder="HH:mm" autocomplete="off" data-range-time="${name}" aria-label="${label}" value="${time}"></span>`;
  return html`<div class="range-side"><span>${words[name]}<strong>${day ? dateLabel(day, localeOf(model.language)) : '—'}</strong></span>${raw(model.timed && field)}</div>`;
}

/** The day comes before its month, in English too. */
function localeOf(language: string): string {
  const locales: Record<string, string> = { id: 'id-ID', en: 'en-GB', '': 'en-GB' };
  // Other codes serve as their own locale, such as `ko` or `zh-CN`.
  return locales[language] ?? language;
}

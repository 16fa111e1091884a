/*
 * Checks a date range and draws the bar in which range and outlet are chosen. The reply supplies
 * the range on show, which appears once as the fold's title and again, split into day and time, in
 * the form inside it. Only markup is made here: the data attributes and field names are what the
 * listeners find the controls by, so they have to stay in step with the code that binds them.
 */
import { CalendarDays, ChevronDown, Store } from 'lucide';
import { html, type Markup, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import { localTime, validEpochs } from '../../../shared/time/date-range-limit';
import type { DashboardData, DashboardOptions } from './dashboard-options';
import { type DashboardWords, wordsFor } from './dashboard-texts';
import { sharedCopy } from './summary-base';

/** Real minutes of this time, the end not before the start, and at most 60 days with both ends. */
export function validRange(start: string, end: string): boolean {
  // The pattern admits years 2000 to 2299 and the comparison cuts that to 2200: "2200-12-31T23:59"
  // sorts before "2201". It looks at digits only, so 2026-02-31 gets past it.
  const isMinute = (text: string) => /^2[012]\d\d-\d\d-\d\dT\d\d:\d\d$/.test(text) && text < '2201';
  // By the time the ends are compared both have the same fixed form, so text order is time order.
  // Equal ends are allowed. The epoch check comes last because it needs well-formed text.
  return isMinute(start) && isMinute(end) && end >= start && validEpochs(localTime(start), localTime(end, true));
}

/** The range on show, which unfolds to be changed, and the outlet. */
export function filters(reply: DashboardData, options: DashboardOptions = {}): Markup {
  const { lang, stores = [], storeId, storeName = '', actions } = options;
  // Without a list of outlets the current one becomes the only choice, so the select isn't left
  // empty.
  const outlets = stores.length ? stores : [{ id: Number(storeId), name: storeName }];
  const choices = outlets.map(
    ({ id, name }) => html`<option value="${id}"${id === storeId && ' selected'} data-no-translate>${name}</option>`,
  );
  const { start_local = '', end_local = '' } = reply.range ?? {};
  // "2026-03-07T02:00" and "2026-03-07T21:30" become "2026-03-07 02:00 — 2026-03-07 21:30".
  const range = [start_local, end_local].map(end => end.replace('T', ' ')).join(' — ');
  return html`<div class="dashboard-bar">
    <details class="range-fold">
      <summary class="button">${raw(icon(CalendarDays))}<span>${range}</span>${raw(icon(ChevronDown))}</summary>
      ${raw(rangeForm(reply, lang))}
    </details>
    <label class="field">${raw(icon(Store))}<select aria-label="${sharedCopy(lang).outlet}" data-dashboard-outlet>${raw(choices)}</select></label>
    ${raw(actions)}
  </div>`;
}

/**
 * The hidden inputs hold both ends as full local times, while the visible controls hold day and
 * time apart. The browser's own validation is off; the alert paragraph is the place for a message.
 */
function rangeForm({ range, timezone }: DashboardData, lang?: string): Markup {
  // Apply, today and the zone label come from the summary's texts, the other words from the
  // dashboard's own.
  const [texts, copy] = [wordsFor(lang), sharedCopy(lang)];
  const { start_local = '', end_local = '' } = range ?? {};
  return html`<form class="range-form" data-dashboard-picker novalidate>
    <input type="hidden" name="start_local" value="${start_local}"><input type="hidden" name="end_local" value="${end_local}">
    ${raw(rangeEnd('start', start_local, texts))}${raw(rangeEnd('end', end_local, texts))}
    <p class="range-error" role="alert"></p>
    <div class="range-actions">
      <button type="submit" class="button primary">${copy.apply}</button>
      <button type="button" class="button" data-dashboard-today>${copy.today}</button>
      <button type="button" class="button" data-dashboard-month>${texts.monthToDate}</button>
      <button type="button" class="button plain" data-dashboard-close>${texts.close}</button>
    </div>
    <small class="quiet">${copy.zone}: ${timezone || 'Asia/Jakarta'}</small>
  </form>`;
}

/**
 * The end's name serves as text key, as data attribute and as the start of the field name, giving
 * start_time and end_time.
 */
function rangeEnd(end: 'start' | 'end', value: string, texts: DashboardWords): Markup {
  const label = texts[end];
  // An empty value yields an empty day and no time, so the button reads as the invitation to
  // choose and the time starts at 00:00.
  const [day, time] = value.split('T');
  return html`<div class="labelled-field"><span>${label}</span><button type="button" class="button" data-dashboard-day="${end}" aria-label="${texts.choose}: ${label}" aria-haspopup="dialog">${day || texts.choose}</button></div>
    <label class="labelled-field"><span>${texts.time}</span><span class="field"><input type="time" name="${end}_time" value="${time || '00:00'}" required aria-label="${label} · ${texts.time}"></span></label>`;
}

/*
 * Draws the form that sets the dashboard's period: two datetime-local inputs, a button that
 * submits it, one for today, and a note with the outlet's name and time zone. Words come from
 * `copyFor`, dates from the reply's `range`. Nothing here handles the form.
 */
import { Package } from 'lucide';
import { html, type Markup, raw } from '../../../shared/html';
import { icon } from '../../../shared/icon';
import type { DashboardData, DashboardOptions } from './dashboard-options';
import { copyFor } from './dashboard-summary-copy';

/** The range on show, to be changed. */
export function filters({ range, timezone }: DashboardData, { lang, storeName = '' }: DashboardOptions = {}): Markup {
  const texts = copyFor(lang);
  // The name is both the form field's name and the key read from `range`, so the two must stay the
  // same. Without a range the value is undefined instead of an error.
  const end = (name: 'start_local' | 'end_local', label: string) =>
    html`<label class="field"><span>${label}</span><input type="datetime-local" name="${name}" value="${range?.[name]}" required></label>`;
  return html`<form class="dashboard-bar" data-dashboard-range>
    ${raw(end('start_local', texts.from))}<span aria-hidden="true">→</span>${raw(end('end_local', texts.to))}
    <button type="submit" class="button primary">${texts.apply}</button>
    <button type="button" class="button" data-dashboard-today>${texts.today}</button>
    <span class="quiet">${raw(icon(Package))} <b data-no-translate>${storeName}</b> ${texts.zone} · ${timezone || 'Asia/Jakarta'}</span>
  </form>`;
}

/*
 * Attaches the behaviour of a drawn summary and draws the plain form for its range. Binding
 * follows each drawing: it ends the previous listening on the root, then finds the controls by
 * their data attributes and skips those that aren't there. A submitted range goes to the caller
 * through a callback, whereas a chart tab is handled on the spot from the reply already at hand.
 */
import { Package } from 'lucide';
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import type { ChartKind, DashboardCallbacks, DashboardData, DashboardOptions } from './dashboard-options';
import { bindDefinitions } from './definitions';
import { breakdown } from './summary-ring';
import { copyFor } from './summary-texts';

/**
 * Remembers for each root how to end its listening; held weakly, so a root that is gone can be
 * freed.
 */
const unbind = new WeakMap<HTMLElement, () => void>();

/** Brings a drawn summary to life. `ring` draws what a tab shows. */
export function bind(
  root: HTMLElement,
  reply: DashboardData,
  options: DashboardOptions,
  { apply, today }: Pick<DashboardCallbacks, 'apply' | 'today'>,
  ring: typeof breakdown = breakdown,
): void {
  // The root stays while its content is redrawn. Without this call each drawing would leave one
  // more click listener on it, holding on to the old tooltips.
  unbind.get(root)?.();
  unbind.set(root, bindDefinitions(root));
  const form = root.querySelector<HTMLFormElement>('[data-dashboard-range]');
  // The unfolding form of the range bar is marked data-dashboard-picker instead, so it isn't bound
  // here.
  if (form) bindRange(form, options, apply);
  root.querySelector('[data-dashboard-today]')?.addEventListener('click', () => today());
  const tabs = [...root.querySelectorAll<HTMLElement>('[data-dashboard-chart]')];
  for (const tab of tabs)
    tab.addEventListener('click', () => {
      for (const other of tabs) {
        other.classList.toggle('active', other === tab);
        other.setAttribute('aria-selected', String(other === tab));
      }
      const kind = tab.dataset['dashboardChart'] as ChartKind;
      // Only the ring's host is redrawn. The tabs lie outside it and keep their listeners, and no
      // request is made.
      draw(root.querySelector('[data-dashboard-ring]')!, ring(reply, options, kind));
    });
}

function bindRange(form: HTMLFormElement, { lang }: DashboardOptions, apply: DashboardCallbacks['apply']): void {
  const field = (name: string) => form.elements.namedItem(name) as HTMLInputElement;
  const texts = copyFor(lang);
  // A custom message keeps the form invalid until it is cleared, and the browser then holds back
  // the submit event. Without this a corrected range could not be sent.
  form.addEventListener('input', () => field('end_local').setCustomValidity(''));
  form.addEventListener('submit', event => {
    event.preventDefault();
    const [start, end] = [field('start_local'), field('end_local')];
    // Local times of the same form compare as text, and equal ends pass. Blank fields are left to
    // their required attribute; the empty string clears the message.
    end.setCustomValidity(start.value && end.value && end.value < start.value ? `${texts.to} ≥ ${texts.from}` : '');
    if (form.reportValidity()) apply({ start: start.value, end: end.value });
  });
}

/** The range on show, to be changed. */
export function filters({ range, timezone }: DashboardData, { lang, storeName = '' }: DashboardOptions = {}): Markup {
  const texts = copyFor(lang);
  // The field names are also the keys of the reply's range, and the submit handler looks the
  // inputs up by them.
  const end = (name: 'start_local' | 'end_local', label: string) =>
    html`<label class="field"><span>${label}</span><input type="datetime-local" name="${name}" value="${range?.[name]}" required></label>`;
  return html`<form class="dashboard-bar" data-dashboard-range>
    ${raw(end('start_local', texts.from))}<span aria-hidden="true">→</span>${raw(end('end_local', texts.to))}
    <button type="submit" class="button primary">${texts.apply}</button>
    <button type="button" class="button" data-dashboard-today>${texts.today}</button>
    <span class="quiet">${raw(icon(Package))} <b data-no-translate>${storeName}</b> ${texts.zone} · ${timezone || 'Asia/Jakarta'}</span>
  </form>`;
}

/*
 * Small helpers shared by the provider modules: finding elements, reading forms, and turning
 * numbers, times and keys into text. The formatters accept null or undefined and answer with 0,
 * "Not set" or empty text, so callers needn't check first.
 */
import { html, type Markup } from '../../shared/page/html';
import { DEFAULT_TIME_ZONE, formatTime, wallClock } from '../../shared/time/wall-clock';

export function $<Found extends HTMLElement = HTMLElement>(selector: string, root: ParentNode = document): Found {
  // The "!" only quiets the type checker: a selector without a match still gives null. Callers
  // that expect this use "?.", as openModal does for [autofocus].
  return root.querySelector<Found>(selector)!;
}

export function $$<Found extends HTMLElement = HTMLElement>(selector: string): Found[] {
  return [...document.querySelectorAll<Found>(selector)];
}

/** What a form sends, by name; a box that isn't ticked is left out. */
export function formFields(form: HTMLFormElement): Record<string, string | undefined> {
  return Object.fromEntries([...new FormData(form)].map(([name, value]) => [name, String(value)]));
}

export function integer(value: number | null | undefined): string {
  // Rounds before grouping, so 1234.5 becomes "1,235".
  return Math.round(Number(value ?? 0)).toLocaleString('en-US');
}

export function counted(count: number, one: string, many: string): string {
  return `${integer(count)} ${count === 1 ? one : many}`;
}

export function date(time: number | null | undefined): string {
  // With || instead of ??, a time of 0 also counts as not set, as it does in dateOnly.
  return formatTime(time || null, DEFAULT_TIME_ZONE, 'Not set');
}

const DAY = new Intl.DateTimeFormat('en-GB', { dateStyle: 'medium', timeZone: DEFAULT_TIME_ZONE });

export function dateOnly(time: number | null | undefined): string {
  return time ? DAY.format(time) : 'Not set';
}

/** "sales_data-deleted" as people read it. */
export function titleCase(key: string | null | undefined): string {
  // A run of separators becomes one space; letters inside a word keep their case.
  return (key ?? '').replace(/[_-]+/g, ' ').replace(/\b\w/g, letter => letter.toUpperCase());
}

/** The moment as the value of a date-time field, by the clocks of that zone. */
export function localDateTimeInput(epoch: number, timeZone: string | undefined): string {
  return wallClock(epoch, timeZone || DEFAULT_TIME_ZONE);
}

const BADGES = { good: 'badge good', danger: 'badge bad', warning: 'badge warn', neutral: 'badge' };

export function statusPill(label: string, kind: keyof typeof BADGES = 'good'): Markup {
  return html`<span class="${BADGES[kind]}">${label}</span>`;
}

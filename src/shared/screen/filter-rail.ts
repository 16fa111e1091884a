import { Pencil, Plus } from 'lucide';
import { draw, html, type Markup, raw } from '../page/html';
import { icon } from '../page/icon';
import type { Translate } from './services';

export interface RailEntry {
  value: string;
  name: string;
  /** How deep a category lies. */
  depth?: number;
  /** A merchant's own name, which no language changes. */
  isName?: boolean;
  /** A quieter line below the name. */
  note?: string | undefined;
  /** A switch of its own beside what is chosen. */
  isPressed?: boolean;
  /** How many of its rows want attention. */
  badge?: number;
  /** How many there are. */
  count?: number;
  /** What the button that changes it is called; none without. */
  edit?: string;
}

interface FilterRail {
  tr: Translate;
  /** What the whole is called to those who can't see it. */
  label: string;
  heading: string;
  /** What the button for a new one is called. */
  add?: string | false;
  entries: readonly RailEntry[];
  chosen: string;
}

const DEEPEST = 12;

/**
 * Draws what a list is narrowed down by, beside it. Presses carry `data-rail`, `data-rail-edit` and `data-rail-add`. Drawn
 * again, it keeps its place and the focus.
 */
export function drawFilterRail(host: Element, rail: FilterRail): void {
  const left = host.querySelector('ul')?.scrollLeft ?? 0;
  const focused = host.contains(document.activeElement) && (document.activeElement as HTMLElement).dataset['rail'];
  draw(host, railMarkup(rail));
  host.querySelector('ul')!.scrollLeft = left;
  if (focused) host.querySelector<HTMLElement>(`[data-rail="${focused}"]`)?.focus({ preventScroll: true });
}

function railMarkup({ tr, label, heading, add, entries, chosen }: FilterRail): Markup {
  const editButton = ({ value, edit }: RailEntry) =>
    html`<button type="button" class="rail-tool" data-rail-edit="${value}" aria-label="${edit}" title="${edit}">${raw(icon(Pencil))}</button>`;
  // Where each entry has no room for its own, there is one for what is chosen.
  const changeable = entries.find(({ value, edit }) => value === chosen && edit);
  const entryMarkup = (entry: RailEntry) => {
    const { value, name, note, depth = 0, isName, badge, count, isPressed } = entry;
    const isChosen = isPressed ?? value === chosen;
    return html`<li>
      <button type="button" data-rail="${value}" aria-pressed="${String(isChosen)}"${raw(isChosen && html` class="active"`)} style="--depth: ${Math.min(depth, DEEPEST)}"><span${isName && ' data-no-translate'}>${depth > 0 && '↳ '}${name}${raw(!!note && html`<small>${note}</small>`)}</span>${raw(!!badge && html` <b class="badge bad">${badge}</b>`)}${raw(count !== undefined && html` <small>${count}</small>`)}</button>
      ${raw(entry.edit && editButton(entry))}
    </li>`;
  };
  return html`<nav class="library-rail modifier-groups filter-rail" aria-label="${label}">
    <header><h2>${heading}</h2>${raw(changeable && editButton(changeable))}${raw(add && html`<button type="button" class="rail-tool" data-rail-add aria-label="${tr(add)}" title="${tr(add)}">${raw(icon(Plus))}</button>`)}</header>
    <ul>${raw(entries.map(entryMarkup))}</ul>
  </nav>`;
}

/*
 * Draws the navigation beside the list: a heading with its tools, then "All", the named entries
 * and the choice for records without a group. Variants and toppings differ in their texts and in
 * where the entries come from. The buttons carry no handlers; `pressRail` in the catalog tells
 * them apart by their data attributes.
 */
import { Pencil, Plus } from 'lucide';
import { html, type Markup, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import type { ModifierOptions } from './modifier-records';

const TEXTS = {
  variants: {
    heading: 'Variant groups',
    label: 'Filter by variant group',
    add: 'Add variant group',
    edit: 'Edit variant group',
    none: ['ungrouped', 'Ungrouped'],
  },
  toppings: {
    heading: 'Topping categories',
    label: 'Filter by topping category',
    add: 'Add topping category',
    edit: 'Edit topping category',
    none: ['uncategorised', 'Uncategorised'],
  },
} as const;

/**
 * Caps the `--depth` handed to the styles: an entry at depth 15 is drawn as 12.
 */
const DEEPEST = 12;

interface Entry {
  value: string;
  name: string;
  depth?: number;
}

/** The groups of variants, or the categories of toppings, each a press away. */
export function rail(options: ModifierOptions): Markup {
  const { type, selected = '', groups = [], categories = [], tr = String, canCreateGroup, canEditGroup } = options;
  const texts = TEXTS[type];
  const disabled = !!options.disabled && html` disabled`;
  const entries: Entry[] =
    type === 'variants'
      ? groups.map(({ id, name }) => ({ value: String(id), name }))
      : categories.map(({ id, name, _depth }) => ({ value: String(id), name, depth: _depth }));
  // Compared as strings. "All" and the choice for records without a group match no entry, so the
  // heading then has no edit button.
  const chosen = entries.find(({ value }) => value === selected);

  const edit = ({ value, name }: Entry) =>
    html`<button type="button" class="rail-tool" data-edit-group="${value}" aria-label="${tr(texts.edit)}: ${name}" title="${tr(texts.edit)}"${raw(disabled)}>${raw(icon(Pencil))}</button>`;
  // "All" has an empty `data-group`, which `pressRail` must tell from a missing one.
  const choice = (value: string, label: Markup, depth = 0) => {
    const isChosen = value === selected;
    return html`<button type="button" data-group="${value}" aria-pressed="${String(isChosen)}"${isChosen && ' class=active'} style="--depth: ${Math.min(depth, DEEPEST)}"${raw(disabled)}>${raw(label)}</button>`;
  };
  const named = (entry: Entry) => {
    const { value, name, depth = 0 } = entry;
    const label = html`<span data-no-translate>${depth > 0 && '↳ '}${name}</span>`;
    return html`<li>${raw(choice(value, label, depth))}${raw(canEditGroup && Number(value) > 0 && edit(entry))}</li>`;
  };
  // `pressRail` takes a button with neither `data-group` nor a filled `data-edit-group` for this
  // one, so a further kind of button needs its own check there.
  const add = html`<button type="button" class="rail-tool" data-new-group aria-label="${tr(texts.add)}" title="${tr(texts.add)}"${raw(disabled)}>${raw(icon(Plus))}</button>`;

  return html`<nav class="library-rail modifier-groups" aria-label="${tr(texts.label)}">
    <header><h2>${tr(texts.heading)}</h2>${raw(canEditGroup && chosen && edit(chosen))}${raw(canCreateGroup && add)}</header>
    <ul>
      <li>${raw(choice('', html`${tr('All')}`))}</li>
      ${raw(entries.map(named))}
      <li>${raw(choice(texts.none[0], html`${tr(texts.none[1])}`))}</li>
    </ul>
  </nav>`;
}

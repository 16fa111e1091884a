/*
 * Draws the board on which a combo's components are picked, and keeps it in step with the model.
 * `renderChoices` builds the heading and the tiles without any counts, then hands over to
 * `refreshChoices`, which writes counts and marks into the elements that are already there. After
 * a pick the second step alone is enough. Markup and model are tied by the group's index in
 * `data-group` and the component's id in `data-id`.
 */
import { type ChoiceGroup, isFixed, limitText } from '../../../shared/catalog/combo-groups';
import { html, type Markup, raw } from '../../../shared/page/html';
import type { ComboItem } from '../../../shared/records';
import { type Builder, part, redraw } from './builder';
import { text } from './builder-texts';
import type { ComboModel } from './combo-model';
import { nameFor } from './component-choices';
import { refreshFooter } from './panel-footer';
import { picture } from './picture';
import { refreshTicketSide } from './ticket-side';

/** The filter that shows only what is always included. */
const FIXED = '__default';

export function filterBar({ groups, rows }: ComboModel): Markup {
  const filters = [
    { key: '', name: text('All') },
    ...groups,
    ...(rows.some(isFixed) ? [{ key: FIXED, name: text('Default') }] : []),
  ];
  return html`${raw(
    filters.map(
      ({ key, name }) => html`<button type="button" data-combo-action="filter" data-filter="${key}">${name}</button>`,
    ),
  )}`;
}

/** Shows the combo's choices, and leaves those of a component. */
export function renderChoices(builder: Builder): void {
  const { model, filter, options } = builder;
  // Has to be read before `editing` is cleared: only a return from a component's choices restores
  // the scroll position.
  const returning = builder.editing !== null;
  builder.editing = null;
  redraw(builder, 'head', html`<h2>${text('Choose products')}</h2>`);
  part(builder, 'filters').hidden = false;
  for (const button of part(builder, 'filters').querySelectorAll<HTMLElement>('button'))
    button.classList.toggle('active', button.dataset['filter'] === filter);

  const groups = model.groups.filter(({ key }) => !filter || key === filter);
  // No filter shows groups and fixed components; a group's key leaves the fixed ones out; `FIXED`
  // matches no group's key above, so they stand alone.
  const fixed = filter && filter !== FIXED ? [] : model.rows.filter(isFixed);
  redraw(
    builder,
    'board',
    html`<p class="quiet">
        ${text('Choose the required items in each group.')}
        ${options.combo.is_non_discounted ? text('Non-discounted combos cannot be gifted.') : ''}
      </p>
      ${raw(groups.map(group => section(builder, group.name, group.items, group)))}
      ${raw(fixed.length > 0 && section(builder, text('Included in every combo'), fixed))}`,
  );
  // Comes after the drawing, because the board can only scroll as far as its new content reaches.
  if (returning) part(builder, 'board').scrollTop = builder.scrolled;
  refreshChoices(builder);
}

function section(builder: Builder, name: string, rows: ComboItem[], group?: ChoiceGroup): Markup {
  // The index is taken from the model's full list, not from the filtered one: if only the second
  // group is shown, it still carries 1, and `refreshChoices` finds it.
  return html`<section class="combo-group" data-group="${group && builder.model.groups.indexOf(group)}">
    <h3>${raw(group && html`<span class="badge"></span>`)}<span data-no-translate>${name}</span></h3>
    <div class="combo-tiles">${raw(rows.map(row => tile(builder, row)))}</div>
  </section>`;
}

function tile({ options, model }: Builder, row: ComboItem): Markup {
  const { catalog, available, formatMoney } = options;
  const name = nameFor(row, catalog);
  const item = model.itemFor(row);
  // A missing or unreadable surcharge counts as 0, and the tile then shows no price.
  const price = Number(row.price_delta) || 0;
  // A fixed component can't be picked again, so its tile opens its choices instead. Only an
  // explicit false from `available` disables a tile; without that callback all stay enabled.
  return html`<button type="button" class="combo-tile" data-id="${row.id}"
    data-combo-action="${isFixed(row) ? 'edit' : 'add'}" ${available?.(row) === false && 'disabled'}>
    ${raw(picture(name, item?.image_url))}
    <span class="combo-tile-name" data-no-translate><b>${name}</b><small>${item?.bilingual_name || item?.name_zh || row.variant_name}</small></span>
    ${raw(price !== 0 && html`<span class="combo-tile-price">+${formatMoney(price)}</span>`)}
    <b class="combo-tile-picks"></b>
  </button>`;
}

/** Brings what is on the board in step with the choices; pictures stay as they are. */
export function refreshChoices(builder: Builder): void {
  const { model } = builder;
  const board = part(builder, 'board');
  // Goes through all groups, also those that the filter hides; these have no badge on the board,
  // hence the checks for null.
  for (const [index, group] of model.groups.entries()) {
    const badge = board.querySelector(`[data-group="${index}"] .badge`);
    const count = model.count(group);
    // For a group of 1 to 3 picks, 0 is not good and 1, 2 and 3 are.
    badge?.classList.toggle('good', count >= group.minimum && count <= group.required);
    if (badge) badge.textContent = `${count} / ${limitText(group)}`;
  }
  for (const tile of board.querySelectorAll<HTMLElement>('.combo-tile')) {
    const picks = model.selected.get(Number(tile.dataset['id']))?.quantity;
    tile.classList.toggle('selected', !!picks);
    tile.querySelector('.combo-tile-picks')!.textContent = picks ? String(picks) : '';
  }
  refreshTicketSide(builder);
  refreshFooter(builder);
}

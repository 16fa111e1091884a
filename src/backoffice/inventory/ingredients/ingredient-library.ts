/*
 * Draws the ingredient table with its category rail, name and code search, tick boxes and export.
 * The frame is drawn once; after that, typing or a click on the rail works out the visible rows
 * anew and hands them to the table, and the export writes those same rows. The ticks sit in one
 * set shared by the table, the selection note and the bulk dialogs. The toolbar, the reader of its
 * two search fields and the picture cell are exported for other screens of this folder.
 */
import { Search } from 'lucide';
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import type { Ingredient } from '../../../shared/records';
import { downloadCsv } from '../../../shared/screen/csv';
import { type Column, dataTable } from '../../../shared/screen/data-table';
import { drawFilterRail, type RailEntry } from '../../../shared/screen/filter-rail';
import { keepFilters } from '../../../shared/stock/kept-filters';
import { openIngredient } from './ingredient-editor';
import { openBulkAdjustment, openCategory } from './library-dialogs';
import { guarded, holds, ingredientCategory, isLow, symbolOf, type Workspace } from './workspace';

/** All ingredients of the outlet, with what is left of each. */
export function drawLibrary(workspace: Workspace): void {
  const { page, host, ingredients, categories } = workspace;
  const { tr, can } = page;
  const mayUpdate = can('ingredients', 'update');
  // The table, the selection note and the bulk dialogs share this one set. Nothing here empties it
  // when the filters change, so a ticked ingredient stays ticked while a search hides it.
  const ticked = new Set<number | string>();
  const kept = keepFilters(host, tr('Ingredient library'));
  // Holds 'all', 'warning', 'uncategorised' or a category id as text, the same values that the
  // rail entries carry.
  let chosen = kept.chosen(categories);
  // The rows that were last handed to the table. The export reads them, so the downloaded list
  // follows the filters.
  let visible: Ingredient[] = [];

  draw(
    host,
    html`${raw(
      toolbar(
        workspace,
        'Ingredient library',
        html`${raw(mayUpdate && can('ingredients', 'create') && html`<button type="button" class="button" data-action="import-catalog" data-import-resource="ingredients">${tr('Upload')}</button>`)}
          <button type="button" class="button" data-export>${tr('Export')}</button>
          ${raw(can('ingredients', 'create') && html`<button type="button" class="button primary" data-add>+ ${tr('Add')}</button>`)}`,
      ),
    )}
      <div class="list-layout with-rail">
        <div data-rail-host></div>
        <section class="card list-card">
          ${raw(mayUpdate && html`<div class="list-bar"><div class="batch-tools"><button type="button" class="button" data-adjust="warning">${tr('Adjust Warning')}</button><button type="button" class="button" data-adjust="initial">${tr('Adjust Initial')}</button><strong data-selection role="status"></strong></div></div>`)}
          <div class="list-table"></div>
        </section>
      </div>`,
  );
  const find = <Found extends HTMLElement>(selector: string) => host.querySelector<Found>(selector);
  const table = dataTable<Ingredient>(find('.list-table')!, {
    tr,
    columns: libraryColumns(workspace),
    id: ({ id }) => id,
    empty: html`<p class="empty">${tr('No matching records.')}</p>`,
    open: ({ id }) => guarded(workspace, openIngredient(workspace, id)),
    ticks: {
      chosen: ticked,
      label: ({ name }) => `${tr('Select')} ${name}`,
      all: tr('Select all visible ingredients'),
      changed: showSelection,
    },
  });

  // Ids are compared as text because the rail's values come from data attributes: an ingredient
  // with category_id 4 is in when '4' is chosen. An ingredient without a category id, or with 0,
  // counts as uncategorised.
  const isIn = (ingredient: Ingredient) => {
    if (chosen === 'all') return true;
    if (chosen === 'warning') return isLow(ingredient);
    if (chosen === 'uncategorised') return !ingredient.category_id;
    return String(ingredient.category_id) === chosen;
  };
  // Reads the search fields afresh on each call, so callers need not pass anything. A row has to
  // match the name, the code and the rail at once.
  const showRows = () => {
    const [name, code] = typedIn(host);
    visible = ingredients.filter(row => holds(row.name, name) && holds(row.sku, code) && isIn(row));
    table.show(visible);
  };
  // The badges count low ingredients in the whole list, whatever is typed in the search. With
  // three low ingredients, two of them in category 4, the warning entry shows 3 and category 4
  // shows 2.
  const showRail = () => {
    const low = ingredients.filter(isLow);
    const entries: RailEntry[] = [
      { value: 'warning', name: tr('Ingredients Warning'), badge: low.length },
      { value: 'all', name: tr('All') },
      ...categories.map(({ id, name }) => ({
        value: String(id),
        name,
        isName: true,
        badge: low.filter(({ category_id }) => Number(category_id) === id).length,
        ...(mayUpdate && { edit: `${tr('Edit')} ${name}` }),
      })),
      { value: 'uncategorised', name: tr('Uncategorised') },
    ];
    const texts = { label: tr('Filter by category'), heading: tr('Category') };
    const add = mayUpdate && 'Add ingredient category';
    drawFilterRail(find('[data-rail-host]')!, { tr, ...texts, add, entries, chosen });
  };
  // This is a hoisted function declaration because the table's options above already refer to it;
  // a const at this place could not be read there yet. The note and the bar are missing for people
  // who may not update, hence the checks.
  function showSelection(): void {
    const note = find('[data-selection]');
    if (note) note.textContent = ticked.size ? `${ticked.size} ${tr('selected')}` : '';
    find('.list-bar')?.classList.toggle('has-selection', ticked.size > 0);
  }

  find('.list-filters')!.addEventListener('input', showRows);
  // One listener sits on the host, so it goes on working when showRail redraws the buttons inside.
  // Clicks beside a button give an empty object and do nothing. railAdd is compared with
  // undefined, since an attribute without a value reads as '' and would fail a plain truth test.
  find('[data-rail-host]')!.addEventListener('click', ({ target }) => {
    const { rail, railEdit, railAdd } = (target as Element).closest<HTMLElement>('button')?.dataset ?? {};
    if (railEdit)
      openCategory(
        workspace,
        categories.find(({ id }) => String(id) === railEdit),
      );
    else if (railAdd !== undefined) openCategory(workspace);
    else if (rail) {
      chosen = rail;
      showRail();
      showRows();
    }
  });
  for (const button of host.querySelectorAll<HTMLElement>('[data-adjust]'))
    button.addEventListener('click', () =>
      openBulkAdjustment(workspace, button.dataset['adjust'] as 'warning' | 'initial', ticked),
    );
  find('[data-add]')?.addEventListener('click', () => guarded(workspace, openIngredient(workspace)));
  // The arrow function looks up visible at the time of the click; passing the array itself now
  // would export the empty one from the start.
  find('[data-export]')!.addEventListener('click', () => exportLibrary(workspace, visible));
  // The kept filters go back first, because showRows reads the search fields.
  kept.putBack();
  showRail();
  showRows();
}

function libraryColumns(workspace: Workspace): Column<Ingredient>[] {
  const { page, units } = workspace;
  const { tr, idr, stockNumber } = page;
  // The ingredient's unit_id is turned into a number to match the unit's id. A unit named Gram
  // with symbol g reads "Gram (g)"; an unknown unit leaves the cell empty.
  const unitText = ({ unit_id }: Ingredient) => {
    const unit = units.find(({ id }) => id === Number(unit_id));
    return unit ? `${unit.name} (${unit.symbol})` : '';
  };
  return [
    { title: tr('Ingredient'), cell: ({ name, image_url }) => pictured(image_url, name), isName: true },
    { title: tr('Code'), cell: ({ sku }) => html`${sku}`, isName: true },
    { title: tr('Category'), cell: row => html`${ingredientCategory(workspace, row)}`, isName: true },
    { title: tr('Unit'), cell: row => html`${unitText(row)}`, isName: true },
    { title: tr('Cost'), figure: true, cell: row => html`${idr(row.cost_per_unit)}` },
    {
      title: tr('Remaining Inventory'),
      figure: true,
      // The same isLow test fills the rail's warning entry, so the marked rows are the ones listed
      // there.
      cell: row => html`<span${raw(isLow(row) && html` class="warning"`)}>${stockNumber(row.stock_quantity)}</span>`,
    },
    {
      title: tr('Inventory Warning'),
      figure: true,
      // A stored threshold is not shown while the warning is switched off; a dash stands in its
      // place.
      cell: row => html`${row.inventory_warning_enabled ? stockNumber(row.low_stock_threshold) : '—'}`,
    },
  ];
}

/**
 * Writes plain numbers instead of the formatted ones on screen, and the unit's symbol without its
 * name. The cells must keep the order of the headings. Where the warning is off, the threshold
 * goes out as null, not as a dash.
 */
function exportLibrary(workspace: Workspace, rows: readonly Ingredient[]): void {
  const heads = ['Ingredient', 'Code', 'Category', 'Unit', 'Cost', 'Remaining Inventory', 'Inventory Warning'];
  const cells = rows.map(row => [
    ...[row.name, row.sku, ingredientCategory(workspace, row), symbolOf(workspace, row)],
    ...[row.cost_per_unit, row.stock_quantity, row.inventory_warning_enabled ? row.low_stock_threshold : null],
  ]);
  downloadCsv('ingredients.csv', [heads, ...cells]);
}

/** What narrows a list down by name and code, and what can be done with it, below the page's unseen name. */
export function toolbar({ page }: Workspace, title: string, actions: Markup): Markup {
  // The name ends up in data-typed, which is how typedIn finds the field again, so both have to
  // use the same two names.
  const search = (name: string, label: string) =>
    html`<label class="field search">${raw(icon(Search))}<input type="search" data-typed="${name}" placeholder="${page.tr(label)}" aria-label="${page.tr(label)}" autocomplete="off"></label>`;
  return html`<h1 class="unseen">${page.tr(title)}</h1><div class="list-filters stock-toolbar" role="search">
    ${raw(search('name', 'Name'))}${raw(search('code', 'Code'))}
    <div class="page-actions">${raw(actions)}</div>
  </div>`;
}

/**
 * Works only where toolbar has been drawn inside the host, as a missing field would throw here.
 * The texts come back as typed, name first and code second.
 */
export function typedIn(host: HTMLElement): [name: string, code: string] {
  const typed = (name: string) => host.querySelector<HTMLInputElement>(`[data-typed="${name}"]`)!.value;
  return [typed('name'), typed('code')];
}

/**
 * The picture has an empty alt text because the name stands right beside it. Without an image
 * address a sign takes its place, and the small second line is left out when there is nothing more
 * to say.
 */
export function pictured(image_url: string | null | undefined, name: string, more?: string | null): Markup {
  const picture = image_url ? html`<img src="${image_url}" alt="" loading="lazy">` : html`♧`;
  return html`<span class="person"><span class="thumb">${raw(picture)}</span><span><strong>${name}</strong>${raw(more && html`<small>${more}</small>`)}</span></span>`;
}

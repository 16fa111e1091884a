/*
 * Draws the tables page: the areas on one side, the filters and the list of tables on the other.
 * `mount` fetches both lists, draws the frame from `workspace`, then puts the rows into it through
 * a data table. From then on the shared `filters` object is what counts: presses and typing change
 * it, and `redraw` filters the fetched tables again without a new request. Editors and the
 * download are started from one click listener, which tells the buttons apart by their data
 * attributes.
 */
import { Pencil } from 'lucide';
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import type { Table, TableGroup } from '../../../shared/records';
import { dataTable, type TableOptions, tableMarkup } from '../../../shared/screen/data-table';
import type { Translate } from '../../../shared/screen/services';
import type { TableFilters } from '../../../shell/state-fields';
import type { TablesPage } from '../../framework/store-operations';
import { openArea } from './area-editor';
import { openTable } from './table-editor';
import { filtered, typeOf, types } from './table-types';

/**
 * `tr` falls back to the plain text. The two flags decide whether the add buttons and the pencils
 * are drawn, and how the buttons of a row are worded.
 */
interface Options {
  tr?: Translate;
  canCreate?: boolean;
  canUpdate?: boolean;
}

type Filters = Omit<TableFilters, 'storeId'>;

const asItIs: Translate = text => String(text);

/** An outlet's tables beside its areas. */
export async function mount(page: TablesPage): Promise<void> {
  const { host, resource, can, tr, toast, filters, storeId, download } = page;
  // The two requests run side by side. If either fails, `mount` rejects before anything is drawn.
  const [tables, areas] = await Promise.all([resource('tables'), resource('table-groups')]);
  // The filters can still name an area that the fetched list no longer has. With '99' and areas
  // that hold only id 4, the filter would hide every table while no entry looked chosen.
  const isArea =
    !filters.group || filters.group === 'ungrouped' || areas.some(({ id }) => String(id) === filters.group);
  // This must come before `workspace`, which marks the chosen area from the same object.
  if (!isArea) filters.group = '';
  const options = { tr, canCreate: can('tables', 'create'), canUpdate: can('tables', 'update') };
  draw(host, workspace(tables, areas, filters, options));
  // Shows a failure as a toast and then resolves, so what is chained after it runs in either case.
  const attempt = (work: Promise<unknown>) => work.catch((failure: Error) => toast(failure.message, 'error'));

  // These elements come from `workspace`, so they can be looked up only after `draw`.
  const count = host.querySelector('[data-table-count]')!;
  // An outlet without a single table gets its own text in place of the one about filters.
  // Spreading `false` adds nothing, so otherwise the text from `tableOptions` stays.
  const table = dataTable<Table>(host.querySelector<HTMLElement>('[data-table-rows]')!, {
    ...tableOptions(areas, options),
    ...(!tables.length && { empty: html`<p class="quiet">${tr('No tables yet')}</p>` }),
    open: ({ id }) => void attempt(openTable(page, id)),
  });
  // Renews the count and the rows but leaves the filter form as it is, so a redraw on each
  // keystroke doesn't replace the field that is being typed in.
  const redraw = () => {
    const rows = filtered(tables, filters);
    count.textContent = `${rows.length} ${tr('records')}`;
    table.show(rows);
  };
  redraw();

  // One listener serves both the search field and the select, since `input` bubbles from either.
  host.querySelector('.list-filters')!.addEventListener('input', ({ target }) => {
    const { name, value } = target as HTMLInputElement;
    if (name === 'type' || name === 'query') filters[name] = value;
    redraw();
  });
  // Enter in the search field would otherwise submit the form and load the page anew.
  host.querySelector('.list-filters')!.addEventListener('submit', event => event.preventDefault());
  // The host outlives this drawing; what it no longer shows must not answer a press as well.
  host.querySelector('.tables-workspace')!.addEventListener('click', ({ target }) => {
    // A press can land on the icon or the text inside a button, so the search goes upwards from
    // there.
    const button = (target as Element).closest<HTMLButtonElement>('button');
    // The attributes are compared with undefined below because an empty one means something:
    // `data-area=""` is the entry for all areas, and an empty edit or open attribute belongs to an
    // add button.
    const { area, editArea, openTable: table } = button?.dataset ?? {};
    if (!button) return;
    if (area !== undefined) {
      filters.group = area;
      markArea(host, area);
      redraw();
    }
    // `Number('')` is 0, which becomes null for the add button, while '4' becomes the id 4.
    if (editArea !== undefined) void attempt(openArea(page, Number(editArea) || null));
    if (table !== undefined) void attempt(openTable(page, Number(table) || null));
    if (button.matches('[data-download]')) {
      const { group, type, query } = filters;
      // The filters are read at the moment of the press, so the export is asked for with the
      // choice that is on the screen. `URLSearchParams` escapes whatever was typed.
      const asked = new URLSearchParams({ store_id: String(storeId), group, type, q: query });
      // Blocks a second press while the download runs. `attempt` swallows a failure, so the button
      // comes back after one as well.
      button.disabled = true;
      void attempt(download(`/api/tables/export?${asked}`)).then(() => {
        button.disabled = false;
      });
    }
  });
}

/**
 * Moves the mark on the entries already drawn, to match `filters.group` without drawing the rail
 * again. The empty string marks the entry for all areas.
 */
function markArea(host: HTMLElement, group: string): void {
  for (const entry of host.querySelectorAll<HTMLElement>('[data-area]')) {
    const isOpen = entry.dataset['area'] === group;
    entry.classList.toggle('active', isOpen);
    entry.setAttribute('aria-pressed', String(isOpen));
  }
}

/** Everything but the rows. */
export function workspace(
  tables: readonly Table[],
  areas: readonly TableGroup[],
  filters: Filters,
  { tr = asItIs, canCreate, canUpdate }: Options,
): Markup {
  // With `isName` the label is a name that somebody gave, so it is marked as not to be translated.
  // `key` is compared as text, the way the filter keeps it.
  const entry = (key: string, label: string, isName = false) => {
    const isOpen = key === filters.group;
    return html`<button type="button" data-area="${key}" class="${isOpen && 'active'}" aria-pressed="${String(isOpen)}"${isName && ' data-no-translate'}>${label}</button>`;
  };
  const ofArea = ({ id, name }: TableGroup) => {
    const edit = html`<button type="button" class="area-edit" data-edit-area="${id}" aria-label="${tr('Edit area')}: ${name}">${raw(icon(Pencil))}</button>`;
    // An area whose id is 0 or less can be chosen like the others but gets no pencil.
    return html`<li>${raw(entry(String(id), name, true))}${raw(canUpdate && id > 0 && edit)}</li>`;
  };
  const kinds = types.map(
    ({ key, label }) => html`<option value="${key}"${key === filters.type && ' selected'}>${tr(label)}</option>`,
  );
  // Looks at all tables of the outlet, not at the filtered ones, so the entry doesn't come and go
  // while somebody searches.
  const withoutArea = tables.some(({ table_group_id }) => !table_group_id);
  // The count and the rows are left empty here, and `mount` fills them. It finds its elements by
  // these classes and data attributes, so a change to one has to be made in both places.
  return html`<div class="tables-workspace">
    <h1 class="unseen">${tr('Tables')}</h1>
    <nav class="card area-rail" aria-label="${tr('Area')}">
      <header><h2>${tr('Area')}</h2>${raw(canCreate && html`<button type="button" class="button icon-only" data-edit-area="" aria-label="${tr('Add area')}">+</button>`)}</header>
      <ul><li>${raw(entry('', tr('All')))}</li>${raw(areas.map(ofArea))}${raw(withoutArea && html`<li>${raw(entry('ungrouped', tr('No area')))}</li>`)}</ul>
    </nav>
    <section class="card list-card">
      <form class="list-filters" role="search">
        <label class="field search"><input type="search" name="query" value="${filters.query}" placeholder="${tr('Table name / code')}" aria-label="${tr('Table name / code')}" autocomplete="off"></label>
        <span class="field"><select name="type" aria-label="${tr('Table type')}"><option value="">${tr('Table type (View All)')}</option>${raw(kinds)}</select></span>
        <span class="quiet count" data-table-count role="status"></span>
        <button type="button" class="button" data-download>${tr('Download')}</button>
        ${raw(canCreate && html`<button type="button" class="button primary" data-open-table="">+ ${tr('Add')}</button>`)}
      </form>
      <div data-table-rows></div>
    </section>
  </div>`;
}

/**
 * The search can't miss, because `typeOf` returns nothing but keys of `types`.
 */
const kindOf = (row: Pick<Table, 'table_type' | 'capacity'>) => types.find(({ key }) => key === typeOf(row))!;

/**
 * Shared by the live list and by `rowsMarkup`, so both show the same columns.
 */
function tableOptions(areas: readonly TableGroup[], { tr = asItIs, canUpdate }: Options): TableOptions<Table> {
  // The table's area id is turned into a number first, so '4' finds area 4 as well. An id that
  // matches no area gives undefined, and the cell then says 'No area'.
  const areaOf = ({ table_group_id }: Table) => areas.find(({ id }) => id === Number(table_group_id))?.name;
  return {
    tr,
    id: ({ id }) => id,
    empty: html`<p class="quiet">${tr('No tables match these filters.')}</p>`,
    columns: [
      {
        title: tr('Table name'),
        // The rest of the row still carries `table_type` and `capacity`, which is what `kindOf`
        // needs. Without the right to update, the button stays and is worded as details.
        cell: ({ id, name, ...row }) =>
          html`<button type="button" class="name-button" data-open-table="${id}" aria-label="${tr(canUpdate ? 'Edit table' : 'Table details')}: ${name}">${raw(icon(kindOf(row).shape))}<strong>${name}</strong></button>`,
        isName: true,
      },
      { title: tr('Code'), cell: ({ code }) => html`${code}`, isName: true },
      { title: tr('Type'), cell: row => html`${tr(kindOf(row).label)}` },
      {
        title: tr('Area'),
        cell: row => {
          const area = areaOf(row);
          return area
            ? html`<span data-no-translate>${area}</span>`
            : html`<span class="quiet">${tr('No area')}</span>`;
        },
      },
      { title: tr('Pax'), cell: ({ capacity }) => html`${capacity || 1}`, figure: true },
    ],
    actions: ({ id, name }) =>
      html`<button type="button" data-open-table="${id}" aria-label="${tr(canUpdate ? 'Edit' : 'Table details')}: ${name}">${tr(canUpdate ? 'Edit' : 'Details')}</button>`,
  };
}

/**
 * Gives the markup of the rows it is handed, in the same columns as the page. It applies no
 * filter, so a caller that wants one runs `filtered` first.
 */
export function rowsMarkup(rows: readonly Table[], areas: readonly TableGroup[], options: Options): Markup {
  return tableMarkup(rows, tableOptions(areas, options));
}

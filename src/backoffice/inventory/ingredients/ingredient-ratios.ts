/*
 * Draws the table of items that have a recipe, each with a short text of what it uses, next to a
 * category rail, a search and an export. Five lists are fetched together, joined into rows once,
 * and bundled into a catalog that the ratio dialog works from. After that, the rail and the search
 * only choose among the finished rows. The table and the export share the rows chosen last.
 */
import { categoryTreeRows } from '../../../shared/catalog/category-tree';
import { draw, html, raw } from '../../../shared/page/html';
import type { Item } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import { downloadCsv } from '../../../shared/screen/csv';
import { dataTable } from '../../../shared/screen/data-table';
import { drawFilterRail } from '../../../shared/screen/filter-rail';
import { isInCategory } from '../../../shared/stock/item-library';
import { keepFilters } from '../../../shared/stock/kept-filters';
import { pictured, toolbar, typedIn } from './ingredient-library';
import { openRatio } from './ratio-dialog';
import { type RatioCatalog, recipeSummary } from './ratio-records';
import { guarded, holds, itemCategory, PATH, type Workspace } from './workspace';

/**
 * The ratio text is worked out once per drawing, so the table and the exported file show the same
 * words.
 */
interface RatioRow {
  item: Item;
  ratio: string;
}

/** The items that use up ingredients, and how much of each. */
export async function drawRatios(workspace: Workspace, force: boolean): Promise<void> {
  const { page, host } = workspace;
  const { tr, can, resource, api, state } = page;
  // Noted before the requests start, so that the check after them can tell whether the person is
  // still on this page.
  const isHere = page.notePage();
  // The requests run side by side, and the names on the left must keep their order. If one fails,
  // the whole call rejects before anything is drawn.
  const [items, categories, variants, options, summary] = await Promise.all([
    resource('items', force),
    resource('categories', force),
    resource('variants', force),
    resource('options', force, 'picker=1'),
    api<ReplyTo<'GET /api/ingredient-workspace/recipes'>>(`${PATH}/recipes?store_id=${state.storeId}`),
  ]);
  if (!isHere()) return;
  const catalog: RatioCatalog = { items, categories, variants, options, summary };
  // An item whose summary is empty gives no row: of items 1 and 2, where only item 1 has a recipe,
  // one row is left. The other items get their first recipe through the Add button.
  const all = items.flatMap((item): RatioRow[] => {
    const ratio = recipeSummary(workspace, summary, Number(item.id));
    return ratio ? [{ item, ratio }] : [];
  });
  const kept = keepFilters(host, tr('Ingredient ratio'));
  let chosen = kept.chosen(categories);
  let visible = all;

  draw(
    host,
    html`${raw(
      toolbar(
        workspace,
        'Ingredient ratio',
        html`<button type="button" class="button" data-export>${tr('Export')}</button>
          ${raw(can('items', 'update') && html`<button type="button" class="button primary" data-add>+ ${tr('Add')}</button>`)}`,
      ),
    )}
      <div class="list-layout with-rail">
        <div data-rail-host></div>
        <section class="card list-card"><div class="list-table"></div></section>
      </div>`,
  );
  // Without an id the dialog starts with no item chosen, which is what the Add button needs.
  const open = (id?: number) => guarded(workspace, openRatio(workspace, catalog, id));
  const table = dataTable<RatioRow>(host.querySelector<HTMLElement>('.list-table')!, {
    tr,
    id: ({ item }) => item.id,
    empty: html`<p class="empty">${tr('No matching records.')}</p>`,
    open: ({ item }) => open(Number(item.id)),
    columns: [
      { title: tr('Name'), cell: ({ item }) => pictured(item.image_url, item.name, item.bilingual_name), isName: true },
      { title: tr('Code'), cell: ({ item }) => html`${item.sku}`, isName: true },
      {
        title: tr('Category'),
        cell: ({ item }) => html`${itemCategory(workspace, categories, item.category_id)}`,
        isName: true,
      },
      { title: tr('Ratio'), className: 'ratio-text', cell: ({ ratio }) => html`${ratio}` },
    ],
  });
  const showRows = () => {
    const [name, code] = typedIn(host);
    // Filters from the full list each time, so clearing a search brings rows back.
    visible = all.filter(
      ({ item }) =>
        holds(item.name, name) && holds(item.sku, code) && isInCategory(categories, item.category_id, chosen),
    );
    table.show(visible);
  };
  const rail = host.querySelector<HTMLElement>('[data-rail-host]')!;
  // Lists the categories in the order of their tree, with the depth of each one. Unlike the rail
  // of the ingredient library, this one has no badges and no buttons to add or edit.
  const showRail = () => {
    const entries = [
      { value: 'all', name: tr('All') },
      ...categoryTreeRows(categories).map(({ id, name, _depth }) => ({
        value: String(id),
        name,
        depth: _depth,
        isName: true,
      })),
      { value: 'uncategorised', name: tr('Uncategorised') },
    ];
    drawFilterRail(rail, { tr, label: tr('Filter by category'), heading: tr('Category'), entries, chosen });
  };
  // The listener belongs to the rail host, which stays while its entries are redrawn. The choice
  // is set first, because both calls below read it.
  rail.addEventListener('click', ({ target }) => {
    const entry = (target as Element).closest<HTMLElement>('[data-rail]');
    if (!entry) return;
    chosen = entry.dataset['rail']!;
    showRail();
    showRows();
  });
  host.querySelector('.list-filters')!.addEventListener('input', showRows);
  host.querySelector('[data-add]')?.addEventListener('click', () => open());
  // The rows are read at the moment of the click, so the file holds what the filters have left.
  host
    .querySelector('[data-export]')!
    .addEventListener('click', () =>
      downloadCsv('ingredient-ratios.csv', [
        ['Name', 'Code', 'Category', 'Ratio'],
        ...visible.map(({ item, ratio }) => [
          ...[item.name, item.sku, itemCategory(workspace, categories, item.category_id), ratio],
        ]),
      ]),
    );
  // Runs before the first showRows, which takes the search from the fields.
  kept.putBack();
  showRail();
  showRows();
}

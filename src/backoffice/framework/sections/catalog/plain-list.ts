/*
 * Builds the table of one catalog tab and answers a function that redraws it and returns how many
 * records pass the filter. Each call searches, narrows by the filter, cuts out the open page for
 * items, and touches the table only if the rows differ from those shown. Between calls it keeps
 * the searched array and the shown rows, while the ticks live in the shared state and outlast the
 * screen.
 */
import { draw, type Markup } from '../../../../shared/page/html';
import { dataTable, type TableOptions } from '../../../../shared/screen/data-table';
import { pageOf, pager, rowsOf } from '../../../../shared/screen/pager';
import { rowSearch } from '../../../../shared/screen/row-search';
import { $ } from '../../../../shell/dom';
import { can } from '../../../../shell/permissions';
import { state } from '../../../../shell/state';
import { catalogTerms } from '../../../../shell/texts/business-texts';
import { tr } from '../../../../shell/texts/language';
import { number } from '../../../../shell/texts/money-text';
import { renderResourceTable, resourceTable } from '../../lists/resource-table';
import { empty } from '../../page-helpers';
import { bindCatalogBatchControls } from './batch-tools';
import { catalogBatchActions } from './catalog-batch';
import { narrowed, pageSize } from './catalog-filter';
import type { CatalogRow } from './catalog-reads';
import type { RowsDrawer } from './catalog-rows';
import type { CatalogScreen } from './catalog-screen';
import { saveCatalogOrder } from './order-saving';
import { openCatalogCombo, openCatalogItem } from './record-opening';

/** A table of the records; that of items has pages, and rows to tick. */
export function plainList(screen: CatalogScreen): RowsDrawer {
  const { tab, filter, categories, choices, tableHost } = screen;
  const options = resourceTable(tab, { categories, choices }) as unknown as TableOptions<CatalogRow> | undefined;
  // Without table options for the tab, the host is drawn once and later refreshes only count the
  // rows.
  if (!options) {
    draw(tableHost, renderResourceTable(tab, []));
    return () => screen.rows.length;
  }

  const isItems = tab === 'items';
  const hasBatch = isItems && catalogBatchActions().length > 0;
  const followTicks = hasBatch ? bindCatalogBatchControls($('.list-bar', screen.host)!, categories) : () => undefined;
  const table = dataTable<CatalogRow>(tableHost, {
    ...options,
    className: `catalog-${tab}`,
    ...(hasBatch && {
      ticks: {
        chosen: state.catalogSelectedItemIds,
        label: ({ name }) => `${tr('Select')} ${name}`,
        all: tr('Select all visible items'),
        changed: followTicks,
      },
    }),
    ...((isItems || tab === 'combos') &&
      can('items', 'update') && { open: ({ id }) => void (isItems ? openCatalogItem(id) : openCatalogCombo(id)) }),
  });

  // False for tabs other than items, which then show all passing rows at once.
  const openPage = isItems && pagesOf(screen);
  // A row is searched by its JSON text, so a term can match in any of its fields.
  const search = rowSearch<CatalogRow>(row => JSON.stringify(row));
  let searched: readonly CatalogRow[] | null = null;
  let shown: readonly CatalogRow[] = [];
  return () => {
    // Compares the arrays themselves: whoever changes the rows must set a new array, as one
    // changed in place would go unnoticed here.
    if (searched !== screen.rows) {
      searched = screen.rows;
      search.begin(searched);
      if (isItems) dropLostTicks(searched);
    }
    const passing = narrowed(search.find(filter.query.trim().toLowerCase()), filter, categories);
    const rows = openPage ? openPage(passing, screen.isSaving) : passing;
    // One more letter often leaves the same rows.
    const isShown = rows.length === shown.length && rows.every((row, place) => row === shown[place]);
    // An empty result is passed on each time: shown starts out empty too, and the message depends
    // on whether a filter is set.
    if (!rows.length || !isShown) table.show(rows, isNarrowed(screen) ? nothingFound(screen) : undefined);
    shown = rows;
    // Also needed when the table was left as it is, since ticks may have been dropped above.
    followTicks();
    // Bound anew on each refresh, so that dragging follows isSaving and works on the rows now
    // shown.
    if (isItems || tab === 'combos')
      globalThis.NalvoCatalogOrder?.bind({
        container: tableHost,
        disabled: screen.isSaving,
        onReorder: (ids, movedId) => saveCatalogOrder(screen, ids, movedId),
      });
    // Counts the rows of all pages, not just the open one: with 45 passing and 20 on the page, it
    // answers 45.
    return passing.length;
  };
}

/** Items that are gone can't be changed with the others. */
function dropLostTicks(rows: readonly CatalogRow[]): void {
  // Emptied in place, because the table was given this very set; a new one would leave the two
  // apart.
  const chosen = state.catalogSelectedItemIds;
  if (!chosen.size) return;
  const ids = new Set(rows.map(({ id }) => id));
  // A Set allows the entry at hand to be deleted while it is walked through.
  for (const id of chosen) if (!ids.has(id)) chosen.delete(id);
}

/** Answers the rows of the open page, and keeps the pager below them as it should be. */
function pagesOf({ filter, host }: CatalogScreen): (passing: readonly CatalogRow[], disabled: boolean) => CatalogRow[] {
  const texts = { label: tr('Item pages'), unit: tr('items') };
  let drawn = '';
  return (passing, disabled) => {
    const page = pageOf(passing.length, filter.page ?? 1, pageSize(filter));
    // Written back, so that the filter holds the page that is shown when a search has left fewer
    // pages than before.
    filter.page = page.page;
    const markup = pager(tr, page, { ...texts, disabled, number });
    // Markup that is the same isn't drawn again, which keeps the pager's buttons in place while
    // someone types.
    if (markup !== drawn) draw($('[data-pages]', host)!, markup);
    drawn = markup;
    return rowsOf(passing, page);
  };
}

function isNarrowed({ filter: { query, category, code } }: CatalogScreen): boolean {
  // Page and page size don't count, as they hide no record from the search.
  return !!(query || category || code);
}

function nothingFound({ tab }: CatalogScreen): Markup {
  // Items and combos can be narrowed by category, so their text names it; other tabs get the
  // general one.
  const title = ({ items: catalogTerms().empty, combos: 'No matching combos' } as Partial<Record<string, string>>)[tab];
  return title
    ? empty(tr(title), tr('Try another category or search.'))
    : empty(tr('Nothing found'), tr('Try another search.'));
}

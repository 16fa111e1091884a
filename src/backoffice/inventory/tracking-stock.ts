/*
 * Draws the stock page of an outlet: a searchable table of what is counted, a rail of categories,
 * the totals and a link to the report. Items are first spread into entries, one for each stock
 * that is tracked, and everything on the page is worked out from that list. Search and rail change
 * one shared filter object kept in `state`, and `applyFilters` then brings the table, the count
 * and the report link into line with it.
 */
import { categoryBranchIds, categoryPathLabel, categoryTreeRows } from '../../shared/catalog/category-tree';
import { itemInitials } from '../../shared/catalog/item-names';
import { isOff } from '../../shared/flags';
import { draw, html, type Markup, raw } from '../../shared/page/html';
import type { Category } from '../../shared/records';
import { type Column, dataTable } from '../../shared/screen/data-table';
import { drawFilterRail } from '../../shared/screen/filter-rail';
import { rowSearch } from '../../shared/screen/row-search';
import { stockCost } from '../../shared/stock/goods-cost';
import { type StockChoice, type StockItemRow, withMissing } from '../../shared/stock/stock-items';
import { $ } from '../../shell/dom';
import { notePage } from '../../shell/late-replies';
import { can } from '../../shell/permissions';
import { beginCacheGeneration, resource } from '../../shell/request/request-cache';
import { services } from '../../shell/services';
import { state } from '../../shell/state';
import type { StockFilters } from '../../shell/state-fields';
import { tr } from '../../shell/texts/language';
import { idr, number, stockNumber } from '../../shell/texts/money-text';
import { framework } from '../../subsystems';

/** An item, or one of its sizes or variants, with a stock of its own. */
interface StockEntry {
  /**
   * The kind and the row's id, such as `option-5`, because an item, a size and a variant may share
   * a number.
   */
  id: string;
  item: StockItemRow;
  /**
   * The record that stock, threshold and codes are read from: the item itself, or the same object
   * as `choice`.
   */
  row: StockItemRow | StockChoice;
  /** The size or variant. */
  choice: StockChoice | null;
  isLow: boolean;
  category: string;
}

/** What the outlet has of the goods that it counts one by one. */
export async function renderTrackingStock(force = false): Promise<void> {
  // Noted before the reads begin, so that a late reply can be told from one that is still wanted.
  const isHere = notePage();
  // Without the right to read categories none are requested, and the list is made up from the
  // items alone.
  const [items, known] = await Promise.all([
    framework.directStockItems(force),
    can('categories', 'read') ? resource('categories', force) : [],
  ]);
  // Drawing after the person has moved on would overwrite the page they are on now.
  if (!isHere()) return;
  const categories = withMissing(known, items, tr('Uncategorised'));
  const entries = trackingStockEntries(items, categories);
  // Needs the completed categories, because a remembered one that is not among them is dropped.
  const filters = filtersOfOutlet(categories);
  // Counted over all entries and not the filtered ones, so the badge and the total hold still
  // while somebody searches.
  const lowCount = entries.filter(({ isLow }) => isLow).length;
  const host = $('#main-content')!;
  // The page must be drawn before the table, the rail and the listeners look for their places in
  // it.
  draw(host, pageMarkup(filters, { value: stockValue(entries), lowCount }));

  const search = rowSearch<StockEntry>(searchText);
  const table = dataTable<StockEntry>($('.list-table', host)!, {
    tr,
    className: 'goods-stock',
    columns: columns(),
    id: ({ id }) => id,
    empty: framework.empty(tr('No stock items match these filters.'), tr('Try another category or search.')),
    row: ({ isLow }) => (isLow ? html`class="low"` : null),
  });
  // Drawn again after each press, because the pressed and chosen marks are fixed at the time of
  // drawing.
  const showRail = () =>
    drawFilterRail($('[data-rail-host]', host)!, {
      tr,
      label: tr('Filter by category'),
      heading: tr('Category'),
      chosen: filters.category || 'all',
      entries: [
        { value: 'warning', name: tr('Item warning'), badge: lowCount, isPressed: filters.warning },
        { value: 'all', name: tr('All') },
        ...categoryTreeRows(categories).map(({ id, name, name_zh, _depth }) => ({
          value: String(id),
          name,
          note: name_zh,
          depth: _depth,
          isName: true,
        })),
        { value: 'uncategorised', name: tr('Uncategorised') },
      ],
    });
  // The rows the table holds now. As null it differs from any result, so the first run fills the
  // table even when nothing matches.
  let drawn: readonly StockEntry[] | null = null;
  const applyFilters = () => {
    const branch = categoryBranchIds(categories, filters.category);
    // A category id that is null, missing or 0 counts as uncategorised, since `Number` makes 0 or
    // NaN of it.
    const isIn = ({ item }: StockEntry) =>
      filters.category === 'uncategorised' ? !Number(item.category_id) : branch.has(Number(item.category_id));
    // The filters add up: with the warning on and a category chosen, an entry must be low, lie in
    // that category and match the search.
    const shown = search
      .find(filters.query.trim().toLowerCase())
      .filter(entry => (!filters.warning || entry.isLow) && (!filters.category || isIn(entry)));
    // Another letter often leaves the same rows.
    if (shown.length !== drawn?.length || shown.some((entry, place) => entry !== drawn![place])) table.show(shown);
    drawn = shown;
    $('[data-count]', host)!.textContent = `${number(shown.length)} / ${number(entries.length)} ${tr('records')}`;
    // Rewritten on each run, so that a download asks for the same filters as the screen shows.
    $<HTMLAnchorElement>('[data-report]', host)!.href = reportAddress(filters);
  };

  $<HTMLInputElement>('[data-stock-search]', host)!.addEventListener('input', ({ target }) => {
    filters.query = (target as HTMLInputElement).value;
    applyFilters();
  });
  // Listens on the host and not on the buttons, which `showRail` replaces.
  $('[data-rail-host]', host)!.addEventListener('click', ({ target }) => {
    const value = (target as Element).closest<HTMLElement>('[data-rail]')?.dataset['rail'];
    if (!value) return;
    // The warning is a switch beside the category: pressing it keeps the category, and choosing a
    // category keeps the warning. Only `all` clears both.
    if (value === 'warning') filters.warning = !filters.warning;
    else filters.category = value === 'all' ? '' : value;
    if (value === 'all') filters.warning = false;
    showRail();
    applyFilters();
  });
  // The button is missing for those who may not upload, and then there is nothing to listen to.
  $('[data-stock-batch]', host)?.addEventListener('click', () =>
    globalThis.NalvoItemStockBatch?.open({ ...services, refresh: readAnew }),
  );
  // The search needs its entries before `applyFilters` asks it for matches.
  search.begin(entries);
  showRail();
  applyFilters();
}

async function readAnew(): Promise<void> {
  // Comes before the drawing, so that the page's reads fall into the new generation of the cache.
  beginCacheGeneration();
  await framework.renderClassic(true);
}

/** One for each thing that is counted, item by item. */
function trackingStockEntries(items: readonly StockItemRow[], categories: readonly Category[]): StockEntry[] {
  // An item can yield no entry or several. One that requires a selection and has three sizes, two
  // of them tracked, gives two entries and none for itself.
  return items.flatMap(item => {
    const path = item.category_id ? categoryPathLabel(categories, item.category_id) : '';
    // The full path is preferred; an item whose category has no path falls back on the name it
    // carries itself.
    const category = path || item.category_name || tr('Uncategorised');
    const entry = (kind: string, row: StockEntry['row'], choice: StockChoice | null): StockEntry => {
      // For the item's own entry `option` is left out altogether, as spreading null adds nothing.
      const isLow = framework.trackingStockIsLow({ item, row, ...(choice && { option: choice }) });
      return { id: `${kind}-${row.id}`, item, row, choice, isLow, category };
    };
    const tracked = (rows: readonly StockChoice[] = []) => rows.filter(row => row.stock_tracking_enabled);
    return [
      ...(item.stock_tracking_enabled && !item.option_selection_required ? [entry('item', item, null)] : []),
      ...tracked(item.options).map(row => entry('option', row, row)),
      ...tracked(item.variants).map(row => entry('variant', row, row)),
    ];
  });
}

const costOf = ({ item, choice }: StockEntry) => stockCost(item, choice);

function stockValue(entries: readonly StockEntry[]): number {
  // A stock below zero lowers the value: 10 at 2,000 and -3 at 1,000 make 17,000. An unknown stock
  // counts as 0.
  return entries.reduce((sum, entry) => sum + Number(entry.row.stock_quantity ?? 0) * costOf(entry), 0);
}

/** They stay as they were for as long as the outlet does. */
function filtersOfOutlet(categories: readonly Category[]): StockFilters {
  // Another outlet, or a first visit, starts with empty filters. Otherwise the same object is
  // handed out again, so changes made to it outlast a redraw.
  if (state.trackingStockFilters?.storeId !== state.storeId)
    state.trackingStockFilters = { storeId: state.storeId, query: '', category: '', warning: false };
  const filters = state.trackingStockFilters!;
  // A category that has since gone would leave the table empty with nothing chosen in the rail, so
  // it is cleared.
  const isKnown = filters.category === 'uncategorised' || categories.some(({ id }) => String(id) === filters.category);
  if (!isKnown) filters.category = '';
  return filters;
}

function searchText({ item, row, choice, category }: StockEntry): string {
  // The codes of both the choice and its item are included, so a size is also found by the code of
  // its item.
  const texts = [item.name, item.bilingual_name, item.name_zh, choice?.name, row.sku, row.barcode, item.sku, category];
  return texts.filter(Boolean).join(' ');
}

function reportAddress({ query, category, warning }: StockFilters): string {
  const asked = { store_id: String(state.storeId), query, category, warning: warning ? '1' : '0' };
  return `/api/item-stock/report.xlsx?${new URLSearchParams(asked)}`;
}

function pageMarkup(filters: StockFilters, { value, lowCount }: { value: number; lowCount: number }): Markup {
  const total = (label: string, text: string) => html`<div><dt>${tr(label)}</dt><dd>${text}</dd></div>`;
  // Uploading takes both rights, to create and to update.
  const mayUpload = can('inventory', 'create') && can('inventory', 'update');
  const label = tr('Search item or code');
  return html`${raw(
    framework.pageHead(
      '',
      tr('Item stock'),
      tr('Inventory balances by item, size or variant. Manage products separately in the item catalogue.'),
      html`${raw(mayUpload && html`<button type="button" class="button" data-stock-batch>${tr('Upload')}</button>`)}<a class="button" data-report download>${tr('Download')}</a>`,
    ),
  )}
    <div class="list-filters stock-toolbar" role="search">
      <label class="field search"><input type="search" data-stock-search value="${filters.query}" placeholder="${tr('Item name / code')}" aria-label="${label}" autocomplete="off"></label>
      <dl class="stock-totals">${raw(total('Stock value', idr(value)))}${raw(total('Low stock', number(lowCount)))}</dl>
      <span class="quiet count" data-count role="status"></span>
    </div>
    <div class="list-layout with-rail">
      <div data-rail-host></div>
      <section class="card list-card"><div class="list-table sideways"></div></section>
    </div>
    <p class="quiet">${tr('Only inventory-enabled records are shown.')}</p>`;
}

function columns(): Column<StockEntry>[] {
  const pictureOf = ({ image_url, name }: StockItemRow) =>
    image_url ? html`<img src="${image_url}" alt="" loading="lazy">` : html`${itemInitials(name)}`;
  const warned = (text: string, isWarned: boolean) =>
    html`<span${raw(isWarned && html` class="warning"`)}>${text}</span>`;
  return [
    {
      title: tr('Item'),
      isName: true,
      cell: ({ item }) =>
        html`<span class="person"><span class="thumb">${raw(pictureOf(item))}</span><span><strong>${item.name}</strong><small>${item.bilingual_name || item.name_zh}</small></span></span>`,
    },
    { title: tr('Code'), isName: true, cell: ({ item, row }) => html`${row.sku || item.sku || row.barcode || '—'}` },
    { title: tr('Size'), isName: true, cell: ({ choice }) => html`${choice?.name ?? '—'}` },
    { title: tr('Unit'), isName: true, cell: ({ item }) => html`${item.stock_unit || 'pcs'}` },
    { title: tr('Category'), isName: true, cell: ({ category }) => html`${category}` },
    { title: tr('Cost'), figure: true, cell: entry => html`${costOf(entry) ? idr(costOf(entry)) : '—'}` },
    {
      title: tr('Remaining inventory'),
      figure: true,
      // Only a stock below zero is marked here; exactly 0 is not. Low stock is marked in the next
      // column.
      cell: ({ row }) => warned(stockNumber(row.stock_quantity), Number(row.stock_quantity) < 0),
    },
    {
      title: tr('Inventory warning'),
      figure: true,
      // With the warning off a dash stands in place of the threshold, even if one is set.
      cell: ({ row, isLow }) =>
        isOff(row.inventory_warning_enabled) ? html`—` : warned(stockNumber(row.low_stock_threshold), isLow),
    },
  ];
}

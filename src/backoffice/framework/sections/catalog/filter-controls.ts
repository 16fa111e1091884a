/*
 * Ties the filter bar, the category rail and the pager to the filter of one catalog screen. A
 * press or an entry changes the filter object in place and then calls the screen's refresh;
 * refresh in turn calls followFilter, which writes the filter back into the selects, the rail, the
 * order status and the download link. Listeners are bound once per screen, while followFilter runs
 * on each refresh.
 */
import { $ } from '../../../../shell/dom';
import { language } from '../../../../shell/texts/language';
import { openSectionTab } from '../../section-tabs';
import { filterOf, pageSize, rememberPageSize } from './catalog-filter';
import { inventoryScope } from './catalog-reads';
import { chooseGroup } from './catalog-rows';
import type { CatalogScreen } from './catalog-screen';
import { markRailCategory } from './category-rail';
import { chooseInventoryScope } from './inventory-scope';

type Field = HTMLInputElement | HTMLSelectElement;

/** What each field of the bar does to the filter. */
const CHANGES: Record<string, (screen: CatalogScreen, value: string) => void> = {
  // Back to page 1, since the page that was open may not exist among fewer rows.
  query: ({ filter }, query) => Object.assign(filter, { query, page: 1 }),
  code: ({ filter }, code) => Object.assign(filter, { code }),
  category: ({ filter }, category) => Object.assign(filter, { category, page: 1 }),
  variantGroup: chooseGroup,
  // Besides this screen's filter, the size is handed on to be remembered.
  pageSize({ filter }, value) {
    Object.assign(filter, { pageSize: Number(value), page: 1 });
    rememberPageSize(Number(value));
  },
};

/** Each change shows at once what is left. */
export function bindFilter(screen: CatalogScreen): void {
  const { host, filter, tableHost } = screen;
  const change = (name: string, value: string) => {
    CHANGES[name]!(screen, value);
    screen.refresh();
  };
  const bar = $('.list-filters', host)!;
  for (const field of bar.querySelectorAll<Field>('input[data-filter]'))
    field.value = filter[field.dataset['filter'] as 'query' | 'code'] ?? '';
  bar.addEventListener('submit', event => event.preventDefault());
  // One listener serves all fields of the bar. The inventory scope isn't part of the filter, so it
  // goes its own way and ends in a new route instead of a refresh.
  bar.addEventListener('input', ({ target }) => {
    const field = target as Field;
    const name = field.dataset['filter']!;
    if (name === 'inventoryScope') void chooseInventoryScope(field.value as 'store' | 'company');
    else change(name, field.value);
  });
  $('.library-rail', host)?.addEventListener('click', ({ target }) => {
    const value = (target as Element).closest<HTMLElement>('[data-rail-category]')?.dataset['railCategory'];
    // The button for all categories has an empty value, so only undefined means that the press
    // missed a button.
    if (value !== undefined) change('category', value);
  });
  $('[data-pages]', host)?.addEventListener('click', ({ target }) => {
    const page = (target as Element).closest<HTMLElement>('[data-page]')?.dataset['page'];
    if (!page) return;
    filter.page = Number(page);
    screen.refresh();
    tableHost.scrollIntoView({ block: 'start' });
  });
  $('[data-view-recommended]', host)?.addEventListener('click', () => {
    // Set before the tab is opened, so that the items are drawn with it. The filter of this screen
    // may belong to another tab and stays as it is.
    Object.assign(filterOf('items'), { category: 'recommended', page: 1 });
    openSectionTab('catalog', 'items');
  });
}

/** Whatever else changes the filter, its fields show it. */
export function followFilter({ tab, storeId, filter, host, isSaving, orderStatus }: CatalogScreen): void {
  const chosen = { ...filter, pageSize: pageSize(filter), inventoryScope: inventoryScope() };
  // Selects only: text fields are filled once in bindFilter and are left alone while someone
  // types.
  for (const field of host.querySelectorAll<HTMLSelectElement>('select[data-filter]')) {
    const value = String(chosen[field.dataset['filter'] as keyof typeof chosen] ?? '');
    if (field.value !== value) field.value = value;
  }
  // Another page size would change which rows can be dragged while their order is still being
  // saved.
  const size = $<HTMLSelectElement>('[data-filter="pageSize"]', host);
  if (size) size.disabled = isSaving;
  markRailCategory(host, filter.category);
  const status = $('[data-order-status]', host);
  if (status) status.textContent = orderStatus;

  const hasCategories = tab === 'items' || tab === 'toppings';
  const query = new URLSearchParams({
    store_id: String(storeId),
    lang: language(),
    q: filter.query,
    category: hasCategories ? filter.category : '',
    ...(tab === 'variants' && { group_id: filter.variantGroup ?? '' }),
  });
  // Set anew on each refresh, so that the download asks for the search and category now chosen.
  $('[data-catalog-download]', host)?.setAttribute('href', `/api/resources/${tab}/export?${query}`);
}

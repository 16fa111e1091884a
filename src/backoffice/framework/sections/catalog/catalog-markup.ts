import { html, type Markup, raw } from '../../../../shared/page/html';
import { can } from '../../../../shell/permissions';
import { language, tr } from '../../../../shell/texts/language';
import { catalogBatchToolbar } from './batch-tools';
import { catalogHead, filterBar } from './catalog-bar';
import { catalogBatchActions } from './catalog-batch';
import type { CatalogRecords } from './catalog-reads';
import { type CatalogTab, catalogLists } from './catalog-tabs';
import { catalogCategoryRail } from './category-rail';

/** The whole page, but for the rows. */
export function catalogMarkup(tab: CatalogTab, records: CatalogRecords): Markup {
  const rail = railOf(tab, records);
  return html`${raw(catalogHead(tab))}
    ${raw(filterBar(tab, records))}
    ${raw(tab === 'categories' && builtInCategory())}
    ${raw(tab === 'fees' && globalThis.NalvoFeeEditor?.guide?.(language()))}
    <div class="list-layout${!!rail && ' with-rail'}">
      ${raw(rail)}
      <section class="card list-card">
        ${raw(listBar(tab, records))}
        <div class="list-table"></div>
        ${raw(tab === 'items' && html`<div data-pages></div>`)}
      </section>
    </div>`;
}

function railOf(tab: CatalogTab, { categories }: CatalogRecords): Markup | false {
  if (tab === 'items' || tab === 'combos') return catalogCategoryRail(categories);
  return (tab === 'variants' || tab === 'toppings') && html`<div class="modifier-rail" data-rail></div>`;
}

/** What acts on the rows, and how they are put in order. It keeps its place when nothing is ticked. */
function listBar(tab: CatalogTab, { rows }: CatalogRecords): Markup | false {
  const { right, order } = catalogLists[tab];
  const hasBatch = tab === 'items' && catalogBatchActions().length > 0;
  // What items share has a place on each of them, and no handle here.
  const hasHandles = rows.length > 0 && !rows.some(row => row.shared_variant_id);
  const isOrdered = !!order && hasHandles && can(right, 'update');
  const help =
    isOrdered &&
    html`<p class="order-help quiet">${tr(order.help)} <strong data-order-status role="status"></strong></p>`;
  return (
    (hasBatch || isOrdered) && html`<div class="list-bar">${raw(hasBatch && catalogBatchToolbar())}${raw(help)}</div>`
  );
}

/** Items are marked for it in their own form. */
function builtInCategory(): Markup {
  return html`<section class="card built-in-category">
    <div>
      <p class="eyebrow">${tr('Built-in category')}</p>
      <h2>★ ${tr('Recommended')}</h2>
      <p class="quiet">${tr('Items keep their main category and can also appear here in POS and the online store.')}</p>
    </div>
    <button type="button" class="button" data-view-recommended>${tr('View recommended items')}</button>
  </section>`;
}

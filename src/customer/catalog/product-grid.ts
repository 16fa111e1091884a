/*
 * Decides which products the guest sees in the menu's grid, and in what order. All of it starts in
 * productRows, which brings the parts around the grid up to date, joins items and combos, drops
 * what can't be ordered now, narrows the rest by search or category, sorts it and hands keyed
 * cards to showProducts. The menu, the category and the order method come from the shared state,
 * so a change there shows after the next call.
 */
import { categoryBranchIds } from '../../shared/catalog/category-tree';
import { menuAccessOf } from '../../shared/catalog/menu-access';
import { html, type Markup, nodesOf, raw } from '../../shared/page/html';
import type { Channel, PublicItem } from '../../shared/records';
import { searchable } from '../../shared/texts/word-match';
import { compareNames } from '../frame/language';
import { state } from '../frame/menu-state';
import { availableOrderChannels, isServed, onlineOrderChannel } from '../frame/order-channels';
import { renderCustomerOrderIndicator } from '../frame/order-indicator';
import { catalogTerms } from './catalog-texts';
import { type ProductRow, productCard } from './product-card';
import { channelPromotions, renderPromotionShelf } from './promotion-shelf';
import { showProducts } from './shown-products';

const CHANNEL_NAMES: Record<Channel, string> = { delivery: 'Delivery', pickup: 'Pickup', dine_in: 'Dine in' };

/** Shows the products that the guest can order now, by the search text or else by the chosen category. */
export function productRows(query = searchText()): void {
  // These three run before the check for a menu, so they are also brought up to date while there
  // is none.
  renderCustomerOrderIndicator();
  renderChannelChoice();
  renderPromotionShelf();
  const { data } = state;
  if (!data) return;
  const offered = offeredProducts();
  // Kept apart from what is offered: an empty result may come from the search, and only an empty
  // offer means that the table group has no menu.
  const rows = shownProducts(offered, searchable(query));
  if (!rows.length) {
    showProducts([['empty', () => emptyState(!!data.table_group && !offered.length)]], '');
    return;
  }
  const context = {
    categoryNames: new Map(data.categories.map(({ id, name }) => [id, name])),
    promotions: channelPromotions(),
  };
  // The kind is part of the key because an item and a combo may have the same id, such as item-1
  // and combo-1. The second argument names the view: another category, order method or query
  // begins at the first cards again, while new menu data alone doesn't.
  showProducts(
    rows.map(row => [`${row.kind}-${row.id}`, () => productCard(row, context)]),
    JSON.stringify([state.category, state.orderChannel, query]),
  );
}

/** What is sold only inside combos has no card of its own. */
export function canOrderItemSeparately(item: PublicItem): boolean {
  // Only an exact true hides an item; without the field it keeps its card.
  return menuAccessOf(item).combo_only !== true;
}

function offeredProducts(): ProductRow[] {
  const { items = [], combos = [] } = state.data ?? {};
  return [
    ...items.filter(canOrderItemSeparately).map(item => ({ kind: 'item' as const, ...item })),
    ...combos.map(combo => ({ kind: 'combo' as const, ...combo })),
  ].filter(isServed);
}

/** A search goes through all categories. */
function shownProducts(offered: ProductRow[], needle: string): ProductRow[] {
  const { category, data } = state;
  // Words such as "recommended" become NaN and an empty category 0, so neither has a branch. The
  // menu is there, as productRows returns early without one.
  const branch = Number(category) ? categoryBranchIds(data!.categories, category) : null;
  const isShown = (row: ProductRow): boolean => {
    if (needle) return searchable(row.name).includes(needle);
    if (category === 'recommended') return !!row.is_recommended;
    return !branch || branch.has(Number(row.category_id));
  };
  // Recommended rows come first: for a plain a and a recommended b the difference is 1, which puts
  // b ahead. Equal ones give 0 and go by name.
  return offered
    .filter(isShown)
    .sort((a, b) => Number(!!b.is_recommended) - Number(!!a.is_recommended) || compareNames(a.name, b.name));
}

function emptyState(isTableWithoutMenu: boolean): Markup {
  const hint = isTableWithoutMenu
    ? 'No items are assigned to this table group yet.'
    : 'Try another category or search.';
  return html`<div class="empty"><strong>${catalogTerms().empty}</strong><p>${hint}</p></div>`;
}

function renderChannelChoice(): void {
  const offered = availableOrderChannels();
  const current = onlineOrderChannel();
  const shown = document.getElementById('guest-order-channel');
  // Without a way yet, the tray asks for it.
  const isNeeded = offered.length > 1 && !!current && !state.addToOrder;
  const select = shown?.querySelector('select');
  // The list may be open under a finger.
  if (isNeeded && select?.options.length === offered.length) {
    // Setting the value from code fires no change event, so this doesn't start productRows again.
    select.value = current;
    return;
  }
  shown?.remove();
  if (!isNeeded) return;
  const options = offered.map(
    channel => html`<option value="${channel}"${channel === current && ' selected'}>${CHANNEL_NAMES[channel]}</option>`,
  );
  const choice =
    nodesOf(html`<label class="labelled-field order-method" id="guest-order-channel"><span>Order method</span>
    <span class="field"><select aria-label="Menu order method">${raw(options)}</select></span></label>`);
  // Called without a query, productRows reads the search field again, so a search stays in force
  // under the new order method.
  choice.querySelector('select')!.addEventListener('change', ({ target }) => {
    state.orderChannel = (target as HTMLSelectElement).value as Channel;
    productRows();
  });
  document.getElementById('guest-products')!.before(choice);
}

function searchText(): string {
  // Read at each call that passes no query; such a call needs the field in the page.
  return (document.getElementById('guest-search') as HTMLInputElement).value;
}

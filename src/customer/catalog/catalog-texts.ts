/*
 * Holds two sets of catalog wording, one for food and one for other goods, and picks between them
 * by the company's business type at each call.
 */
import { state } from '../frame/menu-state';

const FOOD = {
  isFood: true,
  label: 'Menu',
  only: 'Menu only',
  unavailable: 'Menu unavailable',
  heading: 'Explore the menu',
  title: 'Made for your table',
  copy: 'Tap a dish to customize and add it to your order.',
  search: 'Search menu by name',
  empty: 'No dishes found',
  fallback: 'Made fresh when you order.',
};

const OTHER: typeof FOOD = {
  isFood: false,
  label: 'Items',
  only: 'Items only',
  unavailable: 'Items unavailable',
  heading: 'Explore the items',
  title: 'Find what you need',
  copy: 'Tap an item to view options and add it to your order.',
  search: 'Search items by name',
  empty: 'No items found',
  fallback: 'Available to order.',
};

/** What the outlet's products are called, in English. */
export function catalogTerms(): typeof FOOD {
  // `||` also turns an empty type into 'fnb', so food wording shows until the menu is loaded.
  return (state.data?.company?.business_type || 'fnb') === 'fnb' ? FOOD : OTHER;
}

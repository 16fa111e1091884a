import type { PosData } from '../../shared/records';

const LISTS = [
  'items',
  'categories',
  'members',
  'variants',
  'options',
  'fees',
  'combos',
  'toppings',
  'tables',
  'tableGroups',
  'orders',
  'salesTypes',
] as const;

/** Whether the register can be drawn from this data; with `complete`, also whether nothing of the outlet is missing. */
export function posViewDataReady(data: PosData | null | undefined, complete = false): data is PosData {
  if (!data?.cashierProfile?.behavior || !LISTS.every(name => Array.isArray(data[name]))) return false;
  if (!complete) return true;
  const partial = data.screenDataOnly || data.ordersScreenOnly || data.reservationsScreenOnly;
  return !partial && data.catalogComplete !== false && data.ordersComplete !== false;
}

import type { Category, OrderLine, PrintPlan } from '../../shared/records';

/** What of an order line, or of a change that stands for one, decides where it prints. */
export type RoutedLine = Partial<
  Pick<OrderLine, 'item_id' | 'combo_id' | 'category_id' | 'option_id' | 'variant_id' | 'variant_ids' | 'variants'>
>;

/**
 * Whether a kitchen plan takes a line. Several may take the same one, and each prints it. A combo can only be named by its
 * category: without one, every kitchen printer gets it.
 */
export function kitchenPrinterMatches(
  plan: PrintPlan,
  line: RoutedLine,
  categories: readonly Category[] = [],
): boolean {
  const isOptionPlan = 'option_ids' in plan;
  if (isOptionPlan) {
    const options = numbers(plan.option_ids);
    if (!options.length) return false;
    if (options.includes(Number(line.option_id))) return true;
  }
  const [items, inCategories, variants] = [plan.item_ids, plan.category_ids, plan.variant_ids].map(numbers);
  const takesAll = !items!.length && !inCategories!.length && !variants!.length;
  if (takesAll || isLooseCombo(line)) return !isOptionPlan;
  return (
    items!.includes(Number(line.item_id)) ||
    categoryPath(line, categories).some(id => inCategories!.includes(id)) ||
    variantsOf(line).some(id => variants!.includes(id))
  );
}

/** No category says which kitchen cooks it. */
export function isLooseCombo({ combo_id, category_id }: RoutedLine): boolean {
  return !!combo_id && !Number(category_id);
}

/** Which rows of a plan share a ticket: all of them, or each has its own and the whole order one beside these. */
export function ticketsOf<Row>(
  { print_separately, print_total_order }: PrintPlan,
  rows: readonly Row[],
  wholeOrder: 'first' | 'last',
): Row[][] {
  if (!rows.length) return [];
  if (!print_separately) return [[...rows]];
  const single = rows.map(row => [row]);
  if (!print_total_order) return single;
  return wholeOrder === 'first' ? [[...rows], ...single] : [...single, [...rows]];
}

/** The line's category and those above it. */
function categoryPath({ category_id }: RoutedLine, categories: readonly Category[]): number[] {
  const path: number[] = [];
  let id = Number(category_id);
  while (id && !path.includes(id)) {
    path.push(id);
    id = Number(categories.find(category => Number(category.id) === id)?.parent_category_id);
  }
  return path;
}

function variantsOf({ variant_id, variant_ids, variants }: RoutedLine): number[] {
  const chosen = (variants ?? []) as { variant_id?: number; id?: number }[];
  return numbers([variant_id, ...(variant_ids ?? []), ...chosen.map(({ variant_id: own, id }) => own || id)]);
}

function numbers(ids: unknown): number[] {
  return Array.isArray(ids) ? ids.map(Number).filter(Boolean) : [];
}

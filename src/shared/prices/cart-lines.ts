import type { CartLine, ComboSelection } from '../records';

/** More than this in one line is a slip, such as a barcode that was scanned into its quantity. */
export const MOST_OF_A_LINE = 999_999;

/** What makes two lines the same line, as text. The order in which their parts were picked does not matter. */
export function lineKey(line: CartLine): string {
  return JSON.stringify([
    line.item_id || null,
    line.combo_id || null,
    line.option_id || null,
    !!line.is_custom,
    line.is_custom ? String(line.name ?? '') : '',
    line.custom_category_id || null,
    sortedIds(line.variant_ids?.length ? line.variant_ids : line.variant_id ? [line.variant_id] : []),
    (line.toppings ?? [])
      .map(({ topping_id, quantity, price }) => [topping_id, quantity ?? 1, price ?? 0].map(Number))
      .sort(byNumbers),
    (line.combo_selections ?? []).map(componentKey).sort(([one], [other]) => one - other),
    Number(line.unitPrice),
    line.priceOverride == null ? null : Number(line.priceOverride),
    Number(line.minimum || 1),
    line.notes || '',
    line.guest_id || null,
    !!line.is_gift,
    !!line.is_takeaway,
    !!line.kitchen_hold,
  ]);
}

function componentKey(selection: ComboSelection): [id: number, ...rest: unknown[]] {
  return [
    Number(selection.combo_item_id),
    Number(selection.quantity || 1),
    sortedIds(selection.variant_ids ?? []),
    Number(selection.option_id ?? 0),
    selection.notes || '',
    (selection.toppings ?? [])
      .map(({ topping_id, quantity }) => [topping_id, quantity ?? 1].map(Number))
      .sort(([one], [other]) => one! - other!),
  ];
}

function sortedIds(ids: number[]): number[] {
  return ids.map(Number).sort((one, other) => one - other);
}

/** Compares lists by their first numbers, then by the next ones. */
function byNumbers(one: number[], other: number[]): number {
  return one.reduce((order, value, index) => order || value - other[index]!, 0);
}

/** Equal lines become one, in the place of the first; only their quantities add up. */
export function mergeLines(lines: readonly CartLine[]): CartLine[] {
  const merged = new Map<string, CartLine>();
  for (const line of lines) {
    const identity = lineKey(line);
    const first = merged.get(identity);
    if (first) first.quantity = sum(first.quantity, line.quantity);
    else merged.set(identity, { ...line });
  }
  return [...merged.values()];
}

/** Weighed quantities have decimals, which must not gather dust; an unreadable one must not spoil the other. */
function sum(one: number, other: number): number {
  return Math.round(((Number(one) || 0) + (Number(other) || 0)) * 1_000_000) / 1_000_000;
}

import type { Item, SellingUnit } from '../../../../src/shared/records';
import { readDecimal } from '../../../../src/shared/screen/fields';

const MEASURES: readonly string[] = ['mg', 'g', 'kg', 'ml', 'l'] satisfies SellingUnit[];

type Sold = Partial<
  Pick<Item, 'is_time_item' | 'time_unit_minutes' | 'is_weighing_item' | 'quantity_multiplier' | 'selling_unit'>
>;

/** What else than a piece an item is sold by, as people write it: "100 g", "30 min". */
export function soldPer(item: Sold): string | null {
  const { is_time_item, time_unit_minutes, is_weighing_item, quantity_multiplier, selling_unit = 'g' } = item;
  if (is_time_item) return `${time_unit_minutes} min`;
  return is_weighing_item ? `${String(quantity_multiplier || 1).replace('.', ',')} ${selling_unit}` : null;
}

/** The fields that say so; null for a text that says nothing. */
export function readSoldPer(text: string): Sold | null {
  const [, typed = '', unit = ''] = /^([\d.,]*)\s*([a-z]+)$/.exec(text.trim().toLowerCase()) ?? [];
  const amount = readDecimal(typed || '1');
  if (!amount) return null;
  if (unit === 'min') return { is_time_item: true, is_weighing_item: false, time_unit_minutes: amount };
  const measured = { is_weighing_item: true, is_time_item: false, quantity_multiplier: amount };
  return MEASURES.includes(unit) ? { ...measured, selling_unit: unit as SellingUnit } : null;
}

import type { Item, OrderLine } from '../records';

type SoldItem = Partial<
  Pick<Item, 'is_time_item' | 'time_unit_minutes' | 'is_weighing_item' | 'selling_unit' | 'quantity_multiplier'>
>;

export interface SaleUnit {
  kind: 'time' | 'measure' | 'count';
  unit: string;
  /** How much of the unit one order unit is. */
  amount: number;
}

/** How an item is sold: by time, by measure, or by the piece. */
export function saleUnitSnapshot(item: SoldItem | null | undefined): SaleUnit {
  if (item?.is_time_item)
    return { kind: 'time', unit: 'min', amount: Math.max(1, Number(item.time_unit_minutes) || 1) };
  if (item?.is_weighing_item) {
    const amount = Math.max(0.000001, Number(item.quantity_multiplier) || 1);
    return { kind: 'measure', unit: item.selling_unit || 'g', amount };
  }
  return { kind: 'count', unit: 'pcs', amount: 1 };
}

/** An order line keeps the unit that it was sold in. */
export function saleUnitFields(item: SoldItem | null | undefined): { sale_unit: string; sale_unit_amount: number } {
  const { unit, amount } = saleUnitSnapshot(item);
  return { sale_unit: unit, sale_unit_amount: amount };
}

/** Sold by weight, volume or time: not by the piece, nor as a set. */
export function isMeasured({ sale_unit }: Pick<OrderLine, 'sale_unit'>): boolean {
  return !!sale_unit && sale_unit !== 'pcs' && sale_unit !== 'combo';
}

/** How its quantity is written, for fields: scales show "1.250" kg, but "1.250" g or tiles are more than a thousand. */
export function quantityKind(unit: string | undefined): 'decimal' | 'fraction' {
  return ['kg', 'l'].includes(unit ?? '') ? 'fraction' : 'decimal';
}

export type Measured = Partial<Pick<OrderLine, 'quantity' | 'sale_unit' | 'sale_unit_amount' | 'timed_session'>>;

/** What is sold by measure, as a measure: "0,25 kg". */
export function saleMeasure({ quantity, sale_unit, sale_unit_amount, timed_session }: Measured): string {
  if (!sale_unit || sale_unit === 'pcs') return '';
  const amount = timed_session?.charged_minutes ?? Number(quantity ?? 0) * Number(sale_unit_amount ?? 1);
  return `${amount.toLocaleString('id-ID', { maximumFractionDigits: 6 })} ${sale_unit}`;
}

import type { Item, OrderLine } from '../records';

type SoldLine = Partial<Pick<OrderLine, 'item_id' | 'combo_id' | 'tax_amount'>>;

/** Whether a line of a bill is taxed, by its item on the menu. One that has left the menu since stays as it was sold. */
export function isTaxed(line: SoldLine, item: Pick<Item, 'tax_mode'> | undefined): boolean {
  if (item) return item.tax_mode !== 'off';
  return !line.item_id || !!line.combo_id || line.tax_amount !== 0;
}

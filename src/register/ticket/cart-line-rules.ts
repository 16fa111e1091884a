import { MOST_OF_A_LINE } from '../../shared/prices/cart-lines';
import { hasOwnPrice } from '../../shared/prices/line-choices';
import type { CartLine } from '../../shared/records';
import { rowById } from '../../shared/row-by-id';
import { toast } from '../../shell/dialogs/notices';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { cartLineFlags, measuredQuantity } from './prices/line-measures';

/** Whether its price can be worked out to the cent. */
export function isPriceable({ quantity, unitPrice }: Pick<CartLine, 'quantity' | 'unitPrice'>): boolean {
  return !(quantity > MOST_OF_A_LINE || quantity * unitPrice * 100 > Number.MAX_SAFE_INTEGER);
}

/** Tells the cashier; false when the line can be taken. */
export function refuseUnpriceable(line: CartLine): boolean {
  if (isPriceable(line)) return false;
  toast(tr('This quantity and price are too large for one line.'), 'error');
  return true;
}

/** The least of a line that is sold; the catalog may have changed it since the line was made. */
export function cartLineMinimum(line: CartLine): number {
  const data = state.posData;
  const product = line.combo_id ? rowById(data?.combos, line.combo_id) : rowById(data?.items, line.item_id);
  const option = line.combo_id ? undefined : rowById(data?.options, line.option_id);
  return Math.max(1, Number(option?.min_order || product?.min_order || line.minimum) || 1);
}

/** What stands under a line's name. */
export function cartLineMeta(line: CartLine): string {
  const item = rowById(state.posData?.items, line.item_id);
  const minimum = cartLineMinimum(line);
  const parts = [
    ...cartLineFlags(line),
    line.is_custom && tr('Custom item'),
    line.is_custom && line.custom_category_name,
    !line.is_custom && line.combo_id && tr('Combo'),
    !line.is_custom && !line.is_gift && hasOwnPrice(line) && tr('This order only'),
    line.optionName,
    line.variantName,
    line.toppings?.map(({ name }) => name).join(', '),
    minimum > 1 && `${tr('Minimum')} ${minimum}`,
    item ? measuredQuantity(item, line.quantity) : line.measureText,
  ];
  return parts.filter(Boolean).join(' · ');
}

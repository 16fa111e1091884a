import { hasOwnPrice, lineChoices, lineToppingPrice } from '../../../shared/prices/line-choices';
import type { CardBenefit, CartLine, PosData } from '../../../shared/records';
import { rowById } from '../../../shared/row-by-id';
import { state } from '../../../shell/state';
import { posSelectedMenuUnavailable } from '../channel/selected-menu';
import { dropCartPreview } from './cart-preview';
import { memberCardBenefit, posComboPrice, posItemPrice } from './client-pricing';

/** Gives the ticket's lines today's prices; true when one changed. */
export function repriceCart(): boolean {
  const data = state.posData;
  if (!state.cart.length || !data || posSelectedMenuUnavailable()) return false;
  const benefit = memberCardBenefit();
  let changed = false;
  for (const line of state.cart) {
    if (line.is_custom || hasOwnPrice(line)) continue;
    const catalogPrice = line.combo_id ? comboLinePrice(line, data, benefit) : itemLinePrice(line, data, benefit);
    if (catalogPrice === null) continue;
    const price = line.is_gift ? 0 : catalogPrice;
    if (price === line.unitPrice) continue;
    line.unitPrice = price;
    changed = true;
  }
  // The ticket's key doesn't tell that it has other prices now.
  if (changed) dropCartPreview();
  return changed;
}

/** Null: the product isn't in the catalog, and the line keeps its price. */
function comboLinePrice(line: CartLine, { combos }: PosData, benefit: CardBenefit): number | null {
  const combo = rowById(combos, line.combo_id);
  return combo && !combo.details_pending ? posComboPrice(combo, undefined, line.combo_selections, benefit) : null;
}

function itemLinePrice(line: CartLine, data: PosData, benefit: CardBenefit): number | null {
  const item = rowById(data.items, line.item_id);
  const { variants, option, complete } = lineChoices(line, data);
  if (!item || !complete) return null;
  return posItemPrice(item, variants, option, undefined, benefit) + lineToppingPrice(line);
}

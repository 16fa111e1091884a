import { optionCaption } from '../../../shared/catalog/item-names';
import { hasOwnPrice, lineChoices, lineToppingPrice } from '../../../shared/prices/line-choices';
import type { CardBenefit, CartLine, PosData } from '../../../shared/records';
import { rowById } from '../../../shared/row-by-id';
import { namedToast, toast } from '../../../shell/dialogs/notices';
import { state } from '../../../shell/state';
import { tr, trAbout } from '../../../shell/texts/language';
import { lacksChoices } from '../../catalog/gone-choices';
import { posSelectedMenuUnavailable } from '../channel/selected-menu';
import { dropCartPreview } from './cart-preview';
import { memberCardBenefit, posComboPrice, posItemPrice } from './client-pricing';

/** Gives the ticket's lines today's prices; true when one changed. */
export function repriceCart(): boolean {
  return repricedLines().length > 0;
}

/** For whom the ticket was priced the last time; known before its first line. */
let pricedFor = '';

/** The same after the menu was read anew. What the office has changed meanwhile, the cashier has to tell the guest. */
export function followMenuPrices(): void {
  const { sales_type_id, member_id } = state.cartMeta;
  const buyer = [state.storeId, sales_type_id, member_id].join();
  const changed = repricedLines();
  if (changed.length && buyer === pricedFor) {
    const names = [...new Set(changed.map(({ name }) => name))].join(', ');
    namedToast(trAbout(names, 'The menu has changed. New price on this ticket: {x}'));
  }
  pricedFor = buyer;
}

let goneTable = 0;

/** The kitchen and the waiter would look for the guests at a table that the office has deleted while somebody typed. */
export function tellGoneTable({ tables, screenDataOnly }: PosData): void {
  const { table_id, channel } = state.cartMeta;
  const table = channel === 'dine_in' && !state.editingOrderId ? Number(table_id) : 0;
  if (!table || !state.cart.length || screenDataOnly || rowById(tables, table) || goneTable === table) return;
  goneTable = table;
  toast(tr('The table of this ticket was deleted. The order goes on without a table.'), 'error');
}

function repricedLines(): CartLine[] {
  const data = state.posData;
  if (!state.cart.length || !data || posSelectedMenuUnavailable()) return [];
  const benefit = memberCardBenefit();
  const changed: CartLine[] = [];
  for (const line of state.cart) {
    followNames(line, data);
    if (line.is_custom || hasOwnPrice(line)) continue;
    const catalogPrice = line.combo_id ? comboLinePrice(line, data, benefit) : itemLinePrice(line, data, benefit);
    if (catalogPrice === null) continue;
    const price = line.is_gift ? 0 : catalogPrice;
    if (price === line.unitPrice) continue;
    line.unitPrice = price;
    changed.push(line);
  }
  // The ticket's key doesn't tell that it has other prices now.
  if (changed.length) dropCartPreview();
  return changed;
}

/** The placed bill will have the names of the menu as it is then. */
function followNames(line: CartLine, { combos, items, options }: PosData): void {
  const product = line.combo_id ? rowById(combos, line.combo_id) : rowById(items, line.item_id);
  if (product) line.name = product.name;
  const option = rowById(options, line.option_id);
  if (option) line.optionName = optionCaption(option);
}

/** Null: the product isn't in the catalog as it was chosen, and the line keeps its price. */
function comboLinePrice(line: CartLine, data: PosData, benefit: CardBenefit): number | null {
  const combo = lacksChoices(line, data) ? undefined : rowById(data.combos, line.combo_id);
  return combo && !combo.details_pending ? posComboPrice(combo, undefined, line.combo_selections, benefit) : null;
}

function itemLinePrice(line: CartLine, data: PosData, benefit: CardBenefit): number | null {
  const item = rowById(data.items, line.item_id);
  const { variants, option, complete } = lineChoices(line, data);
  if (!item || !complete) return null;
  return posItemPrice(item, variants, option, undefined, benefit) + lineToppingPrice(line);
}

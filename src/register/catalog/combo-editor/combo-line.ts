import type { CartLine, Combo, ComboItem } from '../../../shared/records';
import { rowById } from '../../../shared/row-by-id';
import { toast } from '../../../shell/dialogs/notices';
import { $ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { refuseUnpriceable } from '../../ticket/cart-line-rules';
import { refreshCart } from '../../ticket/panel/refresh-cart';
import { refuseWhileSending } from '../../ticket/ticket-state';
import { posCatalogIndex } from '../catalog-index';
import { placeLine } from '../product-editor/editor';
import { closePosProductEditor } from '../product-editor/editor-panel';
import { posGiftProtectionMessage } from '../product-editor/line-flags';
import { componentItem, menuAccessAllowedForCurrentTicket } from '../selling/menu-access';
import { comboSaleAvailability, isComponentSold } from '../selling/sale-availability';
import { ticketAccess } from '../ticket-access';

export interface ComboPreset {
  /** The ticket line to edit. */
  editIndex?: number | null;
  /** Opens with this component's choices. */
  componentId?: number | null;
}

/** The combo, if it can be sold now; else the cashier learns that it can't. */
export function sellableCombo(comboId: number | string): Combo | null {
  const data = state.posData;
  const combo = rowById(data?.combos, comboId);
  if (data && combo && comboSaleAvailability(data, combo).available) return combo;
  toast(tr('This combo is not available at this time.'), 'error');
  return null;
}

/** The catalog, cleared of any other editor. */
export function comboPlace(): HTMLElement | null {
  const catalog = $('.cashier-catalog');
  if (catalog) closePosProductEditor(false);
  else toast(tr('Open the menu before editing a combo.'), 'error');
  return catalog;
}

export function editedLine({ editIndex }: ComboPreset): CartLine | null {
  return (Number.isInteger(editIndex) && state.cart[editIndex!]) || null;
}

/** What all lines of a combo have in common. */
export function comboLine({ id, name, min_order }: Combo) {
  return {
    combo_id: id,
    item_id: null,
    name,
    minimum: Math.max(1, Number(min_order) || 1),
    option_id: null,
    variant_id: null,
    optionName: '',
    measureText: '',
    variant_ids: [],
    toppings: [],
  };
}

/** False when the line can't be taken; the editor then stays open. */
export function commitCombo(line: CartLine, combo: Combo, edited: CartLine | null, isCurrent: () => boolean): boolean {
  if (refuseWhileSending()) return false;
  if (!isCurrent()) {
    toast(tr('The current order changed. Reopen the item before saving.'), 'error');
    return false;
  }
  if (line.is_gift && combo.is_non_discounted) {
    toast(posGiftProtectionMessage(), 'error');
    return false;
  }
  if (refuseUnpriceable(line)) return false;
  if (!edited && !sellableCombo(combo.id)) return false;
  placeLine(line, edited);
  closePosProductEditor(false);
  refreshCart();
  return true;
}

/** Whether a component can be chosen now, for this ticket. */
export function isComponentAvailable(component: ComboItem): boolean {
  const index = posCatalogIndex(state.posData!);
  const access = ticketAccess();
  const item = componentItem(index, component.item_id);
  return isComponentSold(component, index, access) && menuAccessAllowedForCurrentTicket(item, true, {}, access);
}

/*
 * Chooses the editor for a ticket line by its kind and hands it the line's index, so that the line
 * is changed instead of another one added. Combos and products are first looked up in the current
 * menu, and a notice takes the editor's place when they are gone.
 */
import { rowById } from '../../shared/row-by-id';
import { namedToast, toast } from '../../shell/dialogs/notices';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { refuseWhileSending } from '../ticket/ticket-state';
import { openPosComboEditor } from './combo-editor/combo-editor';
import { openCustomItemEditor } from './custom-item-editor';
import { itemOptions, lacksSizes } from './item-choices';
import { openPosProductEditor } from './product-editor/product-editor';

/** Opens the editor of a ticket line, for a combo at one of its components. */
export async function editCartItem(index: number, componentId: number | string | null = null): Promise<void> {
  const line = state.cart[index];
  if (!line || refuseWhileSending()) return;
  // Has to come first: a custom line has neither a combo nor an item id and would be reported as
  // gone from the menu.
  if (line.is_custom) {
    openCustomItemEditor(index);
    return;
  }
  if (line.combo_id) {
    const combo = rowById(state.posData?.combos, line.combo_id);
    if (!combo) toast(tr('This combo is no longer in the menu.'), 'error');
    else openPosComboEditor(combo, { editIndex: index, componentId: componentId ? Number(componentId) : null });
    return;
  }
  const item = rowById(state.posData?.items, line.item_id);
  // Passing the line keeps its own size and toppings among the choices, even when they have sold
  // out.
  const choices = item && itemOptions(item, line);
  if (!choices) toast(tr('This item is no longer in the menu.'), 'error');
  else if (lacksSizes(item, choices)) namedToast(`${item.name} · ${tr('Sold out')}`, 'error');
  else openPosProductEditor(item, choices, { editIndex: index });
}

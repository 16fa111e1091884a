/*
 * Turns a combo of the menu into a line of the cart. addCombo finds it in the shared state and,
 * where its parts leave a choice, opens the picker or the plain form. Either way, and also without
 * a choice, the selections end in addComboLine, which words, counts and prices the line.
 */
import { choiceGroups, isFixed } from '../../shared/catalog/combo-groups';
import { idr } from '../../shared/money/rupiah';
import type { GuestCartLine, GuestComboSelection, PublicCombo, PublicComboItem } from '../../shared/records';
import { guestComboPrice } from '../catalog/menu-prices';
import { partText } from '../catalog/product-card';
import { closeModal, modal } from '../frame/menu-dialog';
import { state } from '../frame/menu-state';
import { isServed } from '../frame/order-channels';
import { openPlainChoice } from './combo-plain-choice';
import { addLine } from './item-choice';

/** Adds a combo to the cart, or puts it in the place of a line. When it leaves a choice, it asks. */
export function addCombo(id: string | number, instead?: GuestCartLine): void {
  // The id may come as text, so "1" finds combo 1. An unknown id does nothing.
  const combo = state.data?.combos.find(each => each.id === Number(id));
  if (!combo) return;
  const groups = choiceGroups(combo.items);
  const onCommit = (selections: GuestComboSelection[]) => addComboLine(combo, selections, instead);
  if (!groups.length) {
    onCommit([]);
    return;
  }
  // A part without the field counts as available; only an exact false rules it out.
  const available = (part: PublicComboItem) => part.available !== false && isServed(part);
  const priceForSelection = (selections: GuestComboSelection[]) => guestComboPrice(combo, selections);
  const choice = { combo, groups, available, onCommit, formatMoney: idr, priceForSelection };
  // Looked up at each call, since another script puts it there and may not have run.
  const picker = globalThis.NalvoCustomerComboPicker;
  if (picker)
    picker.mount({
      ...choice,
      chosen: instead?.combo_selections,
      showModal: modal,
      closeModal,
      i18n: globalThis.VezERIR18a,
    });
  else openPlainChoice(choice);
}

function addComboLine(combo: PublicCombo, selections: GuestComboSelection[], instead?: GuestCartLine): void {
  // A missing, zero or unreadable minimum becomes 1.
  const minimum = Math.max(1, Number(combo.min_order) || 1);
  const summary = combo.items.flatMap(part => {
    // Selections count units of a part: with 2 cakes to a unit, choosing 2 gives "4× Cake". Parts
    // that weren't chosen are left out.
    const chosen = isFixed(part) ? 1 : selections.find(({ combo_item_id }) => combo_item_id === part.id)?.quantity;
    return chosen ? [partText(part, part.quantity * chosen)] : [];
  });
  // A replaced line passes on its quantity, raised to the minimum where needed: 2 becomes 3 if the
  // minimum is 3.
  const line: GuestCartLine = {
    item_id: null,
    combo_id: combo.id,
    name: combo.name,
    combo_selections: selections,
    option_id: null,
    optionName: '',
    variant_ids: [],
    variant_id: null,
    variantName: summary.join(', '),
    quantity: Math.max(minimum, instead?.quantity ?? 1),
    minimum,
    unitPrice: guestComboPrice(combo, selections),
    toppings: [],
  };
  addLine(line, instead);
}

/*
 * Opens the editor of a combo for the register and connects it to the ticket. addCombo checks that
 * the combo can be sold and passes it on; openPosComboEditor mounts the global builder, or falls
 * back to the plain editor if that global is absent. The builder gets callbacks for prices,
 * approval, commit and removal, so it never touches the cart itself. Commit and removal both check
 * isCurrent first, because the ticket may have changed while the editor was open.
 */
import { dropDoubleTap } from '../../../shared/page/double-tap';
import type { CartLine, Combo } from '../../../shared/records';
import { toast } from '../../../shell/dialogs/notices';
import { posCanEditPrices } from '../../../shell/permissions';
import { state } from '../../../shell/state';
import { idr } from '../../../shell/texts/money-text';
import { authorizePosLinePrice } from '../../approvals/admin-approvals';
import { withOperationReason } from '../../approvals/operation-reasons';
import { refreshCart } from '../../ticket/panel/refresh-cart';
import { syncCartMeta } from '../../ticket/panel/ticket-header-fields';
import { posComboPrice } from '../../ticket/prices/client-pricing';
import { refuseWhileSending } from '../../ticket/ticket-state';
import { noteTicket } from '../product-editor/editor';
import { closePosProductEditor, showFromTop } from '../product-editor/editor-panel';
import {
  type ComboPreset,
  comboLine,
  comboPlace,
  commitCombo,
  editedLine,
  isComponentAvailable,
  sellableCombo,
} from './combo-line';
import { openLegacyPosComboEditor } from './legacy-combo-editor';

/** Asks for the choices of a combo before it goes on the ticket. */
export async function addCombo(comboId: number | string): Promise<void> {
  if (refuseWhileSending()) return;
  syncCartMeta();
  const combo = sellableCombo(comboId);
  if (combo) openPosComboEditor(combo);
}

export function openPosComboEditor(combo: Combo, preset: ComboPreset = {}): void {
  const builder = globalThis.NalvoComboBuilder;
  if (!builder) {
    openLegacyPosComboEditor(combo, preset);
    return;
  }
  // Has to come before the mount, since it closes any editor that is still open in the catalog.
  const container = comboPlace();
  if (!container) return;
  const edited = editedLine(preset);
  const priceOf = (selections?: CartLine['combo_selections']) => posComboPrice(combo, undefined, selections);
  // Read before the mount changes what the container holds.
  const place = container.scrollTop;
  const { editor } = builder.mount({
    container,
    combo,
    catalog: state.posData!,
    existing: edited,
    componentId: preset.componentId ?? null,
    basePrice: priceOf(),
    priceForSelection: priceOf,
    formatMoney: idr,
    notify: (message, kind) => toast(message, kind),
    available: isComponentAvailable,
    ...(posCanEditPrices() && {
      // Without this callback the builder draws no button for changing the price. Approval is
      // asked for the price of one combo, whatever the line's quantity.
      authorizePrice: (price: number) =>
        authorizePosLinePrice({ combo_id: combo.id, name: combo.name, quantity: 1, unitPrice: price }, price),
    }),
    onClose: () => closePosProductEditor(),
    onCommit({ is_gift, ...choices }) {
      return commitCombo({ ...comboLine(combo), ...choices, is_gift }, combo, edited, isCurrent);
    },
    ...(edited && { onRemove: () => removeCombo(combo, edited, isCurrent) }),
  });
  // Needs the mounted editor, so it comes after the callbacks that use it. They must not run
  // during mount, when this constant can't be read yet.
  const isCurrent = noteTicket(editor, edited);
  dropDoubleTap();
  showFromTop(container, editor, place);
}

async function removeCombo({ name }: Combo, edited: CartLine, isCurrent: () => boolean): Promise<unknown> {
  if (refuseWhileSending()) return undefined;
  return withOperationReason(
    'cancel_item',
    'Remove product',
    'Choose why this combo is being removed from the current ticket.',
    { item_name: name, quantity: edited.quantity },
    () => {
      // Choosing a reason takes time, so the ticket is checked again right before the line is cut
      // out.
      if (!isCurrent()) return;
      // The line is looked up by identity, since its index may have shifted since the editor
      // opened.
      state.cart.splice(state.cart.indexOf(edited), 1);
      closePosProductEditor(false);
      refreshCart();
    },
  );
}

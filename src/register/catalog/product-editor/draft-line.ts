/*
 * Takes the form of an open editor through three steps meant to run in order: check the form,
 * build a line from it, put that line on the ticket. The check stops at the first fault and names
 * it; the build reads the form afresh and changes nothing. The commit asks again for what may have
 * changed since, such as the ticket itself, and then marks the editor as committed, which keeps a
 * second commit out.
 */
import { optionCaption, selectedVariantName } from '../../../shared/catalog/item-names';
import { selectionError } from '../../../shared/prices/variant-pricing';
import { joinPrintLabel, type PrintLabel, splitPrintLabel } from '../../../shared/print-label';
import type { CartLine } from '../../../shared/records';
import { amountIn } from '../../../shared/screen/fields';
import { namedToast, toast, unsentToast } from '../../../shell/dialogs/notices';
import { tr } from '../../../shell/texts/language';
import { refuseUnpriceable } from '../../ticket/cart-line-rules';
import { refreshCart } from '../../ticket/panel/refresh-cart';
import { measuredQuantity } from '../../ticket/prices/line-measures';
import { refuseWhileSending } from '../../ticket/ticket-state';
import { leastOrder, leastQuantity } from '../item-choices';
import { sellableItem } from '../selling/sellable-item';
import { type Editor, field, placeLine, readSelection } from './editor';
import { closePosProductEditor } from './editor-panel';
import { posGiftProtectionMessage, readLineFlags } from './line-flags';
import { draftPrice } from './sync-editor';

/** Says what is missing; true when nothing is. */
export function validateDraft(editor: Editor): boolean {
  const { form, choices } = editor;
  if (!form.reportValidity() || !mayBeGift(editor)) return false;
  // Written as a negation so that NaN is refused too; `<= 0` would let it pass.
  if (!(Number(amountIn(field(form, 'quantity'))) > 0)) {
    toast(tr('Each order line needs a valid quantity.'), 'error');
    return false;
  }
  // Looked for ahead of `selectionError` so that the toast can name the group and the page can
  // scroll to it.
  const missing = [...form.querySelectorAll('[data-variant-group][data-required]')].find(
    group => !group.querySelector('input:checked'),
  );
  if (missing) {
    namedToast(`${tr('Choose')} ${missing.querySelector('legend b')!.textContent}.`, 'error');
    missing.scrollIntoView({ block: 'center' });
    return false;
  }
  const { variants, option } = readSelection(editor);
  const fault = selectionError(choices.variants, variants, option);
  if (fault) toast(tr(fault), 'error');
  return !fault;
}

function mayBeGift({ form, item }: Editor): boolean {
  const isAllowed = !item.is_non_discounted || !field(form, 'is_gift').checked;
  if (!isAllowed) toast(posGiftProtectionMessage(), 'error');
  return isAllowed;
}

/** The ticket line that the form describes. */
export function buildDraftLine(editor: Editor): CartLine {
  const { form, item, priceOverride, priceApprovalToken } = editor;
  const selection = readSelection(editor);
  const { option, variants, toppings } = selection;
  // Too small a quantity is raised, not refused: where the least is 3, a typed 1 becomes 3 and a
  // typed 5 stays.
  const quantity = Math.max(leastQuantity(item, option), Number(amountIn(field(form, 'quantity'))));
  const flags = readLineFlags(form);
  // The two override keys are left out when there is nothing to say. An override of 0 is kept, as
  // the test is against undefined. A gift costs 0 but keeps its override.
  return {
    item_id: item.id,
    name: item.name,
    quantity,
    minimum: leastOrder(item, option),
    unitPrice: flags.is_gift ? 0 : draftPrice(editor, selection),
    ...(priceOverride !== undefined && { priceOverride }),
    ...(priceApprovalToken && { priceApprovalToken }),
    option_id: option?.id ?? null,
    optionName: optionCaption(option),
    variant_ids: variants.map(({ id }) => id),
    variant_id: variants[0]?.id ?? null,
    variantName: variants.map(selectedVariantName).join(' · '),
    toppings,
    notes: joinPrintLabel(printLabel(editor), field(form, 'notes').value),
    ...flags,
    measureText: measuredQuantity(item, quantity),
  };
}

/** Where the register offers no labels, a line keeps the one that it has. */
function printLabel({ form, line }: Editor): PrintLabel | null {
  // An empty value in the list means that the label was taken away, so it gives null and not the
  // old label.
  const list = form.elements.namedItem('print_label') as HTMLSelectElement | null;
  return list ? (list.value as PrintLabel | '') || null : splitPrintLabel(line?.notes).label;
}

/** Takes the line into the ticket, once. */
export function commitDraftLine(editor: Editor, line: CartLine): void {
  if (editor.committed || refuseWhileSending()) return;
  if (!editor.isCurrent()) {
    toast(tr('The current order changed. Reopen the item before saving.'), 'error');
    return;
  }
  // The gift box may have been ticked after the first check, so it is asked once more.
  if (!mayBeGift(editor) || refuseUnpriceable(line)) return;
  // Somebody else may have sold the last one since the editor opened.
  if (!editor.line && !sellableItem(editor.item.id)) {
    closePosProductEditor();
    return;
  }
  // Set before the line is placed, so a further submit ends at the first check above.
  editor.committed = true;
  // `isCurrent` has just made sure that the edited line is still in the cart; `placeLine` looks it
  // up by identity and counts on finding it.
  placeLine(line, editor.line);
  closePosProductEditor(false);
  refreshCart();
  const result = editor.line ? 'Item updated. Order not submitted.' : 'Added to this order. Not submitted yet.';
  unsentToast(`${editor.item.name}: ${tr(result)}`);
}

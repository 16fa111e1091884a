/*
 * Lets a person sell something that has no catalog entry, or change such a line, through a dialog
 * with one form. Submitting the form builds a fresh ticket line from its fields, has the price
 * authorized and then puts the line into the cart, in place of the edited one if there is one. The
 * authorization can take a while, so the save notes the cart and its owner beforehand and drops
 * the line if either has changed. The edited line object is passed along from opening to saving,
 * so its position may shift meanwhile.
 */
import { AMOUNT_FIELD, acceptAmount } from '../../shared/money/amount-field';
import { html, type Markup, raw } from '../../shared/page/html';
import type { CartLine, Category } from '../../shared/records';
import { rowById, sameId } from '../../shared/row-by-id';
import { amountIn, decimalInput } from '../../shared/screen/fields';
import { closeModal, modal } from '../../shell/dialogs/dialogs';
import { namedToast, toast } from '../../shell/dialogs/notices';
import { $ } from '../../shell/dom';
import { noteOwner } from '../../shell/late-replies';
import { posCanEditPrices } from '../../shell/permissions';
import { state } from '../../shell/state';
import { tr, trAbout } from '../../shell/texts/language';
import { authorizePosLinePrice } from '../approvals/admin-approvals';
import { refuseUnpriceable } from '../ticket/cart-line-rules';
import { refreshCart } from '../ticket/panel/refresh-cart';
import { syncCartMeta } from '../ticket/panel/ticket-header-fields';
import { refuseWhileSending } from '../ticket/ticket-state';
import { placeLine } from './product-editor/editor';
import { posLineFlagControls, readLineFlags } from './product-editor/line-flags';

/** Sells something that isn't in the catalog, or changes such a line. */
export async function openCustomItemEditor(index: number | null = null): Promise<void> {
  if (refuseWhileSending()) return;
  if (!posCanEditPrices()) {
    toast(tr('Your role cannot add custom-priced items.'), 'error');
    return;
  }
  syncCartMeta();
  // Number.isInteger lets index 0 through, which a plain truth test would take for no index. An
  // index without a line gives null, and the dialog then adds an item.
  const line = (Number.isInteger(index) && state.cart[index!]) || null;
  const categories = state.posData?.categories.filter(({ active }) => active) ?? [];
  // The submit button stands in the footer, apart from the form, and is tied to it by its form
  // attribute. The form's id must therefore stay the same in both places.
  modal({
    title: tr(line ? 'Edit custom item' : 'Add custom item'),
    subtitle: tr('This item belongs only to the current order and will not be added to the menu.'),
    body: customItemForm(line, categories),
    footer: html`<button type="button" class="button" data-custom-cancel>${tr('Cancel')}</button>
      <button type="submit" form="custom-item-form" class="button primary" id="custom-item-save">${tr(line ? 'Update item' : 'Add to order')}</button>`,
  });
  $('[data-custom-cancel]')!.addEventListener('click', () => closeModal());
  const form = $<HTMLFormElement>('#custom-item-form')!;
  acceptAmount(field(form, 'price'));
  form.addEventListener('change', markFlags);
  form.addEventListener('submit', event => {
    // Without this the browser would submit the form itself and leave the page.
    event.preventDefault();
    void save(form, line);
  });
  field(form, 'name').focus({ preventScroll: true });
}

function customItemForm(line: CartLine | null, categories: readonly Category[]): Markup {
  const options = categories.map(
    ({ id, name }) =>
      html`<option value="${id}" ${sameId(id, line?.custom_category_id) && 'selected'}>${name}</option>`,
  );
  const typed = html`data-pos-keyboard-on-tap="true"`;
  // With novalidate the submit event also comes for a form with invalid fields, and the save asks
  // for the validity itself. The name's pattern wants two characters that aren't blank, with
  // blanks allowed around them: ' ab ' passes, ' a ' doesn't.
  return html`<form id="custom-item-form" class="custom-item-form" novalidate>
    ${raw(labelled('Item name', html`<input name="name" required pattern="\\s*\\S.*\\S\\s*" maxlength="120" title="${tr('2 to 120 characters')}" autocomplete="off" placeholder="${tr('Example: Lobby painting')}" value="${line?.name}" ${raw(typed)}>`))}
    ${raw(labelled('Category', html`<select name="category" data-no-translate><option value="">${tr('No category')}</option>${raw(options)}</select>`, true))}
    <div class="custom-item-figures">
    ${raw(labelled('Quantity', html`<input name="quantity" ${raw(decimalInput(line?.quantity ?? 1))} required min="1" max="999999" step="1" ${raw(typed)}>`))}
    ${raw(labelled('Unit price', html`<span class="quiet">Rp</span><input name="price" ${raw(AMOUNT_FIELD)} title="${tr('Enter an amount from 0 to 999999999.')}" required value="${line?.unitPrice}" ${raw(typed)}>`))}
    </div>
    ${raw(labelled('Memo', html`<input name="notes" maxlength="500" placeholder="${tr('Details that should appear with this order item')}" value="${line?.notes}" ${raw(typed)}>`, true))}
    ${raw(posLineFlagControls(line))}
  </form>`;
}

function labelled(label: string, control: Markup, optional = false): Markup {
  // The control lies inside its label, so the two belong together without an id.
  return html`<label class="labelled-field"><span>${tr(label)}${raw(optional && html` <small>${tr('Optional')}</small>`)}</span><span class="field">${raw(control)}</span></label>`;
}

/**
 * Also used for the category's select, of which just the value is read. A name that the form lacks
 * gives null in spite of the type.
 */
function field(form: HTMLFormElement, name: string): HTMLInputElement {
  return form.elements.namedItem(name) as HTMLInputElement;
}

function markFlags({ target }: Event): void {
  const box = target as HTMLInputElement;
  // Change events of the text fields and the select bubble up here too; they have no .line-flag
  // around them, and nothing happens.
  box.closest('.line-flag')?.classList.toggle('active', box.checked);
}

async function save(form: HTMLFormElement, edited: CartLine | null): Promise<void> {
  const button = $<HTMLButtonElement>('#custom-item-save')!;
  // A second submit while the first still waits for its approval ends here, so one item can't be
  // added twice.
  if (button.disabled || !form.reportValidity()) return;
  const { cart } = state;
  const sameOwner = noteOwner();
  const line = lineOf(form);
  // Comes before the button is disabled, since this return doesn't pass through the finally block
  // below.
  if (refuseUnpriceable(line)) return;
  button.disabled = true;
  try {
    const approval = await authorizePosLinePrice(line, line.unitPrice);
    if (approval) line.priceApprovalToken = approval.token;
    // The cart is compared by identity, and an edited line must still be in it: it may have been
    // removed during the wait.
    if (state.cart !== cart || !sameOwner() || (edited && !cart.includes(edited))) return;
    placeLine(line, edited);
    closeModal();
    refreshCart();
    namedToast(trAbout(line.name, edited ? '{x} updated.' : '{x} added to this order.'));
  } catch (failure) {
    const { code, message } = failure as Error & { code?: string };
    // Whoever cancels the approval knows it, so there is no notice. The dialog stays open with
    // what was typed.
    if (code !== 'ADMIN_APPROVAL_CANCELLED') toast(message, 'error');
  } finally {
    // Runs after the early return as well, so the form can be submitted again.
    button.disabled = false;
  }
}

function lineOf(form: HTMLFormElement): CartLine {
  const flags = readLineFlags(form);
  const category = rowById(state.posData?.categories, field(form, 'category').value);
  // A gift typed with a price of 9 gets 0 both as unitPrice and as priceOverride, so the flags
  // have to be read first.
  const price = flags.is_gift ? 0 : Number(field(form, 'price').value);
  // Both catalog ids are null, and is_custom tells the line apart. The flags are spread last and
  // would win over a field of the same name.
  return {
    item_id: null,
    combo_id: null,
    is_custom: true,
    name: field(form, 'name').value.trim(),
    custom_category_id: category?.id ?? null,
    custom_category_name: category?.name ?? '',
    quantity: Number(amountIn(field(form, 'quantity'))),
    minimum: 1,
    unitPrice: price,
    priceOverride: price,
    option_id: null,
    variant_id: null,
    optionName: '',
    variantName: '',
    measureText: '',
    variant_ids: [],
    toppings: [],
    notes: field(form, 'notes').value.trim(),
    ...flags,
  };
}

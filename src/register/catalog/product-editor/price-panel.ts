/*
 * Opens and closes the price panel of an editor and keeps it in step with the form. Its state
 * lives in the page: `hidden` tells whether it is open, the ticked radio gives the scope, and an
 * input's `defaultValue` holds the price last filled in. Opening and closing both reset the
 * amounts and end in `syncPricePanel`, which also has to run after the scope, `saving` or
 * `committed` has changed.
 */
import { sizesOf } from '../../../shared/catalog/sizes';
import { tr } from '../../../shell/texts/language';
import { type Editor, field, part, readSelection } from './editor';
import { addLabel } from './editor-fields';
import { basePrice } from './sync-editor';

/** Where the new price shall hold. */
export function priceScope({ form }: Editor): 'order' | 'menu' {
  // Without a panel in the form no radio is found, and the scope is 'order'.
  return form.querySelector<HTMLInputElement>('[name="price_scope"]:checked')?.value === 'menu' ? 'menu' : 'order';
}

export function isPricePanelOpen(editor: Editor): boolean {
  // The panel is missing for a cashier who may not edit prices, hence the test for null.
  const panel = part(editor, 'price-panel');
  return !!panel && !panel.hidden;
}

export function openPricePanel(editor: Editor): void {
  resetPriceInputs(editor);
  // Comes before the focus: a hidden or disabled input can't take it.
  showPricePanel(editor, true);
  const target = field(editor.form, priceScope(editor) === 'menu' ? 'sell_price' : 'order_price');
  target.focus({ preventScroll: true });
  target.select();
  part(editor, 'price-panel').scrollIntoView({ block: 'nearest' });
}

export function closePricePanel(editor: Editor): void {
  resetPriceInputs(editor);
  showPricePanel(editor, false);
}

function showPricePanel(editor: Editor, shown: boolean): void {
  part(editor, 'price-panel').hidden = !shown;
  part(editor, 'edit-price').setAttribute('aria-expanded', String(shown));
  syncPricePanel(editor);
}

/** The prices that hold now. */
function resetPriceInputs(editor: Editor): void {
  const { form, item } = editor;
  showOrderPrice(editor);
  field(form, 'sell_price').value = String(item.sell_price ?? 0);
  const memberPrice = field(form, 'member_price');
  memberPrice.defaultValue = String(item.member_price ?? '');
  memberPrice.value = memberPrice.defaultValue;
}

function showOrderPrice(editor: Editor): void {
  const price = field(editor.form, 'order_price');
  // Toppings aren't part of it: 25,000 for the option and 1,000 for the variant give 26000, with
  // or without a topping.
  price.defaultValue = String(basePrice(editor, readSelection(editor)));
  price.value = price.defaultValue;
}

/** Another choice has another price. One that somebody typed stays. */
export function followChoices(editor: Editor): void {
  if (!isPricePanelOpen(editor)) return;
  const { value, defaultValue } = field(editor.form, 'order_price');
  // Equal values mean that nobody typed. A typed 7000 differs from the 26000 filled in, so it
  // outlives a change of option.
  if (value === defaultValue) showOrderPrice(editor);
}

/** Shows the fields of the chosen scope, and what the buttons do. */
export function syncPricePanel(editor: Editor): void {
  const { form, line } = editor;
  const isOpen = isPricePanelOpen(editor);
  const saves = tr(line ? 'Save and update item' : 'Save and add to order');
  const add = part<HTMLButtonElement>(editor, 'add');
  add.textContent = isOpen ? saves : addLabel(line);
  add.disabled = editor.saving || editor.committed;
  const scope = priceScope(editor);
  for (const label of form.querySelectorAll<HTMLElement>('[data-price-scope]')) {
    label.hidden = label.dataset['priceScope'] !== scope;
    // Fields of the other scope, and all fields of a closed panel, are disabled so that `required`
    // can't block the form.
    label.querySelector('input')!.disabled = label.hidden || !isOpen;
  }
  if (!isOpen) return;
  part(editor, 'price-hint').textContent = tr(priceHint(editor, scope));
  part(editor, 'save-price').textContent = saves;
}

function priceHint({ item, choices }: Editor, scope: 'order' | 'menu'): string {
  // Asked first, since the order is the only scope that can be chosen there.
  if (sizesOf(choices).length)
    return 'Edit final variant prices in Dashboard Variants or Edit item. This change applies to this order only.';
  if (scope === 'order') return 'This price includes the selected options and variants. Toppings are added separately.';
  return item.seasonal_price_active
    ? 'The active seasonal price stays in effect. These values become the normal prices outside the seasonal window.'
    : 'Leave member price empty to use the normal price for members. Option and variant price rules still apply.';
}

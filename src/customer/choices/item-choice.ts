/*
 * Turns a tap on a menu item into a cart line. Items with nothing to choose go straight to
 * addLine; the others open a dialog whose form is read and checked on submit, and only a complete
 * form reaches addLine. The cart and the menu are held in the shared state, while a half-made
 * choice lives in the form's fields alone. A line passed along as instead fills in the form first
 * and is replaced at the end.
 */
import { optionCaption, selectedVariantName } from '../../shared/catalog/item-names';
import { money, sum } from '../../shared/money/money';
import { saleUnitSnapshot } from '../../shared/prices/sale-units';
import type { GuestCartLine, PublicItem, PublicOption, PublicTopping, PublicVariant } from '../../shared/records';
import { latestOrders } from '../additions/follow-orders';
import { MOST_UNITS, repriceCart, updateCart } from '../cart/guest-cart';
import { guestItemPrice, measuredQuantity } from '../catalog/menu-prices';
import { isSoldOut, optionsLeft, variantsOnSale } from '../catalog/product-card';
import { canOrderItemSeparately } from '../catalog/product-grid';
import { tr } from '../frame/language';
import { closeModal, modal } from '../frame/menu-dialog';
import { state } from '../frame/menu-state';
import { toast } from '../frame/notices';
import { itemDialog } from './item-dialog';
import { groupedItemVariants } from './variant-choice';

/** Adds an item to the cart, or puts it in the place of a line. When something has to be chosen first, it asks. */
export function addItem(id: string | number, instead?: GuestCartLine): void {
  const item = state.data?.items.find(each => each.id === Number(id));
  if (!item || !canOrderItemSeparately(item)) return;
  if (isSoldOut(item)) {
    toast(tr('This item has no available options.'));
    return;
  }
  // An item not sold by count opens the dialog even without choices, since that is where its
  // measured quantity is shown.
  const options = optionsLeft(item);
  if (
    options.length ||
    variantsOnSale(item).length ||
    item.toppings?.length ||
    saleUnitSnapshot(item).kind !== 'count'
  ) {
    openChoice(item, options, instead);
    return;
  }
  const minimum = minimumOf(item);
  const { quantity = minimum, notes = '' } = instead ?? {};
  const unitPrice = Number(item.display_price ?? item.sell_price ?? 0);
  // A replaced line keeps its quantity and notes, but the quantity is raised if the item's minimum
  // has grown.
  addLine({ ...emptyLine(item), quantity: Math.max(minimum, quantity), minimum, unitPrice, notes }, instead);
}

export function addLine(line: GuestCartLine, instead?: GuestCartLine): void {
  const added = { ...line, knownOrders: latestOrders() };
  // The line is found by identity, not by item id. If it has left the cart meanwhile, indexOf
  // gives -1 and the new line is added at the end.
  const place = instead ? state.cart.indexOf(instead) : -1;
  if (place < 0) state.cart.push(added);
  else state.cart[place] = added;
  // The menu may have changed while the dialog was open.
  repriceCart();
  updateCart();
  toast(`${line.name} ${tr('added.')}`);
}

function emptyLine({ id, name }: PublicItem): GuestCartLine {
  return {
    item_id: id,
    name,
    option_id: null,
    optionName: '',
    variant_ids: [],
    variant_id: null,
    variantName: '',
    quantity: 1,
    minimum: 1,
    unitPrice: 0,
    toppings: [],
    notes: '',
  };
}

function minimumOf(item: PublicItem, option?: PublicOption): number {
  // An option's own minimum goes before the item's. Missing, zero or unreadable values become 1,
  // so a quantity can't start at nothing.
  return Math.max(1, Number(option?.min_order ?? item.min_order) || 1);
}

function openChoice(item: PublicItem, options: PublicOption[], instead?: GuestCartLine): void {
  modal(itemDialog(item, options, minimumOf(item)));
  const form = document.getElementById('guest-item-form') as HTMLFormElement;
  // Looked up anew at each call, as the guest may switch options. Without an option field the id
  // is NaN, which equals nothing, so the result is undefined.
  const optionOf = () => options.find(({ id }) => id === Number(field(form, 'option_id')?.value));
  const follow = () => {
    const minimum = minimumOf(item, optionOf());
    const quantity = field(form, 'quantity')!;
    quantity.min = String(minimum);
    // A quantity below the new minimum is lifted: 1 becomes 4 when an option asks for 4. Going
    // back to a smaller minimum leaves the 4 standing, and an empty field is left empty while the
    // minimum is used for the measured text.
    if (quantity.value && Number(quantity.value) < minimum) quantity.value = String(minimum);
    showText(form, '[data-minimum]', String(minimum));
    showText(form, '[data-measured]', measuredQuantity(item, Number(quantity.value) || minimum));
  };
  form.addEventListener('change', follow);
  form.addEventListener('click', ({ target }) => {
    const step = (target as Element).closest<HTMLElement>('[data-step]')?.dataset['step'];
    if (!step) return;
    const quantity = field(form, 'quantity')!;
    // An empty or unreadable field counts as 0 and a fraction is cut off before the step: 2.7 and
    // + give 3. The next line then holds the result between the field's current minimum and
    // MOST_UNITS.
    const wanted = (Math.trunc(Number(quantity.value)) || 0) + Number(step);
    quantity.value = String(Math.min(MOST_UNITS, Math.max(Number(quantity.min), wanted)));
    // Setting the value from code fires no change event, so the texts have to be brought up to
    // date here.
    follow();
  });
  form.addEventListener('submit', event => {
    event.preventDefault();
    const line = chosenLine(form, item, optionOf());
    // Something is missing and a toast has said so; the dialog stays open with the guest's
    // entries.
    if (!line) return;
    closeModal();
    addLine(line, instead);
  });
  if (!instead) return;
  // The option has to be restored before follow runs, because follow takes the minimum from it and
  // may raise the restored quantity.
  chooseAsBefore(form, instead);
  field(form, 'quantity')!.value = String(instead.quantity);
  field(form, 'notes')!.value = instead.notes ?? '';
  follow();
}

/** What can't be had any more is left out. */
function chooseAsBefore(form: HTMLFormElement, { option_id, variant_ids, toppings }: GuestCartLine): void {
  const option = form.querySelector<HTMLOptionElement>(`option[value="${option_id}"]`);
  if (option) option.selected = true;
  // Boxes that the earlier line lacks are cleared too, so the form ends up matching that line and
  // nothing else.
  for (const box of form.querySelectorAll<HTMLInputElement>('[data-variant], [data-topping]')) {
    const id = Number(box.value);
    box.checked = box.matches('[data-variant]')
      ? variant_ids.includes(id)
      : toppings.some(({ topping_id }) => topping_id === id);
  }
}

/** What the form holds; nothing, and a word about it, while something is missing. */
function chosenLine(form: HTMLFormElement, item: PublicItem, option?: PublicOption): GuestCartLine | null {
  const values = new FormData(form);
  // Going through the rows and not the boxes keeps the menu's order and lets in only rows that are
  // in the given list.
  const chosen = <Row extends { id: number }>(rows: Row[] | undefined, kind: string): Row[] => {
    const ids = [...form.querySelectorAll<HTMLInputElement>(`[data-${kind}]:checked`)].map(({ value }) =>
      Number(value),
    );
    return (rows ?? []).filter(({ id }) => ids.includes(id));
  };
  const offered = variantsOnSale(item);
  const variants = chosen<PublicVariant>(offered, 'variant');
  // The index found here has to match the data-variant-group that guestVariantGroups wrote, so
  // both must group the same list in the same order.
  const missing = groupedItemVariants(offered).findIndex(
    group => group.is_required && !group.values.some(variant => variants.includes(variant)),
  );
  if (missing >= 0) {
    const group = form.querySelector<HTMLElement>(`[data-variant-group="${missing}"]`)!;
    toast(`${tr('Choose one')}: ${group.dataset['name']}.`, 'error');
    group.scrollIntoView({ block: 'center' });
    return null;
  }
  // Called only once the required groups are filled. The pricing script must have set this global
  // by then, or submitting throws.
  const refusal = globalThis.NalvoVariantPricing!.selectionError(offered, variants, option);
  if (refusal) {
    toast(tr(refusal), 'error');
    return null;
  }
  const toppings = chosen<PublicTopping>(item.toppings, 'topping');
  // The typed quantity is held to this minimum and to MOST_UNITS once more, as a submit can come
  // without the change event that corrects the field.
  const minimum = minimumOf(item, option);
  return {
    ...emptyLine(item),
    option_id: option?.id ?? null,
    optionName: optionCaption(option),
    variant_ids: variants.map(({ id }) => id),
    variant_id: variants[0]?.id ?? null,
    variantName: variants.map(selectedVariantName).join(' · '),
    quantity: Math.min(MOST_UNITS, Math.max(minimum, Number(values.get('quantity')) || minimum)),
    minimum,
    unitPrice: money(guestItemPrice(item, variants, option) + sum(toppings.map(({ price }) => Number(price ?? 0)))),
    toppings: toppings.map(({ id, name }) => ({ topping_id: id, name, quantity: 1 })),
    notes: String(values.get('notes') ?? ''),
  };
}

/**
 * Meant for names that occur once in the form. For a name shared by several fields, namedItem
 * gives a list and the cast would be false.
 */
function field(form: HTMLFormElement, name: string): HTMLInputElement | null {
  return form.elements.namedItem(name) as HTMLInputElement | null;
}

/**
 * A place that isn't drawn is passed over: the measured amount exists only for items with a unit
 * hint.
 */
function showText(form: Element, place: string, text: string): void {
  const shown = form.querySelector(place);
  if (shown && shown.textContent !== text) shown.textContent = text;
}

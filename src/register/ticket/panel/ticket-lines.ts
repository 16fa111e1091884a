/*
 * Builds the markup for the part of the ticket that can still be changed: one block per cart line,
 * or a notice while the cart is empty. A line's markup is kept and used again as long as
 * everything it was built from is the same, so a repaint can compare instead of build. Each block
 * has a name, a quantity stepper, a price and, for a combo, its components. Nothing here listens
 * to presses: the buttons carry the line's place in `state.cart` in their data attributes, so that
 * place must still be right when they are pressed.
 */
import { choicesMarkup } from '../../../shared/catalog/choices-markup';
import { optionCaption } from '../../../shared/catalog/item-names';
import { html, type Markup, raw } from '../../../shared/page/html';
import type { CartLine, PosData } from '../../../shared/records';
import { rowById } from '../../../shared/row-by-id';
import { posCanEditPrices } from '../../../shell/permissions';
import { state } from '../../../shell/state';
import { language, tr } from '../../../shell/texts/language';
import { idr, number, stockNumber } from '../../../shell/texts/money-text';
import { lacksChoices } from '../../catalog/gone-choices';
import { controlIcon } from '../../frame/control-icons';
import { cartLineMeta, cartLineMinimum, isPriceable } from '../cart-line-rules';
import { soldPrice } from '../prices/client-pricing';

/** The ticket's own lines, which can be changed; or what to do while it has none. */
export function ticketLines(data: PosData): Markup[] {
  const mayPrice = posCanEditPrices();
  if (!state.cart.length) return [emptyNotice(data)];
  return state.cart.map((line, index) => {
    // A register's own database changes the menu within the data.
    const isGone = lacksChoices(line, data);
    // The row itself is compared below, so a product replaced inside the same data object still
    // gets its line drawn anew.
    const product = rowById(data.items, line.item_id) ?? rowById(data.combos, line.combo_id);
    const madeOf = [JSON.stringify(line), soldPrice(line), index, data, product, isGone, mayPrice, language()];
    const known = knownLines.get(line);
    // Compared by identity, place by place; both lists have the same entries in the same order.
    if (known && madeOf.every((value, place) => value === known.madeOf[place])) return known.markup;
    const markup = ticketLine(line, index, data, mayPrice, isGone);
    knownLines.set(line, { madeOf, markup });
    return markup;
  });
}

/** Every press on a long ticket draws it, and changes one line. */
const knownLines = new WeakMap<CartLine, { madeOf: unknown[]; markup: Markup }>();

function emptyNotice(data: PosData): Markup {
  const text = state.editingOrderId
    ? 'Choose a product, confirm Add to order if prompted, then tap Order.'
    : 'Choose a product from the menu.';
  // For delivery the contact fields stand above this notice, which is marked as brief then.
  const belowContact = state.cartMeta.channel === 'delivery';
  return html`<div class="empty ticket-empty${belowContact && ' brief'}">
    <span class="ticket-empty-sign">${raw(controlIcon('catalog'))}</span>
    <h3>${tr('Add items')}</h3>
    <p>${tr(text)}</p>
    ${raw(!state.editingOrderId && setAlready(data))}
  </div>`;
}

/** Easily overseen on an empty ticket: the next guest would get it with their first item. */
function setAlready({ members }: PosData): Markup | null {
  const { member_id, manual_discount_percent: percent, notes } = state.cartMeta;
  const member = rowById(members, member_id)?.name;
  // Each entry is a badge or something falsy, which the filter takes out: no member, 10 percent
  // and no notes leave one badge.
  const parts = [
    member && html`<span class="badge accent" data-no-translate>${member}</span>`,
    percent > 0 && html`<span class="badge accent">${tr('Discount')} ${number(percent)}%</span>`,
    notes && html`<span class="badge accent" data-no-translate>${notes}</span>`,
  ].filter(part => !!part);
  // Null rather than an empty frame: the hint about New makes sense only with something to carry
  // over.
  if (!parts.length) return null;
  return html`<div class="ticket-set-already">
    <p>${raw(parts)}</p>
    <p>${tr('Set for this guest. For the next one, press New.')}</p>
  </div>`;
}

/**
 * Puts one line together. The variant name is blanked in a copy, so the cart's own line keeps it.
 */
function ticketLine(line: CartLine, index: number, data: PosData, mayPrice: boolean, isGone: boolean): Markup {
  // What was chosen stays in sight: the combo doesn't know that part any more.
  const components = isGone ? null : cashierComboChildren(line, index, data);
  // The components say it better.
  const detail = cartLineMeta(components ? { ...line, variantName: '' } : line);
  return html`<div class="ticket-line${line.kitchen_hold && ' held'}">
    <button type="button" class="ticket-line-name" data-cart-edit="${index}">${raw(lineName(line, data))}${raw(!!detail && html`<small data-no-translate>${raw(choicesMarkup(detail))}</small>`)}</button>
    ${raw(quantityControls(line, index))}
    ${raw(linePrice(line, index, mayPrice))}
    ${raw(components)}
    ${raw(isGone && html`<p class="ticket-line-gone">${tr('No longer on the menu like this. Choose again, or remove it.')}</p>`)}
  </div>`;
}

/** In the cashier's language for item names, with a second name below it. */
export function lineName(line: Partial<CartLine>, data: PosData, prefix = ''): Markup {
  // The names come from a global that can be absent; then the name stored on the line is shown.
  const names = globalThis.NalvoPosMenuLanguage;
  if (!names) return html`<strong data-no-translate>${prefix}${line.name}</strong>`;
  // It would look for the line's product in the whole catalog.
  const item = rowById(data.items, line.item_id);
  const combo = rowById(data.combos, line.combo_id);
  // Lists of one row at most; a product that isn't found leaves its list empty.
  const product = { items: item ? [item] : [], combos: combo ? [combo] : [] };
  return names.lineMarkup(line, product, language(), prefix);
}

function quantityControls(line: CartLine, index: number): Markup {
  // At its minimum a line can only go as a whole: with a minimum of 3, a quantity of 4 shows the
  // minus and 3 the delete icon. A line that can't be priced shows the delete icon at any
  // quantity.
  const removes = line.quantity <= cartLineMinimum(line) || !isPriceable(line);
  // Either text holds the rest of the button's opening tag and its content, which is why the
  // template below goes straight on to the closing tag.
  const less = removes
    ? html`class="removes-item" aria-label="${tr('Remove item')}">${raw(controlIcon('delete'))}`
    : html`aria-label="${tr('Decrease quantity')}">−`;
  return html`<div class="stepper" role="group" data-no-translate aria-label="${tr('Quantity')} · ${line.name}">
    <button type="button" data-cart-dec="${index}" ${raw(less)}</button>
    <button type="button" class="stepper-value" data-cart-edit="${index}">${stockNumber(line.quantity)}</button>
    <button type="button" data-cart-inc="${index}" aria-label="${tr('Increase quantity')}">+</button>
  </div>`;
}

function linePrice(line: CartLine, index: number, mayPrice: boolean): Markup {
  // The price of one times the quantity: 2 at 15,000 show 30,000. A gift shows a word instead of
  // an amount.
  const price = html`<b class="figure">${line.is_gift ? tr('FREE') : idr(soldPrice(line) * line.quantity)}</b>`;
  if (line.is_gift || !mayPrice) return html`<span class="ticket-line-price">${raw(price)}</span>`;
  return html`<button type="button" class="ticket-line-price" data-cart-price="${index}" aria-label="${tr(`Change ${line.name} price`)}">${raw(price)}${raw(controlIcon('edit'))}</button>`;
}

/** What is in a combo, each part with a way to its choices. Nothing when there is nothing to list. */
function cashierComboChildren(line: CartLine, index: number | null, data: PosData): Markup | null {
  // A line without a combo and a page without the combo builder both end as undefined, and so as
  // no list.
  const components = line.combo_id ? globalThis.NalvoComboBuilder?.componentsForLine(line, data) : undefined;
  if (!components?.length) return null;
  const rows = components.map(component => {
    // Two portions read "2× Cheese", a single one just "Cheese".
    const toppings = component.toppings?.map(({ name, quantity }) => (quantity > 1 ? `${quantity}× ${name}` : name));
    const details = [
      optionCaption({ name: component.option_name ?? '' }),
      component.variant_name,
      toppings?.join(' · '),
      component.notes,
    ];
    // Compared with null because 0 is a valid index: the first line's parts must stay pressable.
    const edits =
      index === null
        ? html` disabled`
        : html` data-cart-edit="${index}" data-combo-edit-component="${component.combo_item_id}"`;
    const { item_name: name, item_id } = component;
    return html`<button type="button" class="ticket-component"${raw(edits)}>
      <span>${raw(lineName({ name, item_id }, data, '└ '))}<small data-no-translate>${raw(choicesMarkup(details.filter(Boolean).join(' · ')))}</small></span>
      <b>${number(component.quantity)}</b>
    </button>`;
  });
  return html`<div class="ticket-components">${raw(rows)}</div>`;
}

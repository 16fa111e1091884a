/*
 * Lets a cashier change what one ticket line costs, for this order or on the menu. Opening the
 * dialog takes the line's prices once, and the form and its confirmation both work from that
 * record. Confirming asks for approval, which can take a while, so the line is written only if it
 * is still on the same ticket afterwards. A menu price is also saved with the service and taken
 * into the catalog before the cart is priced again. Toppings stay out of the amount typed and are
 * added back at the end.
 */
import { itemInitials } from '../../../shared/catalog/item-names';
import { choicesOf, sizesOf } from '../../../shared/catalog/sizes';
import { AMOUNT_FIELD, acceptAmount } from '../../../shared/money/amount-field';
import { money, readAmount } from '../../../shared/money/money';
import { html, type Markup, raw } from '../../../shared/page/html';
import { hasOwnPrice, lineChoices, lineToppingPrice } from '../../../shared/prices/line-choices';
import type { CartLine, Combo, Item, PosData } from '../../../shared/records';
import type { ReplyTo, SentTo } from '../../../shared/requests/service';
import { rowById } from '../../../shared/row-by-id';
import { closeModal, modal } from '../../../shell/dialogs/dialogs';
import { namedToast, toast } from '../../../shell/dialogs/notices';
import { $ } from '../../../shell/dom';
import { noteOwner } from '../../../shell/late-replies';
import { posCanEditPrices } from '../../../shell/permissions';
import { sendChange } from '../../../shell/request/send-change';
import { state } from '../../../shell/state';
import { tr, trAbout } from '../../../shell/texts/language';
import { idr } from '../../../shell/texts/money-text';
import { approvalCancelled, authorizePosLinePrice, authorizePosMenuPrice } from '../../approvals/admin-approvals';
import { openCustomItemEditor } from '../../catalog/custom-item-editor';
import { takeMenuPrice } from '../../catalog/selling/saved-menu-price';
import { refuseUnpriceable } from '../cart-line-rules';
import { bindKeypad, keypad, typeKey } from '../panel/keypad';
import { refreshCart } from '../panel/refresh-cart';
import { refuseWhileSending } from '../ticket-state';
import { dropCartPreview } from './cart-preview';
import { posComboPrice, posItemPrice } from './client-pricing';
import { shownCartTotals } from './client-ticket-totals';
import { repriceCart } from './reprice-cart';

const KEYS = ['1', '2', '3', '4', '5', 'back', '6', '7', '8', '9', '0', '.'];
/**
 * A key on the keypad that would take the amount above this is refused.
 */
const HIGHEST_PRICE = 999_999_999;

/** A line whose price is being changed, with what it costs now without toppings. */
interface PricedLine {
  /**
   * The very object in the cart, not a copy: the confirmation looks for it there and writes the
   * new price into it.
   */
  line: CartLine;
  type: 'items' | 'combos';
  /** Missing when the product has left the catalog. */
  product: Item | Combo | undefined;
  /**
   * Per unit. A price of 10,000 with toppings of 2,000 makes a unit price of 12,000.
   */
  toppings: number;
  price: number;
  /**
   * For an item, what the ticket's member would pay with these choices; for a combo, its plain
   * selling price. Without a product it is the current price.
   */
  catalogPrice: number;
  /** Why the menu price can't be changed from here: the line has another one than the normal price. */
  keptElsewhere: string | false;
}

const IN_SIZES = 'Edit final variant prices in Dashboard Variants or Edit item.';
/** A member, a menu, a season or a choice makes it another one. */
const NOT_NORMAL = 'This isn’t the normal price. Change the menu price where the item is kept.';

/** Changes what a line costs, on this ticket or on the menu. */
export async function openLinePriceEditor(index: number): Promise<void> {
  // The checks come before anything is shown, and each ends the call without touching the line.
  if (refuseWhileSending()) return;
  if (!posCanEditPrices()) {
    toast('Your role cannot change item prices.', 'error');
    return;
  }
  const line = state.cart[index];
  // Also covers an index that no longer has a line. A gift has no price to change.
  if (!line || line.is_gift) return;
  // A custom line has no product with a menu price, so it is edited in a dialog of its own.
  if (line.is_custom) {
    await openCustomItemEditor(index);
    return;
  }
  const priced = pricedLine(line, state.posData!);
  modal({
    title: tr('Change price'),
    subtitle: tr('Choose whether this price is temporary or saved for future orders.'),
    body: priceForm(priced),
    wide: true,
    footer: html`<button type="button" class="button" id="cancel-price">${tr('Cancel')}</button>
      <button type="submit" form="line-price-form" class="button primary" id="confirm-price">${tr('Confirm price')}</button>`,
  });
  // The dialog has to be open before its fields can be found and bound.
  const form = $<HTMLFormElement>('#line-price-form')!;
  const amount = $<HTMLInputElement>('[name="amount"]', form)!;
  acceptAmount(amount);
  bindKeypad($('.ticket-keypad', form)!, key => pressPriceKey(amount, key));
  $('#cancel-price')!.addEventListener('click', () => closeModal());
  // The confirm button is in the footer, outside the form, and linked by the form's id. Listening
  // for submit catches both that button and the Enter key.
  form.addEventListener('submit', event => {
    event.preventDefault();
    void confirmPrice(priced, form);
  });
  amount.focus();
  // With the old price selected, the first digit typed replaces it.
  amount.select();
}

function pricedLine(line: CartLine, data: PosData): PricedLine {
  const toppings = lineToppingPrice(line);
  // A price that was set by hand is stored without toppings already. Any other is the unit price
  // less the toppings, and never below 0.
  const price = hasOwnPrice(line) ? line.priceOverride! : money(Math.max(0, line.unitPrice - toppings));
  const shared = { line, toppings, price };
  if (line.combo_id) {
    const product = rowById(data.combos, line.combo_id);
    const catalogPrice = product?.sell_price ?? price;
    // Compares what this ticket pays for the combo, with its menu, member and choices, to the
    // plain price. If they differ, a new plain price wouldn't be what the cashier sees here, so
    // the menu choice is closed.
    const isSpecial =
      !!product && posComboPrice(product, undefined, line.combo_selections) !== readAmount(catalogPrice);
    return { ...shared, type: 'combos', product, catalogPrice, keptElsewhere: isSpecial && NOT_NORMAL };
  }
  const product = rowById(data.items, line.item_id);
  const { variants, option } = lineChoices(line, data);
  const catalogPrice = product ? posItemPrice(product, variants, option) : price;
  const inSizes = sizesOf(choicesOf(data, line.item_id)).length > 0;
  // With a selling price of 10,000 and a member price of 8,000, for example, the item counts as
  // special and just this order can be changed.
  const isSpecial = !!product && catalogPrice !== readAmount(product.sell_price);
  // Sizes go first: their hint is shown even if the price is special as well.
  const keptElsewhere = inSizes ? IN_SIZES : isSpecial && NOT_NORMAL;
  return { ...shared, type: 'items', product, catalogPrice, keptElsewhere };
}

function priceForm({ line, type, product, toppings, price, catalogPrice, keptElsewhere }: PricedLine): Markup {
  const picture = type === 'items' && (product as Item | undefined)?.image_url;
  // The reason doubles as the switch: when there is one, it is the hint and the menu choice is
  // disabled.
  const menuHint = keptElsewhere || 'Updates the normal price for this outlet and future orders.';
  return html`<form id="line-price-form" class="line-price-editor ticket-amount-form">
    <div>
      <header>
        <span class="price-picture" data-no-translate>${raw(picture ? html`<img src="${picture}" alt="">` : html`${itemInitials(line.name)}`)}</span>
        <div><h3 data-no-translate>${line.name}</h3><p class="quiet">${tr('Current line')} ${idr(price)} · ${tr('Catalog')} ${idr(catalogPrice)}</p></div>
      </header>
      <fieldset class="price-scope">
        <legend>${tr('Apply price change')}</legend>
        ${raw(scopeChoice('order', 'This order only', 'Changes this line on the current ticket.', html` checked`))}
        ${raw(scopeChoice('menu', 'Update menu price', menuHint, !!keptElsewhere && html` disabled`))}
      </fieldset>
    </div>
    <div>
      <label class="labelled-field">
        <span>${tr('Amount')}</span>
        <span class="field amount-field"><b>Rp</b><input name="amount" ${raw(AMOUNT_FIELD)} title="${tr('Enter an amount from 0 to 999999999.')}" required value="${price}"></span>
        <small>${tr(`Final unit price = changed price + ${idr(toppings)} toppings.`)} ${tr('Member, option, variant, and seasonal price rules continue to apply to future orders.')}</small>
        ${raw(offersNote())}
      </label>
      ${raw(keypad(KEYS, { back: tr('Delete last digit') }))}
    </div>
  </form>`;
}

/** An agreed price is where offers begin, not where they end. */
function offersNote(): Markup | false {
  // Offers are those of the ticket as it is now, before the change. If the ticket can't be priced,
  // there are no names and no note.
  const names = (shownCartTotals(state.posData!)?.promotions ?? []).map(({ name }) => name).join(', ');
  const text = 'An offer that covers this item still comes off the changed price: {x}';
  return names !== '' && html`<small class="price-offers" data-no-translate>${trAbout(names, text)}</small>`;
}

function scopeChoice(value: string, caption: string, hint: string, state: Markup | false): Markup {
  return html`<label class="choice price-choice"><input type="radio" name="scope" value="${value}"${raw(state)}><span><b>${tr(caption)}</b><small>${tr(hint)}</small></span></label>`;
}

function pressPriceKey(amount: HTMLInputElement, key: string): void {
  // A lone 0 is selected so that the next digit replaces it, giving 5 and not 05. A decimal point
  // keeps it, for 0.5.
  if (amount.value === '0' && key !== '.') amount.select();
  typeKey(amount, key, text => Number(text) <= HIGHEST_PRICE);
}

/**
 * Asks for approval, saves to the menu if that was chosen, and then writes the line. Failures end
 * in a message and leave the line as it was.
 */
async function confirmPrice(priced: PricedLine, form: HTMLFormElement): Promise<void> {
  const { line, toppings, keptElsewhere } = priced;
  const button = $<HTMLButtonElement>('#confirm-price')!;
  // A second submit while the first is still waiting does nothing.
  if (button.disabled) return;
  const values = new FormData(form);
  const amount = Number(values.get('amount'));
  // The disabled choice is checked here again, so a price kept elsewhere can't be sent to the
  // menu.
  const forMenu = values.get('scope') === 'menu' && !keptElsewhere;

  // Tests a copy with the full unit price, toppings included, so a refused amount never reaches
  // the line.
  if (refuseUnpriceable({ ...line, unitPrice: amount + toppings })) return;

  const { cart } = state;
  // Has to be noted before the first wait, as it is compared with the state after it.
  const sameOwner = noteOwner();
  // The line may be written only while the cart is the same array, still has it, belongs to the
  // same owner and isn't being sent.
  const isCurrent = () => state.cart === cart && cart.includes(line) && sameOwner() && !state.submittingOrder;
  button.disabled = true;
  button.textContent = tr(forMenu ? 'Saving…' : 'Applying…');
  try {
    const token = forMenu
      ? await saveMenuPrice(priced, amount, isCurrent)
      : (await authorizePosLinePrice(line, amount))?.token;
    // After a menu change the new price is saved by now; just this line is left alone.
    if (!isCurrent()) return;
    // The override goes without toppings and the unit price with them, which is how pricedLine
    // reads them back.
    Object.assign(line, { priceApprovalToken: token, priceOverride: amount, unitPrice: amount + toppings });
    // Other lines may have the same product.
    if (forMenu) repriceCart();
    // The preview was made with the old price.
    dropCartPreview();
    // The dialog may have been closed during the wait, and closing again could hit another one.
    if (form.isConnected) closeModal();
    refreshCart();
    const done = forMenu ? '{x} catalog price saved and applied to this order.' : '{x} price changed for this order.';
    namedToast(trAbout(line.name, done));
  } catch (failure) {
    // Someone who cancels the approval knows it, so no error is shown.
    if (!approvalCancelled(failure)) toast((failure as Error).message, 'error');
  } finally {
    // Runs after an early return too, so a form that is still open can be submitted again.
    button.disabled = false;
    button.textContent = tr('Confirm price');
  }
}

/** Answers the leave with which the line may keep the new price; none for those who need none. */
async function saveMenuPrice(
  { type, product, line }: PricedLine,
  sell_price: number,
  isCurrent: () => boolean,
): Promise<string | undefined> {
  // The caller catches this and shows its text.
  if (!product) throw new Error(tr('This catalog item is no longer available.'));
  const approved = await authorizePosMenuPrice(type, product.id, { sell_price }, line);
  // Nothing is sent if the ticket changed during the approval. The caller makes the same check, so
  // it doesn't use this empty answer.
  if (!isCurrent()) return undefined;
  const options = {
    method: 'PATCH',
    body: JSON.stringify(approved satisfies SentTo<'PATCH /api/pos/items/{id}/prices'>),
  };
  const address = `/api/pos/${type}/${product.id}/prices`;
  const { data } = await sendChange<ReplyTo<`PATCH /api/pos/${typeof type}/{id}/prices`>>(address, options);
  // The reply goes into the catalog before this returns, because the caller then prices the other
  // lines from it.
  takeMenuPrice(type, product.id, data);
  return approved.order_price_token;
}

/*
 * Builds the dialog in which a guest chooses an item's option, variants, toppings, quantity and
 * kitchen note. It only returns markup and listens to nothing; item-choice.ts opens it and finds
 * the fields again by their names, ids and data attributes, so these have to change in both places
 * together. Parts without content, such as the picture or the toppings, are left out.
 */
import { isDefaultOption } from '../../shared/catalog/item-names';
import { idr } from '../../shared/money/rupiah';
import { html, type Markup, raw } from '../../shared/page/html';
import type { PublicItem, PublicOption, PublicTopping } from '../../shared/records';
import { MOST_UNITS } from '../cart/guest-cart';
import { measuredQuantity, saleUnitHint } from '../catalog/menu-prices';
import { productPicture, variantsOnSale } from '../catalog/product-card';
import { groupedItemVariants, guestVariantGroups } from './variant-choice';

/** Asks for everything that an item can be had with. */
export function itemDialog(item: PublicItem, options: PublicOption[], minimum: number): Markup {
  const { name, description, image_url, toppings = [] } = item;
  const unitHint = saleUnitHint(item);
  // The minimum serves as the starting quantity, the field's lower limit and the text beside it.
  // It is the item's own at first; choosing an option later rewrites all three where needed.
  return html`<header class="modal-head${image_url && ' with-picture'}">
      ${raw(image_url && html`<img class="sheet-picture" src="${image_url}" alt="">`)}
      <p class="eyebrow">Make it yours</p>
      <h2 data-no-translate>${name}</h2>
      ${raw(description && html`<p data-no-translate>${description}</p>`)}
    </header>
    <form class="sheet-body" id="guest-item-form">
      ${raw(options.length > 0 && optionField(options))}
      ${raw(guestVariantGroups(groupedItemVariants(variantsOnSale(item))))}
      <div class="units">
        <span><b id="guest-units">Order units</b><small><span>Minimum order</span>: <span data-minimum>${minimum}</span></small>
          ${raw(unitHint && html`<small>${raw(unitHint)} · <b data-measured>${measuredQuantity(item, minimum)}</b></small>`)}</span>
        <span class="stepper"><button type="button" data-step="-1" aria-label="Decrease quantity">−</button>
          <input type="number" name="quantity" inputmode="numeric" value="${minimum}" min="${minimum}" max="${MOST_UNITS}" step="1" required aria-labelledby="guest-units">
          <button type="button" data-step="1" aria-label="Increase quantity">+</button></span>
      </div>
      ${raw(toppings.length > 0 && html`<fieldset class="group"><legend>Add toppings</legend>${raw(toppings.map(toppingChoice))}</fieldset>`)}
      <label class="labelled-field"><span>Kitchen note</span>
        <span class="field"><textarea name="notes" rows="2" maxlength="500" placeholder="Allergy or preparation note"></textarea></span></label>
      <footer class="sheet-foot"><button class="button primary">Add to order</button></footer>
    </form>`;
}

/** The only one left is chosen already. */
function optionField(options: PublicOption[]): Markup {
  const choices = options.map(option => {
    const { id, name, min_order } = option;
    // Mentioned only above 1: a min_order of 4 adds "· minimum 4", while 1 or none adds nothing.
    const minimum = Number(min_order ?? 1) > 1 && ` · minimum ${min_order}`;
    const price = idr(option.display_price ?? option.general_price);
    // An option's own name is kept from translation, but the word Default is left open to it.
    return html`<option value="${id}"${!isDefaultOption(option) && raw(html` data-no-translate`)}>${isDefaultOption(option) ? 'Default' : name} · ${price}${minimum}</option>`;
  });
  // With several options the empty first entry, together with required, keeps the browser from
  // submitting until one is picked. With a single option there is no such entry, so the select
  // starts on it.
  return html`<label class="labelled-field"><span>Price / option</span>
    <span class="field"><select name="option_id" required>${raw(options.length > 1 && html`<option value="">Select an option</option>`)}${raw(choices)}</select></span></label>`;
}

function toppingChoice({ id, name, price, image_url }: PublicTopping): Markup {
  // A price of 0 and a missing price both read as Free.
  const cost = Number(price) ? html`${idr(price)}` : html`<span>Free</span>`;
  // The value carries the topping's id, by which the checked boxes are matched to the item's
  // toppings on submit.
  return html`<label class="choice with-box topping"><input type="checkbox" name="topping" value="${id}" data-topping>
    <span>${raw(productPicture(name, image_url, 'topping-picture'))}<b data-no-translate>${name}</b>${raw(cost)}</span></label>`;
}

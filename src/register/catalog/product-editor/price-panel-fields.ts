/*
 * Draws the panel in which a price is changed, for this order or for the menu. It starts hidden,
 * with its amount fields disabled and its hint and save button empty; `syncPricePanel` shows,
 * enables and fills them according to the chosen scope.
 */
import { sizesOf } from '../../../shared/catalog/sizes';
import { AMOUNT_FIELD } from '../../../shared/money/amount-field';
import { html, type Markup, raw } from '../../../shared/page/html';
import type { Item } from '../../../shared/records';
import { tr } from '../../../shell/texts/language';
import type { ItemChoices } from '../item-choices';

/** Where a changed price holds: on this order, or on the menu. Sizes keep their own there. */
export function pricePanel(item: Item, choices: ItemChoices): Markup {
  // With sizes, the menu scope is still drawn but can't be chosen, and its hint says where those
  // prices are edited.
  const ownPrices = sizesOf(choices).length > 0;
  const elsewhere = 'Edit final variant prices in Dashboard Variants or Edit item.';
  return html`<section class="price-panel" data-part="price-panel" aria-label="${tr('Change item price')}" hidden>
    <h3>${tr('Change item price')}</h3>
    <p class="quiet">${tr('Choose where the new price applies. Saving also adds this item to the pending order.')}</p>
    ${raw(!!item.seasonal_price_active && html`<p class="badge warn">${tr('Seasonal price is active now')}</p>`)}
    <div class="choices" role="radiogroup" aria-label="${tr('Apply price change')}">
      ${raw(scope('order', 'This order only', 'Change this item on the current order without changing the menu.'))}
      ${raw(
        ownPrices
          ? scope('menu', 'Update menu price', elsewhere, true)
          : scope('menu', 'Update menu price', 'Save the normal and member prices for this outlet and future orders.'),
      )}
    </div>
    ${raw(amount('order', 'order_price', 'Unit price'))}
    ${raw(amount('menu', 'sell_price', 'Normal price'))}
    ${raw(amount('menu', 'member_price', 'Member price', tr('Same as normal')))}
    <p class="quiet" data-part="price-hint"></p>
    <div class="price-panel-foot">
      <button type="button" class="button" data-part="cancel-price">${tr('Cancel')}</button>
      <button type="button" class="button strong" data-part="save-price"></button>
    </div>
  </section>`;
}

/**
 * 'order' is ticked at first, so there is a valid scope even where 'menu' is disabled.
 */
function scope(value: 'order' | 'menu', label: string, hint: string, disabled = false): Markup {
  return html`<label class="choice"><input type="radio" name="price_scope" value="${value}" ${value === 'order' && 'checked'} ${disabled && 'disabled'}>
    <span><b>${tr(label)}</b><small>${tr(hint)}</small></span></label>`;
}

/** Only the fields of the chosen scope are shown, and count. Without a hint the price is needed. */
function amount(scope: 'order' | 'menu', name: string, label: string, hint?: string): Markup {
  // Fields start disabled because a disabled input is left out of validation: a `required` price
  // in a closed panel would otherwise stop the whole form. The member price has a hint and may
  // stay empty.
  return html`<label class="labelled-field" data-price-scope="${scope}">
    <span>${tr(label)}</span>
    <span class="field"><span class="quiet">Rp</span><input name="${name}" ${raw(AMOUNT_FIELD)} title="${tr('Enter an amount from 0 to 999999999.')}" placeholder="${hint}" ${!hint && 'required'} disabled></span>
  </label>`;
}

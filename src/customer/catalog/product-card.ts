/*
 * Builds the menu's product cards and decides what guests see as sold out. `productCard` takes an
 * item or a combo, works out its lowest price, badges and description, and returns markup whose
 * button carries the product's id. Availability is judged by the same `FOR_GUESTS` terms for
 * prices, options and sold-out marks of items, while a combo is judged by its parts. Pictures and
 * their fallback share a class name, so one can take the other's place.
 */
import { choiceGroups, isFixed, limitText } from '../../shared/catalog/combo-groups';
import { itemInitials } from '../../shared/catalog/item-names';
import { isDishGone, pricedSizes, type SaleTerms, sizesLeft } from '../../shared/catalog/sizes';
import { isOff } from '../../shared/flags';
import { idr } from '../../shared/money/rupiah';
import { html, type Markup, raw } from '../../shared/page/html';
import type {
  PublicCombo,
  PublicComboItem,
  PublicItem,
  PublicOption,
  PublicPromotion,
  PublicVariant,
} from '../../shared/records';
import { amount, tr } from '../frame/language';
import { catalogTerms } from './catalog-texts';
import { guestComboPrice, guestItemPrice, itemFeeHint, saleUnitHint } from './menu-prices';
import { promotionBenefit, promotionForItem } from './promotion-shelf';

/**
 * `kind` tells the two apart for the compiler and the page. Element ids include it, so an item and
 * a combo with the same number don't clash.
 */
export type ProductRow = ({ kind: 'item' } & PublicItem) | ({ kind: 'combo' } & PublicCombo);

interface CardContext {
  categoryNames: ReadonlyMap<number, string>;
  promotions: PublicPromotion[];
}

export function productCard(product: ProductRow, { categoryNames, promotions }: CardContext): Markup {
  const { id, kind, name, image_url, is_recommended, min_order } = product;
  const isCombo = kind === 'combo';
  // A combo has one price, an item one for each size that `pricedSizes` returns. Sizes at 18,000
  // and 22,000 show "From Rp18.000"; equal prices show no "From".
  const prices = isCombo
    ? [guestComboPrice(product)]
    : pricedSizes(product, product, FOR_GUESTS).map(size => guestItemPrice(product, size.variants, size.option));
  const price = Math.min(...prices);
  const soldOut = isCombo ? isIncomplete(product) : isSoldOut(product);
  const badge = isCombo ? html`<span class="badge">Combo</span>` : !!is_recommended && RECOMMENDED;
  const category = categoryNames.get(Number(product.category_id));
  // A missing, zero or unreadable minimum becomes 1, which gets no badge.
  const minimum = Math.max(1, Number(min_order) || 1);
  const promotion = isCombo ? undefined : promotionForItem(product, promotions);
  const benefit = promotion && promotionBenefit(promotion);
  const unitHint = isCombo ? '' : saleUnitHint(product);
  // Percentage fees are worked out on the lowest price, the one that the card shows.
  const feeHint = itemFeeHint(product, price);
  // Absent marks are false or empty and get filtered out, so a card without marks has no empty
  // list.
  const marks = [
    soldOut && html`<li class="badge bad">Sold out</li>`,
    promotion &&
      html`<li class="badge accent">${raw(benefit && html`<span>${benefit}</span> · `)}<span data-no-translate>${promotion.name}</span></li>`,
    minimum > 1 && html`<li class="badge"><span>Minimum order</span> ${minimum}</li>`,
    unitHint && html`<li class="badge">${raw(unitHint)}</li>`,
    feeHint && html`<li class="badge">${raw(feeHint)}</li>`,
  ].filter(Boolean);
  const add = isCombo ? html`data-add-combo="${id}"` : html`data-add="${id}"`;
  // The button shows only "+", so its accessible name is put together from a word elsewhere on the
  // page and the dish's heading.
  return html`<article class="dish">
    ${raw(productPicture(name, image_url, 'dish-picture'))}${raw(badge)}
    <small>${raw(category ? html`<span data-no-translate>${category}</span>` : html`${catalogTerms().label}`)}</small>
    <h3 data-no-translate id="dish-${kind}-${id}">${name}</h3>
    ${raw(description(product))}
    ${raw(marks.length > 0 && html`<ul class="dish-marks">${raw(marks)}</ul>`)}
    <footer><strong>${raw(new Set(prices).size > 1 && html`<small>From</small> `)}${idr(price)}</strong><button type="button" class="dish-add" ${raw(add)} aria-labelledby="guest-word-${soldOut ? 'sold-out' : 'add'} dish-${kind}-${id}"${soldOut && ' disabled'}>+</button></footer>
  </article>`;
}

const RECOMMENDED = html`<span class="badge">★ <span>Recommended</span></span>`;

/** A picture that can't be had leaves its place to the product's initials, see `showInitials`. */
export function productPicture(name: string, url: string | undefined, className: string): Markup {
  // The `alt` text is also where `showInitials` finds the name again once the picture has failed.
  return url
    ? html`<img class="${className}" src="${url}" alt="${name}" width="400" height="300" loading="lazy" decoding="async" data-no-translate>`
    : html`<span class="${className}" aria-hidden="true" data-no-translate>${itemInitials(name)}</span>`;
}

export function showInitials({ target }: Event): void {
  // Events from other elements, and from images outside these two classes, are left alone.
  if (!(target instanceof HTMLImageElement) || !target.matches('.dish-picture, .topping-picture')) return;
  const initials = document.createElement('span');
  initials.className = target.className;
  initials.dataset['noTranslate'] = '';
  initials.textContent = itemInitials(target.alt || 'Menu');
  target.replaceWith(initials);
}

function description(product: ProductRow): Markup {
  // A combo's contents come before its written description, which serves only when the summary is
  // empty.
  const own = product.kind === 'combo' ? comboSummary(product) || product.description : product.description;
  if (own) return html`<p data-no-translate>${own}</p>`;
  return html`<p>${product.kind === 'combo' ? 'Combo package' : catalogTerms().fallback}</p>`;
}

/** "1× Tea · Choose 1: Rice / Noodles" */
function comboSummary({ items }: PublicCombo): string {
  const included = items.filter(isFixed).map(part => partText(part, part.quantity));
  const choices = choiceGroups(items).map(
    group => `${tr('Choose')} ${limitText(group)}: ${group.items.map(partName).join(' / ')}`,
  );
  // Without fixed parts the first entry is an empty string; dropping it keeps the text from
  // starting with a separator.
  return [included.join(', '), ...choices].filter(Boolean).join(' · ');
}

/** "2× Cappuccino (Oat)" */
export function partText(part: PublicComboItem, quantity: number): string {
  return `${amount(quantity)}× ${partName(part)}`;
}

function partName({ name, variant_name }: PublicComboItem): string {
  return variant_name ? `${name} (${variant_name})` : name;
}

export function variantsOnSale({ variants = [] }: PublicItem): PublicVariant[] {
  return variants.filter(({ is_for_sale }) => !isOff(is_for_sale));
}

/** Guests are promised nothing that isn't there, whatever the register may sell. */
const FOR_GUESTS: SaleTerms = { belowZero: false };

export function optionsLeft(item: PublicItem): PublicOption[] {
  // Sizes without an option add nothing, so an item that has no options gives an empty list.
  return sizesLeft(item, item, FOR_GUESTS).flatMap(({ option }) => option ?? []);
}

/** A set can't be served without what belongs to it. */
export function isIncomplete({ sold_out, items }: PublicCombo): boolean {
  // Only an explicit false counts as gone; a part that says nothing about it is taken as
  // available.
  const isGone = ({ available }: PublicComboItem) => available === false;
  // A group that may be skipped never blocks the combo. A required one does when all its items are
  // gone: with Rice gone and Noodles left, the combo can still be ordered.
  const lacksChoice = choiceGroups(items).some(group => group.minimum > 0 && group.items.every(isGone));
  return !!sold_out || lacksChoice || items.some(part => isFixed(part) && isGone(part));
}

export function isSoldOut(item: PublicItem): boolean {
  // Either the item's own flag or the loss of its sizes is enough.
  return !!item.sold_out || isDishGone(item, item, FOR_GUESTS);
}

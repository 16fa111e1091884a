/*
 * Builds the markup for an item's variants, one fieldset for each group. What the groups have in
 * common is passed on to groupBox, which settles what starts checked, what a scan has fixed and
 * which notes stand beside a name. Inputs are named by the group's position, so radios exclude
 * each other within their group only.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import { setsPrice } from '../../../shared/prices/variant-pricing';
import type { Item, Option, Variant } from '../../../shared/records';
import { tr } from '../../../shell/texts/language';
import { idr } from '../../../shell/texts/money-text';
import { type PriceTier, tierPrice } from '../../ticket/prices/client-pricing';
import type { ItemChoices } from '../item-choices';

type VariantGroup = ItemChoices['variantGroups'][number];

/** A box for each group of variants. Scanned variants can be locked; those that aren't `left` have sold out. */
export function posVariantGroups(
  groups: readonly VariantGroup[],
  item: Item,
  preselected: readonly Variant[],
  selectsFirst: boolean,
  locked: boolean,
  left: readonly Variant[],
): Markup {
  return html`${raw(groups.map((group, position) => groupBox(group, position, { item, preselected, selectsFirst, locked, left })))}`;
}

interface Choosing {
  item: Item;
  preselected: readonly Variant[];
  selectsFirst: boolean;
  locked: boolean;
  left: readonly Variant[];
}

function groupBox(
  group: VariantGroup,
  position: number,
  { item, preselected, selectsFirst, locked, left }: Choosing,
): Markup {
  const isMultiple = group.selection_type === 'multiple';
  // Compared by identity, not by id: the preselected variants, like those left, must be the very
  // objects that the group holds.
  const chosen = group.values.filter(value => preselected.includes(value));
  const first = group.values[0];
  // Nobody pays for an extra that they didn't choose.
  const isExtra = !group.is_required && Number(first?.price_delta) > 0;
  // An optional group whose first value adds 3000 starts empty; if it were required, that value
  // would start checked. Groups of checkboxes are never filled in here.
  if (first && selectsFirst && !chosen.length && !isMultiple && !isExtra) chosen.push(first);
  // Asks the preselected list, not the chosen one, so a first value filled in just above doesn't
  // lock its group. Groups without a preselected variant stay open.
  const isScanned = locked && group.values.some(value => preselected.includes(value));
  const values = group.values.map(value => {
    const isChosen = chosen.includes(value);
    const soldOut = !left.includes(value) && tr('Sold out');
    const details = [soldOut, priceCaption(item, value), isScanned && isChosen && tr('Barcode matched')]
      .filter(Boolean)
      .join(' · ');
    return html`<label class="choice${setsPrice(value) && ' priced-choice'}${isChosen && ' selected'}">
      <input type="${isMultiple ? 'checkbox' : 'radio'}" name="variant-${position}" value="${value.id}" data-variant
        ${isChosen && 'checked'} ${isScanned && !isMultiple && !isChosen && 'disabled'}>
      <span><span data-no-translate>${value.name}</span>${raw(!!details && html`<small>${details}</small>`)}</span>
    </label>`;
  });
  const rules = [tr(group.is_required ? 'Required' : 'Optional'), tr(isMultiple ? 'Choose one or more' : 'Choose one')];
  // A checkbox can be cleared by pressing it, a radio can't. The mark written for this lets the
  // editor's click handler clear the radio, except where a scan has fixed the choice.
  const mayBeNone = !group.is_required && !isMultiple && !isScanned;
  return html`<fieldset class="choice-group" data-variant-group ${group.is_required && 'data-required'} ${mayBeNone && 'data-optional'}>
    <legend><b data-no-translate>${group.name || tr('Variants')}</b> <small>${rules.join(' · ')}</small></legend>
    <div class="choices">${raw(values)}</div>
  </fieldset>`;
}

/** What a variant costs, or by how much it changes the price. */
function priceCaption(item: Item, variant: Variant): string {
  // A variant that sets the price shows full prices, worked out for it alone; the others show only
  // their difference.
  if (setsPrice(variant)) return posPriceChoiceCaption(item, [variant]);
  // A missing or unreadable difference counts as 0, and the empty caption is then filtered out of
  // the details.
  const delta = Number(variant.price_delta) || 0;
  if (!delta) return '';
  return delta > 0 ? `+${idr(delta)}` : idr(delta);
}

/** What everybody pays, and what members pay. */
export function posPriceChoiceCaption(item: Item, variants: Variant[], option?: Option | null): string {
  // Both tiers are worked out from the same variants and option, so the two prices can be compared
  // directly.
  const price = (tier: PriceTier) => idr(tierPrice(tier, item, variants, option));
  return `${tr('General price')}: ${price('none')} · ${tr('Member price')}: ${price('member_price')}`;
}

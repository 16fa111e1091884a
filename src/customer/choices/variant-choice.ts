/*
 * Draws an item's variants as groups of radio buttons or checkboxes, each with its price or
 * surcharge. The grouping comes from the shared price code; here the groups get a name to show and
 * their place in the list, which ties the markup to the check made on submit.
 */
import { idr } from '../../shared/money/rupiah';
import { html, type Markup, raw } from '../../shared/page/html';
import { groupedItemVariants as grouped, type VariantGroup } from '../../shared/prices/variant-groups';
import { setsPrice } from '../../shared/prices/variant-pricing';
import type { PublicVariant } from '../../shared/records';
import { tr } from '../frame/language';

export function groupedItemVariants(variants: readonly PublicVariant[]): VariantGroup<PublicVariant>[] {
  // Unnamed groups get a translated name, since it serves as the legend and in the toast about a
  // missing choice.
  return grouped(variants).map(group => ({ ...group, name: group.name || tr('Variants') }));
}

export function guestVariantGroups(groups: readonly VariantGroup<PublicVariant>[]): Markup[] {
  return groups.map(({ name, selection_type, is_required, values }, place) => {
    // Radios of a group share the name variant-place, so the browser keeps them to one choice,
    // apart from other groups.
    const isMultiple = selection_type === 'multiple';
    const choices = values.map(
      variant => html`<label class="choice${isMultiple && ' with-box'}">
        <input type="${isMultiple ? 'checkbox' : 'radio'}" name="variant-${place}" value="${variant.id}" data-variant>
        <span><b data-no-translate>${variant.name}</b>${raw(caption(variant))}</span></label>`,
    );
    return html`<fieldset class="group" data-variant-group="${place}" data-name="${name}">
      <legend><span data-no-translate>${name}</span> <small><span>${is_required ? 'Required' : 'Optional'}</span> · <span>${isMultiple ? 'Choose one or more' : 'Choose one'}</span></small></legend>
      ${raw(choices)}</fieldset>`;
  });
}

/** What the choice costs, or adds. */
function caption(variant: PublicVariant): Markup | false {
  // Such a variant carries whole prices, and without a member price the general one is shown for
  // both.
  if (setsPrice(variant)) {
    const member = variant.member_price ?? variant.general_price;
    return html`<small><span>General price</span> ${idr(variant.general_price)} · <span>Member price</span> ${idr(member)}</small>`;
  }
  const delta = Number(variant.price_delta ?? 0);
  // A surcharge of 0 shows nothing; only a positive one gets a plus.
  return delta !== 0 && html`<small>${delta > 0 && '+'}${idr(delta)}</small>`;
}

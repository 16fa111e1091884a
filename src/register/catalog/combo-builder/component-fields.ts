/*
 * Draws the head and the fields of one open component from its row, its current selection and the
 * catalog. Nothing is stored here: the markup is the form that `component-editor` reads back, by
 * the names `combo-option`, `combo-variant-N` and `combo-topping` and by the parts `picks` and
 * `component-memo`. Variants, sizes and toppings all end in `choice`, so they share one structure.
 */
import { isFixed } from '../../../shared/catalog/combo-groups';
import { isDefaultOption } from '../../../shared/catalog/item-names';
import { isOff } from '../../../shared/flags';
import { html, type Markup, raw } from '../../../shared/page/html';
import { splitPrintLabel } from '../../../shared/print-label';
import type { ComboItem, ItemTopping, Option, Variant } from '../../../shared/records';
import { type Builder, MEMO_LENGTH } from './builder';
import { text } from './builder-texts';
import type { Selection } from './combo-model';
import { nameFor, optionsFor, type VariantGroup, variantGroups } from './component-choices';
import { joined } from './component-texts';
import { picture } from './picture';
import { stepper } from './stepper';

type MoneyText = (amount: number) => string;

/** What stands above the choices of a component. */
export function componentHead({ model, options }: Builder, row: ComboItem, { quantity }: Selection): Markup {
  const name = nameFor(row, options.catalog);
  // Compares by identity, so `row` has to be the model's own object and not a copy.
  const group = model.groups.find(({ items }) => items.includes(row));
  // The picks that the group still has free, plus those this component holds already. With 3
  // required, 2 taken and 1 of these its own, it may go up to 3 - 2 + 1 = 2.
  const highest = group ? group.required - model.count(group) + quantity : quantity;
  const picks = html`<input type="number" data-combo-part="picks" inputmode="numeric" aria-label="${text('Quantity')}"
    min="1" max="${highest}" step="1" value="${quantity}" ${isFixed(row) && 'readonly'}>`;
  return html`${raw(picture(name, model.itemFor(row)?.image_url))}
    <div><span class="eyebrow">${text('Edit component')}</span><h2 data-no-translate>${name}</h2></div>
    ${raw(stepper(picks, isFixed(row)))}`;
}

/** Everything that can be chosen of a component. */
export function componentFields({ model, options }: Builder, row: ComboItem, selection: Selection): Markup {
  // Asked without the selection, this list holds what can still be had. The next one adds the size
  // chosen earlier, and the difference between them is what gets marked as sold out.
  const left = optionsFor(row, options.catalog);
  const offered = optionsFor(row, options.catalog, selection).map(option =>
    optionChoice(option, selection, left.includes(option)),
  );
  // The position becomes part of the input name, which keeps the radios of each group apart and
  // lets `takeChoices` find them again.
  const groups = variantGroups(model.variantsFor(row)).map((group, position) => {
    const choices = group.variants.map(variant =>
      variantChoice(variant, { group, position, row, selection, formatMoney: options.formatMoney }),
    );
    // Marks the group for `takeBackChoice`. Checkboxes don't need it, as they can be unticked
    // anyway.
    const mayBeNone = !group.required && !group.multiple;
    return fieldset(group.name || text('Variant'), choices, text(group.required ? 'Required' : 'Optional'), mayBeNone);
  });
  const toppings = model.toppingsFor(row).map(topping => toppingChoice(topping, selection, options.formatMoney));
  return html`<label class="field combo-memo">
      <span class="quiet">${text('Memo')}</span>
      <input data-combo-part="component-memo" maxlength="${MEMO_LENGTH}" value="${splitPrintLabel(selection.notes).memo}">
    </label>
    ${raw(offered.length > 0 && fieldset(text('SKU'), offered))}
    ${raw(groups)}
    ${raw(toppings.length > 0 && fieldset(text('Toppings'), toppings))}`;
}

function fieldset(name: string, choices: Markup[], hint?: string, mayBeNone = false): Markup {
  return html`<fieldset class="combo-options" ${mayBeNone && 'data-optional'}>
    <legend><b>${name}</b> <span class="quiet">${hint}</span></legend>
    <div class="combo-choices">${raw(choices)}</div>
  </fieldset>`;
}

/** What was chosen before it sold out is still there. */
function optionChoice(option: Option, { option_id }: Selection, isLeft: boolean): Markup {
  return choice({
    type: 'radio',
    name: 'combo-option',
    value: option.id,
    caption: isDefaultOption(option) ? text('Default') : option.name,
    detail: isLeft ? '' : text('Sold out'),
    checked: option.id === option_id,
  });
}

interface VariantContext {
  group: VariantGroup;
  position: number;
  row: ComboItem;
  selection: Selection;
  formatMoney: MoneyText;
}

/** A component that comes in one variant keeps it; in a single choice that leaves nothing else to choose. */
function variantChoice(
  { id, name, price_delta, selection_type, is_for_sale }: Variant,
  { group, position, row, selection, formatMoney }: VariantContext,
): Markup {
  // If the row comes with variant 32 "Large", that one is ticked and locked, and "Small" in the
  // same single choice is locked unticked. Groups without variant 32 stay free.
  const fixed = id === row.variant_id;
  const settled = !group.multiple && group.variants.some(variant => variant.id === row.variant_id);
  // A missing or zero surcharge shows no amount, and neither does the fixed variant. The plus sign
  // is added for positive amounts only; a negative one is left to `formatMoney`.
  const price = Number(price_delta) || 0;
  return choice({
    type: selection_type === 'multiple' ? 'checkbox' : 'radio',
    name: `combo-variant-${position}`,
    value: id,
    caption: name,
    detail: joined([
      isOff(is_for_sale) ? text('Sold out') : '',
      fixed || !price ? '' : `${price > 0 ? '+' : ''}${formatMoney(price)}`,
    ]),
    checked: fixed || (!settled && selection.variant_ids.includes(id)),
    disabled: fixed || settled,
  });
}

function toppingChoice(topping: ItemTopping, { toppings }: Selection, formatMoney: MoneyText): Markup {
  const chosen = toppings.find(({ topping_id }) => topping_id === topping.id);
  // A required topping is ticked even if the selection lacks it, and locked, so saving the
  // component adds it.
  const checked = !!(chosen || topping.required);
  const highest = mostOf(topping);
  const box = choice({
    type: 'checkbox',
    name: 'combo-topping',
    value: topping.id,
    caption: topping.name,
    detail: joined([
      isOff(topping.is_for_sale) ? text('Sold out') : '',
      `+${formatMoney(Number(topping.price) || 0)}`,
      topping.required ? text('Required') : '',
    ]),
    checked,
    disabled: !!topping.required,
  });
  // Falls back to 1 for a topping not chosen yet, so that ticking it gives a valid quantity at
  // once.
  const field = html`<input type="number" inputmode="numeric" aria-label="${text('Quantity')} ${topping.name}"
    min="1" max="${highest}" step="1" value="${chosen?.quantity || 1}">`;
  // The quantity is drawn only where more than one is allowed; without the field, `tickedToppings`
  // counts 1. Its fieldset starts disabled for an unticked topping, and `followTopping` switches
  // it afterwards.
  return html`<div class="combo-topping">
    ${raw(box)}
    ${raw(highest > 1 && html`<fieldset ${!checked && 'disabled'}>${raw(stepper(field))}</fieldset>`)}
  </div>`;
}

/**
 * Serves both the `max` of the field and the check on saving, so the two can't drift apart. A
 * missing, null or zero maximum means 1.
 */
export function mostOf(topping: ItemTopping): number {
  return Number(topping.max_quantity) || 1;
}

interface Choice {
  type: 'checkbox' | 'radio';
  name: string;
  value: number;
  caption: string;
  detail?: string;
  checked: boolean;
  disabled?: boolean;
}

/**
 * The `checked` attribute also sets `defaultChecked`, from which `takeBackChoice` learns what was
 * chosen when this was drawn. The input sits inside its label, so pressing the caption works too.
 */
function choice({ type, name, value, caption, detail, checked, disabled }: Choice): Markup {
  return html`<label class="choice">
    <input type="${type}" name="${name}" value="${value}" ${checked && 'checked'} ${disabled && 'disabled'}>
    <span><span data-no-translate>${caption}</span>${raw(!!detail && html`<small>${detail}</small>`)}</span>
  </label>`;
}

/*
 * Turns what the form holds of an item's options, variants, schedules, fees, toppings and recipe
 * into texts, and compares two such readings to find the parts that changed. An earlier reading
 * serves as the baseline; changesSince sets a later one against it, and mattersToSave uses the
 * result to pass over a faulty control in a part that stays as it is. Options are matched by their
 * row elements, so a baseline fits only the form it was read from.
 */
import { optionRowsIn, variantRowsIn } from '../../../shared/catalog/item-form-rows';
import { amountIn } from '../../../shared/screen/fields';
import { chosenFeeIds } from '../catalog-fee-section';
import type { RecipeLine } from '../catalog-records';
import { isAutomatic } from '../item-sale-windows';

/** What a form says of an item's relations, as texts that are equal when nothing has changed. */
export interface ItemDraft {
  /** By the option's row, in the form's order. */
  options: Map<Element, string>;
  variants: string;
  schedules: string;
  fees: string;
  toppings: string;
  recipe: string;
}

export type ItemPart = keyof ItemDraft;

/** The parts that differ from what was saved. */
export type ItemChanges = Record<ItemPart, boolean>;

/**
 * The ids go into the text for variants beside the controls, so a variant whose id changes differs
 * from the baseline even when nobody typed anything.
 */
export function itemRelationshipDraft(form: HTMLFormElement): ItemDraft {
  const ids = variantRowsIn(form).map(({ dataset }) => [dataset['variantId'], dataset['sharedVariantId']]);
  return {
    options: new Map(optionRowsIn(form).map((row, index) => [row, optionText(row, index)])),
    variants: JSON.stringify([variantControls(form), ids]),
    schedules: controlsIn(
      form.querySelectorAll('.catalog-automatic-toggle, .catalog-window-list input, .catalog-window-list select'),
    ),
    fees: JSON.stringify(chosenFeeIds(form)),
    toppings: JSON.stringify(toppingLinksIn(form)),
    recipe: JSON.stringify(tickedIngredients(form)),
  };
}

/**
 * The place is part of the text, so a row that only moved counts as changed: when the first row
 * goes, the text of the second starts with 0 instead of 1.
 */
export function optionText(row: Element, index: number): string {
  return `${index}${controlsIn(row.querySelectorAll('input'))}`;
}

/** What somebody typed and chose for the variants, without the ids that the service gives. */
export function variantControls(form: HTMLFormElement): string {
  return controlsIn(form.querySelectorAll('.catalog-variant-group input, .catalog-variant-group select'));
}

function controlsIn(controls: NodeListOf<Element>): string {
  return JSON.stringify(
    [...controls].map(control => {
      const { type, value, checked } = control as HTMLInputElement;
      // Ticking a checkbox leaves its value alone, so its state has to go into the text as well.
      return type === 'checkbox' ? [value, checked] : value;
    }),
  );
}

/**
 * A removed row is absent from the current map, the only one changedOptions walks, so the sizes
 * are compared too: with the last of three rows gone no text differs, but 3 is not 2.
 */
export function changesSince(baseline: ItemDraft, current: ItemDraft): ItemChanges {
  return {
    options: changedOptions(baseline, current).length > 0 || baseline.options.size !== current.options.size,
    variants: baseline.variants !== current.variants,
    schedules: baseline.schedules !== current.schedules,
    fees: baseline.fees !== current.fees,
    toppings: baseline.toppings !== current.toppings,
    recipe: baseline.recipe !== current.recipe,
  };
}

/**
 * A row added since the baseline has no entry there, and undefined differs from its text, so it is
 * among the changed ones.
 */
function changedOptions(baseline: ItemDraft, current: ItemDraft): Element[] {
  return [...current.options].filter(([row, text]) => baseline.options.get(row) !== text).map(([row]) => row);
}

/** Whether what is wrong with a control stops the save: not in a part that stays as it is. */
export function mattersToSave(control: Element, baseline: ItemDraft, form: HTMLFormElement): boolean {
  const current = itemRelationshipDraft(form);
  const changes = changesSince(baseline, current);
  const row = control.closest('.catalog-option-row');
  if (row) return changedOptions(baseline, current).includes(row);
  if (control.closest('.catalog-variant-group')) return changes.variants;
  if (control.closest('.catalog-window-row')) return changes.schedules && isAutomatic(form);
  return !control.closest('.catalog-ingredient-section') || changes.recipe;
}

export interface ToppingLinkBody {
  topping_id: number;
  required: boolean;
  max_quantity: number;
}

export function toppingLinksIn(form: HTMLFormElement): ToppingLinkBody[] {
  return [...form.querySelectorAll<HTMLElement>('.item-topping-check:checked')].map(({ dataset }) => ({
    topping_id: Number(dataset['toppingId']),
    required: dataset['required'] === '1',
    max_quantity: Number(dataset['maxQuantity'] ?? 3),
  }));
}

/** The chosen ingredients, with what one sold item takes of them. */
export function tickedIngredients(form: HTMLFormElement): RecipeLine[] {
  const section = form.querySelector('.catalog-ingredient-section');
  const quantities = new Map(
    [...(section?.querySelectorAll<HTMLInputElement>('.recipe-qty') ?? [])].map(field => [
      field.dataset['ingredientId'],
      field,
    ]),
  );
  // The quantity is looked up by ingredient id, so a ticked ingredient needs its quantity field in
  // the same section.
  return [...(section?.querySelectorAll<HTMLElement>('.recipe-check:checked') ?? [])].map(({ dataset }) => ({
    ingredient_id: Number(dataset['ingredientId']),
    quantity: Number(amountIn(quantities.get(dataset['ingredientId'])!)),
  }));
}

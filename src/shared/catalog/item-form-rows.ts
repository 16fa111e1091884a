import { amountIn } from '../screen/fields';

/**
 * How the scripts of the item's form find each other's rows. Their controls have no names, so they are no part of the
 * item's own record. Prices are typed as people write them: read them with `priceIn`.
 *
 * - `.catalog-option-row` with `data-option-id`: `.catalog-option-name`, `-general`, `-member`, `-cost`, `-sku`,
 *   `-minimum`, `-stock`, `-threshold`, `-sale`.
 * - `.catalog-variant-group`: `.catalog-group-name`, `-selection`, `-required`; `.catalog-variant-values` holds its rows.
 * - `.catalog-variant-value-row` with `data-variant-id`, `data-shared-variant-id`, `data-price-delta`:
 *   `.catalog-variant-name`, `-name-id`, `-name-zh`, `-name-ko`, `-name-ja`, `-general`, `-member`, `-cost`, `-sku`,
 *   `-sale`.
 * - `.catalog-ingredient-section`: `.recipe-check` with `data-ingredient-id` and `data-unit-cost`, `.recipe-qty` with
 *   `data-ingredient-id`.
 * - `.item-topping-section`: `.item-topping-check` with `data-topping-id`, `data-required`, `data-max-quantity`.
 * - `.catalog-fee-section`: `.catalog-fee-check`, whose value is the fee's id.
 */
export function optionRowsIn(form: ParentNode): HTMLElement[] {
  return [...form.querySelectorAll<HTMLElement>('.catalog-option-row')];
}

export function variantGroupsIn(form: ParentNode): HTMLElement[] {
  return [...form.querySelectorAll<HTMLElement>('.catalog-variant-group')];
}

export function variantRowsIn(scope: ParentNode): HTMLElement[] {
  return [...scope.querySelectorAll<HTMLElement>('.catalog-variant-value-row')];
}

/** A control of a row, such as `rowField(row, 'catalog-option-name')`. */
export function rowField(row: ParentNode, name: string): HTMLInputElement | null {
  return row.querySelector<HTMLInputElement>(`.${name}`);
}

export function textIn(row: ParentNode, name: string): string {
  return rowField(row, name)?.value.trim() ?? '';
}

/** The amount in a row's field: null for none, NaN for what is none. */
export function priceIn(row: ParentNode, name: string): number | null {
  const field = rowField(row, name);
  const amount = field ? amountIn(field) : '';
  return amount === '' ? null : Number(amount);
}

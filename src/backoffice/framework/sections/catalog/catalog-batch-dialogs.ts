/*
 * Two form dialogs that change all ticked items at once, one moving them into a category and one
 * giving each the same new variant. Both take the ids as they were when the dialog was opened and
 * word their subtitle by how many there are. On submit, the form is read and handed to the batch
 * functions, whose promise goes back to the dialog.
 */
import type { CategoryTreeRow } from '../../../../shared/catalog/category-tree';
import { html, raw } from '../../../../shared/page/html';
import type { BatchVariant } from '../../../../shared/requests/service/catalog';
import {
  amountIn,
  fieldIn,
  MOST_MONEY,
  moneyField,
  selectField,
  switchField,
  textField,
} from '../../../../shared/screen/fields';
import { formDialog } from '../../../../shared/screen/form-dialog';
import { services } from '../../../../shell/services';
import { tr } from '../../../../shell/texts/language';
import { categoryChoice } from '../../editor/record-choice-field';
import { applyCatalogBatch, variantAdder } from './catalog-batch';

/** A text about as many items as are ticked. */
const about = ({ length }: number[], one: string, many: string) =>
  length === 1 ? tr(one) : tr(many).replace('{count}', String(length));

/** Puts many items into one category. */
export function openCatalogBatchCategory(itemIds: number[], categories: readonly CategoryTreeRow[]): void {
  // The empty first choice together with `required` forces a decision, so "none" is a separate
  // value for taking items out of their category. Inactive categories are not offered as a
  // destination.
  const choices = [
    { value: '', label: tr('Choose a category…') },
    { value: 'none', label: tr('Uncategorised') },
    ...categories.filter(({ active }) => active).map(categoryChoice),
  ];
  formDialog(services, {
    title: tr('Change Category'),
    subtitle: about(itemIds, 'Apply one category to 1 selected item.', 'Apply one category to {count} selected items.'),
    body: selectField({ name: 'category_id', label: tr('Destination category'), required: true }, choices),
    submit: tr('Change category'),
    busy: tr('Changing…'),
    // Sent as the text of the select: a category's id, or "none".
    save: form => applyCatalogBatch(itemIds, 'category', { category_id: fieldIn(form, 'category_id').value }),
  });
}

/**
 * Each name serves twice, as the name of the money field and as the key in the variant that is
 * sent, so the two cannot drift apart.
 */
const PRICES = [
  ['general_price', 'General price (optional)'],
  ['member_price', 'Member price (optional)'],
  ['cost_price', 'Cost price (optional)'],
] as const;

/** Gives many items the same variant. */
export function openCatalogBatchVariant(itemIds: number[]): void {
  // Made once for the dialog and not in `save`, so that a second try after a failure goes through
  // the same adder as the first.
  const add = variantAdder(itemIds);
  formDialog(services, {
    title: tr('Add Variant'),
    subtitle: about(
      itemIds,
      'Create the same variant for 1 selected item.',
      'Create the same variant for {count} selected items.',
    ),
    body: html`${raw([
      textField({
        name: 'name',
        label: tr('Variant name'),
        required: true,
        placeholder: tr('For example: Large'),
        more: html`maxlength="120"`,
      }),
      textField({
        name: 'sku_suffix',
        label: tr('SKU suffix (optional)'),
        placeholder: tr('For example: LRG'),
        hint: tr('The item SKU and this suffix are combined for each new variant.'),
        more: html`maxlength="40"`,
      }),
      moneyField({ name: 'price_delta', label: tr('Price adjustment'), value: 0, required: true, min: -MOST_MONEY }),
      ...PRICES.map(([name, label]) => moneyField({ name, label: tr(label) })),
      switchField({ name: 'is_for_sale', label: tr('Available for sale'), on: true }),
    ])}`,
    submit: tr('Add to selected items'),
    busy: tr('Adding…'),
    // The form is read anew at each submit, so corrections made after a failed try are included.
    save: form => add(variantIn(form)),
  });
}

/**
 * Field names here must match those in the dialog above. Texts lose the blanks around them, so "
 * Large " is sent as "Large". The price adjustment may be negative, as its field allows amounts
 * down to `-MOST_MONEY`.
 */
function variantIn(form: HTMLFormElement): BatchVariant {
  const text = (name: string) => fieldIn(form, name).value.trim();
  const amount = (name: string) => amountIn(fieldIn(form, name));
  return {
    name: text('name'),
    sku_suffix: text('sku_suffix'),
    price_delta: amount('price_delta'),
    ...Object.fromEntries(PRICES.map(([name]) => [name, amount(name)])),
    is_for_sale: fieldIn(form, 'is_for_sale').checked,
  };
}

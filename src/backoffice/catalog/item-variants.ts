/*
 * Reads the variants out of an item's form and keeps the item's own price fields in step with
 * them. `collect` goes through the groups in page order, drops rows without a name, turns the
 * others into records and throws at the first broken price rule, so a caller gets the whole list
 * or none of it. `bind` is for the time of editing: after each change it hides or shows the item's
 * own prices. Both sides use `namedRows`, so they agree on which rows count.
 */
import {
  optionRowsIn,
  priceIn,
  rowField,
  textIn,
  variantGroupsIn,
  variantRowsIn,
} from '../../shared/catalog/item-form-rows';
import { isOff } from '../../shared/flags';
import { fieldIn } from '../../shared/screen/fields';
import type { VariantBody } from './catalog-records';

const NAMES = ['name_id', 'name_zh', 'name_ko', 'name_ja'] as const;
/** All groups without a name are one. */
const NO_GROUP = Symbol();

/** The variants that a form describes, as they are sent. Fails with an English text when they break the rule of prices. */
export function collect(form: ParentNode): VariantBody[] {
  const records: VariantBody[] = [];
  // Holds one entry for each priced group, not for each section: "Size" and "size" share an entry,
  // and so do all nameless groups.
  const pricing = new Set<string | typeof NO_GROUP>();
  for (const group of variantGroupsIn(form)) {
    const name = textIn(group, 'catalog-group-name') || null;
    const rows = namedRows(group, 'catalog-variant-name', variantRowsIn);
    // Must be known before any row is recorded, since one priced row makes a price compulsory for
    // the whole group. Unreadable text counts as a price here and is refused in `recordOf`.
    const isPriced = rows.some(row => priceIn(row, 'catalog-variant-general') !== null);
    if (isPriced) pricing.add(name?.toLowerCase() ?? NO_GROUP);
    // `records.length` is read before the push, so it is the new record's place: 0, 1, 2 and so on
    // across all groups.
    for (const row of rows) records.push(recordOf(row, group, name, isPriced, records.length));
  }
  const hasOptions = namedRows(form, 'catalog-option-name', optionRowsIn).length > 0;
  // One priced group alone gives 1 and passes. With a named option it gives 1 + 1 = 2 and fails,
  // as do two priced groups. Options alone also give 1, however many there are.
  if (pricing.size + Number(hasOptions) > 1)
    throw new Error('Use one group for priced variants. Other groups must have no price change.');
  return records;
}

function namedRows(scope: ParentNode, name: string, rowsIn: (scope: ParentNode) => HTMLElement[]): HTMLElement[] {
  return rowsIn(scope).filter(row => textIn(row, name));
}

function recordOf(
  row: HTMLElement,
  group: HTMLElement,
  group_name: string | null,
  isPriced: boolean,
  sort_order: number,
): VariantBody {
  const general_price = priceIn(row, 'catalog-variant-general');
  const member_price = priceIn(row, 'catalog-variant-member');
  // This check comes first, so that an unreadable member price is reported as such and not as one
  // without a general price.
  if (isNoPrice(general_price) || isNoPrice(member_price)) throw new Error('Variant prices must be zero or greater.');
  if (general_price === null && member_price !== null)
    throw new Error('Enter a general price before setting a member price.');
  if (general_price === null && isPriced)
    throw new Error('Every value in a priced variant group needs a general price.');

  const { variantId, sharedVariantId, priceDelta } = row.dataset;
  // A priced group is sent as one required choice, whatever its own fields say.
  const isMultiple = rowField(group, 'catalog-group-selection')?.value === 'multiple';
  // An empty or missing variant id becomes null. The shared id and the cost price are left out
  // altogether when the row has none, which differs from sending null. A row without a sale box
  // counts as for sale.
  return {
    id: Number(variantId) || null,
    ...(sharedVariantId && { shared_variant_id: Number(sharedVariantId) }),
    name: textIn(row, 'catalog-variant-name'),
    ...otherNames(row),
    sku: textIn(row, 'catalog-variant-sku'),
    group_name,
    general_price,
    member_price,
    ...(rowField(row, 'catalog-variant-cost') && { cost_price: priceIn(row, 'catalog-variant-cost') }),
    // A final price takes the place of what was added before.
    price_delta: general_price === null ? Number(priceDelta) || 0 : 0,
    selection_type: isMultiple && !isPriced ? 'multiple' : 'single',
    is_required: isPriced || !!rowField(group, 'catalog-group-required')?.checked,
    sort_order,
    is_for_sale: !isOff(rowField(row, 'catalog-variant-sale')?.checked),
  };
}

function isNoPrice(price: number | null): boolean {
  // Null means that nothing was entered and is allowed. NaN, infinity and -1 are refused; 0 is a
  // price.
  return price !== null && !(Number.isFinite(price) && price >= 0);
}

function otherNames(row: HTMLElement): Partial<Pick<VariantBody, (typeof NAMES)[number]>> {
  // "name_zh" is looked for in "catalog-variant-name-zh". A language without a field in the row is
  // left out of the record, while an empty field is sent as empty text.
  const fields = NAMES.map(name => [name, `catalog-variant-${name.replace('_', '-')}`] as const);
  return Object.fromEntries(
    fields.filter(([, field]) => rowField(row, field)).map(([name, f]) => [name, textIn(row, f)]),
  );
}

/** An item's own prices count while none of its options or variants has one. */
export function bind(form: HTMLFormElement): void {
  const follow = () => followPrices(form);
  for (const change of ['input', 'change']) form.addEventListener(change, follow);
  // The press adds or removes a row first.
  form.addEventListener('click', () => setTimeout(follow));
  follow();
}

function followPrices(form: HTMLFormElement): void {
  const options = namedRows(form, 'catalog-option-name', optionRowsIn);
  const values = namedRows(form, 'catalog-variant-name', variantRowsIn);
  // A named option is enough by itself, while a named variant also needs a price. Nothing is
  // parsed here, so "0" or half-typed text already hides the item's prices.
  const hasRowPrices = options.length > 0 || values.some(isPriced);
  for (const name of ['sell_price', 'member_price']) {
    const field = fieldIn(form, name);
    if (!field) continue;
    (field.closest('label') ?? field).hidden = hasRowPrices;
    // A hidden field that is still required would stop the browser from submitting the form. The
    // member price is not made required at any time.
    if (name === 'sell_price') field.required = !hasRowPrices;
  }
}

function isPriced(row: HTMLElement): boolean {
  return !!textIn(row, 'catalog-variant-general');
}

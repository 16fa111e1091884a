/*
 * Builds small item forms in a test page and checks what `collect` makes of them and what `bind`
 * hides in them. The helpers `field`, `valueRow`, `group` and `option` write the markup, and
 * `show` draws it and fills in the prices, so each test names only what matters to it. The first
 * test compares the records, the second goes through a table of forms that pass or fail, and the
 * third changes a bound form and looks at the item's own price field after each event.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { draw, html, type Markup, raw } from '../../shared/page/html';
import { bind, collect } from './item-variants';

interface Value {
  name?: string;
  general?: string;
  member?: string;
  delta?: number;
  shared?: number;
}

describe('the variants of an item', () => {
  usePage();

  const field = (name: string, value = '') => html`<input class="catalog-variant-${name}" value="${value}">`;
  // The prices wait in the `data-` attributes of the `<i>` until `show` moves them into the two
  // inputs, which are drawn empty.
  const valueRow = ({ name = '', general, member, delta = 0, shared }: Value) =>
    html`<div class="catalog-variant-value-row" data-variant-id="" data-shared-variant-id="${shared}" data-price-delta="${delta}">${raw(
      [
        field('name', name),
        field('name-zh', '大'),
        html`<input class="catalog-variant-general" data-number="money" data-stored="">`,
        html`<input class="catalog-variant-member" data-number="money" data-stored="">`,
      ],
    )}<i data-general="${general}" data-member="${member}"></i></div>`;
  // "Multiple" is preselected and "required" is left unticked, so a priced group can be seen to
  // override both.
  const group = (name: string, ...values: Value[]) =>
    html`<section class="catalog-variant-group"><input class="catalog-group-name" value="${name}">
      <select class="catalog-group-selection"><option value="single"><option value="multiple" selected></select>
      <input type="checkbox" class="catalog-group-required">${raw(values.map(valueRow))}</section>`;
  const option = (name: string) =>
    html`<div class="catalog-option-row"><input class="catalog-option-name" value="${name}"></div>`;

  /** A form in which somebody has typed the prices. */
  function show(...parts: Markup[]): HTMLFormElement {
    draw(
      document.body,
      html`<form><label><input name="sell_price" required></label><label><input name="member_price"></label>${raw(parts)}</form>`,
    );
    // Sets the `value` property, as typing does; the attribute would give only the starting value.
    for (const typed of document.querySelectorAll<HTMLElement>('i'))
      for (const price of ['general', 'member'])
        typed.parentElement!.querySelector<HTMLInputElement>(`.catalog-variant-${price}`)!.value =
          typed.dataset[price]!;
    return document.querySelector('form')!;
  }

  test('are sent in the order of the form, priced groups as one required choice', () => {
    // The row without a name has the unreadable price "x". It must be dropped before its price is
    // looked at, or `collect` would throw. "Size" and "size" are two sections but count as one
    // priced group, so they pass together.
    const form = show(
      group(' Size ', { name: 'Small', general: '22.000', delta: 500 }, { name: '', general: 'x' }),
      group('size', { name: 'Large', general: '27.000,50', member: '0' }),
      group('', { name: ' Less sugar ', delta: 2000, shared: 8 }),
    );
    const [small, large, sugar, ...more] = collect(form);
    // Small's price change of 500 becomes 0 because it has a final price. An empty member price is
    // null, while a typed "0" stays 0. The point parts thousands and the comma decimals:
    // "27.000,50" is 27000.5.
    assert.deepEqual(
      [small, large].map(row => [row!.group_name, row!.general_price, row!.member_price, row!.price_delta]),
      [
        ['Size', 22000, null, 0],
        ['size', 27000.5, 0, 0],
      ],
    );
    // The form says multiple and not required; the price turns both round. A form without a sale
    // box means the variant is for sale.
    assert.deepEqual([small!.selection_type, small!.is_required, small!.is_for_sale], ['single', true, true]);
    // In a group without a price the choices of the form stand and the price change of 2000 is
    // kept. The order number 2 counts on from the two sizes instead of starting again in each
    // group.
    assert.deepEqual(sugar, {
      id: null,
      shared_variant_id: 8,
      name: 'Less sugar',
      name_zh: '大',
      sku: '',
      group_name: null,
      general_price: null,
      member_price: null,
      price_delta: 2000,
      selection_type: 'multiple',
      is_required: false,
      sort_order: 2,
      is_for_sale: true,
    });
    assert.equal(more.length, 0);
  });

  test('break the rule of prices', () => {
    const oneGroup = /Use one group for priced variants/;
    const priced = { name: 'Small', general: '22.000' };
    // A null message means that the form must pass. "0" is a price, so it makes Sugar a second
    // priced group. The names "" and " " both mean no name, so those two groups are one. An option
    // counts only with a name: "Default" clashes with priced sizes, " " does not. Several options
    // without any priced group are fine.
    const cases: [parts: Markup[], message: RegExp | null][] = [
      [[group('Size', priced, { name: 'Large' })], /Every value in a priced variant group/],
      [[group('Size', { name: 'Small', member: '5.000' })], /Enter a general price before/],
      [[group('Size', { name: 'Small', general: '-1' })], /zero or greater/],
      [[group('Size', { name: 'Small', general: 'much' })], /zero or greater/],
      [[group('Size', priced), group('Sugar', { name: 'Less', general: '0' })], oneGroup],
      [[group('Size', priced), option('Default')], oneGroup],
      [[group('', priced), group(' ', priced)], null],
      [[group('Size', priced), group('Sugar', { name: 'Less' }), option(' ')], null],
      [[option('Hot'), option('Iced'), group('Sugar', { name: 'Less' })], null],
    ];
    for (const [parts, message] of cases) {
      // Each form replaces the one before it in the page, so the cases don't touch each other.
      const form = show(...parts);
      if (message) assert.throws(() => collect(form), message);
      else assert.doesNotThrow(() => collect(form));
    }
  });

  test('take the place of the price of the item itself', () => {
    // The first value has a price but no name, the second a name but no price, so neither is a
    // priced variant yet.
    const form = show(group('Size', { general: '22.000' }, { name: 'Large' }));
    bind(form);
    const sellPrice = form.querySelector<HTMLInputElement>('[name="sell_price"]')!;
    // Both entries turn true together: the label is hidden and the field is no longer required.
    const state = () => [sellPrice.parentElement!.hidden, !sellPrice.required];
    // A price without a name sells nothing yet.
    assert.deepEqual(state(), [false, false]);

    form.querySelector<HTMLInputElement>('.catalog-variant-name')!.value = 'Small';
    // Setting a value from a script fires no event, so the test sends the one that `bind` listens
    // for.
    form.dispatchEvent(new Event('input'));
    assert.deepEqual(state(), [true, true]);

    // Emptying the only price must bring the item's own price back, required as before.
    form.querySelector<HTMLInputElement>('.catalog-variant-general')!.value = '';
    form.dispatchEvent(new Event('input'));
    assert.deepEqual(state(), [false, false]);
  });
});

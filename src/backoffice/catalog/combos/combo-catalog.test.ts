/*
 * Tests combos on two levels: the model functions on plain records, and the form as somebody would
 * use it. The form tests go through `open`, which renders, draws and binds in the order the
 * builder needs, then press buttons and change fields by their data attributes. What collect
 * returns or throws is mostly what they check. The small set of items, variants and categories at
 * the top is shared, so a changed id or price there shifts expectations in several tests.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { usePage } from '../../../../tools/testing/page-globals';
import { draw, html, raw } from '../../../shared/page/html';
import type { Category, ComboItem, Item, Option, SalesType, Variant } from '../../../shared/records';
import { bind, collect, render } from './combo-builder';
import { mountReference } from './combo-form';
import { candidatesFor, collectItems, filterCandidates, groupsFrom, priceOf } from './combo-model';

/**
 * Hands texts back untranslated, so the expectations can match the English wording.
 */
const tr = (text: unknown) => String(text ?? '');
const items = [
  { id: 1, name: 'Nasi Goreng', sku: 'N1', category_id: 5, sell_price: 30_000 },
  { id: 2, name: 'Es Teh', category_id: 6, sell_price: 8000 },
  { id: 3, name: 'Jus Alpukat', category_id: 6, sell_price: 18_000 },
] as Item[];
/**
 * Has no price of its own, which the last of the price cases relies on.
 */
const variants = [{ id: 40, item_id: 2, name: 'Tanpa gula', group_name: 'Gula' }] as Variant[];
const categories = [
  { id: 5, name: 'Makanan' },
  { id: 4, name: 'Minuman' },
  { id: 6, name: 'Dingin', parent_category_id: 4 },
] as Category[];
/**
 * The item's id doubles as the component's id. Without a name the part falls into the unnamed
 * group.
 */
const part = (item_id: number, group_name = '', more: Partial<ComboItem> = {}) =>
  ({ id: item_id, item_id, quantity: 1, group_name, ...more }) as ComboItem;

describe('groups of a combo', () => {
  test('names that differ only in case or blanks are one group, with the rules of its first item', () => {
    const groups = groupsFrom([
      part(1),
      part(2, 'Drinks', { group_mode: 'range', required_quantity: 2 }),
      part(3, ' drinks ', { group_mode: 'quantity', required_quantity: 9 }),
    ]);
    // The second spelling and its rules, quantity and 9, give way to "Drinks" with range and 2.
    assert.deepEqual(
      groups.map(({ name, mode, count, entries }) => [name, mode, count, entries.length]),
      [
        ['', 'quantity', 1, 1],
        ['Drinks', 'range', 2, 2],
      ],
    );
    // Both drinks go out with the rules of their group. The unnamed group sends null as its second
    // name, a named one an empty string.
    assert.deepEqual(
      collectItems(groups).map(row => [row.group_name, row.group_name_zh, row.group_mode, row.required_quantity]),
      [
        ['', null, 'quantity', 1],
        ['Drinks', '', 'range', 2],
        ['Drinks', '', 'range', 2],
      ],
    );
  });

  test('what the register could not sell is refused', () => {
    // Each case breaks one rule. Item 1 counts as a duplicate even though its two parts lie in
    // different groups, and 101 is one above the highest count.
    const faults: [ComboItem[], RegExp][] = [
      [[], /at least one included item/],
      [[part(1), part(1, 'Food')], /only appear once/],
      [[part(1, '', { quantity: 0 })], /greater than zero/],
      [[part(1, '', { price_delta: -1 })], /zero or a positive amount/],
      [[part(1, 'Food', { required_quantity: 101 })], /between 1 and 100 for Food/],
    ];
    for (const [parts, message] of faults) assert.throws(() => collectItems(groupsFrom(parts)), message);
    // The same item may appear twice if the variants differ: once without one, once with 40.
    assert.equal(collectItems(groupsFrom([part(2), part(2, '', { variant_id: 40 })])).length, 2);
  });

  test('the library finds items and variants by name, code and the categories below one', () => {
    const rows = candidatesFor({ items, variants });
    // Ids are item and variant, with 0 for no variant, so item 2 is listed both by itself and with
    // variant 40.
    assert.deepEqual(
      rows.map(({ id }) => id),
      ['1:0', '2:0', '2:40', '3:0'],
    );
    const found = (filters: Parameters<typeof filterCandidates>[2]) =>
      filterCandidates({ categories }, rows, filters).map(({ id }) => id);
    // No item lies in category 4 itself. Item 2 is found because its category 6 has 4 as parent;
    // item 3 lies there too but fails on the name.
    assert.deepEqual(found({ category: 4, name: 'ES TEH' }), ['2:0', '2:40']);
    // The word stands only in the variant's name, so the plain item 2 is not among the results.
    assert.deepEqual(found({ name: 'tanpa' }), ['2:40']);
    assert.deepEqual(found({ code: 'n1' }), ['1:0']);
    assert.deepEqual(found({ selectedOnly: true, selected: new Set(['3:0']) }), ['3:0']);
  });
});

test('an item with sizes costs what the lowest of them does, or what the chosen one does', () => {
  // A price of 0 here makes sure that the amounts shown come from the sizes.
  const item = { id: 7, name: 'Popcorn', sell_price: 0 } as Item;
  const large = { id: 71, item_id: 7, general_price: 40_000 } as Variant;
  // The lowest general price is 25,000 out of 25,000 and 40,000. For members it is 20,000, which
  // only the first option has.
  const options = [{ item_id: 7, general_price: 25_000, member_price: 20_000 }, { ...large }] as Option[];
  // Without options the variants decide, again 25,000 against 40,000. The variant of item 2 is
  // mixed in and must not count for item 7.
  const sized = { tr, idr: String, variants: [{ ...large, general_price: 25_000 }, large, ...variants] };
  const cases: [string, string][] = [
    [priceOf({ ...sized, variants, options }, item, null, 'general'), '<small>From</small> 25000'],
    [priceOf({ ...sized, variants, options }, item, null, 'member'), '<small>From</small> 20000'],
    [priceOf(sized, item, undefined, 'general'), '<small>From</small> 25000'],
    [priceOf(sized, item, large, 'general'), '40000'],
    [priceOf(sized, items[1]!, variants[0], 'general'), '8000'],
  ];
  for (const [shown, expected] of cases) assert.equal(shown, expected);
});

describe('the form of a combo', () => {
  usePage('<div id="modal-root"></div>');
  const find = <Found extends Element = HTMLInputElement>(selector: string) => document.querySelector<Found>(selector)!;
  const press = (selector: string) => find<HTMLElement>(selector).click();
  // A value set from code fires no event, and the listeners sit on ancestors, so the change event
  // has to be sent and has to bubble.
  const change = (selector: string, value: string) => {
    find(selector).value = value;
    find(selector).dispatchEvent(new Event('change', { bubbles: true }));
  };
  // The event must be cancelable for the dialogs' preventDefault to take effect.
  const submit = (selector: string) => find(selector).dispatchEvent(new Event('submit', { cancelable: true }));
  const open = (linked: ComboItem[], rules: object = {}) => {
    const record = { menu_access_json: JSON.stringify(rules) };
    const salesTypes = [
      { id: 1, name: 'Dine In' },
      { id: 2, name: 'Breakfast' },
    ] as SalesType[];
    const builder = render({ items, variants, categories, linked, record, salesTypes, idr: String });
    draw(find('#modal-root'), html`<div><form id="combo">${raw(builder)}</form></div>`);
    const form = find<HTMLFormElement>('#combo');
    bind(form, { tr });
    return form;
  };

  test('a group is named, filled from the library and priced as people write prices', () => {
    const form = open([part(1)]);
    press('[data-combo-key="new"]');
    find('[name="group_name"]').value = ' Minuman ';
    change('[name="group_mode"]', 'required');
    // With "required" the whole group is included, so there is no count to enter.
    assert.equal(find('[name="required_quantity"]').disabled, true);
    submit('#combo-category');
    // Item 1 is already part of the combo and cannot be picked a second time.
    assert.equal(find('[data-tick="1:0"]').disabled, true);
    press('[data-tick="2:40"]');
    press('[data-tick="3:0"]');
    press('[data-picker-done]');
    // The new group stands at place 1, after the unnamed one, and item 3 was ticked second: hence
    // row 1:1. The dot groups thousands, so 5.000 is sent as 5000.
    change('[data-entry="1:1"] [data-entry-price]', '5.000');
    // Empties the unnamed group, which then sends no rows but keeps its place; the other group's
    // rows are still 1:0 and 1:1.
    press('[data-combo-key="remove:0:0"]');
    const sent = collect(form).items.map(row => [row.item_id, row.variant_id, row.group_name, row.price_delta]);
    assert.deepEqual(sent, [
      [2, 40, 'Minuman', 0],
      [3, null, 'Minuman', 5000],
    ]);
    change('[data-entry="1:1"] [data-entry-price]', '5 ribu');
    assert.throws(() => collect(form), /Upgrade prices/);
  });

  test('a dish that was deleted is still named, but not as if it could be sold', () => {
    // Items 9 and 8 are not in the list. Only 9 brings a stored name, so 8 is shown by the notice
    // alone.
    open([part(2), part(9, '', { item_name: 'Teh Poci' }), part(8)]);
    assert.deepEqual(
      [...document.querySelectorAll('[data-entry] .person > span:last-child')].map(name => name.textContent),
      ['Es Teh', 'Teh PociUnavailable item', 'Unavailable item'],
    );
  });

  test('a group cannot take the name of another', () => {
    open([part(1, 'Food')]);
    press('[data-combo-key="new"]');
    find('[name="group_name"]').value = 'FOOD';
    submit('#combo-category');
    assert.match(find('.field-error').textContent!, /unique group name/);
  });

  test('the levels, which the form does not show, stay as they are; other rules are no business of a combo', () => {
    // Sales type 9 is not among the two on offer but must survive. The stored channel "takeaway"
    // comes back as "pickup", and cashier_enabled is not sent on.
    const rules = { cashier_enabled: true, channels: ['takeaway'], sales_type_ids: [9], member_level_ids: [4] };
    const form = open([part(1)], rules);
    assert.match(find('.combo-menus').textContent!, /Dine In\s*Breakfast/);
    assert.match(find('.combo-menus').textContent!, /Assigned sales menu #9/);
    assert.deepEqual(collect(form).menu_access, {
      channels: ['pickup'],
      sales_type_ids: [9],
      members_only: false,
      member_level_ids: [4],
    });
    // An empty list of sales types stands for all menus.
    press('[data-combo-all-menus]');
    assert.deepEqual(collect(form).menu_access.sales_type_ids, []);
    // Pickup was the one channel chosen, so this press leaves none.
    press('[data-combo-channel="pickup"]');
    assert.throws(() => collect(form), /at least one sales channel/);
  });

  test('a new fee is there once, whatever became of the first answer', async () => {
    const form = open([part(1)]);
    const configuration = JSON.stringify({ fees: [] });
    form.insertAdjacentHTML(
      'beforeend',
      `<details class="catalog-fee-section"><input class="catalog-fee-configuration"><button type="button" data-manage-fees></button><div class="catalog-fee-choices"><p></p></div></details>`,
    );
    find('.catalog-fee-configuration').value = configuration;
    const made: object[] = [];
    // Keeps the fee and then fails, like a connection that breaks after the server has saved.
    // Later readings of the list do contain it.
    const api = async (_path: string, options?: { method?: string; body?: string }) => {
      if (options?.method !== 'POST') return { data: made };
      made.push({ ...JSON.parse(options.body!), id: 70 + made.length });
      throw new TypeError('No answer.');
    };
    mountReference(form, { tr, api: api as never, storeId: 1, canCreateFees: true });
    press('[data-manage-fees]');
    find('[name="name"]').value = 'Kemasan';
    press('[name="calculation"][value="fixed"]');
    find('[name="value"]').value = '2.500';
    // The replies come without delay, so the save's chain of promises is through before a timer
    // fires.
    const settled = () => new Promise(done => setTimeout(done));
    submit('#combo-fee');
    await settled();
    assert.equal(made.length, 1);
    // The id is worked out before the push, while the list is empty: 70 + 0.
    assert.equal(find('.catalog-fee-check').value, '70');
    assert.match(find('.catalog-fee-choices').textContent!, /Kemasan Rp 2500/);
  });
});

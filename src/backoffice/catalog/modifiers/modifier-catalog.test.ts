/*
 * Checks the list of variants and toppings from the filter up to presses and key strokes in the
 * page. Filter and price texts are tested as plain functions over tables of cases. The tests in
 * the page share one helper that mounts the list and one array that records each callback in
 * order, so they compare what was called and with what.
 */
import assert from 'node:assert/strict';
import { after, beforeEach, describe, test } from 'node:test';
import { usePage } from '../../../../tools/testing/page-globals';
import { categoryTreeRows } from '../../../shared/catalog/category-tree';
import { draw, html } from '../../../shared/page/html';
import { bind } from '../order/row-ordering';
import { mergeVisibleOrder } from '../order/visible-order';
import { mount } from './modifier-catalog';
import { filtered } from './modifier-filter';
import type { Modifier, ModifierOptions } from './modifier-records';
import { variantPriceText } from './variant-price-text';

/**
 * Item 5 has three variants, the least in which two can move past each other while a third is
 * hidden. Variant 3 is alone in item 6, and its group name is blank.
 */
const variants: Modifier[] = [
  { id: 1, name: 'Small', item_id: 5, group_name: 'Size', variant_catalog_group_id: 9, general_price: 22_000 },
  { id: 2, name: 'Large', item_id: 5, group_name: 'Size', variant_catalog_group_id: 9, general_price: 27_000 },
  { id: 3, name: 'Hot', item_id: 6, group_name: ' ', variant_catalog_group_id: 8 },
  { id: 4, name: 'Extra large', item_id: 5, group_name: 'Size', variant_catalog_group_id: 9 },
];
/**
 * Three levels deep, so that a topping can lie two levels below the chosen category.
 */
const categories = categoryTreeRows([
  { id: 1, name: 'Milk' },
  { id: 2, name: 'Plant milk', parent_category_id: 1 },
  { id: 3, name: 'Oat milk', parent_category_id: 2 },
]);
const toppings: Modifier[] = [
  { id: 1, name: 'Whole', category_id: 1, price: 3000 },
  { id: 2, name: 'Oat', category_id: 3, price: 8000 },
  { id: 3, name: 'Straw', category_id: 0, price: 0 },
];

test('the search looks into all of a record; a category has those of all below it', () => {
  // Spaces and case in the query don't matter, and prices are searched too. Variant 3 counts as
  // ungrouped for its blank group name, though it has a group id. Category 1 finds topping 2
  // through 3, 2 and 1.
  const cases: [Modifier[], ModifierOptions, number[]][] = [
    [variants, { type: 'variants' }, [1, 2, 3, 4]],
    [variants, { type: 'variants', query: ' 27000 ' }, [2]],
    [variants, { type: 'variants', selected: '9', query: 'LARGE' }, [2, 4]],
    [variants, { type: 'variants', selected: 'ungrouped' }, [3]],
    [toppings, { type: 'toppings', selected: '1', categories }, [1, 2]],
    [toppings, { type: 'toppings', selected: 'uncategorised', categories }, [3]],
  ];
  for (const [records, options, ids] of cases)
    assert.deepEqual(
      filtered(records, options).map(({ id }) => id),
      ids,
      JSON.stringify({ ...options, categories: undefined }),
    );
});

test('a variant tells its prices over all items that have it', () => {
  const item = (general_price: number | null, member_price: number | null = null, price_delta = 0) => ({
    name: 'Latte',
    general_price,
    member_price,
    price_delta,
  });
  // Without a member price the general one counts for members. So items at 30 and at 20 with 15
  // for members give 20 to 30 in general and 15 to 30 for members. Items that set no price add a
  // text of their own, and shared items without price fields leave the variant's own price
  // standing.
  const cases: [Partial<Modifier>, general: string, member: string][] = [
    [{ general_price: 0 }, '0', '0'],
    [{ general_price: 20, member_price: 18 }, '20', '18'],
    [{ price_delta: 5 }, 'Existing price adjustment: 5', 'No price change'],
    [{ shared_items: [item(30), item(20, 15)] }, '20 – 30', '15 – 30'],
    [{ shared_items: [item(30), item(null)] }, '30 · No price change', '30 · No price change'],
    [
      { shared_items: [item(null, null, 5), item(null)] },
      'No price change · Existing price adjustment: 5',
      'No price change',
    ],
    [{ shared_items: [{ name: 'Latte' }], general_price: 7 }, '7', '7'],
  ];
  for (const [variant, general, member] of cases) {
    const text = (tier: 'general_price' | 'member_price') =>
      variantPriceText({ id: 1, name: 'Large', ...variant }, tier, {});
    assert.deepEqual([text('general_price'), text('member_price')], [general, member]);
  }
});

describe('the list of variants and toppings', () => {
  usePage();
  const find = <Found extends HTMLElement = HTMLElement>(selector: string) => document.querySelector<Found>(selector)!;
  let done: unknown[];

  beforeEach(() => {
    // A fresh array for each test, since the callbacks of the helper push into it.
    done = [];
    // The page's ordering functions are set as a global here and removed after the tests, so they
    // don't leak into others.
    globalThis.NalvoCatalogOrder = { bind, mergeVisibleOrder };
    draw(document.body, html`<aside></aside><main></main>`);
  });
  after(() => {
    globalThis.NalvoCatalogOrder = undefined;
  });

  const show = (records: Modifier[], options: ModifierOptions) =>
    mount({
      railHost: find('aside'),
      tableHost: find('main'),
      records,
      options: { canUpdate: true, ...options },
      onSelect: value => done.push(['select', value]),
      onNewGroup: () => done.push('new'),
      onEditGroup: id => done.push(['edit', id]),
      onReorder: (order, moved) => done.push([order, moved]),
    });
  // Rows are moved by keyboard, as the arrow key on a handle needs no pointer positions.
  const moveUp = (id: number) =>
    find(`[data-item-drag="${id}"]`).dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowUp', bubbles: true }));

  test('a variant moves among those of its item; hidden ones keep their places', () => {
    assert.equal(show(variants, { type: 'variants', query: 'large' }), 2);
    moveUp(4);
    // Only 2 and 4 are visible, and they swap. Variant 1 is hidden and keeps the first place, so
    // 1, 2, 4 becomes 1, 4, 2. The order before the move is passed along, and variant 3 of the
    // other item isn't in either list.
    assert.deepEqual(done, [[{ item_id: 5, variant_ids: [1, 4, 2], expected_variant_ids: [1, 2, 4] }, 4]]);
    show(variants, { type: 'variants' });
    // A variant that is alone in its item has nowhere to move.
    assert.equal(find<HTMLButtonElement>('[data-item-drag="3"]').disabled, true);
    // One shared variant among the records is enough to take the handles from all rows.
    show([...variants, { id: -7, name: 'Iced', shared_variant_id: 7 }], { type: 'variants' });
    assert.equal(document.querySelector('[data-item-drag]'), null, 'what items share has no order of its own');
  });

  test('the groups filter, and open for those who may change them', () => {
    const options: ModifierOptions = {
      type: 'toppings',
      categories,
      selected: '2',
      canCreateGroup: true,
      canEditGroup: true,
    };
    // Plant milk has no topping of its own; the one found belongs to Oat milk below it.
    assert.equal(show(toppings, options), 1);
    assert.equal(find('[aria-pressed="true"]').textContent, '↳ Plant milk');
    find('[data-group="uncategorised"]').click();
    find('header [data-edit-group]').click();
    find('[data-new-group]').click();
    // The callback only records the choice and nothing is mounted again, so the group to edit is
    // still 2.
    assert.deepEqual(done, [['select', 'uncategorised'], ['edit', 2], 'new']);
  });

  test('a press on a row opens it, but not one on its buttons', () => {
    show(toppings, { type: 'toppings', canDelete: true });
    const opened: string[] = [];
    // Counts only clicks that arrive from an edit button. A press on the figure must therefore
    // lead to a click on the button of its row.
    document.body.addEventListener('click', ({ target }) => {
      const button = (target as Element).closest<HTMLElement>('[data-edit-resource]');
      if (button) opened.push(button.dataset['id']!);
    });
    find('[data-modifier-id="2"] .figure').click();
    // Neither the space around the buttons nor the delete button may open the row, so topping 1
    // stays out of the list.
    find('[data-modifier-id="1"] .row-actions').click();
    find('[data-modifier-id="1"] [data-delete-resource]').click();
    assert.deepEqual(opened, ['2']);
  });
});

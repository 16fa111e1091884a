/*
 * Tests the plain combo editor through the page: it presses buttons, submits the form and reads
 * the resulting cart line. The global builder is never set here, so addCombo and
 * openPosComboEditor take their fallback. Each test starts from a new page, cart and item list,
 * while the combo is shared and must not be changed.
 */
import assert from 'node:assert/strict';
import { after, before, beforeEach, describe, mock, test } from 'node:test';
import { connectAllBut } from '../../../../tools/testing/doubles';
import { usePage } from '../../../../tools/testing/page-globals';
import { draw, html } from '../../../shared/page/html';
import type { CartLine, Combo, ComboItem, Item, PosData } from '../../../shared/records';
import { $, $$ } from '../../../shell/dom';
import { emptyCartMeta, state } from '../../../shell/state';
import { addCombo, openPosComboEditor } from './combo-editor';

/**
 * The item gets the same id as the component, so one number names both throughout the tests.
 */
const part = (id: number, group_name: string, required_quantity: number, more: Partial<ComboItem> = {}): ComboItem => ({
  id,
  item_id: id,
  item_name: `Part ${id}`,
  quantity: 1,
  group_name,
  required_quantity,
  ...more,
});
/**
 * Part 1 has no group and is included in every combo. Main and Drink take one choice each; Snack
 * takes up to two, at 3,000 extra per pick.
 */
const lunch: Combo = {
  id: 1,
  name: 'Lunch',
  sell_price: 50_000,
  min_order: 2,
  items: [
    part(1, '', 1, { quantity: 2, variant_name: 'Large' }),
    part(2, 'Main', 1),
    part(3, 'Main', 1),
    part(4, 'Drink', 1),
    part(5, 'Drink', 1),
    part(6, 'Snack', 2, { group_mode: 'range', price_delta: 3_000 }),
  ],
};

describe('combos without their builder', () => {
  usePage();
  before(() => {
    mock.timers.enable({ apis: ['setTimeout'] });
    connectAllBut({});
  });
  beforeEach(() => {
    draw(document.body, html`<div id="toast-stack"></div><section class="cashier-catalog"></section>`);
    // Part 5 is not for sale, which leaves Part 4 as the only drink that can be chosen.
    const items = [1, 2, 3, 4, 5, 6].map(id => ({ id, name: `Part ${id}`, is_for_sale: id !== 5 }) as Item);
    const none = { options: [], variants: [], categories: [], itemBarcodes: [], salesTypes: [] };
    const posData = { items, combos: [lunch], ...none } as unknown as PosData;
    Object.assign(state, { posData, cart: [], cartMeta: emptyCartMeta() });
  });
  after(() => {
    mock.timers.reset();
    Object.assign(state, { posData: null, cart: [], cartMeta: emptyCartMeta() });
  });

  const press = (choice: number, button: 'add' | 'remove') => $(`[data-choice="${choice}"] [data-${button}]`)!.click();
  // The counts come in the order of the cards, Parts 2 to 6; Part 1 has no card.
  const counts = () => $$('[data-count]').map(count => Number(count.textContent));
  const confirm = () => $<HTMLButtonElement>('[type="submit"]')!;
  const submit = () => $('form')!.dispatchEvent(new Event('submit', { bubbles: true, cancelable: true }));

  test('start with what leaves no choice, and end within the bounds of each group', async () => {
    await addCombo(1);
    // Only Part 4 is picked at the start, as the one available choice of a group that needs one.
    assert.deepEqual(counts(), [0, 0, 1, 0, 0]);
    press(2, 'add');
    press(3, 'add');
    for (let time = 0; time < 3; time++) press(6, 'add');
    // Part 3 has replaced Part 2, and the third press on Part 6 did nothing because Snack was full
    // at two.
    assert.deepEqual([counts(), confirm().disabled], [[0, 1, 1, 0, 2], false]);
    press(6, 'remove');
    press(6, 'remove');
    assert.equal(confirm().disabled, true);
    press(6, 'add');
    // The button of Part 5 is disabled, so this press must leave Part 4 in place.
    press(5, 'add');
    $<HTMLInputElement>('[name="quantity"]')!.value = '1.200';
    submit();
    const { quantity, unitPrice, variantName, combo_selections } = state.cart[0]!;
    // The dot separates thousands, so 1.200 is read as 1200. The price is 50,000 plus 3,000 for
    // the one snack.
    assert.deepEqual([quantity, unitPrice], [1200, 53_000]);
    assert.equal(variantName, '2× Part 1 (Large) · 1× Part 3 · 1× Part 4 · 1× Part 6');
    // Selections keep the order of picking, with the preselected Part 4 first, while the summary
    // above follows the order of the groups.
    assert.deepEqual(
      combo_selections?.map(({ combo_item_id }) => combo_item_id),
      [4, 3, 6],
    );
  });

  test('keep the picks and the price of an edited line', () => {
    const saved: CartLine = {
      ...{
        combo_id: 1,
        name: 'Lunch',
        quantity: 4,
        unitPrice: 40_000,
        priceOverride: 40_000,
        priceApprovalToken: 'pin',
      },
      combo_selections: [
        { combo_item_id: 2, quantity: 1 },
        { combo_item_id: 6, quantity: 2 },
      ],
    };
    state.cart = [saved];
    openPosComboEditor(lunch, { editIndex: 0 });
    // The saved line has no drink. Part 4 is not filled in for it, as it would be for a new combo,
    // so the form can't be confirmed yet.
    assert.deepEqual([counts(), confirm().disabled], [[1, 0, 0, 0, 2], true]);
    press(4, 'add');
    $<HTMLInputElement>('[name="is_gift"]')!.checked = true;
    submit();
    const { quantity, unitPrice, priceOverride, priceApprovalToken } = state.cart[0]!;
    // A gift costs 0, yet the agreed price and its approval stay on the line.
    assert.deepEqual([quantity, unitPrice, priceOverride, priceApprovalToken], [4, 0, 40_000, 'pin']);
  });

  test('are refused while they cannot be sold', async () => {
    // Part 1 is in every combo, so without it the whole combo can't be sold.
    state.posData!.items[0]!.is_for_sale = false;
    await addCombo(1);
    assert.equal($('#cashier-product-editor'), null);
    assert.equal($('.toast span')!.textContent, 'This combo is not available at this time.');
  });
});

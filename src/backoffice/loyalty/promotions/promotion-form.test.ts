/*
 * Draws the promotion's fields afresh for each test, mounts them, works the item library or the
 * plan list as a user would, and then compares what the form holds. The hidden id lists are the
 * meeting point: the library reads them when it opens and writes them when its choice is
 * confirmed. Rows and ticks are looked up inside the picker's layer, so that controls of the form
 * beneath it aren't taken for them.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import { usePage } from '../../../../tools/testing/page-globals';
import { draw, html, raw } from '../../../shared/page/html';
import type { Category, Item, Option } from '../../../shared/records';
import { fieldIn } from '../../../shared/screen/fields';
import { $, $$ } from '../../../shell/dom';
import { promotionForm } from './promotion-form';
import { mountPromotionForm } from './promotion-form-mount';
import { mountPlanPicker } from './promotion-plan-picker';

const items = [
  { id: 1, name: 'Kopi', category_id: 12, sell_price: 18_000 },
  { id: 2, name: 'Teh', category_id: 11, sell_price: 9_000, is_non_discounted: true },
  { id: 3, name: 'Roti', category_id: 20, sell_price: 20_000 },
] as Item[];
/**
 * Only item 1 comes in sizes, so it alone gets part ticks; the other two can be chosen only as a
 * whole.
 */
const skuOptions = [
  { id: 5, item_id: 1, name: 'Reguler', general_price: 18_000 },
  { id: 6, item_id: 1, name: 'Besar', general_price: 22_000 },
] as Option[];
/**
 * Three levels deep: category 10 reaches item 1, which is in 12, only by way of 11.
 */
const categories = [
  { id: 10, name: 'Minuman' },
  { id: 11, name: 'Teh', parent_category_id: 10 },
  { id: 12, name: 'Panas', parent_category_id: 11 },
  { id: 20, name: 'Makanan' },
] as Category[];

describe("a promotion's form", () => {
  usePage();
  let form: HTMLFormElement;
  beforeEach(() => {
    const options = { stores: [], items, selectedGiftItems: [], giftSelection: 'selected' } as const;
    // Item 90 is in none of the lists above, so it has no row and lasts only if the picker carries
    // it through.
    const promotion = { item_ids: [1, 90], option_ids: [] };
    const fields = promotionForm(promotion, { ...options, initialLimit: false, date: () => '', days: [] });
    const dialog = html`<section role="dialog"><h2></h2><form>${raw(fields)}</form></section>`;
    draw(document.body, html`<div id="modal-root">${raw(dialog)}</div>`);
    form = $<HTMLFormElement>('form')!;
  });
  const library = () => mountPromotionForm(form, { items, skuOptions, categories, money: String, t: String });
  function tick(selector: string, on: boolean): void {
    const box = $<HTMLInputElement>(`.picker-layer ${selector}`)!;
    box.checked = on;
    box.dispatchEvent(new Event('change', { bubbles: true }));
  }
  // The order is items, SKUs, gifts; the tests compare by position.
  const chosen = () => ['item_ids', 'option_ids', 'gift_item_ids'].map(name => fieldIn(form, name).value);
  const shown = () => $$('.picker-layer [data-row]').map(row => Number(row.dataset['row']));

  test('takes items as a whole or by their sizes, and keeps those that no row shows', () => {
    const { open } = library();
    open();
    const whole = $<HTMLInputElement>('.picker-layer [data-tick="1"]')!;
    const sizes = $$<HTMLInputElement>('.picker-layer [data-tick-part]');
    assert.deepEqual([whole.checked, ...sizes.map(({ checked }) => checked)], [true, true, true]);
    tick('[data-tick-part="sku-6"]', false);
    assert.deepEqual([whole.checked, whole.indeterminate], [false, true]);
    // Chosen are item 90 and SKU 5. 90 isn't listed, and SKU 5 counts as item 1, which leaves 1 of
    // 3.
    assert.equal($('.picker-layer .count')!.textContent, 'Selected 1/3');
    $('[data-category="10"]')!.click();
    assert.deepEqual(shown(), [1, 2]);
    $('[data-picker-done]')!.click();
    // Item 1 is no longer whole, so its id gives way to SKU 5.
    assert.deepEqual(chosen(), ['90', '5', '']);

    open();
    tick('[data-tick="1"]', true);
    // Closing without the done button writes nothing back, so the tick just made is lost.
    $('[data-layer-close]')!.click();
    assert.deepEqual(chosen(), ['90', '5', '']);
  });

  test('gives away what is never discounted only when that is allowed', () => {
    const { open } = library();
    for (const isAllowed of [false, true]) {
      fieldIn(form, 'discount_non_discounted').checked = isAllowed;
      open(true);
      assert.equal($<HTMLInputElement>('.picker-layer [data-tick="2"]')!.disabled, !isAllowed);
      assert.equal($('.picker-layer [data-tick-part]'), null);
      tick('[data-tick-all]', true);
      $('[data-picker-done]')!.click();
      // The second round opens with 1 and 3 already chosen, so 2 joins at the end and not in row
      // order.
      assert.equal(chosen()[2], isAllowed ? '1,3,2' : '1,3');
    }
  });

  test('chooses its plan from a list that closes alone', () => {
    const choices = [
      ['buy_x_get_y', 'Buy'],
      ['item_percentage', 'Item'],
    ] as const;
    mountPlanPicker(form, { choices });
    // Comes after the plan picker, because mounting names the dialog at once from the plan's
    // label, which the fields draw empty.
    library();
    const button = $('[data-promotion-plan-trigger]')!;
    const menu = () => $('#promotion-plan-options');
    assert.equal($('h2')!.textContent, 'Item');
    let escapes = 0;
    // An Escape that the menu lets through would be counted here, and could close the dialog as
    // well.
    document.addEventListener('keydown', () => escapes++);
    button.click();
    menu()!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
    assert.deepEqual([menu(), escapes], [null, 0]);
    button.click();
    menu()!.querySelector('button')!.click();
    assert.deepEqual([menu(), fieldIn(form, 'plan').value, $('h2')!.textContent], [null, 'buy_x_get_y', 'Buy']);
  });
});

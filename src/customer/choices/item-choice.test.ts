/*
 * Runs addItem against a small menu and a real dialog in a test page, then reads the cart and the
 * last toast. The tests fill in the form as a guest would and send it with a submit event, so the
 * path from the dialog through the checks to the cart line is covered. Menu and cart live in the
 * shared state object, which is set afresh before each test.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { state } from '../frame/menu-state';
import { item, menuPage, smallMenu } from '../frame/small-menu.fixture';
import { addItem } from './item-choice';

describe('choosing how an item is had', () => {
  usePage(menuPage);
  const $ = <Found extends HTMLElement = HTMLElement>(selector: string) => document.querySelector<Found>(selector)!;
  const form = () => $<HTMLFormElement>('#guest-item-form');
  const set = (selector: string, value: string) => {
    const field = $<HTMLInputElement>(selector);
    field.value = value;
    // Setting a value from code fires no event, and the dialog adjusts the minimum and the
    // measured amount only on change.
    field.dispatchEvent(new Event('change', { bubbles: true }));
  };
  const submit = () => form().dispatchEvent(new Event('submit', { bubbles: true, cancelable: true }));
  const lastToast = () => $('#toast-stack').lastElementChild?.textContent;
  beforeEach(() => {
    Object.assign(state, { data: smallMenu(), cart: [] });
    $('#guest-modal').replaceChildren();
  });

  test('asks nothing where there is nothing to choose, and refuses what has no option left', () => {
    addItem('1');
    assert.deepEqual([state.cart[0]!.unitPrice, state.cart[0]!.quantity, lastToast()], [10_000, 1, 'Water added.']);
    state.data!.items.push(item(8, 'Out', { option_selection_required: 1, options: [] }));
    addItem(8);
    assert.equal(lastToast(), 'This item has no available options.');
    // Neither the item without options nor item 5 may add a line, so the water stays alone in the
    // cart.
    addItem(5);
    assert.equal(state.cart.length, 1);
  });

  test('keeps to the fewest units of the chosen option, and to the most that a line holds', () => {
    addItem(2);
    set('[name="option_id"]', '22');
    // Option 22 has a minimum of 4, so the change lifts the quantity that the dialog began with.
    assert.equal($<HTMLInputElement>('[name="quantity"]').value, '4');
    assert.equal($('[data-minimum]').textContent, '4');
    // As a number this is 81,234,567,890, which is cut down to the most that a line holds,
    // 999,999.
    set('[name="quantity"]', '081234567890');
    submit();
    const { quantity, minimum, unitPrice, optionName } = state.cart[0]!;
    assert.deepEqual([quantity, minimum, unitPrice, optionName], [999_999, 4, 25_000, 'Large']);
  });

  test('names the group that is still open, and adds up what was chosen', () => {
    state.data!.items.find(({ id }) => id === 4)!.variants!.push({ id: 45, name: 'Burning', is_for_sale: 0 });
    addItem(4);
    assert.equal($('#guest-item-form [value="45"]'), null, 'the office has taken it off the menu');
    submit();
    assert.equal(lastToast(), 'Choose one: Heat.');
    assert.equal(state.cart.length, 0);
    // No change event is needed here, as the checked boxes are read only on submit.
    for (const value of ['42', '43', '44']) $<HTMLInputElement>(`#guest-item-form [value="${value}"]`).checked = true;
    $<HTMLTextAreaElement>('[name="notes"]').value = 'No peanuts';
    // The office raises its price meanwhile.
    state.data = smallMenu();
    // The dialog still holds the old item, so the expected 16,000 shows that the line is priced
    // again from the current menu: 11,000 for the dish and 5,000 for what was chosen.
    Object.assign(state.data.items.find(({ id }) => id === 4)!, { sell_price: 11_000, display_price: 11_000 });
    submit();
    const { unitPrice, variantName, variant_ids, toppings, notes } = state.cart[0]!;
    assert.deepEqual([unitPrice, variantName, variant_ids, notes], [16_000, 'heat: Hot', [42], 'No peanuts']);
    assert.deepEqual(toppings, [
      { topping_id: 43, name: 'Egg', quantity: 1 },
      { topping_id: 44, name: 'Sambal', quantity: 1 },
    ]);
  });

  test('begins with all that can still be had of an earlier choice', () => {
    addItem(4);
    for (const value of ['42', '43', '44']) $<HTMLInputElement>(`#guest-item-form [value="${value}"]`).checked = true;
    submit();
    addItem(2);
    set('[name="option_id"]', '22');
    submit();
    const [rice, coffee] = state.cart;
    const dish = state.data!.items.find(({ id }) => id === 4)!;
    dish.toppings = dish.toppings!.filter(({ name }) => name !== 'Egg');
    // Passing the cart's own line makes the new one take its place, so two lines remain at the end
    // and not four.
    addItem(4, rice);
    submit();
    addItem(2, coffee);
    submit();
    const had = state.cart.map(({ variant_ids, toppings, option_id }) => [
      variant_ids,
      toppings.map(({ name }) => name),
      option_id,
    ]);
    assert.deepEqual(had, [
      [[42], ['Sambal'], null],
      [[], [], 22],
    ]);
  });

  test('tells how much an order unit is', () => {
    addItem(3);
    assert.equal($('[data-measured]').textContent, '0,25 kg');
    // The click sets the quantity to 2, so 2 × 0.25 kg is shown, with a decimal comma.
    $('[data-step="1"]').click();
    assert.equal($('[data-measured]').textContent, '0,5 kg');
  });
});

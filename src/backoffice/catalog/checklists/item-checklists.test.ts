/*
 * Checks the word search and both checklists of an item's form in a drawn page. Before each
 * checklist test the same five ingredients and their recipe are drawn and bound anew, so ticks and
 * searches don't carry over. The helpers type into the search and read the rows in sight and the
 * status line, so the tests go by what a user would notice. The last test draws add-ons in place
 * of the recipe.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import { usePage } from '../../../../tools/testing/page-globals';
import { draw, html, raw } from '../../../shared/page/html';
import { matches } from '../../../shared/texts/word-match';
import * as ingredientPicker from './ingredient-picker';
import * as toppingPicker from './topping-picker';

test('words match in any order, full-width letters as plain ones', () => {
  // A blank query finds everything, while a single word that is missing, such as "liter", is
  // enough to rule a text out.
  const cases: [text: string, query: string, isFound: boolean][] = [
    ['Gula pasir kg', 'kg gula', true],
    ['Gula pasir kg', 'GULA kg', true],
    ['Gula pasir kg', '  ', true],
    ['Gula pasir kg', 'gula liter', false],
    ['Latte', 'ｌａｔ', true],
    ["Mie Pa'Dé", 'pa’de', true],
  ];
  for (const [text, query, isFound] of cases) assert.equal(matches(text, query), isFound, `"${query}" in "${text}"`);
});

describe("the checklists of an item's form", () => {
  usePage();
  const find = <Found extends HTMLElement>(selector: string) => document.querySelector<Found>(selector)!;
  const shownNames = () =>
    [...document.querySelectorAll<HTMLElement>('.checklist-row:not([hidden]) strong')].map(name => name.textContent);
  // Setting a value from code fires no event, so the input event is sent by hand.
  const type = (text: string) => {
    find<HTMLInputElement>('[type="search"]').value = text;
    find('[type="search"]').dispatchEvent(new Event('input', { bubbles: true }));
  };
  const status = () => find('[role="status"]').textContent;

  // The ids run from 1 to 5 in this order. "Susu" has a symbol of its own, which wins over the
  // "kg" of its unit.
  const ingredients = ['Beras', 'Gula pasir', 'Susu', 'Kopi', 'Teh'].map((name, index) => ({
    id: index + 1,
    name,
    unit_id: 1,
    cost_per_unit: 100,
    ...(name === 'Susu' && { symbol: 'l' }),
  }));

  beforeEach(() => {
    const units = [{ id: 1, symbol: 'kg' }];
    // Ingredient 4 is there twice on purpose: its lines have to be added up.
    const recipe = [
      { ingredient_id: 3, quantity: 0.2 },
      { ingredient_id: 4, quantity: 0.01 },
      { ingredient_id: 4, quantity: 0.008 },
    ];
    draw(document.body, html`<form>${raw(ingredientPicker.markup({ ingredients, units, recipe }))}</form>`);
    ingredientPicker.bind(find('form'));
  });

  test('the recipe comes first; only ticked ingredients have a quantity to fill in', () => {
    // Ids 3 and 4 are in the recipe and move to the front; the others keep their order.
    assert.deepEqual(shownNames(), ['Susu', 'Kopi', 'Beras', 'Gula pasir', 'Teh']);
    const quantities = () =>
      [...document.querySelectorAll<HTMLInputElement>('.recipe-qty')].map(field => [field.value, field.disabled]);
    const unticked = ['1', true];
    // 0.01 and 0.008 show as one 0,018, with a decimal comma. Rows without a tick already hold 1,
    // but disabled.
    assert.deepEqual(quantities(), [['0,2', false], ['0,018', false], unticked, unticked, unticked]);
    // "Beras" is the third row, after the two of the recipe. Its tick only enables the field, so
    // the 1 stays.
    find('[data-ingredient-id="1"]').click();
    assert.deepEqual(quantities()[2], ['1', false]);
    assert.equal(find('.checklist-count').textContent, '3 selected');
    assert.equal(ingredientPicker.bind(find('form')), undefined, 'a second binding would count twice');
  });

  test('the search looks into units too, and keeps what is ticked', () => {
    // "kg" is the unit and "gula" part of the name, so the words are found in different places of
    // one row.
    type('kg gula');
    assert.deepEqual(shownNames(), ['Gula pasir']);
    // Both ticked ingredients are hidden by the search and still count as selected.
    assert.equal(status(), '1 / 5 shown · 2 selected');
    type('nothing like it');
    assert.equal(find('.checklist-empty').hidden, false);
    find('[data-clear]').click();
    assert.equal(shownNames().length, 5);
  });

  test('unticking what alone is shown hands the focus on', () => {
    find('[data-show="chosen"]').click();
    assert.deepEqual(shownNames(), ['Susu', 'Kopi']);
    const [milk, coffee] = [find('[data-ingredient-id="3"]'), find('[data-ingredient-id="4"]')];
    // In this view a row goes away with its tick, and the focus would be lost with it. It moves to
    // the row that is left, and after the last one to the button of the view.
    coffee.click();
    assert.equal(document.activeElement, milk);
    milk.click();
    assert.equal(document.activeElement, find('[data-show="chosen"]'));
    assert.equal(status(), '0 / 5 shown · 0 selected');
  });

  test('a wrong quantity comes into sight, whatever was searched for', () => {
    // The search hides "Kopi" and the section is closed, so its field is out of sight in two ways
    // before the event.
    type('beras');
    find<HTMLDetailsElement>('details').open = false;
    const quantity = find('.recipe-qty[data-ingredient-id="4"]');
    // The listener calls this on the field; the test needs no real scrolling.
    quantity.scrollIntoView = () => {};
    // Made without `bubbles`, as browsers send it, so only a capturing listener on the section can
    // notice it.
    quantity.dispatchEvent(new Event('invalid'));
    assert.deepEqual(shownNames(), ['Susu', 'Kopi']);
    assert.equal(find<HTMLDetailsElement>('details').open, true);
  });

  test('add-ons keep what their link says; a new one gets the usual', () => {
    const toppings = ['Oat', 'Jelly'].map((name, index) => ({ id: index + 1, name, price: 5000 }));
    // Only "Jelly" is linked, so it comes first below, with its own 1 and 2. "Oat" has no link and
    // gets 0 and 3.
    const bound = [{ topping_id: 2, required: true, max_quantity: 2 }];
    draw(document.body, html`<form>${raw(toppingPicker.markup({ toppings, bound, language: 'id' }))}</form>`);
    toppingPicker.bind(find('form'), 'id');
    const links = [...document.querySelectorAll<HTMLInputElement>('.item-topping-check')].map(box => [
      ...[box.checked, box.dataset['toppingId'], box.dataset['required'], box.dataset['maxQuantity']],
    ]);
    assert.deepEqual(links, [
      [true, '2', '1', '2'],
      [false, '1', '0', '3'],
    ]);
    assert.equal(status(), '2 / 2 ditampilkan · 1 terpilih');
  });
});

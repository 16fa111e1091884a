/*
 * Plays a guest who puts the small menu's combo together, from addCombo to the line in the cart.
 * Before each test the cart is emptied and the picker opened; the helpers then act on its cards by
 * the id of the part and send the events that a browser would. The last test takes the picker away
 * to reach the plain form.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import { usePage } from '../../../../tools/testing/page-globals';
import type { GuestComboSelection } from '../../../shared/records';
import { state } from '../../frame/menu-state';
import { menuPage, smallMenu } from '../../frame/small-menu.fixture';
import { addCombo } from '../combo-choice';

describe('a combo that the guest puts together', () => {
  usePage(menuPage);
  const $ = <Found extends HTMLElement = HTMLElement>(selector: string) => document.querySelector<Found>(selector)!;
  const card = (id: number) => $(`[data-combo-card="${id}"]`);
  const step = (id: number, by: number) => card(id).querySelector<HTMLElement>(`[data-combo-step="${by}"]`)!.click();
  // Setting a field from code fires no event, so the helper sends one. It must bubble, because the
  // form listens and not the input.
  const choose = (id: number) => {
    const input = card(id).querySelector('input')!;
    input.checked = true;
    input.dispatchEvent(new Event('change', { bubbles: true }));
  };
  const type = (id: number, value: string) => {
    const input = card(id).querySelector('input')!;
    input.value = value;
    input.dispatchEvent(new Event('change', { bubbles: true }));
    // Gives what the field shows after the picker has answered, which for a refused value is the
    // last accepted one.
    return input.value;
  };
  const add = () => $<HTMLButtonElement>('.combo-picker [type="submit"]');
  const submit = () => $('.combo-picker').dispatchEvent(new Event('submit', { bubbles: true, cancelable: true }));
  const refusal = () => !$('[data-combo-refusal]').hidden;

  beforeEach(() => {
    Object.assign(state, { data: smallMenu(), cart: [] });
    addCombo('1');
  });

  test('is added once, when each group holds what it asks for', () => {
    assert.equal(add().disabled, true);
    choose(2);
    // Takes the place of part 2, as this group holds just one; only 3 is in the selections below.
    choose(3);
    step(4, 1);
    step(6, 1);
    const typed = card(4).querySelector('input')!;
    typed.value = '2';
    typed.dispatchEvent(new Event('input', { bubbles: true }));
    // Rice with two units of cake costs 52.000 in the last test; Rendang instead of Rice and one
    // Fruit make up the other 9.000.
    assert.equal($('[data-combo-price]').textContent, 'Rp61.000', 'with the choices and what is always in it');
    assert.equal(card(6).querySelector<HTMLButtonElement>('[data-combo-step="1"]')!.disabled, true, 'full');
    assert.equal(add().disabled, false);
    // Kept so that the second submit reaches the same form even after the dialog has closed.
    const form = $('.combo-picker');
    submit();
    form.dispatchEvent(new Event('submit', { bubbles: true, cancelable: true }));
    assert.equal(state.cart.length, 1);
    const [line] = state.cart;
    assert.deepEqual(line!.combo_selections, [
      { combo_item_id: 3, quantity: 1 },
      { combo_item_id: 4, quantity: 2 },
      { combo_item_id: 6, quantity: 1 },
    ] satisfies GuestComboSelection[]);
    assert.equal(line!.variantName, '1× Tea, 1× Rendang, 4× Cake, 1× Fruit');
    assert.equal(line!.unitPrice, 61_000);
  });

  test('refuses more than a group takes, parts of a unit, and what is sold out', () => {
    step(4, 1);
    // One unit is held and the group takes 3, so each of these is refused and the field goes back
    // to 1.
    for (const wrong of ['4', '1.5', '-1', '']) {
      assert.equal(type(4, wrong), '1', wrong);
      assert.equal(refusal(), true, wrong);
    }
    assert.equal(type(4, '3'), '3');
    assert.equal(refusal(), false);
    assert.equal(card(5).querySelector('input')!.disabled, true);
    // An event sent by code reaches even a disabled field, so the model itself has to refuse.
    assert.equal(type(5, '1'), '0');
  });

  test('can be put together with plain fields where the picker’s script is missing', () => {
    const picker = globalThis.NalvoCustomerComboPicker;
    globalThis.NalvoCustomerComboPicker = undefined;
    addCombo(1);
    // The plain form is open by now, so the picker can go back at once for other tests.
    globalThis.NalvoCustomerComboPicker = picker;
    const form = $<HTMLFormElement>('#guest-combo-form');
    const send = () => form.dispatchEvent(new Event('submit', { bubbles: true, cancelable: true }));
    // No event follows here: the plain form reads its fields when it is sent.
    form.querySelector<HTMLInputElement>('[data-part="2"]')!.checked = true;
    send();
    assert.equal($('#toast-stack').lastElementChild!.textContent, 'Choose 1–3 for Sweets.');
    form.querySelector<HTMLInputElement>('[data-part="4"]')!.value = '2';
    send();
    assert.deepEqual(
      state.cart.map(({ variantName, unitPrice }) => [variantName, unitPrice]),
      [['1× Tea, 1× Rice, 4× Cake', 52_000]],
    );
  });
});

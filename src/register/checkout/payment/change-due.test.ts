/*
 * Checks the card with the cash change: which payment it counts, which presses take it away, and
 * when it moves over the ticket. Each test calls `showChange` with the bill before and after, then
 * looks for the card in the page.
 */
import assert from 'node:assert/strict';
import { describe, mock, test } from 'node:test';
import { usePage } from '../../../../tools/testing/page-globals';
import { savedOrder } from '../../../../tools/testing/register-data';
import type { CashierProfile, Payment, PosData } from '../../../shared/records';
import { $ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { showChange } from './change-due';

describe('the change', () => {
  usePage('');

  test('of the last payment stands there until the next press, but not the one that confirmed it', t => {
    mock.timers.enable({ apis: ['Date'] });
    // The clock is mocked because the card ignores presses in its first 500 ms.
    t.after(() => mock.timers.reset());
    const payment = (id: number, change_amount: number) => ({ id, change_amount }) as Payment;
    const [first, second] = [payment(1, 700), payment(2, 50_000)];
    const press = () => document.body.dispatchEvent(new Event('pointerdown', { bubbles: true }));

    // Payment 1 was on the bill before, so its 700 is left out and the new payment's 50,000 stands
    // alone.
    showChange(savedOrder({ payments: [first] }), savedOrder({ payments: [first, second] }));
    assert.equal($('.change-due strong')!.textContent, 'Rp50.000');
    // No mocked time has passed, so 0 ms is below the limit and the card stays.
    press();
    assert.ok($('.change-due'));
    mock.timers.tick(600);
    $('.change-due')!.dispatchEvent(new Event('pointerdown', { bubbles: true }));
    assert.ok($('.change-due'), 'it takes the whole press, so that nothing beneath gets the click');
    press();
    assert.equal($('.change-due'), null);

    // A payment without change puts up no card, where one with 50,000 did.
    showChange(savedOrder({ payments: [] }), savedOrder({ payments: [payment(3, 0)] }));
    assert.equal($('.change-due'), null);
  });

  test('names its bill to a cashier who has the next guest before them, and leaves their keys free', () => {
    document.body.insertAdjacentHTML('beforeend', '<form id="payment-form"></form>');
    const paid = savedOrder({ order_number: 'SO-7', payments: [{ id: 1, change_amount: 700 } as Payment] });
    // With `isHere` false and a payment form in the page, the card goes over the ticket and begins
    // with the order number.
    showChange(savedOrder({ payments: [] }), paid, false);
    assert.equal($('.change-due.over-ticket')!.textContent, 'SO-7Cash changeRp700');
  });

  test('leaves the menu free on which a counter goes on, after a takeaway, too', t => {
    const { cashierProfile, posData, cartMeta } = state;
    t.after(() => Object.assign(state, { cashierProfile, posData, cartMeta }));
    const isAside = () => {
      // `showChange` removes the former card first, so the second answer can't come from the first
      // call.
      showChange(savedOrder({ payments: [] }), savedOrder({ payments: [{ id: 1, change_amount: 700 } as Payment] }));
      return !!$('.change-due.over-ticket');
    };
    state.posData = { tables: [{ active: true }] } as PosData;
    // The takeaway just paid must not sway the answer: the code asks about `dine_in` whatever the
    // ticket's channel is.
    state.cartMeta = { ...cartMeta, channel: 'pickup' };
    state.cashierProfile = { behavior: { business_model: 'quick_service' } } as CashierProfile;
    assert.equal(isAside(), true);
    state.cashierProfile = { behavior: { business_model: 'restaurant' } } as CashierProfile;
    assert.equal(isAside(), false);
  });
});

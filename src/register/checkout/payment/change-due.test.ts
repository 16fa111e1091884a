import assert from 'node:assert/strict';
import { describe, mock, test } from 'node:test';
import { usePage } from '../../../../tools/testing/page-globals';
import { savedOrder } from '../../../../tools/testing/register-data';
import type { Payment } from '../../../shared/records';
import { $ } from '../../../shell/dom';
import { showChange } from './change-due';

describe('the change', () => {
  usePage('');

  test('of the last payment stands there until the next press, but not the one that confirmed it', t => {
    mock.timers.enable({ apis: ['Date'] });
    t.after(() => mock.timers.reset());
    const payment = (id: number, change_amount: number) => ({ id, change_amount }) as Payment;
    const [first, second] = [payment(1, 700), payment(2, 50_000)];
    const press = () => document.body.dispatchEvent(new Event('pointerdown', { bubbles: true }));

    showChange(savedOrder({ payments: [first] }), savedOrder({ payments: [first, second] }));
    assert.equal($('.change-due strong')!.textContent, 'Rp50.000');
    press();
    assert.ok($('.change-due'));
    mock.timers.tick(600);
    $('.change-due')!.dispatchEvent(new Event('pointerdown', { bubbles: true }));
    assert.ok($('.change-due'), 'it takes the whole press, so that nothing beneath gets the click');
    press();
    assert.equal($('.change-due'), null);

    showChange(savedOrder({ payments: [] }), savedOrder({ payments: [payment(3, 0)] }));
    assert.equal($('.change-due'), null);
  });
});

/*
 * Covers a split whose bill is still being read when the cashier goes on to another guest's
 * payment: the late answer must not put the split dialog over that payment.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { answerRequests } from '../../../../tools/testing/main-page';
import { savedOrder } from '../../../../tools/testing/register-data';
import type { Payment } from '../../../shared/records';
import { $ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { useCheckout } from '../../checkout/checkout.fixture';
import { openPayment } from '../../checkout/payment/open-payment';
import { openPlacedOrderSplit } from './split-bill';

describe('splitting a bill', () => {
  useCheckout();

  test('asks nothing any more once the next guest pays', async t => {
    const payments = [{ id: 6, status: 'paid', method: 'cash', amount: 5000 } as Payment];
    // The read of bill 102 hangs until answer is called, which lets the payment of bill 101 open
    // in between. The split is awaited only after that, as it can't end before its bill has come.
    let answer: (() => void) | undefined;
    answerRequests(t, {
      'GET /api/cashier-options': () => ({ data: { paymentMethods: state.posData!.paymentMethods } }),
      'GET /api/cashier-profile': () => ({ data: state.cashierProfile }),
      'GET /api/orders/102': () => new Promise(tell => (answer = () => tell({ data: savedOrder({ id: 102 }) }))),
    });
    const split = openPlacedOrderSplit(102);
    await openPayment(savedOrder({ paid_total: 5000, payments }));
    answer!();
    await split;
    assert.equal($('#payment-form')?.dataset['order'], '101');
  });
});

/*
 * Checks the refund dialog against a bill that changes while somebody is using it. The tests hold
 * back or swap the service's replies, then look at which form is on the page, which payment it
 * offers and what amount is due. The order of steps matters: a reply is let go only after the
 * cashier has moved on, which is when a late one could replace the wrong dialog.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { answerRequests, toasts } from '../../../../tools/testing/main-page';
import { savedOrder } from '../../../../tools/testing/register-data';
import { until } from '../../../../tools/testing/until';
import type { Payment } from '../../../shared/records';
import { $ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { offline } from '../../../subsystems';
import { useCheckout } from '../checkout.fixture';
import { openPayment } from '../payment/open-payment';
import { openPaymentRefund, refundFromPayment, refundOrderPayment } from './payment-refund';

describe('giving back what was paid for the bill in the payment', () => {
  useCheckout();

  test('names money that this register has just taken as the service does, once it has it', async t => {
    const paidAs = (id: number) =>
      savedOrder({ paid_total: 5000, payments: [{ id, status: 'paid', method: 'cash', amount: 5000 } as Payment] });
    // Stands for what the service knows. The replies below are functions, so each request reads
    // its value at that moment.
    let known = paidAs(-9);
    answerRequests(t, {
      'GET /api/cashier-options': () => ({ data: { paymentMethods: state.posData!.paymentMethods } }),
      'GET /api/cashier-profile': () => ({ data: state.cashierProfile }),
      'GET /api/orders/101': () => ({ data: known }),
    });
    const resumed = t.mock.method(offline, 'resumeSavedPosWork', async () => undefined);
    const asked = () => $<HTMLSelectElement>('#refund-form [name="payment"]')?.value;
    await openPayment(paidAs(-9));
    await refundFromPayment(paidAs(-9));
    assert.deepEqual([asked(), toasts()], [undefined, ['This order is still syncing. Try again once it has synced.']]);
    assert.deepEqual(resumed.mock.calls.at(-1)?.arguments, [{ wake: true }], 'and sends it now');
    known = paidAs(7);
    // The bill passed in still says -9, yet the form must offer 7: the id comes from the reply,
    // not from the caller's copy.
    await refundFromPayment(paidAs(-9));
    assert.equal(asked(), '7');
  });

  test('asks nothing any more once the next guest pays', async t => {
    const paidAs = (id: number, payment: number) =>
      savedOrder({
        id,
        paid_total: 5000,
        payments: [{ id: payment, status: 'paid', method: 'cash', amount: 5000 } as Payment],
      });
    // Set when the request for bill 102 arrives; calling it lets that reply go.
    let answer: (() => void) | undefined;
    answerRequests(t, {
      'GET /api/cashier-options': () => ({ data: { paymentMethods: state.posData!.paymentMethods } }),
      'GET /api/cashier-profile': () => ({ data: state.cashierProfile }),
      'GET /api/orders/102': () => new Promise(tell => (answer = () => tell({ data: paidAs(102, 7) }))),
    });
    const fromList = () => refundOrderPayment(102, document.createElement('button'));
    // Both ways into a refund read the bill first, so both can be overtaken by the next guest.
    for (const ask of [fromList, () => refundFromPayment(paidAs(102, -9))]) {
      await openPayment(paidAs(102, -9));
      // Not awaited yet, because it cannot finish before the reply is let go below.
      const refund = ask();
      await openPayment(paidAs(101, 6));
      answer!();
      await refund;
      // The payment of bill 101 has to stay, and no refund form may take its place.
      assert.deepEqual([!!$('#payment-form'), !!$('#refund-form')], [true, false]);
    }
  });

  test('that takes long shows what is due by then to whoever is back in the payment', async t => {
    const payment = { id: 7, status: 'paid', method: 'cash', amount: 5000 } as Payment;
    const paid = savedOrder({ paid_total: 5000, payments: [payment] });
    let answer: (() => void) | undefined;
    // The same payment, now refunded, so its 5000 no longer counts towards the bill.
    const data = { order: savedOrder({ payments: [{ ...payment, status: 'refunded' }] }) };
    answerRequests(t, {
      'GET /api/cashier-options': () => ({ data: { paymentMethods: state.posData!.paymentMethods } }),
      'GET /api/cashier-profile': () => ({ data: state.cashierProfile }),
      'PATCH /api/orders/101/checkout-adjustments': { data: data.order },
      'POST /api/payments/7/refund': () => new Promise(tell => (answer = () => tell({ data }))),
    });
    openPaymentRefund(paid, true);
    $('#refund-form')!.dispatchEvent(new Event('submit', { cancelable: true }));
    // The refund has to be on its way before it is cancelled, or there would be no late reply to
    // test.
    await until(() => answer);
    $('#cancel-refund')!.click();
    const amount = () => $<HTMLInputElement>('#payment-form [name="amount"]')?.value;
    // Of 36000, 5000 still counts as paid, which leaves 31000. Once the refund is answered, the
    // open form has to go back up to 36000 by itself.
    await until(() => amount() === '31000');
    answer!();
    await until(() => amount() === '36000');
  });

  test('says how much of it was money: points go back by themselves', () => {
    // The amount holds the money only: 40,000 and 10,000 in points make up the 50,000 that the
    // option shows first.
    const payment = { id: 7, status: 'paid', method: 'cash', amount: 40_000, points_amount: 10_000 } as Payment;
    openPaymentRefund(savedOrder({ paid_total: 50_000, payments: [payment] }));
    assert.match($('#refund-form [name="payment"]')!.textContent!, /Rp50\.000 · Money: Rp40\.000 · Points: Rp10\.000/);
  });
});

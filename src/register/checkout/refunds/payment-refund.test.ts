import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { answerRequests, toasts } from '../../../../tools/testing/main-page';
import { savedOrder } from '../../../../tools/testing/register-data';
import type { Payment } from '../../../shared/records';
import { $ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { useCheckout } from '../checkout.fixture';
import { openPayment } from '../payment/open-payment';
import { openPaymentRefund, refundFromPayment } from './payment-refund';

describe('giving back what was paid for the bill in the payment', () => {
  useCheckout();

  test('names money that this register has just taken as the service does, once it has it', async t => {
    const paidAs = (id: number) =>
      savedOrder({ paid_total: 5000, payments: [{ id, status: 'paid', method: 'cash', amount: 5000 } as Payment] });
    let known = paidAs(-9);
    answerRequests(t, {
      'GET /api/cashier-options': () => ({ data: { paymentMethods: state.posData!.paymentMethods } }),
      'GET /api/cashier-profile': () => ({ data: state.cashierProfile }),
      'GET /api/orders/101': () => ({ data: known }),
    });
    const asked = () => $<HTMLSelectElement>('#refund-form [name="payment"]')?.value;
    await openPayment(paidAs(-9));
    await refundFromPayment(paidAs(-9));
    assert.deepEqual([asked(), toasts()], [undefined, ['This order is still syncing. Try again once it has synced.']]);
    known = paidAs(7);
    await refundFromPayment(paidAs(-9));
    assert.equal(asked(), '7');
  });

  test('says how much of it was money, as points go back by themselves', () => {
    const paid = (id: number, amount: number, points_amount: number | null) =>
      ({ id, status: 'paid', method: 'cash', amount, points_amount }) as Payment;
    openPaymentRefund(savedOrder({ payments: [paid(7, 41550, 3000), paid(8, 44550, null), paid(9, 0, 3000)] }));
    const line = $('#refund-parts')!;
    const choice = $<HTMLSelectElement>('#refund-form [name="payment"]')!;
    const shown = ['7', '8', '9'].map(id => {
      choice.value = id;
      choice.dispatchEvent(new Event('change', { bubbles: true }));
      return line.hidden ? '' : line.textContent!.replaceAll('\u00a0', ' ');
    });
    assert.deepEqual(shown, ['Money: Rp41.550 · Points: Rp3.000', '', '']);
  });
});

import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { connectAllBut } from '../../../../tools/testing/doubles';
import { answerRequests, MAIN_PAGE, toasts } from '../../../../tools/testing/main-page';
import { usePage } from '../../../../tools/testing/page-globals';
import { savedOrder } from '../../../../tools/testing/register-data';
import type { Payment } from '../../../shared/records';
import { $ } from '../../../shell/dom';
import { refundFromPayment } from './payment-refund';

describe('giving money back', () => {
  usePage(MAIN_PAGE);

  test('names a payment of this register as the service knows it', async t => {
    connectAllBut({});
    const paidAs = (id: number) => savedOrder({ payments: [{ id, status: 'paid', amount: 20_000 } as Payment] });
    for (const [known, chosen] of [
      [-5, undefined],
      [77, '77'],
    ] as const) {
      answerRequests(t, { 'GET /api/orders/101': { data: paidAs(known) } });
      await refundFromPayment(paidAs(-5));
      assert.equal($<HTMLSelectElement>('#refund-form [name="payment"]')?.value, chosen);
    }
    assert.match(toasts().join(), /still being sent/);
  });
});

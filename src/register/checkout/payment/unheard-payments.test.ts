import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { answerRequests, toasts } from '../../../../tools/testing/main-page';
import { savedOrder } from '../../../../tools/testing/register-data';
import type { Payment } from '../../../shared/records';
import { keeper, keepRows } from '../../../shell/kept-rows';
import { state } from '../../../shell/state';
import { leaveSent, noteSent } from '../../deeds/sent-deeds';
import { useCheckout } from '../checkout.fixture';
import { finishUnheardPayment, isPaymentBeforeKnown } from './unheard-payments';

describe('a payment that nobody has heard of', () => {
  useCheckout();
  const known = { payments: [], held: [], method: 'cash', opensDrawer: false };

  test('keeps another one back while the page that sent it has gone, and it may still come', async t => {
    answerRequests(t, { 'GET /api/orders/101': { data: savedOrder() } });
    for (const [ago, may] of [
      [5_000, false],
      [61_000, true],
    ] as const) {
      const deed = { kind: 'payment', id: 101, known, owner: keeper(), time: Date.now() - ago };
      keepRows('kuvo.deeds-sent', [deed]);
      assert.equal(await isPaymentBeforeKnown(savedOrder()), may);
    }
    leaveSent(noteSent('payment', 101, known));
    await new Promise(setImmediate);
    assert.equal(await isPaymentBeforeKnown(savedOrder()), true, 'this page has seen its end');
  });

  test('is left to the cashier when two fit', async t => {
    const payment = { method_key: 'cash', created_by: state.boot!.user.id };
    const payments = [7, 8].map(id => ({ ...payment, id }) as Payment);
    answerRequests(t, { 'GET /api/orders/101': { data: savedOrder({ payments }) } });
    const deed = { kind: 'payment', id: 101, known, owner: keeper(), time: Date.now() - 61_000 } as const;
    assert.equal(await finishUnheardPayment(deed), true);
    assert.match(toasts().join(), /No answer came. The bill is shown as it is now/);
  });
});

/*
 * Checks when a payment without a known outcome holds back the next one, and how it is settled.
 * What decides is whether its request has ended, how old it is, and how many payments on the bill
 * fit it. Some tests write or pass such a deed by hand, others note it as a checkout would, and
 * one goes through the real form.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { connectAllBut } from '../../../../tools/testing/doubles';
import { answerRequests, toasts } from '../../../../tools/testing/main-page';
import { savedOrder } from '../../../../tools/testing/register-data';
import { until } from '../../../../tools/testing/until';
import type { Payment } from '../../../shared/records';
import { $ } from '../../../shell/dom';
import { keeper, keepRows } from '../../../shell/kept-rows';
import { state } from '../../../shell/state';
import { leaveSent, noteSent, unheardDeed } from '../../deeds/sent-deeds';
import { useCheckout } from '../checkout.fixture';
import { openPayment } from './open-payment';
import { finishUnheardPayment, isPaymentBeforeKnown } from './unheard-payments';

describe('a payment that nobody has heard of', () => {
  useCheckout();
  // With no earlier payments listed, any cash payment by this user that turns up on the bill fits.
  const known = { payments: [], held: [], method: 'cash', opensDrawer: false };

  test('keeps another one back while the page that sent it has gone, and it may still come', async t => {
    answerRequests(t, { 'GET /api/orders/101': { data: savedOrder() } });
    // The bill shows no fitting payment either time, so age alone decides: after 5 seconds it may
    // still arrive, after 61 it is given up and forgotten.
    for (const [ago, may] of [
      [5_000, false],
      [61_000, true],
    ] as const) {
      const deed = { kind: 'payment', id: 101, known, owner: keeper(), time: Date.now() - ago };
      // Written straight to the kept rows, so this page holds no request of its own for it.
      keepRows('kuvo.deeds-sent', [deed]);
      assert.equal(await isPaymentBeforeKnown(savedOrder()), may);
    }
    // Here the request counts as ended, so the same missing payment frees the bill at once,
    // however young the deed is.
    leaveSent(noteSent('payment', 101, known));
    await new Promise(setImmediate);
    assert.equal(await isPaymentBeforeKnown(savedOrder()), true, 'this page has seen its end');
  });

  test('is none that the device has refused: the bill can be paid in another way', async t => {
    const pay = () => {
      throw new Error('Card unavailable at this outlet');
    };
    answerRequests(t, {
      'GET /api/cashier-options': { data: { paymentMethods: state.posData!.paymentMethods } },
      'GET /api/cashier-profile': { data: state.cashierProfile },
      'POST /api/orders/101/payments': pay,
    });
    await openPayment(savedOrder(), { feesCurrent: true });
    $('[data-checkout-key="pay"]')!.click();
    // The toast and the forgetting follow each other without a wait in between, so the deed is
    // already gone when this sees the text.
    await until(() => toasts().includes('Card unavailable at this outlet'));
    assert.equal(unheardDeed('payment', 101), undefined);
  });

  test('is asked of the register whose own database took it', async () => {
    // The service is never asked about an id below zero. The bill can only come from the device,
    // which needs the local database switched on here, as no payment on it has such an id.
    const bill = savedOrder({ id: -9 });
    connectAllBut({ offline: { localFirstEnabled: () => true, offlineFindOrder: () => bill } });
    leaveSent(noteSent('payment', bill.id, known));
    await new Promise(setImmediate);
    assert.equal(await isPaymentBeforeKnown(bill), true);
  });

  test('is left to the cashier when two fit', async t => {
    const payment = { method_key: 'cash', created_by: state.boot!.user.id };
    // Payments 7 and 8 have the same user and method, and neither was known before. Two matches
    // give undefined, not null, so neither is picked.
    const payments = [7, 8].map(id => ({ ...payment, id }) as Payment);
    answerRequests(t, { 'GET /api/orders/101': { data: savedOrder({ payments }) } });
    const deed = { kind: 'payment', id: 101, known, owner: keeper(), time: Date.now() - 61_000 } as const;
    // True means that the deed is dealt with: 61 seconds are enough, even though its outcome stays
    // open.
    assert.equal(await finishUnheardPayment(deed), true);
    assert.match(toasts().join(), /No answer came. The bill is shown as it is now/);
  });
});

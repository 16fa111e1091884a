import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { answerRequests } from '../../../../tools/testing/main-page';
import { savedOrder } from '../../../../tools/testing/register-data';
import { keeper, keepRows } from '../../../shell/kept-rows';
import { leaveSent, noteSent } from '../../deeds/sent-deeds';
import { useCheckout } from '../checkout.fixture';
import { isPaymentBeforeKnown } from './unheard-payments';

describe('a payment that nobody has heard of', () => {
  useCheckout();

  test('keeps another one back while the page that sent it has gone, and it may still come', async t => {
    answerRequests(t, { 'GET /api/orders/101': { data: savedOrder() } });
    const known = { payments: [], held: [], method: 'cash', opensDrawer: false };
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
});

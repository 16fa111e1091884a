/*
 * Checks which id a bill gets towards the service, and how often a pricing request is repeated
 * when the session is refused. The offline subsystem is a double whose renewal counts its calls
 * and succeeds each time, so the counts of requests and renewals tell the path taken. Before each
 * test the device's bill -12 is mapped to the service's 341.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, type TestContext, test } from 'node:test';
import { connectAllBut } from '../../../../tools/testing/doubles';
import { answerRequests, refused } from '../../../../tools/testing/main-page';
import type { Order } from '../../../shared/records';
import { state } from '../../../shell/state';
import { useTicket } from '../ticket.fixture';
import { checkoutPricingRequest, checkoutPricingTarget } from './checkout-pricing-request';

describe("the service's price of a placed bill", () => {
  useTicket();
  let renewals = 0;
  beforeEach(() => {
    renewals = 0;
    const recoverOfflineSyncSession = async () => ++renewals > 0;
    connectAllBut({ offline: { resumeSavedPosWork: async () => {}, recoverOfflineSyncSession } });
    state.offlineMode.mappings = { orders: { '-12': 341 } };
  });

  test('is asked for under its own id there, once it has one', () => {
    const bill = (fields: Partial<Order>) => () => checkoutPricingTarget({ store_id: 7, ...fields } as Order);
    assert.deepEqual([bill({ id: 5 })(), bill({ id: -12 })(), bill({ id: -3, server_id: 8 })()], [5, 341, 8]);
    assert.throws(bill({ id: -3 }), { code: 'CHECKOUT_SYNC_PENDING' });
    assert.throws(bill({ id: 5, offline_pending: true }), { code: 'CHECKOUT_SYNC_PENDING' });
    // The first claims 340 where the mapping says 341, the second belongs to another outlet, and
    // the third has no whole number.
    for (const fields of [{ id: -12, server_id: 340 }, { id: 5, store_id: 8 }, { id: 5.5 }])
      assert.throws(bill(fields), /changed on another register/);
  });

  test('is asked for again after the session was renewed, but only once and for the same screen', async t => {
    const address = '/api/orders/5/checkout-options';
    const sent = answerRequests(t as TestContext, { [`GET ${address}`]: refused(401, 'AUTH_REQUIRED') });
    // Each answer is a refusal, so the second one reaches the caller: two requests around one
    // renewal.
    await assert.rejects(
      checkoutPricingRequest(address, {}, () => true),
      { status: 401 },
    );
    assert.deepEqual([sent.length, renewals], [2, 1]);
    // Current until the renewal makes the count 2: the first request goes out, the repeat doesn't.
    await assert.rejects(
      checkoutPricingRequest(address, {}, () => renewals < 2),
      { status: 401 },
    );
    assert.deepEqual([sent.length, renewals], [3, 2]);
    await assert.rejects(
      checkoutPricingRequest(address, {}, () => false),
      { name: 'AbortError' },
    );
  });
});

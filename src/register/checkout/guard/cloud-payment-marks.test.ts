/*
 * Checks the two places where a pending payment is remembered, the page's memory and the session
 * storage, and which failures count as a sure refusal.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { usePage } from '../../../../tools/testing/page-globals';
import { ApiError } from '../../../shell/request/api-error';
import { cloudPaymentRejected, hasPendingCloudPayment, markCloudPaymentPending } from './cloud-payment-marks';

const KEY = 'kuvo.pos.payment-pending.v1.12.345';

describe('a payment whose outcome is unknown', () => {
  usePage();

  test('stays known to its bill, after a reload and without storage too', t => {
    // Written straight to storage, past the module's own memory, this stands for the state after a
    // reload.
    sessionStorage.setItem(KEY, 'pending');
    assert.ok(hasPendingCloudPayment(KEY));
    markCloudPaymentPending(KEY, false);
    assert.deepEqual([hasPendingCloudPayment(KEY), hasPendingCloudPayment(null)], [false, false]);
    const { sessionStorage: storage } = globalThis;
    t.after(() => Object.assign(globalThis, { sessionStorage: storage }));
    // With null in its place each storage call throws, so only the page's memory can answer.
    Object.assign(globalThis, { sessionStorage: null });
    markCloudPaymentPending(KEY, true);
    assert.ok(hasPendingCloudPayment(KEY));
    // That memory belongs to the module and would outlast this test.
    markCloudPaymentPending(KEY, false);
  });

  test('is over only when the service refused it for sure', () => {
    const refusal = (status: number, message?: string) => new ApiError(status, message ? { error: { message } } : {});
    const sure = [refusal(400, 'No.'), refusal(409, 'No.')];
    // A 409 without a message isn't sure, nor are 408, 425 and 503 even with one. The last two
    // carry no status at all.
    const open = [refusal(409), ...[408, 425, 503].map(status => refusal(status, 'No.')), new TypeError('fetch'), null];
    assert.deepEqual([...sure, ...open].map(cloudPaymentRejected), [...sure.map(() => true), ...open.map(() => false)]);
  });
});

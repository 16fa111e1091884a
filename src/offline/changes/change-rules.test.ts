/*
 * Runs sample requests through offlineMutationAllowed to pin down which method and address pairs
 * match a rule.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { offlineMutationAllowed } from './change-rules';

describe('writes that may wait on the device', () => {
  usePage();

  test('are those that can be done once and told later', () => {
    // Negative ids, a lower-case method and a query are all accepted.
    const allowed = [
      'PUT /api/cashier-profile?store_id=7',
      'PUT /api/members/-3/card',
      'patch /api/orders/-15',
      'PATCH /api/orders/15/status',
      'POST /api/orders/12/lines?x=1',
      'PATCH /api/register-shifts/4/close',
      'POST /api/pos/bookkeeping/entries',
      'PATCH /api/pos/combos/8/prices',
      'PATCH /api/resources/toppings/2',
      'DELETE /api/seasonal-prices/2',
    ];
    // The patterns cover the whole path, so a trailing slash fails. Dots are resolved first:
    // lines/../../../users/3 becomes /api/users/3, which has no rule. Another origin is refused,
    // and so is an address that can't be parsed, without throwing.
    const refused = [
      'POST /api/orders',
      'PATCH /api/orders/15/merge',
      'PATCH /api/orders/15/receipt',
      'PATCH /api/orders/15/status/',
      'PATCH /api/orders/15/lines/../../../users/3',
      'POST /api/pos/bookkeeping/expenses',
      'DELETE /api/promotions/2',
      'PATCH /api/resources/members/2',
      'PATCH https://other.example/api/orders/15',
      'PATCH http://[',
    ];
    for (const [requests, expected] of [
      [allowed, true],
      [refused, false],
    ] as const)
      for (const request of requests) {
        const [method, url] = request.split(' ') as [string, string];
        // The request is the message, so a failure names its sample.
        assert.equal(offlineMutationAllowed(method, url), expected, request);
      }
  });
});

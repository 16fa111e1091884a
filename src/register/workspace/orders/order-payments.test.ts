/*
 * Checks the payment history as a reader sees it: `render` returns markup, and most cases compare
 * the plain text that `shown` makes of it.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Payment } from '../../../shared/records';
import { render } from './order-payments';

/**
 * Tags become spaces and runs of space shrink to one; an escaped name such as &lt;Bank&gt; isn't a
 * tag and stays.
 */
const shown = (payments: object[], paid_total = 0) =>
  render({ payments: payments as Payment[], paid_total })
    .replace(/<[^>]*>/g, ' ')
    .replace(/\s+/g, ' ');

describe('the payment history', () => {
  test('lists payments in the order in which they were made, without deleted ones', () => {
    // Expected order is 10, 8, 9: time 10 comes first, and the two at 20 follow by id. Payment 7
    // is the earliest but deleted, so it doesn't take a number either.
    const text = shown([
      { id: 9, method: 'card', amount: 3, create_time: 20, status: 'refunded' },
      { id: 8, method: 'cash', amount: 2, create_time: 20, status: 'authorised' },
      { id: 7, method: 'cash', amount: 9, create_time: 5, delete_time: 6 },
      { id: 10, method: 'x', payment_method_name: '<Bank>', amount: 1, paid_time: 10, status: 'paid' },
    ]);
    assert.match(
      text,
      /Payment 1 · &lt;Bank&gt; 1 10 Paid Payment 2 · Cash 2 20 Recorded Payment 3 · Card 3 20 Refunded/,
    );
  });

  test('the methods that every outlet has read in the language of the page', () => {
    // The second name begins like a payment method but is the outlet's own, so it must stay
    // untranslated.
    const payments = ['Bank Transfer', 'Tunai Budi'].map((payment_method_name, id) => ({ id, payment_method_name }));
    const text = render({ payments: payments as Payment[], paid_total: 0 }, { translate: text => text.toUpperCase() });
    assert.match(text, /BANK TRANSFER.*Tunai Budi/s);
  });

  test('tells money from points', () => {
    // The heading adds both parts, 20000 + 5000 = 25000.
    const text = shown([{ id: 1, method: 'points', amount: 20_000, points_amount: 5000, points_used: 50 }]);
    assert.match(text, /Payment 1 · Points 25000 .*Money: 20000 · Points: 5000 \(50\)/);
  });

  test('says why it is empty', () => {
    // An empty list with a total above 0 means the payments are unknown, not that there were none.
    assert.match(shown([]), /No payments recorded yet\. Total paid 0/);
    assert.match(shown([], 50_000), /Payment breakdown is not available for this order\. Total paid 50000/);
  });
});

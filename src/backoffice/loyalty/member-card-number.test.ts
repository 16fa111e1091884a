/*
 * Checks the card-number generator with scripted bytes in place of random ones, through its
 * skipping of bytes, its retry on a known number and its giving up.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { randomMemberCardNumber } from './member-card-number';

test('a new card number has twelve digits and is new', t => {
  const batches = [
    [0, 10, 255, 1, 2, 3, 4],
    [5, 6, 7, 8, 9, 11, 12, 13, 14],
  ];
  // The repeated batches spell the first number again, so the second call must reject it and go on
  // to 9, 8, 7 and the filler threes.
  const numbers = [...batches, ...batches, [9], [8], [7]];
  t.mock.method(globalThis.crypto, 'getRandomValues', () => numbers.shift() ?? Array(12).fill(3));
  const first = randomMemberCardNumber();
  assert.equal(first, '123456789123');
  assert.equal(randomMemberCardNumber([{ card_number: first } as never]), '987333333333');
  assert.throws(() => randomMemberCardNumber([{ card_number: '3'.repeat(12) } as never]), /could not be generated/);
});

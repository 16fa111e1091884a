/*
 * Checks the limits on sending and guessing one-time codes, with a database in memory and a clock
 * that the test moves by hand.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import Database from 'better-sqlite3';
import { OneTimeCodes } from './one-time-codes';
import { KeyedValues } from './store/keyed-values';

test('codes can be asked for and guessed only so often, and new ones leave the others as they are', () => {
  let now = 0;
  const codes = new OneTimeCodes(new KeyedValues(new Database(':memory:')), () => now);
  // The clock stands still, so none of the first three expires and the other 27 requests give
  // undefined.
  const sent = Array.from({ length: 30 }, () => codes.create('membership', 'a')).filter(code => code !== undefined);
  assert.equal(sent.length, 3);
  codes.redeem('membership', 'a', sent[0]!);
  // The first redeeming removed all that was kept for this owner, so the same code now counts as
  // wrong.
  assert.throws(() => codes.redeem('membership', 'a', sent[0]!), /not right/);

  let guesses = 0;
  const guess = (code: string) => codes.redeem('membership', 'b', code);
  // Minutes 0 to 9 use up the ten misses. From then on even a code just made is refused.
  for (let minute = 0; minute < 59; minute++) {
    now = minute * 60_000;
    const code = codes.create('membership', 'b');
    try {
      guess('no code');
    } catch (failure) {
      if (/not right/.test(String(failure))) guesses++;
      else if (code) assert.throws(() => guess(code), /in an hour/);
    }
  }
  assert.equal(guesses, 10);
  // Now every miss is more than an hour old and no longer counts.
  now += 2 * 3_600_000;
  guess(codes.create('membership', 'b')!);
});

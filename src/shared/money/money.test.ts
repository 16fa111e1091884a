/*
 * Checks the arithmetic of bills: rounding to cents, rows in whole rupiah that still add up to
 * their total, refusal of unusable amounts, and spreading by weight without losing a cent.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { type Amount, money, spread } from './money';
import { wholeRounding } from './rupiah';

describe('money', () => {
  test('in whole rupiah, a tax with a half and the rounding of its bill add up to the total', () => {
    for (const [tax, rounding, total] of [[20_884.5, -29.5, 20_855] as const, [10_500.5, 99.5, 10_600] as const])
      assert.equal(Math.round(tax) + wholeRounding(rounding), total);
    // Two charges go up, and only one adjustment comes back.
    const [rows, total] = [[101_150, 5057.5, 10_620.75], 116_800];
    // The rows show 101150 + 5058 + 10621 = 116829. Rounding them added 0.75, so the adjustment of
    // -28.25 has to show as -29.
    const shown = rows.reduce((sum, amount) => sum + Math.round(amount), 0);
    assert.equal(shown + wholeRounding(-28.25, rows), total);
  });

  test('rounds as the service does, halves up', () => {
    // 1.005 * 100 falls just short of 100.5 in floating point; the epsilon that money() adds first
    // lifts it over the half.
    const cases: [Amount, number][] = [
      [1.005, 1.01],
      [0.025, 0.03],
      [(1003 * 7.5) / 100, 75.22],
      ['1250.5', 1250.5],
      [-0.005, 0],
      [null, 0],
      ['', 0],
    ];
    for (const [value, cents] of cases) assert.equal(money(value), cents, String(value));
  });

  test('refuses what would be no number on a bill', () => {
    // 1e15 is finite, but its cents exceed the safe integers.
    for (const value of [Number.NaN, 'free', Number.POSITIVE_INFINITY, 1e300, 1e15])
      assert.throws(() => money(value), { code: 'INVALID_AMOUNT' }, String(value));
  });

  test('is spread in whole cents, and nothing gets lost', () => {
    // 5 cents over three equal weights: 5/3 gives 2, then 3/2 gives 2, and 1 is left. A negative
    // weight counts as 0, and without any weight nothing is handed out.
    const cases: [number, number[], number[]][] = [
      [100, [1, 1, 1], [33.33, 33.34, 33.33]],
      [0.05, [1, 1, 1], [0.02, 0.02, 0.01]],
      [10, [0, 2, -5, 3], [0, 4, 0, 6]],
      [7, [0, 0], [0, 0]],
    ];
    for (const [amount, weights, shares] of cases) assert.deepEqual(spread(amount, weights), shares);
  });
});

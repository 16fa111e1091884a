/*
 * Checks rounding to a step, the adjustment it gives, and which rules and totals are refused. The
 * cases sit on or right beside a step, where plain floating-point arithmetic could fall to the
 * wrong side.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { roundedTotal, roundingAdjustment, roundingRule } from './rounding-rule';

describe('rounding a total', () => {
  test('goes to the step, whatever the floating-point number lies beside', () => {
    const cases: [total: number | string, calculation: string, unit: number | string, rounded: number][] = [
      [845, 'floor', 100, 800],
      [845, 'ceil', 100, 900],
      [800, 'ceil', '100', 800],
      [250, 'round', 500, 500],
      [249.99, 'round', 500, 0],
      [1.005, 'round', 0.01, 1.01],
      [0.005, 'round', 0.01, 0.01],
      [1e-7, 'ceil', 0.01, 0.01],
      [100.5, 'round', 1, 101],
      [100.499, 'round', 1, 100],
      ['0.3', 'floor', 0.1, 0.3],
    ];
    for (const [total, calculation, unit, rounded] of cases)
      assert.equal(roundedTotal(total, { calculation, unit }), rounded, `${total} ${calculation} ${unit}`);
    // Without a rule, the total goes down to a whole unit.
    assert.equal(roundedTotal(99.9), 99);
  });

  test('is told as what it adds to the total in cents', () => {
    assert.equal(roundingAdjustment(845, true, { calculation: 'floor', unit: 100 }), -45);
    // The total itself counts in cents, as 100.5, so the adjustment is 100 − 100.5.
    assert.equal(roundingAdjustment(100.499, 1, { calculation: 'round', unit: 1 }), -0.5);
    // Switched off, the rule is never read, so null doesn't throw here.
    assert.equal(roundingAdjustment(845, 0, null), 0);
  });

  test('refuses other rules, and totals that are none', () => {
    const code = 'INVALID_ROUNDING_RULE';
    // Null is refused, although a rule left out gets the default.
    for (const rule of [null, [], 'floor', { calculation: 'floor', unit: 50 }, { calculation: 'up', unit: 1 }])
      assert.throws(() => roundingRule(rule), { code, message: 'Choose a valid wipe-off or rounding mode and step.' });
    for (const total of [-1, Number.NaN, 'free', Number.POSITIVE_INFINITY, 1e14])
      assert.throws(() => roundedTotal(total), { code, message: 'The rounded total is invalid or too large.' });
    // The largest total that is still accepted; rounding it up to the next 1,000 exceeds the
    // limit, which the second check catches.
    const most = Number.MAX_SAFE_INTEGER / 100;
    assert.throws(() => roundedTotal(most, { calculation: 'ceil', unit: 1000 }), {
      code,
      message: 'The rounded total is too large.',
    });
  });
});

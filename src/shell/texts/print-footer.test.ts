/*
 * Checks limits, rounding and fallback of the footer length.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { CashierProfile } from '../../shared/records';
import { printFooterMm } from './print-footer';

test('the blank paper after a print stays between 0 and 100 mm, 40 without a setting', () => {
  // Null counts as zero, while undefined and text that is no number give 40.
  const cases: [unknown, number][] = [
    [120, 100],
    [-5, 0],
    [12.6, 13],
    ['20', 20],
    [null, 0],
    [undefined, 40],
    ['wide', 40],
  ];
  for (const [paper_footer_mm, millimetres] of cases) {
    assert.equal(printFooterMm({ print_rules: { paper_footer_mm } } as CashierProfile), millimetres);
  }
  // An explicit null doesn't fall back to the profile in the state.
  assert.equal(printFooterMm(null), 40);
});

/*
 * Pins down that texts seen on a screen are cut at signs and figures, and that only the pieces
 * without a translation are reported.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { missingTexts } from './missing-texts';

test('of what screens put together, each piece needs its translation', () => {
  const seen = ['Points ▾', '(10%OFF) Discount all', 'Unplaced wombats (3)', 'Total · Wombats ▾'];
  const missing = missingTexts(seen.map(text => ({ text, place: '/index.html#pos' })));
  assert.deepEqual(
    missing.map(({ text }) => text),
    ['Unplaced wombats ({…})', 'Wombats ▾'],
  );
});

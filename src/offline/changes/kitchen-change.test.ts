/*
 * Checks which quantity changes of a line are reported to the kitchen.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { OrderLine } from '../../shared/records';
import { localKitchenChange } from './kitchen-change';

test('the kitchen hears only of changes to what it knows', () => {
  const line = { id: 4, quantity: 1 } as OrderLine;
  // In floating point, 1.1 - 1 is slightly more than 0.1, so the delta has to be rounded.
  assert.deepEqual(localKitchenChange(line, 1.1), {
    id: 4,
    line_id: 4,
    previous_quantity: 1,
    quantity: 1.1,
    delta: 0.1,
  });
  assert.equal(localKitchenChange(line, 1.000_000_1), undefined);
  assert.equal(localKitchenChange({ ...line, kitchen_hold: true }, 3), undefined);
});

/*
 * Changes the menu under a line that is already typed and checks when mustChooseAgain asks for a
 * new choice, and what the line costs until then.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { CartLine } from '../../shared/records';
import { state } from '../../shell/state';
import { localPricingLines } from '../ticket/prices/local-pricing-lines';
import { line, useTicket } from '../ticket/ticket.fixture';
import { mustChooseAgain } from './gone-choices';

describe('a typed line while the office changes its dish', () => {
  useTicket();

  test('has to be chosen again when a size of it has gone, or sizes have come', () => {
    // Variant 99 stands for a size that has gone, and the line without variants for one typed
    // before the dish had sizes.
    const cases: [Partial<CartLine>, boolean][] = [
      [{ variant_ids: [21] }, false],
      [{ variant_ids: [99] }, true],
      [{}, true],
      [{ variant_ids: [23] }, true],
    ];
    for (const [chosen, expected] of cases)
      assert.equal(mustChooseAgain(line(2, chosen), state.posData!), expected, JSON.stringify(chosen));
    assert.equal(mustChooseAgain(line(1), state.posData!), false);
  });

  test('has to be chosen again when its size has sold out, also when a single one is left, or none', () => {
    const typed = line(2, { variant_ids: [21] });
    // The changes add up: first 21 sells out while 22 is left, then both are gone. The line keeps
    // 21 throughout.
    for (const id of [21, 22]) {
      state.posData!.variants.find(variant => variant.id === id)!.is_for_sale = 0;
      assert.equal(mustChooseAgain(typed, state.posData!), true);
    }
  });

  test('keeps its price until then', () => {
    // Variant 99 can't be found, so the expected price is the one the line carries.
    const [gone] = localPricingLines([line(2, { variant_ids: [99], unitPrice: 14_000 })]);
    assert.equal(gone!.unit_price, 14_000);
  });
});

/*
 * Checks which sizes of a dish can still be sold, when the dish as a whole is gone, and which
 * sizes supply its prices. Small builders make partial rows, and a table runs each case through
 * both sizesLeft and isDishGone, because the two answers can differ: sizes may be left while the
 * dish counts as gone. A second test covers the fallback order of pricedSizes.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Item, MultiMenu, Option, SalesType, Variant } from '../records';
import { type DishChoices, isDishGone, pricedSizes, type SaleTerms, sizesLeft } from './sizes';

type Choices = DishChoices<Option, Variant>;

const option = (id: number, more: Partial<Option> = {}) => ({ id, name: `${id}`, ...more }) as Option;
const variant = (id: number, more: Partial<Variant> = {}) => ({ id, name: `${id}`, ...more }) as Variant;
/**
 * Tracking is switched on here because a quantity counts only with it; a row without these fields
 * is in stock whatever its number.
 */
const stock = (stock_quantity: number) => ({ stock_tracking_enabled: 1, stock_quantity }) as const;
const off = { is_for_sale: 0 } as const;
/**
 * The listed item has id 1, the same as the dish built in the loop below, and allows just the one
 * option given.
 */
const lists = (id: number): SaleTerms => {
  const items = [{ kind: 'item', id: 1, all_choices: false, choices: [{ kind: 'option', id }] }] as MultiMenu['items'];
  return { menu: { multi_menu: { items } } as SalesType };
};

describe('a dish in sizes', () => {
  test('is sold in those that are left, and is gone with the last', () => {
    const [small, large] = [option(1), option(2)];
    // After the choices come the ids expected to be left, whether the dish is gone, the sale
    // terms, and fields laid over the dish itself. With the dish at stock 0, two options that
    // track nothing give [1, 2] and gone, while an option tracking 3 of its own keeps the dish on
    // sale.
    const cases: [what: string, Choices, left: number[], gone: boolean, SaleTerms?, Partial<Item>?][] = [
      ['no sizes', {}, [], false],
      ['no sizes, and no stock', {}, [], true, {}, stock(0)],
      ['no sizes, and sold below zero', {}, [], false, { belowZero: true }, stock(0)],
      ['extras are no sizes', { variants: [variant(5, { price_delta: 500 }), variant(6, off)] }, [], false],
      ['all of them', { options: [small, large] }, [1, 2], false],
      ['one only', { options: [small] }, [1], false],
      ['one is marked', { options: [option(1, off), large] }, [2], false],
      ['all are marked', { options: [option(1, off), option(2, { sale_quantity_limit: { remaining: 0 } })] }, [], true],
      ['one is in stock', { options: [option(1, stock(0)), option(2, stock(3))] }, [2], false, {}, stock(0)],
      ['none is in stock', { options: [option(1, stock(0)), option(2, stock(-1))] }, [], true, {}, stock(9)],
      ['none, and sold below zero', { options: [option(1, stock(0))] }, [1], false, { belowZero: true }],
      ['the dish has the stock', { options: [small, large] }, [1, 2], true, {}, stock(0)],
      ['the menu lists one', { options: [small, large] }, [2], false, lists(2)],
      ['the menu lists one that is marked', { options: [small, option(2, off)] }, [], true, lists(2)],
      ['a variant sets the price', { variants: [variant(5, { general_price: 0 }), variant(6)] }, [5], false],
      ['it is off', { variants: [variant(5, { general_price: 9, ...off }), variant(6)] }, [], true],
      ['an option is needed', { variants: [variant(5, { general_price: 9 })] }, [5], true, {}, needsOption],
    ];
    for (const [what, choices, left, gone, terms = {}, more] of cases) {
      const dish = { id: 1, ...more };
      // A size holds either an option or exactly one variant that sets the price, so this yields
      // one id for each size.
      const ids = sizesLeft(dish, choices, terms).map(size => (size.option ?? size.variants[0]!).id);
      assert.deepEqual([ids, isDishGone(dish, choices, terms)], [left, gone], what);
    }
  });

  test('shows the prices of what is left, or of all, but never one of its own', () => {
    // The dish's own entry has neither option nor variant and shows up as null.
    const prices = (choices: Choices) => pricedSizes({ id: 1 }, choices, {}).map(size => size.option?.id ?? null);
    assert.deepEqual(prices({}), [null]);
    assert.deepEqual(prices({ options: [option(1, off), option(2)] }), [2]);
    // With both switched off nothing is left, so the prices of all sizes are shown instead of the
    // dish's own.
    assert.deepEqual(prices({ options: [option(1, off), option(2, off)] }), [1, 2]);
  });
});

/**
 * Can stand below its use, since the test's callback reads it after the module has loaded.
 */
const needsOption: Partial<Item> = { option_selection_required: 1 };

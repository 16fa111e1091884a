/*
 * Checks the two halves of kitchen routing without a printer or server: which plan takes a line,
 * and how the lines taken are split into tickets. The first test runs a table of plan, line and
 * expected answer against a small category tree. The second sends one order through
 * `kitchenTickets` with different plans and compares short summaries.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Category, Order, PrintPlan } from '../../shared/records';
import { kitchenPrinterMatches, type RoutedLine } from './kitchen-route-rule';
import { kitchenTickets } from './kitchen-tickets';

/**
 * Without `more` the plan names no item, category or variant, so it takes every line.
 */
const plan = (more: Partial<PrintPlan>): PrintPlan => ({ id: 'p', name: 'Dapur', type: 'lan', ...more });

/** 7 lies in 5, which lies in 3; 8 and 9 lie in each other. */
const CATEGORIES = [
  { id: 7, parent_category_id: 5 },
  { id: 5, parent_category_id: 3 },
  { id: 3, parent_category_id: null },
  { id: 8, parent_category_id: 9 },
  { id: 9, parent_category_id: 8 },
] as Category[];

test('whether a kitchen plan takes a line', () => {
  // Category 7 matches a plan for 3 through the path 7, 5, 3. Category 8 leads to 9 and back to 8,
  // where the search must stop instead of running forever.
  const cases: [Partial<PrintPlan>, RoutedLine, boolean][] = [
    [{}, { item_id: 1 }, true],
    [{ item_ids: [1] }, { item_id: 1 }, true],
    [{ item_ids: [1] }, { item_id: 2 }, false],
    [{ category_ids: [3] }, { category_id: 7 }, true],
    [{ category_ids: [3] }, { category_id: 8 }, false],
    [{ category_ids: [12] }, { category_id: 12 }, true],
    [{ variant_ids: [12] }, { variant_ids: [11, 12] }, true],
    [{ variant_ids: [12] }, { variants: [{ variant_id: 0, id: 12 }] }, true],
    [{ variant_ids: [12] }, { variant_id: 12, variant_ids: null, variants: null } as never, true],
    // a combo without a category, and a dish
    [{ category_ids: [3] }, { combo_id: 1, category_id: null }, true],
    [{ category_ids: [3] }, { combo_id: 1, category_id: 8 }, false],
    [{ category_ids: [3] }, { item_id: 1, category_id: null }, false],
    [{ option_ids: [5] }, { combo_id: 1 }, false],
    // plans by option
    [{ option_ids: [], item_ids: [1] }, { item_id: 1 }, false],
    [{ option_ids: [5] }, { item_id: 1, option_id: 5 }, true],
    [{ option_ids: [5] }, { item_id: 1, option_id: 6 }, false],
    [{ option_ids: [5], item_ids: [9] }, { item_id: 9, option_id: null }, true],
  ];
  for (const [own, line, taken] of cases)
    assert.equal(kitchenPrinterMatches(plan(own), line, CATEGORIES), taken, JSON.stringify([own, line]));
});

test('the tickets to print again follow the plans; held items stay on hold', () => {
  const order = {
    status: 'open',
    lines: [{ id: 1 }, { id: 2 }, { id: 3, kitchen_hold: true }],
    cancellation: { changes: [{ line_id: 3 }] },
  } as Partial<Order> as Order;
  // Sums a ticket up as its segment and line ids, such as 'combined 1,2'.
  const segments = (own: Partial<PrintPlan>, of = order) =>
    kitchenTickets(of, [plan(own)], []).map(({ segment_key, line_ids }) => `${segment_key} ${line_ids}`);
  assert.deepEqual(segments({}), ['combined 1,2']);
  assert.deepEqual(segments({ print_separately: true }), ['line:1 1', 'line:2 2']);
  assert.deepEqual(segments({ print_separately: true, print_total_order: true }), [
    'total 1,2',
    'line:1 1',
    'line:2 2',
  ]);
  // A plan that matches nothing gives no ticket at all, not an empty one.
  assert.deepEqual(segments({ item_ids: [99] }), []);
  assert.deepEqual(segments({}, { ...order, status: 'cancelled' }), ['combined 3']);
});

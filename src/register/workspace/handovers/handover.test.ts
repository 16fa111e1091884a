/*
 * Checks the screen and paper versions of the same saved handover. The formatters are kept
 * trivial, `tr` returning its input and `idr` adding "Rp", so expected texts can be written out by
 * hand. The shared summary combines a tree deeper than the limit with one flat category row that
 * lacks most of its figures.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { CategoryStatsNode, HandoverRecord } from '../../../shared/records';
import { printLines } from './handover-lines';
import { render } from './handover-view';

const texts = { idr: (amount: number) => `Rp${amount}`, dateTime: String, tr: (text: string) => text, printedAt: 1 };
const HANDOVER: HandoverRecord = {
  id: 1,
  store_id: 1,
  start_time: 1,
  operator_name: 'All cashiers',
  money_divisor: 100,
};

/**
 * The fee of 150000 becomes Rp1500 under the divisor of 100, and this `skuName` counts as no
 * option, which gives the dash in that column.
 */
const tree = (name: string, below: CategoryStatsNode[] = []): CategoryStatsNode => ({
  name,
  instStatisticsVo: { itemList: [{ name: 'Teh', skuName: 'default_sku_name', count: 2, fee: 150_000 }] },
  childCategoryList: below,
});

describe('a saved handover', () => {
  // Built from the inside out: "Level 17" is wrapped first and "Level 0" last, so each name equals
  // its depth. "Level 16" is therefore the last one shown.
  const deep = Array.from({ length: 18 }, (_, depth) => `Level ${17 - depth}`).reduce<CategoryStatsNode[]>(
    (below, name) => [tree(name, below)],
    [],
  );
  const summary = { category_totals: deep, details: { categories: [{ name: 'Minuman <1>', amount: 5 }] } };

  test('shows its figures in rupiah, what is missing as a dash, and no deeper than it must', () => {
    // Whitespace is collapsed so that the patterns do not depend on the template's indentation.
    const shown = render(HANDOVER, summary, texts).replace(/\s+/g, ' ');
    assert.match(shown, />Teh<\/th> <td data-no-translate>—<\/td> <td>2<\/td> <td>—<\/td> <td>Rp1500</);
    assert.match(shown, /Minuman &lt;1&gt;/);
    assert.ok(shown.includes('Level 16') && !shown.includes('Level 17'));
    assert.doesNotMatch(shown, /Saved bookkeeping/);
  });

  test('prints the trees only with the items, and bookkeeping only where it was saved', () => {
    // Drops the nine header lines, leaving the chosen sections.
    const print = (...sections: string[]) => printLines(HANDOVER, summary, sections, texts).slice(9);
    assert.deepEqual(print('bookkeeping'), []);
    // The amount stays Rp5 although the divisor is 100, because flat rows are not divided.
    assert.deepEqual(print('categories'), [
      { rule: true },
      { text: 'Category sales', align: 'center', bold: true },
      'Minuman <1> × —',
      { left: 'Amount', right: 'Rp5' },
      { left: 'Discount', right: '—' },
    ]);
    assert.ok(print('categories', 'items').includes('Teh × 2'));
    assert.equal(
      printLines(HANDOVER, summary, [], { ...texts, tr: text => `[${text}]` })[4],
      '[Cashier]: [All cashiers]',
    );
  });
});

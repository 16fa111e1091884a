/*
 * Checks how single values become cell text, how `reportTable` turns a report into markup, and
 * which pages `pagesShown` lists. The table tests lay changes over one shared report and search
 * the markup by patterns.
 */
import assert from 'node:assert/strict';
import { describe, it } from 'node:test';
import { cellText, HANDOVER_TYPES, OPERATIONS_TYPES, SALES_TYPES } from './report-cells';
import { pagesShown } from './report-pager';
import type { ReportTable } from './report-reply';
import { reportTable } from './report-table';

const words = {
  idr: (value: unknown) => `Rp${value}`,
  number: (value: unknown) => String(value),
  // The mark shows which texts went through `label`: for the same value and type, the list of
  // types decides between 'paid' and 'paid!'.
  label: (text: string) => `${text}!`,
  timeZone: 'Asia/Jakarta',
};

describe('a cell of a report', () => {
  // 05:00 UTC is 12:00 in Jakarta, seven hours ahead, so a date read in another zone fails here.
  const noon = Date.UTC(2026, 2, 15, 5);
  const cases: [value: unknown, type: string, types: readonly string[], text: string][] = [
    [null, 'money', SALES_TYPES, '—'],
    ['', 'anything', SALES_TYPES, '—'],
    [0, 'money', SALES_TYPES, 'Rp0'],
    [12.5, 'percent', SALES_TYPES, '12.5%'],
    [noon, 'date', SALES_TYPES, '15-03-2026 12:00:00'],
    ['paid', 'enum', SALES_TYPES, 'paid'],
    ['paid', 'enum', OPERATIONS_TYPES, 'paid!'],
    [[noon, null], 'interval', HANDOVER_TYPES, '15-03-2026 12:00:00 – —'],
    ['2026-03-15', 'local-date', HANDOVER_TYPES, '15-03-2026'],
    ['<b>', 'constructor', HANDOVER_TYPES, '<b>'],
  ];
  for (const [value, type, types, text] of cases)
    it(`${type} ${JSON.stringify(value)} reads ${text}`, () => assert.equal(cellText(value, type, words, types), text));
});

describe('the table of a report', () => {
  // Page 2 with 20 rows a page starts at (2 - 1) * 20 + 1 = 21, the number its one row must carry.
  const report: ReportTable = {
    columns: [
      { key: 'name', label: 'Item', type: 'text' },
      { key: 'sales', label: 'Sales', type: 'money' },
    ],
    rows: [{ key: 'a', name: '<Tea>', sales: 5, category: 'Tea', children: [{ name: 'Green', sales: 2 }] }],
    totals: { sales: 9 },
    numbered: true,
    page: 2,
    pages: 2,
    page_size: 20,
    total_rows: 21,
    sort: 'sales',
    direction: 'desc',
    warnings: [],
    notes: [],
  };
  const draw = (open: string[], changes: Partial<ReportTable> = {}) =>
    reportTable(
      { ...report, ...changes },
      {
        label: text => text,
        cell: ({ key }, row) => String(row[key]),
        // The first column is asked for a total though `totals` has no `name`; its undefined value
        // becomes the caption.
        total: (_, value) => (value === undefined ? 'Total' : String(value)),
        numbered: true,
        open: new Set(open),
      },
    );

  it('numbers its rows over all pages, but not those below them', () => {
    const markup = draw(['a']);
    // In order: the totals row, the report's row and its open child. The unnumbered two keep an
    // empty cell so that the columns line up.
    assert.deepEqual(
      [...markup.matchAll(/<td class="row-number">(.*?)<\/td>/g)].map(match => match[1]),
      ['', '21', ''],
    );
    assert.match(markup, /&lt;Tea&gt;/);
    assert.match(markup, /Sales ↓/);
    assert.doesNotMatch(draw([]), /Green/);
  });

  it('has no totals without rows', () => {
    assert.match(draw([]), /data-report-totals/);
    // `totals` still holds 9 here: the lack of rows alone takes the totals row away.
    const empty = draw([], { rows: [] });
    assert.match(empty, /colspan="3"><p class="empty">No records in this range\./);
    assert.doesNotMatch(empty, /data-report-totals/);
  });
});

it('leads to the pages around the one on show', () => {
  // A null is a gap: between 1 and 4 it stands for pages 2 and 3.
  assert.deepEqual(pagesShown(5, 9), [1, null, 4, 5, 6, null, 9]);
  assert.deepEqual(pagesShown(1, 9), [1, 2, null, 9]);
  assert.deepEqual(pagesShown(1, 1), [1]);
});

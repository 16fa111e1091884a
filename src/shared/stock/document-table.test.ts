/*
 * Checks the status column's markup for posted, withdrawn and draft rows, where a withdrawal
 * outweighs either status beside it.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { documentColumns, type ListedDocument } from './document-table';

test('only what still counts is painted as posted', () => {
  // String stands in for the translator and formatters, so the expected labels are plain English.
  const texts = { tr: String, number: String, stockNumber: String, idr: String, dateTime: String };
  const columns = documentColumns(
    { ...texts, languageText: ({ en }) => en! },
    { number: String, type: String, isWarned: () => false, way: null, supplier: String },
  );
  const cases: [Partial<ListedDocument>, string][] = [
    [{ status: 'posted' }, '<span class="badge posted">Finish</span>'],
    [{ status: 'posted', withdrawn_time: 1000 }, '<span class="badge ">Withdrawn</span>'],
    [{ status: 'cancelled', withdrawn_time: 1000 }, '<span class="badge ">Withdrawn</span>'],
    [{ status: 'draft' }, '<span class="badge ">Draft</span>'],
  ];
  // Status is the last column. The space in "badge " remains when no class follows.
  for (const [row, badge] of cases) assert.equal(columns.at(-1)!.cell(row as ListedDocument), badge);
});

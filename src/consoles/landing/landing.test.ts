/*
 * Checks the chart and breakdown markup by picking labels, heights and titles out of the text.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { breakdownMarkup, chartMarkup } from './landing-markup';

test('the chart of page views labels at most seven columns and hides no view', () => {
  const points = (...views: number[]) => views.map((count, index) => ({ time: index * 3_600_000, views: count }));
  // Gives the positions, counted from 1, of the columns whose label has text.
  const labels = (length: number) =>
    [...chartMarkup(points(...Array(length).fill(1)), '24h').matchAll(/<small>(.*?)<\/small>/g)]
      .flatMap(([, text], index) => (text ? index + 1 : []))
      .join();
  assert.deepEqual([24, 8].map(labels), ['1,5,9,13,17,21', '1,3,5,7']);
  const heights = [...chartMarkup(points(0, 1, 1000), '30d').matchAll(/height:(\d+)px/g)].map(([, height]) => height);
  assert.deepEqual(heights, ['1', '3', '130']);
  // Time 0 is 07:00 in Jakarta, so the day is still 1 January.
  assert.match(chartMarkup(points(0), '30d'), /title="01 Jan · 0 views"><b><\/b>/);
  assert.match(breakdownMarkup([]), /No page views in this period\./);
});

/*
 * Runs formatTime over a table of values, zones and expected texts, including values that name no
 * time and a zone that doesn't exist.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { formatTime, type TimeValue } from './wall-clock';

test('times show as the clock of their zone', () => {
  // Pontianak in 1985 lies before the fixed hours begin, so the platform's formatter answers with
  // UTC+8, not the table's 7.
  const cases: [TimeValue, string | undefined, string][] = [
    [0, 'Asia/Jakarta', '01-01-1970 07:00:00'],
    [0, '', '01-01-1970 07:00:00'],
    [' 1700000000000 ', 'Asia/Jayapura', '15-11-2023 07:13:20'],
    [1_700_000_000_000, 'Asia/Makassar', '15-11-2023 06:13:20'],
    [1_700_000_000_000, 'Asia/Singapore', '15-11-2023 06:13:20'],
    [500_000_000_000, 'Asia/Pontianak', '05-11-1985 08:53:20'],
    ['2023-11-14T17:00:00Z', undefined, '15-11-2023 00:00:00'],
    [null, undefined, '—'],
    ['  ', undefined, '—'],
    ['soon', undefined, '—'],
  ];
  for (const [value, zone, text] of cases) assert.equal(formatTime(value, zone), text);
  assert.throws(() => formatTime(0, 'Asia/Nowhere'));
});

/*
 * Pins down the day keys that the calendar works with, from reading and moving them to laying out
 * a month and choosing a range. The cases gather at the borders: leap days, short months and both
 * ends of the years 1 to 9999. Whatever falls outside comes back as null, an empty list or an
 * empty text, and nothing throws.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { addDays, dateKey, dateLabel, monthGrid, parseDate, selectRange, shiftMonth } from './calendar-days';

describe('calendar days', () => {
  test('only real days of the years 1 to 9999 are keys', () => {
    for (const key of ['2024-02-29', '0001-01-01', '9999-12-31']) assert.equal(dateKey(parseDate(key)!), key);
    // 2023-02-29 has the right form and fails only because the parsed date no longer begins with
    // the key.
    const others = ['2023-02-29', '2024-04-31', '2024-13-01', '0000-01-01', '2024-1-5', '2024-01-05T00:00', '', null];
    for (const key of others) assert.equal(parseDate(key), null, String(key));
  });

  test('days and months move over every border, and stop at the end of time', () => {
    assert.equal(addDays('2024-02-28', 2), '2024-03-01');
    assert.equal(addDays('0001-01-01', -1), null);
    assert.equal(addDays('2024-01-01', 0.5), null);
    // A day that the target month lacks becomes its last: 31 January plus 1 gives min(31, 29), so
    // 29 February.
    const months: [key: string, amount: number, result: string | null][] = [
      ['2024-01-31', 1, '2024-02-29'],
      ['2024-03-31', -1, '2024-02-29'],
      ['2024-02-29', -12, '2023-02-28'],
      ['2024-11-30', 3, '2025-02-28'],
      ['9999-12-15', 1, null],
      ['0001-01-15', -1, null],
      ['2024-01-15', 1.5, null],
    ];
    for (const [key, amount, result] of months) assert.equal(shiftMonth(key, amount), result, `${key} ${amount}`);
  });

  test('a month stands in six weeks from Monday', () => {
    const september = monthGrid('2024-09-17');
    // 1 September 2024 is a Sunday, six days after its Monday, so the grid starts on 26 August.
    assert.deepEqual([september.length, september[0], september.at(-1)], [42, '2024-08-26', '2024-10-06']);
    assert.equal(monthGrid('9999-12-01').at(-1), null);
    assert.deepEqual(monthGrid('September'), []);
  });

  test('days are written for people', () => {
    assert.equal(dateLabel('2024-10-12', 'id-ID'), '12 Okt 2024');
    assert.equal(dateLabel('all'), '');
  });

  test('a range is chosen by presses in either order', () => {
    assert.deepEqual(selectRange('2024-10-10', null, '2024-10-05'), { start: '2024-10-05', end: '2024-10-10' });
    assert.deepEqual(selectRange('2024-10-10', null, '2024-10-10'), { start: '2024-10-10', end: '2024-10-10' });
    assert.deepEqual(selectRange('2024-10-05', '2024-10-10', '2024-10-07'), { start: '2024-10-07', end: null });
    // An unreadable press leaves the half-chosen range as it was.
    assert.deepEqual(selectRange('2024-10-05', null, 'x'), { start: '2024-10-05', end: null });
  });
});

/*
 * Checks the way from a time to the text of an input and back, in several zones, and the summaries
 * and choices of time zones.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { epochFromStoreDateTime, localDateTimeInput, storeDateTime, storeDateTimeInput } from './store-time';
import { timeZoneChoices, timeZoneSummary } from './time-zones';

const EVENING = Date.UTC(2023, 10, 14, 22, 13, 20);

test('date-time inputs hold the wall clock of the outlet and lead back to the same minute', () => {
  // Without a zone the outlet's counts: 22:13 in UTC is 05:13 on the next day at UTC+7.
  assert.equal(storeDateTimeInput(EVENING), '2023-11-15T05:13');
  for (const zone of ['Asia/Jakarta', 'Asia/Kathmandu', 'America/New_York', '']) {
    // The input holds no seconds, so the 20 of the evening are lost on the way.
    const minute = EVENING - 20_000;
    assert.equal(epochFromStoreDateTime(storeDateTimeInput(EVENING, zone), zone), minute, zone);
  }
  // The clocks of New York went from 2:00 to 3:00 that night.
  const afterChange = Date.UTC(2024, 2, 10, 7, 30);
  // 03:30 is already summer time, UTC-4, and 01:30 still UTC-5, so two hours on the clock are one
  // hour apart.
  assert.equal(epochFromStoreDateTime('2024-03-10T03:30', 'America/New_York'), afterChange);
  assert.equal(epochFromStoreDateTime('2024-03-10T01:30', 'America/New_York'), afterChange - 3_600_000);
});

test('no time stays no time', () => {
  for (const nothing of ['', null, undefined]) {
    assert.equal(epochFromStoreDateTime(nothing), null);
    // Joined together, the three texts are empty only if each of them is.
    assert.equal(storeDateTimeInput(nothing) + localDateTimeInput(nothing) + storeDateTime(nothing), '');
  }
  assert.equal(epochFromStoreDateTime('tomorrow'), null);
});

test('a time zone is summed up by its clock, Indonesian ones by name too', () => {
  assert.equal(timeZoneSummary('Asia/Makassar', EVENING), 'WITA · UTC+8 · 15-11-2023 06:13:20');
  assert.equal(timeZoneSummary('Asia/Tokyo', EVENING), '15-11-2023 07:13:20');
  assert.equal(timeZoneSummary('Asia/Nowhere', EVENING), 'Choose a valid time zone.');
  // Jakarta is named by hand and may come from the platform too, yet must appear once.
  assert.equal(timeZoneChoices().filter(zone => zone === 'Asia/Jakarta').length, 1);
});

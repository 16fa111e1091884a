/*
 * Runs the date hint on a small page whose browser seems to write the month first, and reads the
 * words from the field's parent.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { tellDaysInWords } from './day-in-words';

usePage('<span class="field"><input type="datetime-local"></span>');

test('a browser that writes the month first also tells a date in words', t => {
  // This has to come before tellDaysInWords(), which reads the order once and adds no listeners
  // otherwise.
  t.mock.method(Intl.DateTimeFormat.prototype, 'formatToParts', () => [{ type: 'month', value: '8' }]);
  tellDaysInWords();
  const field = document.querySelector('input')!;
  const told = ['2027-08-01T19:00', ''].map(value => {
    field.value = value;
    // Setting a value from a script fires no event of its own.
    field.dispatchEvent(new Event('input', { bubbles: true }));
    return field.parentElement!.dataset['day'];
  });
  // Emptying the field must remove the old day.
  assert.deepEqual(told, ['1 Aug', undefined]);
});

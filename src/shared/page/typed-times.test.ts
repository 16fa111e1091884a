/*
 * Plays a browser that makes its own time of the first digits, then checks what the field holds
 * after the fourth key. Cases share two fields and one set of listeners.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { takeTypedTimes } from './typed-times';

usePage('<input type="time"><input type="datetime-local">');

test('an evening hour that is typed as four digits is the one that was typed, also where clocks have AM and PM', () => {
  takeTypedTimes();
  const [time, moment] = document.querySelectorAll('input');
  // What the browser makes of the first three digits, or of the whole text.
  const cases: [field: HTMLInputElement, made: string, keys: string, value: string, former?: string][] = [
    [time!, '02:03', '20:30', '20:30'],
    [time!, '', '2200', '22:00'],
    [time!, '14:03', '2030', '20:30'],
    [time!, '12:00', '0000', '00:00'],
    [time!, '20:00', '0800', '20:00'],
    // Minutes that are typed twice.
    [time!, '10:20', '2015', '10:20'],
    [moment!, '2027-01-02T02:00', '2000', '2027-01-02T20:00'],
    [moment!, '0202-01-02T09:15', '2027', '0202-01-02T09:15'],
    [moment!, '0202-01-02T14:02', '2027', '0202-01-02T14:02', '2026-01-02T14:02'],
    [moment!, '2026-01-22T10:00', '2211', '2026-01-22T10:00'],
  ];
  for (const [field, made, keys, value, former = ''] of cases) {
    // Forgets the digits of the case before.
    field.dispatchEvent(new Event('focusin', { bubbles: true }));
    field.value = former;
    for (const key of keys) {
      field.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
      // The first keydown has to see the former value, as the time before the digits is noted
      // then. For 2030, the 14:03 set here reads as 2 and 03, the first three digits, so it
      // becomes 20:30.
      if (key === keys[0] && field.value === former) field.value = made;
    }
    assert.equal(field.value, value, keys);
  }
});

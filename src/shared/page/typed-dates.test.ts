/*
 * Sends made-up key, pointer, focus and change events to a month field and notes which changes get
 * through to it. The steps of the first test build on each other, since typing, press and waiting
 * field are remembered between events. The second test needs the page and the listeners that the
 * first one set up.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { awaitTypedDates } from './typed-dates';

usePage('<input type="month"><button></button>');

test('a month that is typed is told of once, with its year', t => {
  t.mock.timers.enable({ apis: ['setTimeout'] });
  awaitTypedDates();
  const field = document.querySelector('input')!;
  const told: string[] = [];
  // A change that is held back is stopped at the document, before it comes down to this listener.
  field.addEventListener('change', () => told.push(field.value));
  const write = (value: string) => {
    field.value = value;
    field.dispatchEvent(new Event('change', { bubbles: true }));
  };
  const press = (key: string, value?: string) => {
    field.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
    if (value) write(value);
  };

  // 900 and 900 ms are more than the pause of 1200, but each key starts it again, so only the last
  // tick ends it.
  press('d', '2027-12');
  t.mock.timers.tick(900);
  press('2');
  t.mock.timers.tick(900);
  press('6', '2026-12');
  assert.equal(told.length, 0);
  t.mock.timers.tick(1300);
  assert.deepEqual(told.splice(0), ['2026-12']);

  press('n', '2026-11');
  press('Enter');
  press('o', '2026-10');
  // Leaving the field tells at once and clears the timer; the long tick shows that nothing is told
  // twice.
  field.dispatchEvent(new Event('focusout', { bubbles: true }));
  t.mock.timers.tick(2000);
  assert.deepEqual(told.splice(0), ['2026-11', '2026-10']);

  // A press on the field itself ends typing, so the next change isn't held.
  field.dispatchEvent(new Event('pointerdown', { bubbles: true }));
  write('2026-09');
  assert.deepEqual(told.splice(0), ['2026-09']);

  const button = document.querySelector('button')!;
  button.addEventListener('click', () => told.push('pressed'));
  press('a', '2026-08');
  // While the button is pressed, focusout leaves the month waiting; the click brings it, ahead of
  // the button's own listener.
  for (const type of ['pointerdown', 'focusout', 'pointerup'])
    (type === 'focusout' ? field : button).dispatchEvent(new Event(type, { bubbles: true }));
  assert.equal(told.length, 0, 'nothing is drawn under the press');
  button.click();
  assert.deepEqual(told.splice(0), ['2026-08', 'pressed']);

  button.dispatchEvent(new Event('pointerdown', { bubbles: true }));
  write('2026-07');
  button.dispatchEvent(new Event('pointerup', { bubbles: true }));
  assert.equal(told.length, 0, 'Safari tells of it no sooner');
  button.click();
  assert.deepEqual(told.splice(0), ['2026-07', 'pressed']);

  // The page may never hear that a finger was lifted, such as where the browser's own menu opened under it.
  button.dispatchEvent(new Event('pointerdown', { bubbles: true }));
  // Without a pointerup the button still counts as pressed, and the pause alone has to tell.
  press('j', '2026-06');
  t.mock.timers.tick(1300);
  assert.deepEqual(told, ['2026-06']);
});

test('a browser without a field for months takes a month as people write it', () => {
  const field = document.querySelector('input')!;
  // Hides the type only from scripts: the attribute still says month, so selectors match.
  Object.defineProperty(field, 'type', { value: 'text' });
  // A page can have set it since it was drawn.
  field.defaultValue = '2025-01';
  field.value = '2027-01';
  // Notes 2027-01 as the month to fall back on, which is what 13/2026 gives below.
  field.dispatchEvent(new Event('focusin', { bubbles: true }));
  const written = (text: string) => {
    field.value = text;
    field.dispatchEvent(new Event('change', { bubbles: true }));
    return field.value;
  };
  const months = {
    '13/2026': '2027-01',
    '2026-12': '2026-12',
    ' 11/2026': '2026-11',
    '9-2026': '2026-09',
    '2026.8': '2026-08',
    '07/26': '2026-07',
    'Dec 2026': '2026-12',
    'Mei 2026': '2026-05',
    'october, 26': '2026-10',
    '2026年4月': '2026-04',
    // Neither a day nor half a month is guessed at.
    '01/12/2026': '2026-04',
    '2026-12-01': '2026-04',
    '26/12': '2026-04',
    December: '2026-04',
    'last month': '2026-04',
    '': '',
  };
  // Order matters: a text that can't be read gives the month read before it, so five in a row stay
  // at 2026-04.
  for (const [text, month] of Object.entries(months)) assert.equal(written(text), month, text);
});

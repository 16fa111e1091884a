/*
 * Checks the rule for date ranges on pairs of texts first, then the guard on a page whose form
 * starts one day over the limit.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { exceeds, messages, valid } from '../../shared/time/date-range-limit';
import { install } from './date-range-guard';

test('a range covers both its ends and at most 60 days', () => {
  // January's 31 days and February's 29 make exactly 60, so 1 March is one too many. With times,
  // 07:59 on the last morning still fits and 08:00 doesn't. A range that is reversed, empty or not
  // a real date is neither valid nor too long.
  const cases: [from: string, to: string, valid: boolean, exceeds: boolean][] = [
    ['2024-01-01', '2024-02-29', true, false],
    ['2024-01-01', '2024-03-01', false, true],
    ['2024-01-01T08:00', '2024-03-01T07:59', true, false],
    ['2024-01-01T08:00', '2024-03-01T08:00', false, true],
    ['2024-02-01', '2024-01-01', false, false],
    ['2023-02-29', '2024-02-29', false, false],
    ['2024-01-01', '2024-06-01T24:00', false, false],
    ['', '', false, false],
  ];
  for (const [from, to, isValid, isTooLong] of cases) {
    assert.deepEqual([valid(from, to), exceeds(from, to)], [isValid, isTooLong], `${from} to ${to}`);
  }
});

describe('a filter form', () => {
  usePage('<form><input name="from" value="2024-01-01"><input name="to" value="2024-03-01"></form>');

  test('is held back while its range is too long', () => {
    install(document);
    const form = document.querySelector('form')!;
    const error = () => form.querySelector('[data-filter-range-error]')?.textContent;
    let submitted = 0;
    // The guard captures at the document, so a submit that it stops never reaches this counter.
    form.addEventListener('submit', () => submitted++);
    const submit = () => form.dispatchEvent(new Event('submit', { bubbles: true, cancelable: true }));

    assert.equal(submit(), false);
    submit();
    // Two refused submits share one message: two inputs and one paragraph make 3 children.
    assert.deepEqual([submitted, error(), form.childElementCount], [0, messages['en'], 3]);

    const to = form.querySelector<HTMLInputElement>('[name=to]')!;
    to.value = '2024-02-29';
    // Setting a value from a script fires no event, so the test sends the one that clears the
    // message.
    to.dispatchEvent(new Event('input', { bubbles: true }));
    assert.equal(error(), undefined);
    submit();
    assert.equal(submitted, 1);
  });
});

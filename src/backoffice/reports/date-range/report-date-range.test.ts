/*
 * Checks the date range in two halves: the model's functions by their results alone, and the
 * mounted button through clicks and keys on a page. In the second half `mountForms` draws fresh
 * forms and collects in `sent` what each submit holds, so most tests compare that list. The clock
 * is fixed by `NOW`, which decides which days can still be chosen.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, it } from 'node:test';
import { usePage } from '../../../../tools/testing/page-globals';
import { draw, html } from '../../../shared/page/html';
import { mount } from './report-date-range';
import { openedModel, preset, rangeLabel, today, validTime, values } from './report-date-range-model';

/**
 * Months count from zero, so this is 20 December 2026, 04:00 UTC, or 11:00 in Jakarta.
 */
const NOW = Date.UTC(2026, 11, 20, 4);

describe('a report range', () => {
  it('has presets that end today, in weeks from Sunday', () => {
    const starts = ['week', 'seven', 'month', 'thirty', 'sixty'].map(key => preset(key, '2026-10-20')?.start);
    assert.deepEqual(starts, ['2026-10-18', '2026-10-14', '2026-10-01', '2026-09-21', '2026-08-22']);
    // On a Sunday the week has only just begun, so it starts today.
    assert.equal(preset('week', '2026-10-18')?.start, '2026-10-18');
    // Every object inherits a `constructor`, so a plain lookup would find something; only own keys
    // count as presets.
    assert.equal(preset('constructor', '2026-10-20'), null);
  });

  it('takes the day from the clock of the outlet', () => {
    // 23:30 UTC is already 06:30 of the next day in Jakarta.
    assert.equal(today('Asia/Jakarta', Date.UTC(2026, 9, 20, 23, 30)), '2026-10-21');
  });

  it('is read as people write dates', () => {
    assert.equal(rangeLabel('2026-10-01', '2026-10-07', false), '01-10-2026  ~  07-10-2026');
    // A side without a time reads as 00:00, and one that isn't a date as a dash.
    assert.equal(rangeLabel('2026-10-01', 'soon', true), '01-10-2026 00:00  ~  —');
  });

  // Both ends count: 1 October to 29 November is 31 + 29 = 60 days, the most allowed, and one more
  // day is refused. Times matter within a single day, and an hour of one digit is no valid time.
  const cases: [from: string, to: string, isRange: boolean][] = [
    ['2026-10-01', '2026-11-29', true],
    ['2026-10-01', '2026-11-30', false],
    ['2026-10-01T18:00', '2026-10-01T09:00', false],
    ['2026-10-01T9:05', '2026-10-02T10:00', false],
    ['2026-10-01', '2026-12-21', false],
  ];
  for (const [from, to, isRange] of cases)
    it(`${from} to ${to} is ${isRange ? 'asked for' : 'refused'}`, () => {
      const timed = from.includes('T');
      const model = openedModel({ from, to }, { today: '2026-12-20', language: 'en', timed, allowFuture: false });
      assert.deepEqual(values(model), isRange ? { from, to } : null);
    });

  it('has times of two digits each', () => {
    assert.deepEqual(['09:05', '9:05', '24:00', '12:60'].map(validTime), [true, false, false, false]);
  });
});

describe('the range button', () => {
  usePage('<main></main>');
  const $ = <Found extends HTMLElement>(selector: string) => document.querySelector<Found>(selector)!;
  // A day may be drawn in both months, but it is enabled only in its own.
  const day = (key: string) => $<HTMLButtonElement>(`[data-range-day="${key}"]:not(:disabled)`);
  const press = (element: HTMLElement, key: string) =>
    element.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
  let sent: string[] = [];

  const mountForms = (type: string, from: string, to: string, forms = 1, closing = '') => {
    const form = html`<form><label>From <input type="${type}" name="from" value="${from}"></label> <label>To <input type="${type}" name="to" value="${to}"></label></form>`;
    draw($('main'), Array(forms).fill(form).join('') as typeof form);
    sent = [];
    // Assigned as a property, so mounting again replaces the handler instead of recording each
    // submit twice.
    $('main').onsubmit = event => {
      event.preventDefault();
      const data = new FormData(event.target as HTMLFormElement);
      sent.push(`${data.get('from')} ${data.get('to')}`);
    };
    mount($('main'), { now: () => NOW, language: 'en', closing });
    // Mounted twice on purpose: the second call must not add another button, which the first test
    // counts.
    mount($('main'), { now: () => NOW, language: 'en', closing });
  };
  beforeEach(() => mountForms('date', '2026-12-01', '2026-12-05'));

  it('sends the form with the second day, whichever comes first', () => {
    assert.equal(document.querySelectorAll('.range-trigger').length, 1);
    $('.range-trigger').click();
    day('2026-12-10').click();
    // The form already had a range, so this click starts a new one and nothing is sent before the
    // second.
    assert.deepEqual(sent, []);
    day('2026-12-08').click();
    assert.deepEqual(sent, ['2026-12-08 2026-12-10']);
    assert.equal($('.range-panel').hidden, true);
    assert.match($('.range-trigger').textContent!, /08-12-2026 {2}~ {2}10-12-2026/);
  });

  it('stays open on a range that is too long', () => {
    // 96 days, where 60 are allowed.
    mountForms('date', '2026-09-01', '2026-12-05');
    $('.range-trigger').click();
    $('[data-range-apply]').click();
    assert.deepEqual(sent, []);
    assert.match($('.range-error').textContent!, /60 days or less/);
  });

  it('moves by keys, but not past today', () => {
    $('.range-trigger').click();
    press(day('2026-12-01'), 'ArrowLeft');
    assert.equal((document.activeElement as HTMLElement).dataset['rangeDay'], '2026-11-30');
    // A month on would be 30 December, after today, so the focus stays.
    press(day('2026-11-30'), 'PageDown');
    assert.equal((document.activeElement as HTMLElement).dataset['rangeDay'], '2026-11-30');
    press(document.activeElement as HTMLElement, 'Escape');
    assert.equal(document.activeElement, $('.range-trigger'));
  });

  it('sets whole days with a preset, whatever times were typed', () => {
    mountForms('datetime-local', '2026-12-01T08:00', '2026-12-05T09:30');
    $('.range-trigger').click();
    $('[data-range-preset="seven"]').click();
    // Seven days with today as the last: 20 - 6 = 14. The typed 08:00 and 09:30 give way to the
    // whole day.
    assert.deepEqual(sent, ['2026-12-14T00:00 2026-12-20T23:59']);
  });

  // With closing at 02:00, a day runs from 02:00 to 01:59 of the next date. Each date is clicked
  // twice, as start and as end. The second round checks that the end sent by the first isn't taken
  // for a day of its own.
  it('takes days until the outlet closes after midnight', () => {
    mountForms('datetime-local', '2026-12-20T02:00', '2026-12-20T23:59', 1, '02:00');
    for (const date of ['2026-12-08', '2026-12-09']) {
      $('.range-trigger').click();
      day(date).click();
      day(date).click();
    }
    assert.deepEqual(sent, ['2026-12-08T02:00 2026-12-09T01:59', '2026-12-09T02:00 2026-12-10T01:59']);
  });

  // A typed 12:00 stays when another day is chosen, and 01:59 still falls on the date after it. An
  // end of 18:00 is later than the start, so it belongs to the chosen day itself.
  it('takes hours of a day that ended after midnight, and then the same of another day', () => {
    mountForms('datetime-local', '2026-12-08T02:00', '2026-12-09T01:59', 1, '02:00');
    const type = (end: string, time: string) => {
      $('.range-trigger').click();
      const field = $<HTMLInputElement>(`[data-range-time="${end}"]`);
      field.value = time;
      field.dispatchEvent(new Event('input', { bubbles: true }));
      $('[data-range-apply]').click();
    };
    type('From', '12:00');
    $('.range-trigger').click();
    for (const _ of [1, 2]) day('2026-12-07').click();
    type('To', '18:00');
    assert.deepEqual(sent, [
      '2026-12-08T12:00 2026-12-09T01:59',
      '2026-12-07T12:00 2026-12-08T01:59',
      '2026-12-07T12:00 2026-12-07T18:00',
    ]);
  });

  // 10:00 to 14:00 is not the whole day until closing, so these hours go along to the new day.
  it('keeps the hours that somebody looks at', () => {
    mountForms('datetime-local', '2026-12-20T10:00', '2026-12-20T14:00', 1, '02:00');
    $('.range-trigger').click();
    for (const _ of [1, 2]) day('2026-12-08').click();
    assert.deepEqual(sent, ['2026-12-08T10:00 2026-12-08T14:00']);
  });

  // At 11:00 an outlet that closes at 11:59 is still in the day that began on the 19th, so that is
  // the last one for plain dates. Fields with times go by the calendar and offer the 20th.
  it('has the day that runs until the outlet closes as today, unless it asks for times', () => {
    const lastDay = () => [...document.querySelectorAll<HTMLElement>('[data-range-day]:not(:disabled)')].pop();
    for (const [type, today] of [
      ['date', '2026-12-19'],
      ['datetime-local', '2026-12-20'],
    ] as const) {
      mountForms(type, '2026-12-01', '2026-12-05', 1, '11:59');
      $('.range-trigger').click();
      assert.equal(lastDay()?.dataset['rangeDay'], today);
    }
  });

  it('has one open panel, and takes it away with the form', async () => {
    mountForms('date', '2026-12-01', '2026-12-05', 2);
    const [first, second] = document.querySelectorAll<HTMLElement>('.range-trigger');
    first!.click();
    second!.click();
    assert.equal(first!.getAttribute('aria-expanded'), 'false');
    draw($('main'), html``);
    // The panel isn't removed within the call that redraws the page, so the test lets pending work
    // run first.
    await new Promise(done => setTimeout(done));
    assert.equal(document.querySelectorAll('.range-panel').length, 0);
  });
});

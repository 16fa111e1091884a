/*
 * Tests the calendar dialog through the page, as a person would use it: clicks and keys go in, and
 * focus, error text, attributes and the values given to `onSelect` are checked. Some checks call
 * `render` directly and read its markup. The dialog opens on a fixed today, so the expected dates
 * do not depend on the clock, and it is closed after each test because the tests share one page.
 */
import assert from 'node:assert/strict';
import { afterEach, describe, test } from 'node:test';
import { MAIN_PAGE } from '../../../../tools/testing/main-page';
import { usePage } from '../../../../tools/testing/page-globals';
import { closeModal, modal } from '../../../shell/dialogs/dialogs';
import { $, $$ } from '../../../shell/dom';
import { render } from './calendar-body';
import { type DayOptions, open, openRange, type RangeOptions } from './order-calendar';

/**
 * A timer runs after the promise callbacks that are already waiting, so the dialog has handled the
 * answer of `onSelect` by then.
 */
const settle = () => new Promise(done => setTimeout(done));
/**
 * Finds a button by its whole visible text, so names must match in the language on show.
 */
const button = (name: string) =>
  $$<HTMLButtonElement>('#modal-root button').find(({ textContent }) => textContent?.trim() === name)!;
const day = (key: string) => $<HTMLButtonElement>(`[data-calendar="day"][value="${key}"]`)!;
/**
 * Day buttons carry their key as value, so this tells which day has the focus.
 */
const focused = () => (document.activeElement as HTMLButtonElement).value;
const error = () => $('.calendar [role="alert"]')?.textContent ?? '';

describe('the calendar dialog', () => {
  usePage(`${MAIN_PAGE}<button id="cashier-order-date"></button>`);
  afterEach(() => closeModal());

  const dialog = { today: '2024-10-12', modal, closeModal };
  const openDay = (more: Partial<DayOptions> = {}) => open({ ...dialog, onSelect: () => {}, ...more });
  const openDays = (more: Partial<RangeOptions> = {}) => openRange({ ...dialog, onSelect: () => {}, ...more });

  test('picks a day once the choice has been carried out, and shows why it could not be', async () => {
    const trigger = $('#cashier-order-date')!;
    const chosen: string[] = [];
    // Each call of `onSelect` puts its own promise's ending in here: with an error it fails,
    // without one it succeeds. The test thereby decides how long the dialog stays busy.
    let answer = (_failure?: Error) => {};
    openDay({
      selectedDate: '2024-09-30',
      trigger,
      onSelect(key) {
        chosen.push(key);
        return new Promise<void>((done, fail) => (answer = failure => (failure ? fail(failure) : done())));
      },
    });
    assert.equal(trigger.getAttribute('aria-expanded'), 'true');
    assert.equal(focused(), '2024-09-30');
    day('2024-10-01').click();
    // The first choice is still pending, so this second press must not reach `onSelect`.
    day('2024-10-02').click();
    assert.deepEqual(chosen, ['2024-10-01']);
    assert.ok(day('2024-10-02').disabled && !button('Close').disabled);
    answer(new Error('Outlet changed.'));
    await settle();
    assert.equal(error(), 'Outlet changed.');
    // The failure has ended the busy state, so another choice can be made in the same dialog.
    button('All dates').click();
    answer();
    await settle();
    assert.deepEqual([chosen.at(-1), $('.modal')], ['all', null]);
    // Closing must also reset the trigger and give the focus back to it.
    assert.deepEqual([trigger.getAttribute('aria-expanded'), document.activeElement], ['false', trigger]);
  });

  test('turns to other months and years, and ends where the calendar ends', () => {
    // 'latest' is not a day; the dialog is expected to treat it as all dates and open on today's
    // month.
    openDay({ selectedDate: 'latest' });
    assert.match($('.calendar-selection')!.textContent, /All dates/);
    $('[data-calendar="months"]')!.click();
    $('[data-calendar="years"]')!.click();
    $('[data-calendar="previous"]')!.click();
    // From 2024 the page first shows 2019 – 2030, and one step back is twelve years.
    assert.match($('.calendar-heading')!.textContent, /2007 – 2018/);
    button('2016').click();
    button('Feb').click();
    assert.equal(focused(), '2016-02-01');
    assert.ok(day('2016-02-29'));
    const last = render({ viewDate: '9999-12-01' });
    assert.match(last, /aria-label="Next month"\s+disabled/);
    assert.doesNotMatch(last, /aria-label="Previous month"\s+disabled/);
  });

  test('keys move the day, and stay in the dialog', () => {
    let heard = 0;
    // Stays at 0 only if the dialog keeps its key presses from reaching the document.
    document.addEventListener('keydown', () => heard++, { once: true });
    const press = (key: string, shiftKey = false) =>
      document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key, shiftKey, bubbles: true }));
    openDay({ selectedDate: '2024-10-13' });
    // Each move starts where the one before ended, so their order matters. 13 October 2024 is a
    // Sunday, the last day of its week, so Home leads to Monday the 7th and End back again. PageUp
    // with Shift goes back a year.
    const moves: [key: string, shift: boolean, day: string][] = [
      ['Home', false, '2024-10-07'],
      ['End', false, '2024-10-13'],
      ['ArrowDown', false, '2024-10-20'],
      ['PageUp', true, '2023-10-20'],
      ['ArrowLeft', false, '2023-10-19'],
    ];
    for (const [key, shift, expected] of moves) {
      press(key, shift);
      assert.equal(focused(), expected, key);
    }
    // Close is the last stop in the dialog and `.modal-close` the first, so Tab and Shift+Tab must
    // wrap around between them.
    button('Close').focus();
    press('Tab');
    assert.equal(document.activeElement, $('.modal-close'));
    press('Tab', true);
    assert.equal(document.activeElement, button('Close'));
    press('Escape');
    assert.deepEqual([$('.modal'), heard], [null, 0]);
  });

  test('applies a range that is whole, short enough and to the liking of the screen', async () => {
    const applied: object[] = [];
    const validate = ({ start }: { start: string }) => (start === '2024-01-02' ? 'Closed that day.' : '');
    openDays({ startDate: '2024-01-01', validate, onSelect: range => applied.push(range) });
    // Only a start is given, so there is nothing whole to apply yet.
    assert.ok(button('Apply').disabled);
    const pick = async (from: string, to: string) => {
      closeModal();
      openDays({ startDate: from, endDate: to, activeDate: 'end', validate, onSelect: range => applied.push(range) });
      button('Apply').click();
      await settle();
      return error();
    };
    // Both ends count: 31 days of January, 29 of February and 1 March make 61, one too many.
    // Ending on 29 February makes exactly 60, which passes below.
    assert.equal(await pick('2024-01-01', '2024-03-01'), 'Choose a date range of 60 days or less.');
    assert.equal(await pick('2024-01-02', '2024-01-03'), 'Closed that day.');
    assert.equal(await pick('2024-01-01', '2024-02-29'), '');
    // Only the last range arrived, so the two refused ones never reached `onSelect`.
    assert.deepEqual([applied, $('.modal')], [[{ start: '2024-01-01', end: '2024-02-29' }], null]);
  });

  test('a range shows the weeks of its month, in words of its own', () => {
    // Splitting gives one piece more than there are rows, and one row holds the weekday names;
    // hence the 2.
    const weeks = (viewDate: string) => render({ viewDate, range: true }).split('role="row"').length - 2;
    assert.deepEqual([weeks('2024-09-10'), weeks('2027-02-10')], [6, 4]);
    // No translator is passed, so the Korean title has to come from the built-in words.
    openDays({ locale: 'ko-KR' });
    assert.equal($('.modal h2')!.textContent, '날짜 범위 선택');
    assert.throws(() => openDays({ today: 'today' }), /An outlet-local today is required\./);
  });
});

/*
 * Checks which days a guest can book, then walks through the reservation flow in a test page.
 * Requests are recorded instead of sent, and each test answers or fails them by hand, in the order
 * it needs. The two script imports without names run for their effect and must come before the
 * flow is opened, which relies on the globals for the calendar and the phone field.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { until } from '../../../tools/testing/until';
import '../../register/workspace/calendar/pos-order-calendar.script';
import { draw, html, raw } from '../../shared/page/html';
import type { GuestAvailability, PublicMenuReply, Weekday } from '../../shared/records';
import '../phone-field/member-phone.script';
import { calendarMarkup, dayByKey } from './reservation-calendar';
import { open } from './reservation-flow';
import { type CalendarState, canSelect, localDate } from './reservation-state';
import { translator } from './reservation-texts';

const asWritten = (text: string) => text;

describe('the days that guests can book', () => {
  usePage('<div></div>');
  // Monday to Saturday as getUTCDay counts them, so Sunday, 0, is closed.
  const weekdays: Weekday[] = [1, 2, 3, 4, 5, 6];
  // Both today and the last day are Saturdays, so the closed weekday doesn't shut out either end
  // of the range.
  const days = { today: '2027-01-30', date: '2027-01-30', view: '2027-01-30', max_date: '2027-02-20' };
  const state: CalendarState = { ...days, weekdays, locale: 'en-GB' };

  test('are the outlet’s, from today to the last, and never a closed weekday', () => {
    // 17:30 UTC is 00:30 in Jakarta, seven hours ahead, so the outlet is already on the 2nd.
    assert.equal(localDate(Date.UTC(2027, 0, 1, 17, 30), 'Asia/Jakarta'), '2027-01-02');
    // In turn: the day before today, today, a Sunday, the last day, the day after it, a day that
    // February lacks, and no date at all.
    const asked = ['2027-01-29', '2027-01-30', '2027-01-31', '2027-02-20', '2027-02-21', '2027-02-30', 'x'];
    assert.deepEqual(
      asked.filter(key => canSelect(key, state)),
      ['2027-01-30', '2027-02-20'],
    );
    draw(document.querySelector('div')!, calendarMarkup({ ...state, view: '2027-02-01' }, asWritten));
    // The names of the weekdays carry aria-hidden and are left out. February 2027 has one blank
    // before its first day, so the cell at index 28 holds the 28.
    const cells = [...document.querySelectorAll('.month-days > :not([aria-hidden])')];
    assert.deepEqual([cells.length, cells[1]!.textContent, cells[28]!.textContent], [35, '1', '28']);
    const [back, forward] = document.querySelectorAll<HTMLButtonElement>('[data-month]');
    // Today lies in January, so the way back is open, while max_date lies in the month on screen,
    // so the way forward is shut.
    assert.deepEqual([back!.disabled, forward!.disabled], [false, true]);
  });

  test('are walked with the keys, as far as they go', () => {
    // PageUp from 2027-02-20 and ArrowLeft from today would both land before today, hence null,
    // and "a" is no key that moves.
    const steps: [key: string, from: string, to: string | null][] = [
      ['ArrowDown', '2027-01-30', '2027-02-06'],
      ['PageDown', '2027-01-31', null],
      ['PageUp', '2027-02-20', null],
      ['ArrowLeft', '2027-01-30', null],
      ['a', '2027-02-01', null],
    ];
    for (const [key, from, to] of steps) assert.equal(dayByKey(key, from, state), to, key);
  });

  test('speak the flow’s own words, and the page’s for all others', () => {
    // The parentheses show which words went through the page's translation.
    const t = translator({ lang: 'id', t: text => `(${text})` });
    assert.deepEqual([t('Full'), t('Stopped')], ['Penuh', '(Stopped)']);
  });
});

describe('a guest on the way to a table', () => {
  usePage('<div id="guest-modal"></div>');
  type Asked = { url: string; body?: Record<string, unknown>; answer(data: object): void; fail(status: number): void };
  // In the order of sending: opening the flow already asks for times, so that request is the first
  // entry.
  let asked: Asked[] = [];
  // 12:00 UTC is 19:00 in Jakarta, the start of the free slot below.
  const time = Date.UTC(2027, 0, 4, 12);
  const small = { key: 'Kecil', name: 'Kecil', min_people: 1, max_people: 2, remaining: 1, available: true };
  // The slots follow the spread, so they can't be replaced through the argument; tests that need
  // others set them on the result.
  const availability = (more: Partial<GuestAvailability> = {}): GuestAvailability => ({
    today: localDate(Date.now()),
    max_date: '2099-01-01',
    timezone: 'Asia/Jakarta',
    ...more,
    slots: [
      { time: 1, start: '18:00', end: '19:30', available: false, choices: [] },
      { time, start: '19:00', end: '20:30', available: true, choices: [{ ...small, table_category: 'Kecil' }] },
    ],
  });
  const find = <Found extends HTMLElement>(selector: string) =>
    document.querySelector<Found>(`#guest-modal ${selector}`)!;
  const shown = () => find('*').textContent!.replace(/\s+/g, ' ');
  // A value set by script fires no event, so the input event is sent by hand.
  const type = (name: string, value: string) => {
    const field = find<HTMLInputElement>(`[name="${name}"]`);
    field.value = value;
    field.dispatchEvent(new Event('input', { bubbles: true }));
  };

  beforeEach(() => {
    asked = [];
    const host = document.querySelector('#guest-modal')!;
    const request = (url: string, { body }: RequestInit = {}) =>
      new Promise((resolve, reject) => {
        // Resolve and reject are kept with the request, so a test can let answers arrive late or
        // out of order.
        asked.push({
          url,
          body: body ? JSON.parse(String(body)) : undefined,
          answer: data => resolve({ data }),
          fail: status => reject(Object.assign(new Error('No'), { status })),
        });
      });
    open({
      data: { store: { name: 'Menteng', phone: '+622155' } } as PublicMenuReply,
      member: { id: 1, name: 'Ani Lestari', phone: '+6281234000111' },
      url: '/shop',
      request: request as never,
      // The role is needed, because the sheet looks for the nearest element that has one.
      modal: content => draw(host, html`<section role="dialog">${raw(content)}</section>`),
      close: () => host.replaceChildren(),
    });
  });
  // Answers the newest request, waits for the tables and goes on to the form. The table must be
  // clicked first, as the button to go on is disabled until one is chosen.
  async function choose(): Promise<void> {
    asked.at(-1)!.answer(availability());
    await until(() => find('[data-choice]'));
    find('[data-choice]').click();
    find('[data-book]').click();
  }

  test('sees only the newest answer, and none for a party that can’t be', async () => {
    type('party_size', '4');
    assert.match(asked[1]!.url, /party_size=4&duration_minutes=90$/);
    asked[1]!.answer(availability());
    await until(() => find('[data-slot]'));
    // The older answer comes last and has no slots: if it were taken, the free time would vanish
    // from the screen.
    asked[0]!.answer({ ...availability(), slots: [] });
    // Gives the promise callbacks a turn, since an ignored answer leaves no visible sign to wait
    // for.
    await new Promise(done => setTimeout(done));
    assert.equal(find('[aria-pressed="true"][data-slot]').textContent, '19:00 – 20:30');
    assert.equal(find<HTMLButtonElement>('[data-book]').disabled, true, 'nobody has chosen a table yet');
    type('party_size', '0');
    // A party of 0 sends no third request, and the times shown before are cleared.
    assert.equal(asked.length, 2);
    assert.equal(find('[data-slot]'), null);
  });

  test('learns that no table is for so many, where it would seem that all are taken', async () => {
    const taken = (party: string, remaining: number) => {
      type('party_size', party);
      const choices = [{ ...small, remaining, available: false }];
      asked
        .at(-1)!
        .answer({ ...availability(), slots: [{ time, start: '19:00', end: '20:30', available: false, choices }] });
      return until(() => !find('[role="status"]') || /1–2/.test(shown()));
    };
    // Five are too many for the only table, which is for 1–2, so the note takes the place of the
    // times. Two would fit, so they read that the time is full.
    await taken('5', 1);
    assert.match(shown(), /tables can be booked for 1–2 people/);
    assert.doesNotMatch(shown(), /Full/);
    await taken('2', 0);
    assert.match(shown(), /19:00 – 20:30Full/);
  });

  test('sends what was chosen once, and chooses again when it is gone', async () => {
    await choose();
    assert.equal(find<HTMLInputElement>('[name="customer_name"]').value, 'Ani Lestari');
    find<HTMLTextAreaElement>('[name="notes"]').value = 'Jendela';
    const submit = () => find('form').dispatchEvent(new Event('submit', { cancelable: true }));
    // The second submit comes while the first is still unanswered and must be dropped, which
    // leaves just the request for times and one booking.
    submit();
    submit();
    const [, sent, ...more] = asked;
    assert.deepEqual(more, []);
    assert.deepEqual(sent!.body, {
      customer_name: 'Ani Lestari',
      customer_phone: '+6281234000111',
      customer_email: '',
      notes: 'Jendela',
      party_size: 2,
      duration_minutes: 90,
      reservation_time: time,
      table_category: 'Kecil',
    });
    // A 409 leads back to the times, which are asked for again: that is the third request.
    sent!.fail(409);
    await until(() => asked.length === 3);
    assert.match(shown(), /Your selected table or time may no longer be available/);
    await choose();
    // The notes typed before the refusal have outlived the form they were typed in.
    assert.equal(find<HTMLTextAreaElement>('[name="notes"]').value, 'Jendela');
    submit();
    // A 502 counts as no answer, so the warning appears with the outlet's phone, and it must still
    // be there after going back and choosing again.
    asked.at(-1)!.fail(502);
    await until(() => /outlet may have your request. Ask them before you send another one. \+622155/.test(shown()));
    find('[data-booking-back]').click();
    await choose();
    assert.match(shown(), /Ask them before/);
    submit();
    // On a slow line the guest has closed the dialog by then: they have a table all the same.
    document.querySelector('#guest-modal')!.replaceChildren();
    asked.at(-1)!.answer({ public_id: 'R-7' });
    await until(() => find('*') && shown().includes('R-7'));
  });
});

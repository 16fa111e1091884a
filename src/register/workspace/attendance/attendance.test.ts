/*
 * Tests the shift card, the cashier's actions, the camera dialog and the way of a check-in to the
 * service, with doubles for camera, position and replies. Shared builders give a shift that is due
 * and a day around it, and the cases change only what they are about. `press` and `takePicture`
 * together play the part of the person at the register. The dialogs have to be answered in the
 * order in which `submitAttendance` opens them, or its promise stays pending.
 */
import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, type TestContext, test } from 'node:test';
import { connectAllBut } from '../../../../tools/testing/doubles';
import { answerRequests, drawMainPage, MAIN_PAGE, refused, toasts } from '../../../../tools/testing/main-page';
import { usePage } from '../../../../tools/testing/page-globals';
import { sessionOf } from '../../../../tools/testing/session';
import { until } from '../../../../tools/testing/until';
import { draw, html } from '../../../shared/page/html';
import type { AttendanceDay, AttendanceShift } from '../../../shared/records';
import { cancelQuestions, closeModal, modal } from '../../../shell/dialogs/dialogs';
import { $, $$ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { attendanceCapture } from './attendance-capture';
import { attendancePanel, cashierAttendanceActions } from './attendance-panel';
import { submitAttendance } from './submit-attendance';

/**
 * Used for both the shift's date and the day's current date, which is what makes the default shift
 * due for check-in.
 */
const TODAY = '2026-05-20';
const GET = 'GET /api/attendance/me';
const POST = 'POST /api/attendance/check-in';
const SELF = 1;
const COLLEAGUE = 6;

const shift = (more: Partial<AttendanceShift> = {}): AttendanceShift => ({
  id: 31,
  shift_date: TODAY,
  start_time: '07:00',
  end_time: '15:00',
  status: 'scheduled',
  ...more,
});
/**
 * The signed-in person has no PIN, which shows that one's own attendance needs none. Of the two
 * colleagues, one has a PIN and the other does not.
 */
const day = (shifts: AttendanceShift[], more: Partial<AttendanceDay> = {}): AttendanceDay => ({
  store: { name: 'Menteng', attendance_enabled: 1, attendance_radius_m: 150 },
  current_date: TODAY,
  shifts,
  employees: [
    { id: SELF, name: 'Sari', has_pos_pin: false },
    { id: COLLEAGUE, name: 'Wulan', has_pos_pin: true },
    { id: 7, name: 'Agus', has_pos_pin: false },
  ],
  employee_id: SELF,
  ...more,
});

describe('attendance at the register', () => {
  usePage(MAIN_PAGE);
  // Keeps each track that the camera double has handed out, so a test can tell whether one is
  // still live.
  const camera = { tracks: [] as { readyState: string; stop(): void }[] };
  const isFilming = () => camera.tracks.some(({ readyState }) => readyState === 'live');
  // `configurable` is what lets the properties be deleted again after each test.
  const define = (name: string, value: unknown) =>
    Object.defineProperty(navigator, name, { value, configurable: true });

  beforeEach(() => {
    connectAllBut({ reports: { renderDashboard: async () => undefined } });
    drawMainPage();
    Object.assign(state, { boot: sessionOf({ user: { id: SELF, name: 'Sari' } }), storeId: 7, cache: {} });
    state.route = 'dashboard';
    camera.tracks = [];
    const getUserMedia = async () => {
      const track = {
        readyState: 'live',
        // Like a real track, a stopped one reads as ended, and `isFilming` relies on that.
        stop() {
          track.readyState = 'ended';
        },
      };
      camera.tracks.push(track);
      return { getTracks: () => [track] };
    };
    define('mediaDevices', { getUserMedia });
    const coords = { latitude: -6.19, longitude: 106.83, accuracy: 8 };
    // The position is found at once, within the call, so no test has to wait for it.
    define('geolocation', { getCurrentPosition: (found: (position: object) => void) => found({ coords }) });
  });
  afterEach(() => {
    closeModal(true);
    for (const name of ['mediaDevices', 'geolocation']) Reflect.deleteProperty(navigator, name);
  });

  test('offers on the card what is due for each shift', () => {
    // `Date.UTC` counts months from zero, so 4 is May. Midnight and 8 o'clock UTC appear as 07:00
    // and 15:00 in the texts expected below.
    const [come, gone] = [Date.UTC(2026, 4, 20, 0), Date.UTC(2026, 4, 20, 8)];
    const open = { check_in_time: come, check_in_distance_m: 12, status: 'checked_in' };
    // In turn: due today, planned for tomorrow, open, and finished. The last has both distances,
    // 12 and 18, and must show the one from the check-out.
    const cases: [Partial<AttendanceShift>, action: string | undefined, text: RegExp][] = [
      [{}, 'check-in', /◷.*GPS radius: 150 m/],
      [{ shift_date: '2026-05-21' }, undefined, /◷.*Scheduled/],
      [open, 'check-out', /●.*Checked in 20-05-2026 07:00:00.*12 m from store/],
      [{ ...open, check_out_time: gone, check_out_distance_m: 18 }, undefined, /✓.*15:00:00.*18 m from store/],
    ];
    const host = $('#app-shell')!;
    for (const [more, action, text] of cases) {
      draw(host, attendancePanel(day([shift(more)])));
      // Without a button the optional chain gives undefined, which is what the cases with nothing
      // due expect.
      assert.equal($('[data-attendance-action]', host)?.dataset['attendanceAction'], action);
      // The dot in the patterns does not match a line break, so the markup's white space is folded
      // into single spaces first.
      assert.match(host.textContent!.replace(/\s+/g, ' '), text);
    }
  });

  test('lets somebody come once, and go before they come again', () => {
    const open = shift({ id: 30, check_in_time: 1, status: 'checked_in' });
    const off = { name: 'Menteng', attendance_enabled: false, attendance_radius_m: 150 };
    // Employee 99 is not in the day's list and so goes by the general name, with check-in still
    // usable. Employee 7 is listed without a PIN and can do nothing.
    const cases: [AttendanceDay, usable: string[], guidance: RegExp][] = [
      [day([shift()]), ['check-in'], /A camera photo/],
      [day([open, shift()]), ['check-out'], /A camera photo/],
      [day([shift()], { employee_id: COLLEAGUE }), ['check-in'], /Enter Wulan's POS PIN/],
      [day([shift()], { employee_id: 7 }), [], /no POS PIN/],
      [day([shift()], { employee_id: 99 }), ['check-in'], /Enter Employee's POS PIN/],
      [day([]), [], /No shift scheduled/],
      [day([shift()], { store: off }), [], /Attendance is off/],
    ];
    const host = $('#app-shell')!;
    for (const [attendance, usable, guidance] of cases) {
      draw(host, cashierAttendanceActions(attendance));
      // Both buttons are in the markup each time, so only those not disabled count as usable.
      const buttons = $$<HTMLButtonElement>('button', host).filter(({ disabled }) => !disabled);
      assert.deepEqual(
        buttons.map(({ dataset }) => dataset['attendanceAction']),
        usable,
      );
      assert.match(host.textContent!, guidance);
    }
  });

  // Whichever way the dialog ends, the capture must answer null and stop its track.
  const endings: Record<string, () => void> = {
    'its own button': () => $('.modal-close')!.click(),
    Escape: () => void dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' })),
    'another dialog': () => modal({ title: 'Pay', body: html`` }),
    'the lock, or a sign-out': cancelQuestions,
  };
  for (const [name, end] of Object.entries(endings))
    test(`${name} switches the camera off`, async () => {
      const capture = attendanceCapture('Sari', 'check-in');
      await until(isFilming);
      // One turn of the event loop lets the code waiting for the camera go on before the dialog is
      // ended.
      await new Promise(setImmediate);
      end();
      assert.equal(await capture, null);
      assert.ok(!isFilming());
      // A key listener that outlived the capture would show here by preventing the default. The
      // event has to be cancelable, or `defaultPrevented` would be false in any case.
      const later = new KeyboardEvent('keydown', { key: 'Escape', cancelable: true });
      dispatchEvent(later);
      assert.ok(!later.defaultPrevented);
    });

  test('a camera that opens too late goes off at once', async () => {
    const capture = attendanceCapture('Sari', 'check-in');
    // Closed without a wait in between, so the camera's promise cannot have been handled yet and
    // the track has to be stopped afterwards.
    closeModal();
    await capture;
    // The first wait makes sure that a track was opened at all; with an empty list the second
    // would pass without proving anything.
    await until(() => camera.tracks.length);
    await until(() => !isFilming());
  });

  // Calls `submitAttendance` directly, not by a click, to get hold of its promise. That is
  // returned unawaited, as the dialogs must be answered before it can settle.
  function press(employee: number): { button: HTMLButtonElement; done: Promise<void> } {
    const attendance = day([shift()], { employee_id: employee });
    draw($('#app-shell')!, cashierAttendanceActions(attendance));
    const button = $<HTMLButtonElement>('[data-attendance-action="check-in"]')!;
    return { button, done: submitAttendance(button) };
  }

  async function choosePicture(): Promise<void> {
    await until(() => $('.attendance-capture'));
    const picker = $<HTMLInputElement>('.attendance-capture [type="file"]')!;
    const files = [new document.defaultView!.File(['x'], 'me.png', { type: 'image/png' })];
    // An input's `files` takes only a real `FileList` by assignment, so the array is defined over
    // it on the element.
    Object.defineProperty(picker, 'files', { value: files });
    picker.dispatchEvent(new Event('change'));
  }

  // Choosing a file enables the confirm button straight away. Only when the image fails to load is
  // it disabled again, with one notice.
  test('a file that is no picture proves nothing', async () => {
    const capture = attendanceCapture('Sari', 'check-in');
    await choosePicture();
    const confirm = $<HTMLButtonElement>('[data-camera-confirm]')!;
    assert.ok(!confirm.disabled);
    $('.camera-stage img')!.dispatchEvent(new Event('error'));
    assert.ok(confirm.disabled);
    assert.equal(toasts().length, 1);
    closeModal();
    await capture;
  });

  async function takePicture(): Promise<void> {
    await choosePicture();
    // The spaces show that the note goes out trimmed: the request below is expected to hold it
    // without them.
    $<HTMLTextAreaElement>('.attendance-capture textarea')!.value = ' Macet ';
    $('[data-camera-confirm]')!.click();
  }

  test("a colleague's PIN, the picture and the position go out in one request", async t => {
    const sent = answerRequests(t as TestContext, { [POST]: { message: 'Checked in successfully.' } });
    const { done } = press(COLLEAGUE);
    const field = $<HTMLInputElement>('#attendance-pin')!;
    // The second backspace meets an empty field and must do no harm, and the fifth digit, 5, must
    // be dropped. What remains is 8642.
    for (const key of ['1', 'back', 'back', ...'86425']) $(`[data-reference-key="${key}"]`)!.click();
    assert.equal(field.value, '8642');
    $('#attendance-pin-form')!.dispatchEvent(new Event('submit', { cancelable: true }));
    await takePicture();
    await done;
    const fields = [...(sent[0]!.body as FormData)];
    // `FormData` lists its fields in the order they were appended, so this checks the order along
    // with names and values.
    assert.deepEqual(
      fields.map(([name, value]) => [name, typeof value === 'string' ? value : value.name]),
      [
        ['photo', 'attendance.jpg'],
        ['notes', 'Macet'],
        ['shift_id', '31'],
        ['store_id', '7'],
        ['employee_id', String(COLLEAGUE)],
        ['pin', '8642'],
        ['latitude', '-6.19'],
        ['longitude', '106.83'],
        ['accuracy', '8'],
      ],
    );
    assert.deepEqual(toasts(), ['Checked in successfully.']);
  });

  // A `TypeError` is what `fetch` rejects with when the network fails, as opposed to a refusal by
  // the service.
  const lost = () => Promise.reject(new TypeError('Failed to fetch'));
  // Each entry holds the reply to the check-in, the shift as a later reading of the day shows it,
  // and the notice expected. In the second the shift already has a check-in time, so the lost
  // reply counts as success.
  const outcomes = {
    'a refusal is told, and the button works again': [
      () => refused(422, 'TOO_FAR', 'Too far.') as Response,
      shift(),
      'Too far.',
    ],
    'a check-in whose reply got lost counts': [lost, shift({ check_in_time: 1 }), 'Checked in successfully.'],
  } as const;
  for (const [name, [answer, known, notice]] of Object.entries(outcomes))
    test(name, async t => {
      answerRequests(t as TestContext, { [POST]: answer }, { [GET]: { data: day([known]) } });
      const { button, done } = press(SELF);
      await takePicture();
      await done;
      assert.deepEqual(toasts(), [notice]);
      // Only a failure enables the button again; after a success it stays disabled.
      assert.equal(button.disabled, notice !== 'Too far.');
      // What was written for it is still there for the next try.
      void press(SELF);
      // Same action, shift and person as before, so the note is looked up under the same key. It
      // is back after the refusal and gone after the success.
      await until(() => $('.attendance-capture'));
      assert.equal($<HTMLTextAreaElement>('.attendance-capture textarea')!.value, button.disabled ? '' : 'Macet');
    });
});

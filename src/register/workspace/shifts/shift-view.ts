/*
 * Draws the register's shift view in stages: a loading frame, then the shift content, then the
 * totals, which are read separately. Attendance is fetched when its fold is opened. Every wait is
 * followed by a check that the same visit and owner are still there, so a late answer doesn't
 * overwrite another screen. A background refresh leaves the old content standing, and what was
 * last drawn is kept in `shown` to decide whether drawing again is needed. Scroll position and the
 * open fold are noted before the first paint, because painting removes the elements they are read
 * from.
 */
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import { redraw } from '../../../shared/page/redraw';
import type { AttendanceDay, RegisterShift } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import { signInAgain } from '../../../shell/account/session-renewal';
import { $, $$ } from '../../../shell/dom';
import { noteOwner, noteView, noteVisit } from '../../../shell/late-replies';
import type { ApiError } from '../../../shell/request/api-error';
import { api } from '../../../shell/request/request';
import { cachedPosRequest } from '../../../shell/request/request-cache';
import { state } from '../../../shell/state';
import { languageText } from '../../../shell/texts/language';
import { offline } from '../../../subsystems';
import { afterPosPaint } from '../../views/after-paint';
import { answersInOrder, type DrawingOptions } from '../../views/drawing';
import { paintInFrame } from '../../views/view-painting';
import { attendancePanel } from '../attendance/attendance-panel';
import { submitAttendance } from '../attendance/submit-attendance';
import { showCashSinceShift } from './cash-since-shift';
import { cashierShiftRecords } from './register-shifts';
import { rememberChosenShift } from './shift-controls';
import {
  cashierShiftBelongsTo,
  cashierShiftTabs,
  cashierShiftUnavailable,
  isMissing,
  loadCashierShiftViewSummary,
} from './shift-records';
import { cashierShiftContent, cashierShiftKpis, cashierShiftLoading, cashierShiftReport } from './shift-view-content';

/**
 * Handed to `cachedPosRequest` with the attendance key. The request's own time limit below is half
 * a second shorter.
 */
const ATTENDANCE_FRESH_MS = 5000;
const ATTENDANCE_READ_MS = 4500;

type Signal = AbortSignal | null;

const CONTENT = '[data-cashier-shift-content]';

/**
 * One sequence for the whole module, so that overlapping readings of the totals are ordered
 * against each other, even when different renderings began them.
 */
const beginReading = answersInOrder();

/** What stands on the screen. */
let shown: { place: Element; content: Markup } | undefined;

/**
 * Draws the running shift, the way to start one, or the past ones. `isCurrent` tells whether that is still wanted. In the
 * `background`, because others have sold something, what is on the screen stays until there is something else.
 */
export async function renderCashierShift(
  { force, signal, background }: Pick<DrawingOptions, 'force' | 'signal' | 'background'>,
  isCurrent: () => boolean,
  prepared: Promise<RegisterShift[]> | null,
): Promise<void> {
  // Taken before the first wait, so that a change of owner during the reading is noticed
  // afterwards.
  const sameOwner = noteOwner();
  const isActive = () => isCurrent() && sameOwner();
  const scrollBack = noteScrolling();
  const wasOpen = $<HTMLDetailsElement>('[data-shift-attendance]')?.open;
  // Being in the background isn't enough: the place drawn last must still be in the document.
  // Otherwise there is nothing to keep, and the loading frame is painted as for a first visit.
  const stays = background && !!shown?.place.isConnected;
  if (!stays) {
    // Cleared along with the old content, so that no snapshot of the previous shift is kept while
    // the next one loads.
    state.cashierShiftPrintSnapshot = null;
    paintInFrame('shift', frame(cashierShiftLoading()), 'Shift & attendance');
  }

  let rows: RegisterShift[];
  try {
    rows = await readRows(force, prepared, isActive, signal);
  } catch (failure) {
    // A failed background refresh is kept quiet, as the content already there still serves. A 401
    // is the exception, because nothing more can be read until somebody signs in again.
    const isNews = !stays || (failure as ApiError).status === 401;
    if (isNews && isActive()) showFailure($(CONTENT)!, failure as ApiError, 'Register shift unavailable');
    return;
  }
  if (!isActive()) return;

  const record = chosenRecord(rows);
  const content = cashierShiftContent(rows, record, state.cashierShiftView === 'history');
  // Content that compares equal is left alone, which keeps the scroll position, the open fold and
  // the listeners. Once something is drawn, the steps below must all run again, since they bind to
  // elements that have just been replaced.
  if (!stays || shown?.content !== content) {
    const place = $(CONTENT)!;
    shown = { place, content };
    draw(place, content);
    globalThis.VezERIR18a?.syncSwitchers(place);
    // The press on its button, or Enter, is the click that starts the shift.
    $('[data-start-shift]')?.addEventListener('submit', event => event.preventDefault());
    // Has to follow `draw`: the position belongs to the new list, which doesn't exist before.
    scrollBack();
    bindAttendance(signal, wasOpen);
    const sinceShift = $('[data-cash-since-shift]');
    if (sinceShift) afterPosPaint(() => void showCashSinceShift(sinceShift, signal));
    globalThis.NalvoPosOperations?.mount({ view: 'shift', data: state.posData ?? null, shifts: rows, signal });
  }

  // Outside the condition above, because the totals may have changed even where the shift content
  // hasn't. Without a chosen shift there is nothing to add up.
  const totals = $('[data-cashier-shift-totals]');
  if (!totals || !record) return;
  const load = () => {
    if (totals.isConnected) void loadCashierShiftTotals(totals, record, force, signal);
  };
  // The tablet's own answer comes at once; the service's may take a while.
  if (state.offlineMode.active) load();
  else afterPosPaint(load);
}

/**
 * The inner element carries the attribute that `CONTENT` looks for. `renderCashierShift` finds it
 * without a null check, so the two must stay the same.
 */
function frame(content: Markup): Markup {
  const isHistory = state.cashierShiftView === 'history';
  return html`<div class="side-view shift-view${isHistory && ' shift-history'}">
    ${raw(cashierShiftTabs())}
    <div class="shift-content" data-cashier-shift-content>${raw(content)}</div>
  </div>`;
}

async function readRows(
  force: boolean,
  prepared: Promise<RegisterShift[]> | null,
  isActive: () => boolean,
  signal: Signal,
): Promise<RegisterShift[]> {
  // A function and not a promise, so that nothing is requested here while a prepared reading is at
  // hand. That one is repeated once at most, after a 401; a reading begun here passes its failure
  // straight on.
  const read = () => cashierShiftRecords(force, signal);
  return (prepared ?? read()).catch(failure => {
    // The session may have been renewed since it was sent.
    if (prepared && isActive() && (failure as ApiError).status === 401) return read();
    throw failure;
  });
}

function chosenRecord(rows: readonly RegisterShift[]): RegisterShift | undefined {
  // Outside the history, the first shift without an end time that belongs to the current binding
  // counts. If there is none, the result is undefined and no totals are loaded.
  if (state.cashierShiftView !== 'history') {
    const binding = offline.offlineSnapshotBinding();
    return rows.find(row => !row.end_time && cashierShiftBelongsTo(row, binding));
  }
  // Compared as text, so a stored '12' finds the shift with id 12. An unknown id falls back to the
  // first row, and that choice is remembered; an empty list remembers null.
  const chosen = rows.find(({ id }) => String(id) === String(state.cashierSelectedShiftId)) ?? rows[0];
  rememberChosenShift(chosen?.id ?? null);
  return chosen;
}

/** What the shift came to, once the rest is on the screen. It can be ended either way. */
async function loadCashierShiftTotals(
  totals: HTMLElement,
  record: RegisterShift,
  force: boolean,
  signal: Signal,
): Promise<void> {
  // The network may go or come meanwhile: the figures count all the same, until newer ones are there.
  const [sameVisit, sameOwner] = [noteVisit(signal), noteOwner()];
  // Tested after the wait for success and failure alike. `totals` may have been replaced by a
  // newer drawing although the visit is the same.
  const isShown = () => sameVisit() && sameOwner() && totals.isConnected;
  const isNews = beginReading();
  try {
    const summary = await loadCashierShiftViewSummary(record, force, signal);
    // The loading mark is still there until the first figures are drawn. A missing summary may
    // replace that mark, but not figures that already stand.
    const isFirst = !!$('.shift-loading', totals);
    if (!isShown() || (isMissing(summary) && !isFirst) || !isNews()) return;
    // In the history, the report's own reconciliation has these figures, and the list has the room.
    const cards = state.cashierShiftView !== 'history' && cashierShiftKpis(record, summary);
    redraw(totals, html`${raw(cards)}${raw(cashierShiftReport(record, summary))}`);
    globalThis.VezERIR18a?.syncSwitchers(totals);
    const print = $<HTMLButtonElement>('[data-shift-print]');
    if (print) print.disabled = isMissing(summary);
  } catch (failure) {
    if (isShown()) showFailure(totals, failure as ApiError, 'Shift totals unavailable');
  } finally {
    // Runs after success, failure and the early return above, so missing totals don't keep the
    // shift from being ended. It leaves the button alone once the view has gone.
    const end = isShown() && $<HTMLButtonElement>('[data-shift-cash-end]');
    if (end) end.disabled = false;
  }
}

/**
 * With a 401 the place keeps what it shows and the sign-in takes over. Any other failure replaces
 * the content with its message.
 */
function showFailure(place: HTMLElement, { status, message }: ApiError, title: string): void {
  if (status === 401) signInAgain();
  else draw(place, cashierShiftUnavailable(message, title));
}

/** Who goes through the past shifts finds the list where it was. */
function noteScrolling(): () => void {
  // A list at 240 is put back to 240. At 0, or without a list, nothing is set, as a new list
  // starts at the top anyway.
  const top = $('.shift-rows')?.scrollTop;
  return () => {
    const list = top && $('.shift-rows');
    if (list) list.scrollTop = top;
  };
}

const READING = { en: 'Loading attendance…', id: 'Memuat absensi…', 'zh-CN': '正在加载出勤…' };

/** The attendance is read when somebody opens it. */
function bindAttendance(signal: Signal, wasOpen = false): void {
  // Noted when the listener is bound, so that opening the fold later is measured against the view
  // it was drawn for.
  const inView = noteView(signal);
  const fold = $<HTMLDetailsElement>('[data-shift-attendance]');
  const panel = fold && $('.attendance-panel', fold);
  if (!panel) return;
  // `reading` blocks a second request while one is under way; `known` blocks all later ones once
  // an answer is drawn. Both belong to this fold, so a new drawing starts afresh.
  let reading = false;
  let known = false;
  // Closing the fold fires this as well, hence the test of `open`. Opening it by code at the end
  // also fires it, so the listener must be attached first.
  fold.addEventListener('toggle', async () => {
    if (!fold.open || !inView() || reading || known) return;
    reading = true;
    panel.textContent = languageText(READING);
    const isShown = () => inView() && fold.isConnected;
    try {
      const attendance = await readAttendance(signal);
      if (!isShown()) return;
      known = true;
      draw(panel, attendancePanel(attendance));
      for (const button of $$<HTMLButtonElement>('[data-attendance-action]', panel))
        button.addEventListener('click', () => void submitAttendance(button));
      globalThis.VezERIR18a?.syncSwitchers(panel);
    } catch (failure) {
      if (isShown()) panel.textContent = (failure as Error).message;
    } finally {
      // After a failure `known` is still false, so closing and opening the fold tries again.
      reading = false;
    }
  });
  // Whoever has checked in sees it there.
  fold.open = wasOpen;
}

function readAttendance(signal: Signal): Promise<AttendanceDay | null> {
  const { storeId, boot } = state;
  const options = { backgroundRead: true, timeoutMs: ATTENDANCE_READ_MS, signal };
  const read = async () =>
    (await api<ReplyTo<'GET /api/attendance/me'>>(`/api/attendance/me?store_id=${storeId}`, options)).data;
  // Store and user are part of the key, so that one person's attendance isn't answered with that
  // of another person or store.
  return cachedPosRequest(`attendance:${storeId}:${boot?.user.id}`, false, read, ATTENDANCE_FRESH_MS, signal);
}

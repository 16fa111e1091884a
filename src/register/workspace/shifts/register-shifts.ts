/*
 * Reads the register's shifts for the shift view and opens a new one. Reading goes through the
 * shared POS cache, tells the offline side and the open-shift notice what was found, and adds a
 * shift that so far exists only in the device's queue. Opening sends the change, checks that the
 * reply is this person's open shift, and then puts it into that same cache so that the next
 * reading finds it. Both remember store, person and route at the start and drop results that
 * arrive after these have changed.
 */
import type { RegisterShift, SnapshotBinding } from '../../../shared/records';
import type { CodedError } from '../../../shared/requests/coded-error';
import type { ReplyTo, SentTo } from '../../../shared/requests/service';
import { readNumber } from '../../../shared/screen/fields';
import { androidPosHost } from '../../../shell/android-host';
import { toast } from '../../../shell/dialogs/notices';
import { $ } from '../../../shell/dom';
import { noteOwner } from '../../../shell/late-replies';
import { can } from '../../../shell/permissions';
import { api } from '../../../shell/request/request';
import { cachedPosRequest, catalogGeneration, keptRead } from '../../../shell/request/request-cache';
import { inRows, sendChange } from '../../../shell/request/send-change';
import { state } from '../../../shell/state';
import { languageText, tr } from '../../../shell/texts/language';
import { idr } from '../../../shell/texts/money-text';
import { offline } from '../../../subsystems';
import { readAndroidPosNavigation } from '../../views/opening/hedged-read';
import { renderPOS } from '../../views/render-pos';
import { noteOpenShift } from './missing-shift';
import { recoverQueuedCashierShift } from './queued-opening';
import { cashierShiftBelongsTo, cashierShiftCacheKey, clearCashierShiftRecords } from './shift-records';

/**
 * Both are in milliseconds: a reading is given up after 6.5 s, and a hedged one gets its backup
 * after 1.8 s.
 */
const READ_MS = 6500;
const BACKUP_MS = 1800;

/**
 * The register's open shift, or the history of its shifts, in the order of the service. What changes meanwhile, unless it
 * is another register's order, has it read again, once: without rows, an open shift could not be ended.
 */
export async function cashierShiftRecords(force = false, signal: AbortSignal | null = null): Promise<RegisterShift[]> {
  const sameOwner = noteOwner();
  const isCurrent = () => !signal?.aborted && sameOwner();
  // Has to be taken before the reading starts, or a change during it would go unnoticed.
  const generation = catalogGeneration();
  const rows = await shiftRows(force, isCurrent, signal);
  return isCurrent() && catalogGeneration() !== generation ? shiftRows(force, isCurrent, signal) : rows;
}

async function shiftRows(
  force: boolean,
  isCurrent: () => boolean,
  signal: AbortSignal | null,
): Promise<RegisterShift[]> {
  const key = cashierShiftCacheKey();
  const query = recordsQuery();
  const kept = force ? undefined : keptRead<RegisterShift[]>(key);
  const rows = kept ?? (await cachedPosRequest(key, force, () => readRecords(query, isCurrent, signal), 0, signal));
  // After an abort or a change of owner the rows may be somebody else's. Returning here also keeps
  // them out of the notes made below.
  if (!isCurrent()) return [];

  const binding = offline.offlineSnapshotBinding();
  const isOpen = (row: RegisterShift) => !row.end_time && cashierShiftBelongsTo(row, binding);
  // Rows that were kept have been reported when they were first read, so only fresh ones tell the
  // offline side which shift is open, or that none is.
  if (!kept) offline.noteServedShift(rows.find(isOpen) ?? null);
  noteOpenShift(rows.some(isOpen));
  // The queue is searched only when something waits in it and no open shift was found. A missing
  // or unreadable count becomes NaN or 0 and is taken as nothing waiting.
  if (!Number(state.offlineMode.status?.pendingMutations) || rows.some(isOpen)) return rows;
  const queued = await recoverQueuedCashierShift(rows, binding, isCurrent);
  return queued ? [queued, ...rows] : rows;
}

function recordsQuery(): URLSearchParams {
  const query = new URLSearchParams({ store_id: String(state.storeId), include_summary: '0' });
  // One open row is enough for the current view. The history asks for 200 with the handovers, and
  // for everybody's shifts only with the 'reports' permission, which is also what tells the two
  // cache keys apart.
  if (state.cashierShiftView !== 'history') {
    query.set('status', 'open');
    query.set('limit', '1');
    return query;
  }
  query.set('limit', '200');
  query.set('include_handover_history', '1');
  if (can('reports')) query.set('operator_id', 'all');
  return query;
}

async function readRecords(
  query: URLSearchParams,
  isCurrent: () => boolean,
  signal: AbortSignal | null,
): Promise<RegisterShift[]> {
  const url = `/api/register-shifts?${query}`;
  // A backup request is worth it only on the Android host with the network there and the service
  // as the source. It also needs a signal, so that leaving the view can end it.
  const isHedged = androidPosHost() && !!signal && !state.offlineMode.active && !offline.localFirstEnabled();
  type Reply = Partial<ReplyTo<'GET /api/register-shifts'>>;
  const { data } = isHedged
    ? await readAndroidPosNavigation<Reply>(url, isCurrent, {
        timeoutMs: READ_MS,
        backupAfterMs: BACKUP_MS,
        signal,
      })
    : await api<Reply>(url, { timeoutMs: READ_MS, signal });
  // A reply without a list must fail here. Taken as empty, it would say that no shift is open and
  // offer to start another.
  if (!Array.isArray(data)) throw new Error(tr('Unable to load register shifts.'));
  return data;
}

const STARTING = { en: 'Starting shift…', id: 'Membuka sif…', 'zh-CN': '正在开班…' };
const STARTED = { en: 'Shift open', id: 'Sif aktif', 'zh-CN': '班次已开启' };

/** Opens a shift with the cash that is in the drawer. */
export async function startCashierShift(button: HTMLButtonElement): Promise<void> {
  // An amount that can't be read as a number counts as 0, which is a valid drawer. Negative and
  // infinite amounts are refused before anything is sent.
  const opening_cash = readNumber($<HTMLInputElement>('#cashier-opening-cash')?.value ?? '') ?? 0;
  if (!(Number.isFinite(opening_cash) && opening_cash >= 0)) {
    toast(tr('Enter a valid opening cash amount.'), 'error');
    return;
  }
  const binding = offline.offlineSnapshotBinding();
  // The disabled button stops a second press. The start noted in the state also stops a press on a
  // new button that was drawn in the meantime, for the same store and person.
  if (button.disabled || isSame(state.cashierShiftOpening, binding)) return;
  const isCurrent = () => isSame(offline.offlineSnapshotBinding(), binding) && state.route === 'pos';
  // Key and rows are taken before sending: the view may change during the wait, and clearing the
  // records later drops what was kept.
  const key = cashierShiftCacheKey();
  const before = keptRead<RegisterShift[]>(key) ?? [];
  const label = button.textContent;
  let accepted = false;
  state.cashierShiftOpening = binding;
  showBusy(button, true);
  button.textContent = languageText(STARTING);
  try {
    const shift = await openShift(binding, opening_cash);
    // Leaves without a message when store, person or route changed. The button still gets its old
    // label back below.
    if (!isCurrent()) return;
    requireOpen(shift, binding);
    // Set as soon as the shift is known to be open. If the drawing further down fails, the button
    // stays disabled all the same, since pressing it again could only be refused.
    accepted = true;
    noteOpenShift(true);
    clearCashierShiftRecords();
    // The service may already have been read with this shift in it, so its id is taken out of the
    // old rows first. New shift 5 with old rows 5 and 4 gives 5 and 4, not 5 twice.
    const rows = [shift, ...before.filter(({ id }) => id !== shift.id)];
    // The loader only hands over these rows, so this fills the cache without a request.
    await cachedPosRequest(key, true, async () => rows, Number.POSITIVE_INFINITY);
    // A shift that still waits in the queue has not been served by the service, and its start is
    // not announced as done.
    if (!shift.offline_pending) offline.noteServedShift(shift);
    if (!shift.offline_pending) toast(tr(`Shift started with ${idr(shift.opening_cash)} opening cash.`));
    if (state.posView === 'shift') await renderPOS(false, true);
  } catch (failure) {
    if (isCurrent()) await tellRefusal(failure as CodedError);
  } finally {
    // Someone else may have begun a start in the meantime, and that note is not this call's to
    // remove.
    if (isSame(state.cashierShiftOpening, binding)) state.cashierShiftOpening = null;
    showBusy(button, false);
    // Has to follow showBusy, which enables the button again.
    button.disabled = accepted;
    button.textContent = accepted ? languageText(STARTED) : label;
  }
}

/** Where this person's open shift stands. */
export function openShiftAddress(storeId: number | string | null): string {
  return `/api/register-shifts?store_id=${storeId}&include_summary=0&status=open&limit=1`;
}

async function openShift(binding: SnapshotBinding, opening_cash: number): Promise<RegisterShift> {
  const { storeId: store_id } = binding;
  // Used when the reply got lost: a row found at the open-shift address counts as the new shift
  // only if it hasn't ended and is of this store and person.
  const isNew = (row: RegisterShift) => !row.end_time && cashierShiftBelongsTo(row, binding);
  const { data } = await sendChange<ReplyTo<'POST /api/register-shifts'>>('/api/register-shifts', {
    method: 'POST',
    body: JSON.stringify({ store_id, opening_cash } satisfies SentTo<'POST /api/register-shifts'>),
    // There can't be two: it wouldn't have been started beside an open one.
    arrived: inRows(openShiftAddress(store_id), isNew, data => ({ data })),
  });
  return data;
}

/**
 * The id may be negative, as that of a shift opened on the device is, but not 0 or a fraction. A
 * missing, ended or foreign shift throws, and the start is then told as failed.
 */
function requireOpen(shift: RegisterShift | undefined, binding: SnapshotBinding): asserts shift is RegisterShift {
  const isOpen = !!shift && cashierShiftBelongsTo(shift, binding) && Number.isSafeInteger(shift.id) && shift.id !== 0;
  if (!isOpen || shift.end_time) throw new Error(tr('Refresh this register to check whether the shift started.'));
}

/** A shift that is open already shows itself. */
async function tellRefusal(failure: CodedError): Promise<void> {
  // Told that a shift is already open, the shift view drops its records and draws that shift
  // instead of showing an error. In any other view, or for any other failure, the message is
  // shown.
  const isShown = failure.code === 'REGISTER_SHIFT_ALREADY_OPEN' && state.posView === 'shift';
  if (!isShown) toast(failure.message, 'error');
  if (!isShown) return;
  clearCashierShiftRecords();
  try {
    await renderPOS(false, true);
  } catch (other) {
    toast((other as Error).message, 'error');
  }
}

function isSame(one: unknown, binding: SnapshotBinding): boolean {
  return offline.offlineBindingsMatch(one as SnapshotBinding | null, binding);
}

function showBusy(button: HTMLButtonElement, busy: boolean): void {
  button.disabled = busy;
  if (busy) button.setAttribute('aria-busy', 'true');
  else button.removeAttribute('aria-busy');
}

/*
 * Tells a cashier how much cash came in after their last shift ended. It takes two reads, one
 * after the other: the shifts give the latest end, and a summary from that moment on gives the
 * cash. The notice stays hidden when there is nothing to tell, when the view has changed
 * meanwhile, or when a read fails.
 */
import type { ReplyTo } from '../../../shared/requests/service';
import { noteView } from '../../../shell/late-replies';
import { api } from '../../../shell/request/request';
import { noteSilentFailure } from '../../../shell/silent-failures';
import { state } from '../../../shell/state';
import { languageText } from '../../../shell/texts/language';
import { idr } from '../../../shell/texts/money-text';
import { offline } from '../../../subsystems';
import { cashierShiftBelongsTo } from './shift-records';

/**
 * For each of the two reads, not for both together.
 */
const READ_MS = 8000;

/** Cash that was taken without a shift lies in the drawer that the next one begins with. */
export async function showCashSinceShift(place: HTMLElement, signal: AbortSignal | null): Promise<void> {
  if (state.offlineMode.active) return;
  const inView = noteView(signal);
  try {
    const cash = await cashSinceShift(signal);
    // Written this way round, the test also stops NaN, which `cash <= 0` would let through.
    if (!(cash > 0) || !inView()) return;
    place.textContent = languageText({
      en: `Cash taken since your last shift: ${idr(cash)}`,
      id: `Uang tunai yang diterima sejak sif terakhir Anda: ${idr(cash)}`,
      'zh-CN': `自您上个班次以来收取的现金：${idr(cash)}`,
    });
    place.hidden = false;
  } catch (failure) {
    noteSilentFailure(failure as Error);
  }
}

async function cashSinceShift(signal: AbortSignal | null): Promise<number> {
  const binding = offline.offlineSnapshotBinding();
  const options = { backgroundRead: true, timeoutMs: READ_MS, signal };
  const { storeId: store, userId } = binding;
  const shifts = await api<ReplyTo<'GET /api/register-shifts'>>(
    `/api/register-shifts?store_id=${store}&limit=50`,
    options,
  );
  const ends = shifts.data.filter(row => cashierShiftBelongsTo(row, binding)).map(row => Number(row.end_time || 0));
  if (!ends.length) return 0;
  // Starts just after the latest end, so that moment isn't counted twice: ends of 1000 and 2000
  // give 2001. A shift still running counts as 0 and doesn't move the start.
  const start = Math.max(...ends) + 1;
  const url = `/api/register-shift-summary?store_id=${store}&operator_id=${userId}&start_time=${start}`;
  const { data } = await api<ReplyTo<'GET /api/register-shift-summary'>>(url, options);
  // No shift began then: who only knows shifts may tell of another time. A device may not have all that was sold.
  if (data.start_time !== start || data.local_only) return 0;
  return Number(data.cash_revenue || 0) + Number(data.cash_topups || 0);
}

import type { ShiftSummary } from '../../shared/records';
import { bookedMethod, bookedTime } from '../../shared/shifts/booked-money';
import { DEFAULT_TIME_ZONE } from '../../shared/time/wall-clock';
import { offline } from '../../subsystems';
import { currentStore } from '../current-outlet';
import { state } from '../state';
import type { Answer, ApiRequest } from './api-request';

/** Orders and shift totals come from the device's register database; the saved copy holds only the working orders. */
export async function readLocalRegister({ url, options: { signal } }: ApiRequest): Promise<Answer | undefined> {
  const { pathname, searchParams: query } = new URL(url, location.origin);
  const [, orderId] = /^\/api\/orders\/(-?\d+)$/.exec(pathname) ?? [];
  const history = pathname === '/api/orders' && query.has('page_size');
  const shift = pathname === '/api/register-shift-summary';
  if (!orderId && !history && !shift) return undefined;

  offline.offlineReadResponse(url, true);
  if (orderId) return readOrder(orderId, signal);
  return { body: await (history ? readHistory(query, signal) : readShift(query, signal)) };
}

async function readOrder(id: string, signal: RequestInit['signal']): Promise<Answer | undefined> {
  const { order } = await offline.readInteractiveLocalPosData<{ order?: unknown }>({ action: 'order', id }, signal);
  return order ? { body: { data: order } } : undefined;
}

function readHistory(query: URLSearchParams, signal: RequestInit['signal']): Promise<object> {
  const asked = {
    ...Object.fromEntries(query),
    timezone: currentStore()?.timezone || DEFAULT_TIME_ZONE,
    openOnly: state.boot?.permissions?.sales_totals?.read === false,
  };
  return offline.readInteractiveLocalPosData({ action: 'history', query: asked }, signal);
}

async function readShift(query: URLSearchParams, signal: RequestInit['signal']): Promise<object> {
  const operatorId = Number(query.get('operator_id') || state.boot?.user.id);
  const start = Number(query.get('start_time') || 0);
  const end = Number(query.get('end_time') || Math.floor(offline.trustedClockNow()) + 1);
  const request = { action: 'shift-summary', start, end, operatorId };
  const reply = await offline.readInteractiveLocalPosData<{ data?: ShiftSummary }>(request, signal);
  if (reply.data) {
    addBookkeeping(reply.data, operatorId);
    addTopups(reply.data, operatorId);
  }
  return reply;
}

/** The database knows the sales; what else went in and out of the drawer stands in the saved copy. */
function addBookkeeping(summary: ShiftSummary, operatorId: number): void {
  const { offlineViews, paymentMethods } = offline.offlineData() ?? {};
  const { entries = [] } = offlineViews?.bookkeeping ?? {};
  for (const entry of entries) {
    const staff = Number(entry.staff_id || entry.created_by || state.boot?.user.id);
    const time = bookedTime(entry);
    if (staff !== operatorId || !(time >= summary.start_time && time < summary.end_time)) continue;
    const kind = entry.entry_type === 'income' ? 'income' : 'expenses';
    addTo(summary, `other_${kind}`, entry.amount);
    if (bookedMethod(entry, paymentMethods?.methods) === 'cash') addTo(summary, `cash_other_${kind}`, entry.amount);
  }
}

function addTopups(summary: ShiftSummary, operatorId: number): void {
  for (const { create_time, created_by, paid_amount, tender_method } of offline.bookedHere().topups) {
    const isIn = create_time >= summary.start_time && create_time < summary.end_time;
    if (isIn && created_by === operatorId && tender_method === 'cash') addTo(summary, 'cash_topups', paid_amount ?? 0);
  }
}

type Total = 'other_income' | 'other_expenses' | 'cash_other_income' | 'cash_other_expenses' | 'cash_topups';

function addTo(summary: ShiftSummary, total: Total, amount = 0): void {
  summary[total] = Math.round((Number(summary[total] || 0) + Number(amount)) * 100) / 100;
}

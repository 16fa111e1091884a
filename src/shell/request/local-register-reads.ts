/*
 * Answers three kinds of API read from the device's database: one order by its id, a page of order
 * history and a shift summary. Any other path, like an order that the database doesn't have,
 * yields undefined, which lets the caller turn to another source. The shift summary is pieced
 * together: the database gives the sales for a span, booked drawer movements are added to that
 * reply in place, and an earlier summary from the saved data goes on top when it fits.
 */
import { money } from '../../shared/money/money';
import type { ShiftSummary } from '../../shared/records';
import { addSummaries } from '../../shared/shifts/add-summaries';
import { shiftSummary } from '../../shared/shifts/shift-summary';
import { DEFAULT_TIME_ZONE } from '../../shared/time/wall-clock';
import { offline } from '../../subsystems';
import { currentStore } from '../current-outlet';
import { state } from '../state';
import type { Answer, ApiRequest } from './api-request';

/** Orders and shift totals come from the device's register database; the saved copy holds only the working orders. */
export async function readLocalRegister({ url, options: { signal } }: ApiRequest): Promise<Answer | undefined> {
  const { pathname, searchParams: query } = new URL(url, location.origin);
  // The pattern is anchored and allows a minus sign: "/api/orders/-12" gives "-12", while
  // "/api/orders/12/items" gives no id.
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
  // The time zone and `openOnly` come after the spread, so query parameters of the same names
  // can't override them. Only an explicit false permission sets `openOnly`; a missing one doesn't.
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
  // The database has the bills since it was made; what the shift came to before, the service said then.
  const known = offline.offlineData()?.offlineViews?.shiftBefore;
  // The saved summary is used only for the same start and the signed-in user; otherwise the
  // database is asked for the whole span.
  const before = known?.start_time === start && operatorId === Number(state.boot?.user.id) ? known : undefined;
  // Asking from where the saved part ends keeps bills from counting twice: with a start of 100 and
  // a saved part up to 160, the database is asked from 160.
  const request = { action: 'shift-summary', start: before?.end_time ?? start, end, operatorId };
  const reply = await offline.readInteractiveLocalPosData<{ data?: ShiftSummary }>(request, signal);
  if (!reply.data) return reply;
  // This must come before the two parts are joined, because it takes its span from the summary it
  // is given.
  addBooked(reply.data, operatorId);
  return before ? { ...reply, data: addSummaries(before, reply.data) } : reply;
}

const BOOKED = ['other_income', 'other_expenses', 'cash_other_income', 'cash_other_expenses', 'cash_topups'] as const;

/** The database knows the sales; what else went in and out of the drawer stands in the saved copy. */
function addBooked(summary: ShiftSummary, operatorId: number): void {
  const { offlineViews, paymentMethods } = offline.offlineData() ?? {};
  const entries = offline.withBookedTimes(offlineViews?.bookkeeping?.entries ?? []).map(entry => ({
    ...entry,
    staff_id: Number(entry.staff_id || entry.created_by || state.boot?.user.id),
  }));
  // Orders stay empty because the database reply already holds the sales; passing them here would
  // count them twice.
  const facts = {
    orders: [],
    entries,
    topups: offline.bookedHere().topups,
    methods: paymentMethods?.methods ?? [],
  };
  const { start_time: start, end_time: end, details } = summary;
  const booked = shiftSummary(facts, { operatorId, start, end });
  // A missing figure counts as 0, and one with nothing booked stays untouched.
  for (const name of BOOKED) if (booked[name]) summary[name] = money(Number(summary[name] || 0) + Number(booked[name]));
  if (summary.net_operating_result !== undefined)
    summary.net_operating_result = money(summary.net_operating_result + booked.net_operating_result!);
  if (!details) return;
  details.topups = [...(details.topups ?? []), ...booked.details!.topups!];
  details.bookkeeping = [...(details.bookkeeping ?? []), ...booked.details!.bookkeeping!];
}

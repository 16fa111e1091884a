/*
 * Keeps the shifts of cashiers from opening to closing, lists and sums them up, and reopens one
 * that was closed too early. Closing freezes the summary and the cash figures in the shift's row;
 * reopening moves them into a handover record and empties them again. Both go through ownShift, so
 * they work on the cashier's own shift, and both group their writes in records.together. Shifts of
 * one cashier in an outlet follow each other without sharing a millisecond, which open and the
 * close request ensure together.
 */
import type { Context } from 'hono';
import type { HandoverRecord } from '../../../../src/shared/records';
import { cashOf } from '../../../../src/shared/shifts/drawer-cash';
import { DAY_MS } from '../../../../src/shared/time/date-range-limit';
import { companyFor, listedStores, requireRight, requireStore } from '../../access';
import type { Row } from '../../demo/demo-business';
import { deviceWorkOf, momentOf, noteMade, serviceId } from '../../device-work';
import { handoverOf } from '../../handovers';
import { printPicture } from '../../print-jobs';
import { bodyFields, queryOf } from '../../request-body';
import { type Family, newRoutes, type RequestContext, type Service } from '../../service';
import { notFound, ServiceError } from '../../service-error';
import { type ShiftRow, summaryOf } from '../../shifts';

const SHIFTS = 'register-shifts';
const HANDOVERS = 'register-handovers';

/** Cashiers' shifts: opened with what is in the drawer, closed with what was counted. */
export const shifts: Family = service => {
  const { records } = service;
  return newRoutes()
    .get('/api/register-shifts', c => {
      const { store_id, operator_id, status, limit = '50', include_handover_history } = queryOf(c);
      const store = listedStores(c.var.account, store_id);
      const isAll = operator_id === 'all';
      if (isAll) requireRight(c.var.account, 'reports', 'read');
      // Without the right to read reports a cashier sees only their own rows; the same condition
      // narrows shifts and handovers alike.
      const own = isAll ? {} : { operator_id: c.var.account.user.id };
      const where = { ...own, ...(status === 'open' && { end_time: null }) };
      const newest = { store, sort: '-start_time', limit: Number(limit) };
      const rows = records.list<ShiftRow>(SHIFTS, { ...newest, where });
      if (include_handover_history)
        rows.push(...records.list<HandoverRecord & Row>(HANDOVERS, { ...newest, where: own }).map(listedHandover));
      // Shifts and handovers are each fetched newest first, up to the limit, and have to be sorted
      // again as one list before it is cut. With a limit of 50 there can be 100 rows here, of
      // which the newest 50 are returned.
      rows.sort((one, other) => Number(other.start_time) - Number(one.start_time));
      return { data: rows.slice(0, Number(limit)) };
    })
    .get('/api/register-shift-summary', c => {
      const { store_id, operator_id, start_time, end_time } = queryOf(c);
      const store = requireStore(c.var.account, store_id);
      if (!store) throw notFound('This outlet');
      const operatorId = Number(operator_id || c.var.account.user.id);
      if (operatorId !== c.var.account.user.id) requireRight(c.var.account, 'reports', 'read');
      const start = Number(start_time);
      const shift = records.first<ShiftRow>(SHIFTS, { store, where: { operator_id: operatorId, start_time: start } });
      // A closed shift answers with the figures frozen at its closing. A reopened one has lost its
      // summary, so it is worked out anew below, as is a request without an end.
      if (end_time && shift?.summary) return { data: shift.summary };
      // For a shift still running the end lies one millisecond ahead, so that what happens right
      // now is within the range.
      const end = Number(end_time || service.now() + 1);
      return { data: summaryOf(service, store, { operatorId, start, end }) };
    })
    .get('/api/register-handovers/:id{\\d+}', c => {
      const handover = records.get<HandoverRecord & Row>(HANDOVERS, Number(c.req.param('id')));
      if (!handover || !requireStore(c.var.account, handover.store_id)) throw notFound('This handover');
      if (handover.operator_id !== c.var.account.user.id) requireRight(c.var.account, 'reports', 'read');
      return { data: handover };
    })
    .post('/api/register-shifts', async c => {
      const { store_id, opening_cash } = await bodyFields(c);
      const store = requireStore(c.var.account, store_id ?? c.req.header('X-Nalvo-Offline-Store-Id'));
      if (!store) throw notFound('This outlet');
      c.status(201);
      return { data: open(service, c, store, momentOf(service, c), Number(opening_cash ?? 0)) };
    })
    .patch('/api/register-shifts/:id{-?\\d+}/close', async c => {
      const { counted_cash, closing_cash, note = '', open_next_shift, next_opening_cash } = await bodyFields(c);
      const shift = ownShift(service, c);
      if (shift.end_time) throw new ServiceError(409, 'REGISTER_SHIFT_ENDED', 'This register shift has ended already.');
      // A counted amount of 0 is a real count and is kept; only a missing one falls through to
      // closing_cash and then to 0.
      const counted = Number(counted_cash ?? closing_cash ?? 0);
      // A shift can't end before it began, even if the moment of the request lies earlier.
      const end_time = Math.max(momentOf(service, c), shift.start_time);
      const { operator_id: operatorId, start_time: start } = shift;
      // The end handed over is one past end_time, so that a sale in the last millisecond still
      // belongs to this shift. If it ends at 5000, the range runs to 5001, which is also where a
      // next shift begins.
      const summary = summaryOf(service, shift.store_id, { operatorId, start, end: end_time + 1 });
      const data = records.together(() => {
        const figures = { counted_cash: counted, summary, ...cashOf(shift, summary, counted) };
        const closed = records.change(SHIFTS, shift, { ...figures, note: String(note), end_time, status: 'closed' });
        if (!open_next_shift) return closed;
        // This works only after the change above: open looks up the cashier's newest shift in the
        // outlet and refuses while that has no end_time.
        const next = open(service, c, shift.store_id, end_time + 1, Number(next_opening_cash ?? 0));
        return records.change(SHIFTS, closed, { next_shift_id: next.id });
      });
      return { data };
    })
    .post('/api/register-shifts/:id{\\d+}/reverse', async c => {
      requireRight(c.var.account, 'shift_reversal', 'update');
      const { reason = '' } = await bodyFields(c);
      const text = String(reason).trim();
      if (text.length < 3 || text.length > 300)
        throw new ServiceError(422, 'REASON_REQUIRED', 'Say why in 3 to 300 characters.');
      const shift = ownShift(service, c);
      requireReversible(service, shift);
      // The handover is made from the shift while its closing figures still stand in it; the
      // change after it clears them, and the handover is then where they can be read, with the
      // reason.
      const data = records.together(() => {
        records.create(HANDOVERS, { ...handoverOf(shift, c.var.account.user.name), status: 'reversed', reason: text });
        const nothing = { counted_cash: null, expected_cash: null, cash_variance: null, summary: undefined };
        return records.change(SHIFTS, shift, { ...nothing, note: '', end_time: null, status: 'open' });
      });
      return { data };
    })
    .post('/api/register-shifts/:id{\\d+}/print-lan', async c => {
      const store = requireStore(c.var.account, records.get(SHIFTS, Number(c.req.param('id')))?.store_id);
      if (!store) throw notFound('This shift');
      printPicture(service, await bodyFields(c));
      return { data: { printed: true } };
    });
};

/** Starts a cashier's shift after the one before: what was sold at that very moment stands in that one. */
function open(
  service: Service,
  c: Context<RequestContext>,
  store_id: number,
  time: number,
  opening_cash: number,
): ShiftRow {
  const { records } = service;
  const { user } = c.var.account;
  const before = records.first<ShiftRow>(SHIFTS, {
    store: store_id,
    where: { operator_id: user.id },
    sort: '-start_time',
  });
  // The newest shift by start_time is enough to check, since no shift can be opened while that one
  // is still running.
  if (before && !before.end_time)
    throw new ServiceError(409, 'REGISTER_SHIFT_ALREADY_OPEN', 'End the current register shift first.');
  // The start is pushed behind the end of the shift before: if that ended at 5000 and the time
  // given is 4000, this one starts at 5001. Without a shift before, the given time stands.
  const shift = records.create(SHIFTS, {
    store_id,
    company_id: companyFor(c.var.account),
    operator_id: user.id,
    operator_name: user.name,
    status: 'open',
    opening_cash,
    start_time: Math.max(time, Number(before?.end_time ?? 0) + 1),
    end_time: null,
    offline_mutation_id: deviceWorkOf(c)?.operationId,
  }) as ShiftRow;
  noteMade(service, c, SHIFTS, shift.id);
  return shift;
}

/** A shift is closed and reopened by whoever works in it. */
function ownShift(service: Service, c: Context<RequestContext>): ShiftRow {
  // The id passes through serviceId before the lookup. The route for closing also takes ids with a
  // minus sign, the one for reversing doesn't.
  const shift = service.records.get<ShiftRow>(SHIFTS, serviceId(service, c, SHIFTS, Number(c.req.param('id'))));
  if (!shift || !requireStore(c.var.account, shift.store_id)) throw notFound('This shift');
  if (shift.operator_id !== c.var.account.user.id)
    throw new ServiceError(403, 'REGISTER_SHIFT_FOREIGN', "This is another cashier's shift.");
  return shift;
}

/**
 * Four conditions must hold: the shift has ended, no next shift was opened with its closing, it
 * ended no more than DAY_MS ago, and the cashier has no later shift in this outlet. Reopening an
 * earlier one would leave two shifts that overlap.
 */
function requireReversible({ records, now }: Service, shift: ShiftRow): void {
  const { store_id, operator_id, start_time } = shift;
  // The search starts one millisecond after this shift's start, so that it doesn't count the shift
  // itself.
  const later = { operator_id, start_time: { from: start_time + 1 } };
  const isReversible =
    !!shift.end_time &&
    !shift.next_shift_id &&
    now() - shift.end_time <= DAY_MS &&
    !records.count(SHIFTS, { store: store_id, where: later });
  if (!isReversible)
    throw new ServiceError(409, 'REGISTER_SHIFT_FINAL', 'Only your latest shift can be reopened, within 24 hours.');
}

/** Handovers stand among the shifts, whose ids are lower. */
function listedHandover({ summary: _summary, ...handover }: HandoverRecord & Row): ShiftRow {
  // Among shifts; the cash of its beginning was never kept.
  const listed = { ...handover, id: 1_000_000_000 + handover.id, record_type: 'handover', handover_id: handover.id };
  // Handover 12 is listed with the id 1,000,000,012, clear of the shifts' ids, and keeps 12 in
  // handover_id for requests that fetch it.
  return listed as Row as ShiftRow;
}

/*
 * Starts, finishes and corrects the timed session of a bill's line, and prices the line from it.
 * The route passes through changeBill: sessionAfter decides the new session or throws, billed
 * turns it into a quantity and a total, and the payments already taken are checked against the
 * result. A session runs as long as its ended_time is empty, and other code asks here whether a
 * bill still has one running.
 */
import { quantity } from '../../../../src/shared/quantity';
import type { Item, OrderLine, TimedSession } from '../../../../src/shared/records';
import type { OrderRow } from '../../bills';
import type { Row } from '../../demo/demo-business';
import { type Family, newRoutes, type Service } from '../../service';
import { notFound, ServiceError } from '../../service-error';
import type { Fields } from '../../store/records';
import { changeBill, lineId, requirePaymentsCovered } from './orders';

const MINUTE = 60_000;

/** What a bill charges by time: somebody starts a session, ends it, and may correct its times afterwards. */
export const timedItems: Family = service =>
  newRoutes().post('/api/orders/:id{-?\\d+}/timed-items/:line{-?\\d+}', c =>
    changeBill(service, c, (order, body) => {
      const id = lineId(service, c, order, Number(c.req.param('line')));
      const line = order.lines.find(line => line.id === id);
      if (!line) throw notFound('This item');
      const changed = billed(line, sessionAfter(service, line, body));
      const lines = order.lines.map(other => (other === line ? changed : other));
      // Checked with the new lines before they are returned: a correction from 120 to 60 minutes
      // may bring the bill below what was paid.
      requirePaymentsCovered(service, { ...order, lines }, 'Refund the payment before this time costs less.');
      return { lines };
    }),
  );

/** Nothing is paid while its price still grows. */
export function requireEndedSessions({ lines }: OrderRow): void {
  if (runningSessions(lines))
    throw new ServiceError(409, 'TIMER_RUNNING', 'Finish the timed items of this bill before it is paid.');
}

export function runningSessions(lines: readonly OrderLine[]): number {
  // A line without a session isn't timed or hasn't been started, and doesn't block payment.
  return lines.filter(({ timed_session: session }) => session && !session.ended_time).length;
}

/** A repeated request changes nothing: its first reply may have got lost. */
function sessionAfter(service: Service, line: OrderLine, { action, rounding, ...times }: Fields): TimedSession {
  const { timed_session: session } = line;
  // Starting again returns the session as it is, even a finished one, so its clock can't be reset
  // this way.
  if (action === 'start') return session ?? begin(service, line, rounding);
  if (!session) throw new ServiceError(409, 'TIMER_NOT_STARTED', 'Start this timed item first.');
  // A second finish keeps the first end; taking the time anew would charge for the minutes in
  // between.
  if (action === 'finish') return session.ended_time ? session : { ...session, ended_time: service.now() };
  // Unknown actions end here too, as does a correction while the session still runs.
  if (action !== 'correct' || !session.ended_time)
    throw new ServiceError(422, 'TIMER_ACTION', 'Finish this timed item before you correct its times.');
  const [started_time, ended_time] = [Number(times.started_time), Number(times.ended_time)];
  // Written as a negation because a missing or unreadable time becomes NaN, and NaN > x is false,
  // so it is refused as well.
  if (!(ended_time > started_time)) throw new ServiceError(422, 'TIMER_ORDER', 'The end must be after the start.');
  const reason = String(times.reason ?? '').trim();
  if (reason.length < 3 || reason.length > 300)
    throw new ServiceError(422, 'TIMER_REASON', 'Say in 3 to 300 characters why the times change.');
  // The unit and the rounding stay as they were at the start; billed works out the charged minutes
  // again.
  return { ...session, started_time, ended_time };
}

/** By the minutes that its price was for when it was ordered. */
function begin({ records, now }: Service, { item_id, sale_unit, sale_unit_amount }: OrderLine, rounding: unknown) {
  const item = records.get<Item & Row>('items', item_id ?? 0);
  if (!item?.is_time_item) throw new ServiceError(422, 'NOT_TIMED', 'This item is not sold by time.');
  // A line sold as 30 min gives a unit of 30. Otherwise the item's own unit counts, and a missing
  // or zero one ends as 1, so billed never divides by zero.
  const sold = sale_unit === 'min' && sale_unit_amount;
  return {
    started_time: now(),
    ended_time: null,
    unit_minutes: Math.max(1, Number(sold || item.time_unit_minutes) || 1),
    rounding: rounding === 'block' ? 'block' : 'minute',
  } satisfies TimedSession;
}

/** The price of the charged minutes, in whole rupiah: that of a rounded quantity is one that cash can't settle. */
function billed(line: OrderLine, session: TimedSession): OrderLine {
  const { started_time, ended_time, unit_minutes, rounding } = session;
  if (!ended_time) return { ...line, timed_session: session };
  // A started minute counts in full: 70 minutes and 10 seconds become 71. A session finished at
  // once still costs one minute.
  const minutes = Math.max(1, Math.ceil((ended_time - started_time) / MINUTE));
  // With a unit of 60, those 71 minutes are charged as 120 by block. At a price of 60,000 per unit
  // that makes 120,000, against 71,000 by the minute.
  const charged_minutes = rounding === 'block' ? Math.ceil(minutes / unit_minutes) * unit_minutes : minutes;
  return {
    ...line,
    timed_session: { ...session, charged_minutes },
    quantity: quantity(charged_minutes / unit_minutes),
    line_total: Math.round((line.unit_price * charged_minutes) / unit_minutes),
  };
}

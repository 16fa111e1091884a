import { isSettledBill } from '../../shared/bills';
import { keeper } from '../../shell/kept-rows';
import { state } from '../../shell/state';
import type { InboxKind, InboxNotice } from '../workspace/operations/register-inbox';

/** Who calls for a waiter, and who for the bill. */
export type CallKind = Exclude<InboxKind, 'qr_order'>;

interface Waiting {
  /** The person and the outlet. */
  of: string;
  /** Guests' orders that wait for approval. */
  orders: number;
  calls: Partial<Record<CallKind, readonly InboxNotice[]>>;
  /** Calls that were there before. */
  known: Set<number>;
}

let waiting: Waiting | undefined;

function waitingHere(): Waiting {
  if (waiting?.of !== keeper()) waiting = { of: keeper(), orders: 0, calls: {}, known: new Set() };
  return waiting;
}

export function waitingGuests(): number {
  return waitingHere().orders + waitingCalls('waiter_call') + waitingCalls('payment_notice');
}

export function waitingCalls(kind: CallKind): number {
  const calls = waitingHere().calls[kind] ?? [];
  return kind === 'payment_notice' ? calls.filter(isUnpaid).length : calls.length;
}

/** The register knows of a payment before the service is asked again. */
function isUnpaid({ order_number }: InboxNotice): boolean {
  return !state.posData?.orders?.some(bill => bill.order_number === order_number && isSettledBill(bill));
}

export function noteWaitingOrders(count: number): void {
  waitingHere().orders = count;
}

/** Answers those that have come since the last time; the first time, nobody knows. */
export function noteCalls(kind: CallKind, calls: readonly InboxNotice[]): InboxNotice[] {
  const here = waitingHere();
  const news = here.calls[kind] ? calls.filter(({ id }) => !here.known.has(id)) : [];
  here.calls[kind] = calls;
  for (const { id } of calls) here.known.add(id);
  return news;
}

import { keeper } from '../../shell/kept-rows';

/** Guests' orders that wait for approval, calls for a waiter, and for the bill. */
export type WaitingKind = 'orders' | 'calls' | 'bills';

const NOBODY = { orders: 0, calls: 0, bills: 0 };
/** Who waits where this person works. */
const waiting = { of: '', ...NOBODY };

export function waitingGuests(): number {
  return waiting.of === keeper() ? waiting.orders + waiting.calls + waiting.bills : 0;
}

export function noteWaitingGuests(kind: WaitingKind, count: number): void {
  if (waiting.of !== keeper()) Object.assign(waiting, { of: keeper(), ...NOBODY });
  waiting[kind] = count;
}

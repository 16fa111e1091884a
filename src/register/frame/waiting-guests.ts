import { keeper } from '../../shell/kept-rows';

/** Guests' orders that wait for approval, and calls for a waiter, where this person works. */
const waiting = { of: '', orders: 0, calls: 0 };

export function waitingGuests(): number {
  return waiting.of === keeper() ? waiting.orders + waiting.calls : 0;
}

export function noteWaitingGuests(kind: 'orders' | 'calls', count: number): void {
  if (waiting.of !== keeper()) Object.assign(waiting, { of: keeper(), orders: 0, calls: 0 });
  waiting[kind] = count;
}

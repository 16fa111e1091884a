import { balanceDue, money } from '../../shared/money/money';
import type { Order, StoredMutation } from '../../shared/records';
import { state } from '../../shell/state';
import { localFirstEnabled } from '../device-support';

/*
 * Guests have paid here and gone, and the service has come to another total: the office has changed a price since. Their bill
 * stands in the register's status until somebody has seen it.
 */

export interface ChangedBill {
  /** The payment's, in the device's queue. */
  entryId: string;
  bill: { id: number; number: string; amount: number };
  /** What was taken beyond what the bill costs, or is missing. */
  over: number;
  due: number;
}

const keyOf = (storeId: unknown): string => `nalvo.pos.changed-bills.v1.${storeId}`;
const MOST = 50;

/** The service has booked a payment on its bill, which may have cost something else. */
export function noteBooked(
  { mutationId, request, optimistic }: StoredMutation,
  booked: Partial<Order> | undefined,
): void {
  const told = optimistic?.data as Partial<Order> | undefined;
  if (!booked?.id || booked.grand_total === undefined || told?.grand_total === undefined) return;
  const amount = Number(request.body['amount'] ?? 0);
  const taken = optimistic?.given ?? amount;
  // The answer to a lower booking may have been lost, and come again: the paid bill still tells.
  const isPaid = booked.paid_total !== undefined && balanceDue(booked as Order) === 0;
  const missing = isPaid ? Number(told.paid_total ?? 0) - Number(booked.paid_total) : 0;
  const over = money(Math.max(taken - amount, missing));
  const due = money(balanceDue(booked as Order) - balanceDue(told as Order));
  // A register database goes on with the device's own ids.
  const id = (localFirstEnabled() && told.id) || booked.id;
  const bill = { id, number: told.order_number ?? booked.order_number ?? '', amount: taken };
  // Guests who pay in parts owe the rest once.
  const isKnown = (earlier: ChangedBill) => !earlier.over && earlier.bill.id === bill.id;
  const others = changedBills().filter(earlier => earlier.entryId !== mutationId && !isKnown(earlier));
  const changed = { entryId: mutationId, bill, over: Math.max(0, over), due: Math.max(0, due) };
  keep([...others, ...(over < 0.01 && due < 0.01 ? [] : [changed])].slice(-MOST));
}

export function changedBills(): ChangedBill[] {
  try {
    return JSON.parse(localStorage.getItem(keyOf(state.storeId)) ?? '[]');
  } catch {
    return [];
  }
}

export function forgetChangedBill(entryId: string): void {
  keep(changedBills().filter(changed => changed.entryId !== entryId));
}

function keep(bills: ChangedBill[]): void {
  try {
    localStorage.setItem(keyOf(state.storeId), JSON.stringify(bills));
  } catch {
    // Without storage, the settings still list the totals that were changed.
  }
}

import type { BookkeepingEntry, WalletTransaction } from '../../shared/records';
import { state } from '../../shell/state';
import { trustedClockNow } from '../trusted-clock';

/*
 * What this device took into its drawer, or out of it, beside the sales. No copy of the outlet has the top-ups, and a
 * copy gets the books only now and then; the drawer is counted without the network all the same.
 */

interface Booked {
  topups: WalletTransaction[];
  entries: BookkeepingEntry[];
}

/** Longer than any shift. */
const KEPT_MS = 3 * 24 * 3_600_000;

const keyOf = (storeId: unknown): string => `nalvo.pos.booked-here.v1.${storeId}`;

/** Takes a top-up of a member's card, however it was paid. */
export function noteTopup(paid_amount: number, amount: number, tender_method: string): void {
  const topup = { transaction_type: 'topup', amount, paid_amount, tender_method, balance_after: 0 };
  keep(({ topups }) => topups.push({ ...topup, ...bookedNow() }));
}

/** Takes an entry of the books: the service only tells their day, and a shift may have begun after its noon. */
export function noteEntry(booked: BookkeepingEntry): void {
  keep(({ entries }) => entries.push({ ...booked, source: 'pos', ...bookedNow() }));
}

/** What this device booked and the saved books lack: the copy gets them only now and then. What waits here stands in them. */
export function missingIn(saved: readonly BookkeepingEntry[]): BookkeepingEntry[] {
  return bookedHere().entries.filter(({ id }) => id > 0 && !saved.some(entry => entry.id === id));
}

/** Entries of the saved books, with the time at which this device booked them. */
export function withBookedTimes(saved: readonly BookkeepingEntry[]): BookkeepingEntry[] {
  const timed = saved.filter(({ create_time }) => create_time);
  // What waited here has another id at the service.
  const notes = bookedHere().entries.filter(note => !timed.some(({ id }) => id === note.id));
  return saved.map(entry => {
    if (entry.create_time || entry.source !== 'pos') return entry;
    const at = notes.findIndex(note => note.id === entry.id || (note.id < 0 && saysTheSame(note, entry)));
    return at < 0 ? entry : { ...entry, create_time: notes.splice(at, 1)[0]!.create_time! };
  });
}

function saysTheSame(one: BookkeepingEntry, other: BookkeepingEntry): boolean {
  const said = ({ entry_type, amount, payer_name, memo, staff_id, created_by }: BookkeepingEntry) =>
    JSON.stringify([entry_type, Number(amount), payer_name ?? '', memo ?? '', Number(staff_id || created_by)]);
  return said(one) === said(other);
}

/** By the clock of the payments that the shift is counted with. */
function bookedNow(): { create_time: number; created_by: number } {
  return { create_time: Math.floor(trustedClockNow()), created_by: Number(state.boot?.user.id) };
}

function keep(add: (booked: Booked) => unknown): void {
  const { topups, entries } = bookedHere();
  const isRecent = ({ create_time }: { create_time?: number }) => Number(create_time) > trustedClockNow() - KEPT_MS;
  const booked = { topups: topups.filter(isRecent), entries: entries.filter(isRecent) };
  add(booked);
  try {
    localStorage.setItem(keyOf(state.storeId), JSON.stringify(booked));
  } catch {
    // Without storage, the next summary of the service is the first to have it.
  }
}

export function bookedHere(): Booked {
  try {
    return JSON.parse(localStorage.getItem(keyOf(state.storeId)) ?? 'null') ?? { topups: [], entries: [] };
  } catch {
    return { topups: [], entries: [] };
  }
}

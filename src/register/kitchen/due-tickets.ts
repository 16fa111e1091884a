import { pageStorage } from '../../shell/page-storage';
import { noteSilentFailure } from '../../shell/silent-failures';
import { state } from '../../shell/state';

/** Lines that the kitchen has yet to hear of. */
export interface DueTicket {
  orderId: number;
  lineIds: readonly number[];
  /** Whose: that of one person in one outlet. */
  owner: string;
}

const KEY = 'kuvo.kitchen-tickets-due';

/** Keeps a ticket until it is with the printers, also when the page goes away meanwhile. Answers how to forget it. */
export function keepDueTicket(orderId: number, lineIds: readonly number[]): () => void {
  const ticket: DueTicket = { orderId, lineIds, owner: owner() };
  const text = JSON.stringify(ticket);
  write([...read(), ticket]);
  return () => write(read().filter(other => JSON.stringify(other) !== text));
}

/** The tickets that a page of this person left behind, which then are forgotten. */
export function takeDueTickets(): DueTicket[] {
  const all = read();
  const own = all.filter(ticket => ticket.owner === owner());
  if (own.length) write(all.filter(ticket => !own.includes(ticket)));
  return own;
}

function owner(): string {
  return `${state.boot?.user.id}.${state.storeId}`;
}

function read(): DueTicket[] {
  try {
    return JSON.parse(pageStorage().getItem(KEY) ?? '[]') as DueTicket[];
  } catch {
    return [];
  }
}

function write(tickets: DueTicket[]): void {
  try {
    if (tickets.length) pageStorage().setItem(KEY, JSON.stringify(tickets));
    else pageStorage().removeItem(KEY);
  } catch (failure) {
    noteSilentFailure(failure);
  }
}

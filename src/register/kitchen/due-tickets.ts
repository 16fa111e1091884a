import { newUuid } from '../../shared/uuid';
import { keeper, keepRows, keptRows } from '../../shell/kept-rows';

/** Lines that the kitchen has yet to hear of. They stay here until they are print tasks, whatever becomes of the page. */
export interface DueTicket {
  id: string;
  orderId: number;
  lineIds: readonly number[];
  orderNumber?: string | undefined;
  /** Whose: that of one person in one outlet. */
  owner: string;
  time: number;
}

const KEY = 'kuvo.kitchen-tickets-due';

/** Somebody in this page sees to them right now. */
const inHand = new Set<string>();

/**
 * Keeps a ticket until `print` has made print tasks of it, whatever becomes of the page meanwhile. While that has no
 * answer, it waits for somebody who looks for such tickets; a failure is for the caller to see to.
 */
export async function whileDue<Jobs>(
  ticket: Pick<DueTicket, 'orderId' | 'lineIds' | 'orderNumber'>,
  print: () => Promise<Jobs | null>,
): Promise<Jobs | null> {
  const due = { ...ticket, id: newUuid(), owner: keeper(), time: Date.now() };
  inHand.add(due.id);
  keepRows(KEY, [...keptRows<DueTicket>(KEY), due]);
  watchLeaving();
  try {
    const jobs = await print();
    // A page that goes away has its requests cut, and would take that for an answer.
    if (jobs && !isLeaving) forgetDueTicket(due);
    else leaveDueTicket(due);
    return jobs;
  } catch (failure) {
    // Its print tasks would end with it as well: the next page makes them.
    if (isLeaving) {
      leaveDueTicket(due);
      return null;
    }
    forgetDueTicket(due);
    throw failure;
  }
}

/** By then, a page that could have gone away has stayed. */
const STAYS_AFTER_MS = 2000;
let isWatching = false;
let isLeaving = false;

function watchLeaving(): void {
  if (isWatching) return;
  isWatching = true;
  addEventListener('beforeunload', () => {
    isLeaving = true;
    setTimeout(() => {
      isLeaving = false;
    }, STAYS_AFTER_MS);
  });
}

/** This person's tickets that nobody sees to, such as those of the page before. Whoever takes them does. */
export function takeDueTickets(): DueTicket[] {
  const left = keptRows<DueTicket>(KEY).filter(ticket => ticket.owner === keeper() && !inHand.has(ticket.id));
  for (const { id } of left) inHand.add(id);
  return left;
}

/** They are with the printers, or somebody was told. */
export function forgetDueTicket({ id }: DueTicket): void {
  inHand.delete(id);
  keepRows(
    KEY,
    keptRows<DueTicket>(KEY).filter(ticket => ticket.id !== id),
  );
}

/** Nobody could say where to print: somebody has to see to it later. */
export function leaveDueTicket({ id }: DueTicket): void {
  inHand.delete(id);
}

export function isOwnTicket(ticket: DueTicket): boolean {
  return ticket.owner === keeper();
}

/** What isn't even a print task yet. */
export function countDueTickets(): number {
  return keptRows<DueTicket>(KEY).filter(isOwnTicket).length;
}

import { newUuid } from '../../shared/uuid';
import { keeper, keepRows, keptRows } from '../../shell/kept-rows';

/** What a deed still has to print. It stays here until all of it is a print task, whatever becomes of the page. */
export interface DuePrints {
  id: string;
  orderId: number;
  orderNumber?: string | undefined;
  /** The kitchen gets their tickets … */
  lineIds: readonly number[];
  /** … and stickers for these. */
  stickerIds: readonly number[];
  /** Nobody knows which of them are new: the service says what the kitchen still needs of the bill. */
  serviceChooses?: boolean | undefined;
  /** Somebody else sees to the tickets, or nobody wants them. */
  ticketsDone?: boolean | undefined;
  /** For the guests and the office. In a browser, each of them waits for somebody at its dialog: they come last. */
  copies?: readonly string[] | undefined;
  /** Whose: that of one person in one outlet. */
  owner: string;
  time: number;
}

const KEY = 'kuvo.kitchen-tickets-due';

/** Somebody in this page sees to them right now. */
const inHand = new Set<string>();

/** Notes what is to be printed, in the hand of whoever notes it. */
export function noteDuePrints(prints: Omit<DuePrints, 'id' | 'owner' | 'time'>): DuePrints {
  const due = { ...prints, id: newUuid(), owner: keeper(), time: Date.now() };
  inHand.add(due.id);
  keepRows(KEY, [...keptRows<DuePrints>(KEY), due]);
  watchLeaving();
  return due;
}

/** By then, a page that could have gone away has stayed. */
const STAYS_AFTER_MS = 2000;
let isWatching = false;
let leaving = false;

function watchLeaving(): void {
  if (isWatching) return;
  isWatching = true;
  addEventListener('beforeunload', () => {
    leaving = true;
    setTimeout(() => {
      leaving = false;
    }, STAYS_AFTER_MS);
  });
}

/** The page goes away: its requests are cut, and its print tasks end with it. The next one sees to what is due. */
export function isLeaving(): boolean {
  return leaving;
}

/** What this person has due and nobody sees to, such as that of the page before. Whoever takes it does. */
export function takeDuePrints(): DuePrints[] {
  const left = keptRows<DuePrints>(KEY).filter(due => isOwn(due) && !inHand.has(due.id));
  for (const { id } of left) inHand.add(id);
  if (left.length) watchLeaving();
  return left;
}

/** It is with the printers, or somebody was told. */
export function forgetDuePrints({ id }: DuePrints): void {
  inHand.delete(id);
  keepRows(
    KEY,
    keptRows<DuePrints>(KEY).filter(due => due.id !== id),
  );
}

/** Nobody could say where to print: somebody has to see to it later. */
export function leaveDuePrints({ id }: DuePrints): void {
  inHand.delete(id);
}

export function isOwn(due: DuePrints): boolean {
  return due.owner === keeper();
}

/** What isn't even a print task yet. */
export function countDuePrints(): number {
  return keptRows<DuePrints>(KEY).filter(isOwn).length;
}

import { isRefusal } from '../../shared/requests/refusal';
import { ON_ITS_WAY_MS } from '../../shared/requests/time-limit';
import { sameId } from '../../shared/row-by-id';
import { keeper, keepRows, keptRows } from '../../shell/kept-rows';
import { noteSilentFailure } from '../../shell/silent-failures';

export { ON_ITS_WAY_MS };

/** Deeds after which something is printed: of a bill, and the approval of a guest's request. */
export type SentKind = 'payment' | 'release' | 'revision' | 'cancellation' | 'approval';

/** A deed that has gone out, and what has to be known of its subject until somebody hears what became of it. */
export interface SentDeed<Known = object> {
  kind: SentKind;
  /** The bill or the request. */
  id: number;
  known: Known;
  /** Whose: that of one person in one outlet. */
  owner: string;
  time: number;
  /** Its request has ended: what isn't there now won't come any more. */
  ended?: true;
}

const KEY = 'kuvo.deeds-sent';
const AGAIN_AFTER_MS = 10_000;
/** Until then its subject itself tells what became of it; where that has gone, nobody can. */
const KEPT_MS = 86_400_000;

/** Somebody in this page waits for their answer. */
const inHand = new Set<string>();
const nameOf = ({ kind, id }: Pick<SentDeed, 'kind' | 'id'>) => `${kind} ${id}`;

const othersThan = (deed: Pick<SentDeed, 'kind' | 'id'>) =>
  keptRows<SentDeed>(KEY).filter(({ kind, id }) => kind !== deed.kind || !sameId(id, deed.id));

/** Notes a deed before it goes out, in the hand of whoever sends it. */
export function noteSent<Known extends object>(kind: SentKind, id: number, known: Known): SentDeed<Known> {
  const deed = { kind, id, known, owner: keeper(), time: Date.now() };
  inHand.add(nameOf(deed));
  keepRows(KEY, [...othersThan(deed), deed]);
  return deed;
}

/** Somebody in this page still waits for its answer, or looks for it. */
export function isInHand(deed: SentDeed): boolean {
  return inHand.has(nameOf(deed));
}

/** One of which nobody has heard yet. */
export function unheardDeed<Known extends object>(kind: SentKind, id: number): SentDeed<Known> | undefined {
  return keptRows<SentDeed<Known>>(KEY).find(deed => deed.kind === kind && sameId(deed.id, id));
}

/** What isn't there yet may still arrive. */
export function mayStillCome({ ended, time }: SentDeed): boolean {
  return !ended && Date.now() - time <= ON_ITS_WAY_MS;
}

/** Nobody has pressed again since. */
export function isLatest({ kind, id, time }: SentDeed): boolean {
  return unheardDeed(kind, id)?.time === time;
}

/** What follows it is under way, or it was refused. */
export function forgetSent(deed: Pick<SentDeed, 'kind' | 'id'>): void {
  inHand.delete(nameOf(deed));
  keepRows(KEY, othersThan(deed));
}

/** No answer came: somebody has to ask what became of it. A request that was given up may still be on its way. */
export function leaveSent(deed: SentDeed, hasEnded = true): void {
  inHand.delete(nameOf(deed));
  keepRows(KEY, [...othersThan(deed), hasEnded ? { ...deed, ended: true } : deed]);
  void finishUnheardDeeds();
}

/** Sends a deed whose answer tells what to print. Without one, somebody looks for it until all is known. */
export async function sendNoted<Reply>(
  kind: SentKind,
  id: number,
  known: object,
  send: () => Promise<Reply>,
): Promise<Reply> {
  const earlier = unheardDeed(kind, id);
  const sent = noteSent(kind, id, known);
  try {
    const reply = await send();
    forgetSent(sent);
    return reply;
  } catch (failure) {
    // Refused, it may be because an earlier press has arrived after all.
    if (!isRefusal(failure)) leaveSent(sent);
    else if (earlier) leaveSent(earlier);
    else forgetSent(sent);
    throw failure;
  }
}

/** Asks what became of a deed, and does what follows. False as long as nobody can tell. */
type Finish<Known = never> = (deed: SentDeed<Known>) => Promise<boolean>;

let finishers: { [Kind in SentKind]?: Finish } = {};

/** Says who sees to deeds of each kind. */
export function connectDeeds(all: typeof finishers): void {
  finishers = all;
}

let nextLook: ReturnType<typeof setTimeout> | undefined;

/** Sees to this person's deeds of which nobody has heard, such as those of the page before, until all are known. */
export async function finishUnheardDeeds(): Promise<void> {
  const isUnheard = (deed: SentDeed) => finishers[deed.kind] && deed.owner === keeper() && !inHand.has(nameOf(deed));
  const unheard = keptRows<SentDeed<never>>(KEY).filter(isUnheard);
  for (const deed of unheard) inHand.add(nameOf(deed));
  const seen = await Promise.all(unheard.map(see));
  if (seen.every(Boolean)) return;
  clearTimeout(nextLook);
  nextLook = setTimeout(() => void finishUnheardDeeds(), AGAIN_AFTER_MS);
}

async function see(deed: SentDeed<never>): Promise<boolean> {
  const isOld = Date.now() - deed.time > KEPT_MS;
  const isOver = isOld || !!(await finishers[deed.kind]!(deed).catch(noteSilentFailure));
  // Whoever pressed again sees to that.
  if (!isLatest(deed)) return true;
  if (isOver) forgetSent(deed);
  else inHand.delete(nameOf(deed));
  return isOver;
}

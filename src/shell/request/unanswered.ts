import { offline } from '../../subsystems';
import { $ } from '../dom';
import { keeper, keepRows, keptRows } from '../kept-rows';
import type { ApiError } from './api-error';

/** Something sent, of which nobody has heard yet. */
interface UnansweredDeed {
  id: string;
  /** What it asks, and of what. */
  subject: string;
  text: string;
  sentAt: number;
}

/** How long an unanswered deed keeps its name once its form is closed. */
export const SAME_FOR_MS = 600_000;
/** The open forms from which deeds went out: whoever sends one again means the same, however long the line was cut. */
const forms = new Map<string, Element>();

/** Deeds whose answer this page waits for. */
const waiting = new Map<string, number>();
/** By person and outlet; a page reads what it left behind once. */
const known = new Map<string, UnansweredDeed[]>();

/** What else is known of a deed. */
interface DeedKind<Reply> {
  /** The service shall do either this one or one before about the same subject that nobody has heard of, and tell which. */
  takesOver?: boolean;
  /** With its answer, what was asked of the subject before is out of date. */
  settles?: boolean;
  /** The person had seen what this answer tells before they asked: it is about the one before, and theirs is another. */
  wasSeen?: ((reply: Reply) => boolean) | undefined;
  /** Where it was typed; the open dialog when missing. */
  form?: Element | undefined;
}

/**
 * Does something under a name by which the service knows it. It has the name of the one before that says the same, as long as
 * nobody has heard of that: also when its dialog was opened again, or the page loaded anew.
 */
export async function underName<Reply>(
  subject: string,
  text: string,
  send: (id: string) => Promise<Reply>,
  kind: DeedKind<Reply> = {},
): Promise<Reply> {
  const { takesOver = false, settles = false, wasSeen, form = $('#modal-root')?.firstElementChild } = kind;
  const scope = `kuvo.unanswered.v1.${keeper()}`;
  const deeds = readDeeds(scope);
  const mark = textMark(text);
  const own = deeds.filter(deed => deed.subject === subject);
  const before = own.find(deed => deed.text === mark) ?? own.find(({ id }) => takesOver && !waiting.has(id));
  const id = before?.id ?? offline.offlineUuid();
  keepDeeds(scope, [{ id, subject, text: mark, sentAt: Date.now() }, ...deeds.filter(deed => deed !== before)]);
  if (form) forms.set(id, form);
  const forget = () => {
    const isOver = (deed: UnansweredDeed) =>
      deed.id === id || (settles && deed.subject === subject && !waiting.has(deed.id));
    keepDeeds(
      scope,
      readDeeds(scope).filter(deed => !isOver(deed)),
    );
  };
  waiting.set(id, (waiting.get(id) ?? 0) + 1);
  try {
    const reply = await send(id);
    forget();
    return before && wasSeen?.(reply) ? underName(subject, text, send, kind) : reply;
  } catch (failure) {
    const earlier = earlierReply<Reply>(failure);
    if (!earlier) throw failure;
    forget();
    if (!wasSeen?.(earlier)) throw failure;
    return underName(subject, text, send, kind);
  } finally {
    const others = waiting.get(id)! - 1;
    if (others) waiting.set(id, others);
    else waiting.delete(id);
  }
}

/** The names of what went out about a subject, and of which nobody has heard nor waits to hear. */
export function unheardNames(subject: string): string[] {
  const deeds = readDeeds(`kuvo.unanswered.v1.${keeper()}`);
  return deeds.filter(deed => deed.subject === subject && !waiting.has(deed.id)).map(({ id }) => id);
}

/** What the service said to something else that had the same name, and was done. */
export function earlierReply<Reply>(failure: unknown): Reply | undefined {
  const { code, payload } = failure as ApiError;
  return code === 'OFFLINE_OPERATION_CHANGED' ? (payload.error!.details as { reply: Reply }).reply : undefined;
}

/** For what is the same deed under another approval, or for another reason: the first one's answer is this one's. */
export async function orEarlier<Reply>(sent: Promise<Reply>): Promise<Reply> {
  try {
    return await sent;
  } catch (failure) {
    const reply = earlierReply<Reply>(failure);
    if (reply) return reply;
    throw failure;
  }
}

function readDeeds(scope: string): UnansweredDeed[] {
  if (!known.has(scope)) known.set(scope, keptRows(scope));
  const isRecent = ({ sentAt }: UnansweredDeed) => Math.abs(Date.now() - sentAt) < SAME_FOR_MS;
  return known.get(scope)!.filter(deed => isRecent(deed) || !!forms.get(deed.id)?.isConnected);
}

function keepDeeds(scope: string, deeds: UnansweredDeed[]): void {
  for (const id of forms.keys()) if (!deeds.some(deed => deed.id === id)) forms.delete(id);
  known.set(scope, deeds);
  keepRows(scope, deeds);
}

/** Tells texts apart without keeping them: they name customers. */
function textMark(text: string): string {
  let [one, other] = [0xdeadbeef, 0x41c6ce57];
  for (let place = 0; place < text.length; place++) {
    const code = text.charCodeAt(place);
    one = Math.imul(one ^ code, 2654435761);
    other = Math.imul(other ^ code, 1597334677);
  }
  return `${text.length}.${(one >>> 0).toString(36)}${(other >>> 0).toString(36)}`;
}

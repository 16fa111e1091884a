import type { Order } from '../../shared/records';
import { isRefusal } from '../../shared/requests/refusal';
import { LONGEST_ANSWER_MS } from '../../shared/requests/time-limit';
import { offline } from '../../subsystems';
import { toast } from '../dialogs/notices';
import { tr } from '../texts/language';
import { api, keepOnDevice, type RequestOptions } from './request';
import { UNREACHABLE } from './request-transport';

/** What became of a change, as far as a fresh reading tells: its reply, null when it wasn't done, nothing when that can't be told. */
export type Outcome<Reply> = Promise<Reply | null | undefined>;

export interface ChangeRequest<Reply> extends RequestOptions {
  /**
   * Reads what the change would have changed. What tells is what wasn't there before the press, by its id: alike is normal in a
   * café. Without it, a missing answer leaves it to the person to look.
   */
  arrived?: () => Outcome<Reply>;
  /** A whole sentence, already translated: what the person has to look at before they send it again, when nobody can tell. */
  lookFirst?: string;
  /** Likewise, when it surely wasn't done. */
  notDone?: string;
  /** Told once when the answer takes long and the change isn't there yet, in place of the notice: the person must be let go on. */
  takesLong?: () => void;
  /** For whom it is, where no dialog tells: the same change for somebody else is another one. */
  form?: object | undefined;
}

const SETTLES_MS = 1500;
const LOOK_FIRST = 'No answer came, so this may have been saved all the same. Look before you send it again.';

interface UnderWay {
  body: unknown;
  form: object | undefined;
  reply: Promise<unknown>;
}

/** The latest change of each subject whose answer is awaited: pressed twice, it is one. */
const underWay = new Map<string, UnderWay>();

/**
 * Sends a change once. Without an answer it looks whether it was done, and only then tells the caller: the reply as if it had
 * come, or a failure that says whether to press again or to look first. Nothing is ever sent a second time by itself.
 *
 *     const { data } = await sendChange<ReplyTo<'POST /api/register-shifts'>>(url, { method: 'POST', body, arrived });
 */
export function sendChange<Reply = unknown>(url: string, request: ChangeRequest<Reply>): Promise<Reply> {
  const {
    method = 'GET',
    body,
    form = document.querySelector('#modal-root')?.firstElementChild ?? undefined,
  } = request;
  const subject = `${method} ${url}`;
  const before = underWay.get(subject);
  if (before && before.form === form && before.body === body) return before.reply as Promise<Reply>;
  const reply = sendOnce(url, request).finally(() => {
    if (underWay.get(subject)?.reply === reply) underWay.delete(subject);
  });
  underWay.set(subject, { body, form, reply });
  return reply;
}

async function sendOnce<Reply>(
  url: string,
  { arrived, lookFirst, notDone, takesLong = sayItTakesLong, form: _form, ...options }: ChangeRequest<Reply>,
): Promise<Reply> {
  const look = async () => arrived?.().catch(() => undefined);
  const stop = new AbortController();
  options.signal?.addEventListener('abort', () => stop.abort());
  // A change that may be there must not wait on the tablet as well.
  const sent = api<Reply>(url, { ...options, signal: stop.signal, noLiveWriteQueue: true });
  try {
    for (let looks = 0; !(await endsWithin(sent, LONGEST_ANSWER_MS)); looks++) {
      const reply = await look();
      if (reply) {
        stop.abort();
        return reply;
      }
      // A dead line that nobody has cut may hold an answer back for minutes.
      if (reply === undefined && arrived && canWaitOnDevice(url, options)) {
        stop.abort();
        throw new TypeError(tr(UNREACHABLE));
      }
      if (!looks) takesLong();
    }
    return await sent;
  } catch (failure) {
    if (!saysNothing(failure)) throw failure;
    let reply = await look();
    if (reply === null) {
      // The line was cut, but the service may still be at it.
      await new Promise(goOn => setTimeout(goOn, SETTLES_MS));
      reply = await look();
    }
    if (reply) return reply;
    if (!options.noLiveWriteQueue && offline.offlineNetworkFailure(failure)) {
      const kept = await keepOnDevice<Reply>(url, options, failure);
      if (kept) return kept.body;
    }
    // What only sets a value does no harm a second time.
    const unknown = lookFirst ?? (options.method === 'POST' ? tr(LOOK_FIRST) : undefined);
    const told = reply === null ? notDone : unknown;
    if (told) (failure as Error).message = told;
    throw failure;
  }
}

function canWaitOnDevice(url: string, { method = 'GET', noLiveWriteQueue }: RequestOptions): boolean {
  return !noLiveWriteQueue && offline.offlineBridgeAvailable() && offline.offlineMutationAllowed(method, url);
}

function sayItTakesLong(): void {
  toast(tr('The POS server takes long to answer. This is still being sent: do not send it again.'), 'notice');
}

/** For `lookFirst` of what the service counts once by its own id: to press again does no harm. */
export const pressAgainText = (): string =>
  tr('No answer came, so this may have been recorded. Send the same again, unchanged: it counts once.');

/** Whether work has ended by then, however it did. */
function endsWithin(work: Promise<unknown>, ms: number): Promise<boolean> {
  return new Promise(tell => {
    const timer = setTimeout(() => tell(false), ms);
    const end = () => {
      clearTimeout(timer);
      tell(true);
    };
    work.then(end, end);
  });
}

/** The service has said nothing that counts: it may have done it all the same. */
export function saysNothing(failure: unknown): boolean {
  const { name, status, code } = failure as { name?: string; status?: number; code?: string };
  if (code === 'KUVO_MAINTENANCE') return false;
  if (status) return !isRefusal(failure);
  // The page and the device name what they refuse, which never left; a main register names what it lost.
  const isRefusedHere = typeof code === 'string' && !code.startsWith('LOCAL_LAN_');
  return !isRefusedHere && name !== 'AbortError' && offline.offlineNetworkFailure(failure);
}

/** Bills whose last change got no answer. */
const unheard = new Set<number>();

/** Sends a change of a placed bill. One that nobody has heard of lets the bill be read anew before it is shown again. */
export async function sendBillChange<Reply>(
  { id }: Pick<Order, 'id'>,
  url: string,
  options: ChangeRequest<Reply>,
): Promise<Reply> {
  try {
    const reply = await sendChange<Reply>(url, options);
    unheard.delete(id);
    return reply;
  } catch (failure) {
    if (!isRefusal(failure)) unheard.add(id);
    throw failure;
  }
}

/** For `arrived`: reads a bill anew, and lets `tell` say what became of its change. What that finds is the answer's `data`. */
export function onBill<Data extends object>(
  id: number,
  tell: (now: Order) => Data | null | undefined,
): () => Outcome<{ data: Data }> {
  return async () => {
    const now = await lookUpBill(id);
    const data = now && tell(now);
    return data && { data };
  };
}

/** For `arrived`: reads a list anew. The one row in it that came of the change tells; two leave it to a person. */
export function inRows<Row, Reply>(
  url: string,
  cameOfIt: (row: Row) => boolean,
  reply: (row: Row) => Reply,
): () => Outcome<Reply> {
  return async () => {
    const rows = await lookUp<Row[]>(url);
    const [found, another] = rows?.filter(cameOfIt) ?? [];
    if (!rows || another) return undefined;
    return found ? reply(found) : null;
  };
}

/** The bill may differ from what this page knows of it. */
export function hasUnheardChange({ id }: Pick<Order, 'id'>): boolean {
  return unheard.has(id);
}

/** The bill was read anew. */
export function forgetUnheardChange({ id }: Pick<Order, 'id'>): void {
  unheard.delete(id);
}

const LOOK_MS = 4800;

/** The bill as the service has it; nothing when that can't be told. */
export function lookUpBill(id: number): Promise<Order | undefined> {
  return lookUp<Order>(`/api/orders/${id}`);
}

/** The same for any record, or list of them. */
export async function lookUp<Row>(url: string): Promise<Row | undefined> {
  const options = { offlineReplay: true, backgroundRead: true, cache: 'no-store', timeoutMs: LOOK_MS } as const;
  return api<{ data: Row }>(url, options).then(
    ({ data }) => data,
    () => undefined,
  );
}

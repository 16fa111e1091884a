import type { Order } from '../../shared/records';
import { isRefusal } from '../../shared/requests/refusal';
import { LONGEST_ANSWER_MS } from '../../shared/requests/time-limit';
import { offline } from '../../subsystems';
import { state } from '../state';
import { tr } from '../texts/language';
import type { ApiError } from './api-error';
import { api, type RequestOptions } from './request';
import { earlierReply, underName, unheardNames } from './unanswered';

export interface ChangeRequest<Reply> extends RequestOptions {
  /**
   * For records of the office, whose names the service doesn't remember: what it would have said, as far as the records tell.
   * Nothing is sent again then.
   */
  arrived?: () => Promise<Reply | undefined>;
  /** False where the service may not remember the change's name: it goes out again with the next press only. */
  resend?: false;
  /** Told when no answer came, and the service is asked again. */
  asksAgain?: () => void;
  /** It can only be done once, like an addition, whatever its method: another form of it takes the place of the first. */
  isDeed?: boolean;
  /** Tells the answer to an earlier one, of which the person has read elsewhere by now, from that to this one. */
  wasSeen?: (reply: Reply) => boolean;
  /** How far its subject was when the person asked: once that has gone on, the same request is another one. */
  standing?: string | number;
  /** Where it was typed, when that is no dialog. */
  form?: Element;
  /** What can't reach the service waits on the tablet, by the caller's doing. */
  waitsOnTablet?: boolean;
}

const ASK_AGAIN_MS = 4800;
/** The service is still at it. */
const IN_PROGRESS = 'OFFLINE_OPERATION_IN_PROGRESS';

/**
 * Sends a change under a name by which the service does it once. Without an answer the same goes out again, and that answer
 * counts. Until one came, it keeps its name: for a second press, a dialog that is opened again, a page that is loaded anew.
 *
 *     const { data } = await sendChange<ReplyTo<'POST /api/register-shifts'>>(url, { method: 'POST', body });
 */
export async function sendChange<Reply = unknown>(url: string, request: ChangeRequest<Reply>): Promise<Reply> {
  if (request.operationId) return sendNamed(url, request);
  const { method = 'GET', body, arrived, isDeed, wasSeen, standing = '', form } = request;
  const send = (operationId: string) => sendNamed(url, { ...request, operationId });
  // Whoever sets a value sets the last one; of two additions, the second may be wanted beside the first.
  const adds = method === 'POST' || !!isDeed;
  // What a tablet may have kept goes out by itself: the next one beside it needs its own name.
  const mayBeKept = offline.offlineBridgeAvailable() && !request.noLiveWriteQueue;
  const takesOver = adds && !arrived && !mayBeKept && typeof body === 'string';
  return underName(`${method} ${url}`, `${textOf(body)}${standing}`, send, {
    takesOver,
    settles: !adds,
    wasSeen,
    form,
  });
}

/** Files are told apart by what the browser knows of them. */
function textOf(body: RequestInit['body']): string {
  if (!(body instanceof FormData)) return String(body ?? '');
  const parts = [...body].map(([name, value]) =>
    typeof value === 'string' ? [name, value] : [name, value.name, value.size, value.lastModified],
  );
  return JSON.stringify(parts);
}

async function sendNamed<Reply>(
  url: string,
  {
    arrived,
    resend,
    asksAgain,
    waitsOnTablet,
    isDeed: _named,
    wasSeen: _seen,
    standing: _at,
    form: _typed,
    ...options
  }: ChangeRequest<Reply>,
): Promise<Reply> {
  const onTablet = offline.offlineBridgeAvailable();
  const isShort = state.route === 'pos' && !(options.body instanceof FormData);
  const request = { ...(isShort && { timeoutMs: LONGEST_ANSWER_MS }), ...options };
  try {
    // A change that is there must not wait on the tablet as well: it would hold up all work that is saved after it.
    return await api<Reply>(url, { ...request, ...(onTablet && { noLiveWriteQueue: true }) });
  } catch (failure) {
    const isLeft = waitsOnTablet && offline.offlineNetworkFailure(failure);
    if (isLeft || !mayHaveArrived(failure)) throw toldFailure(failure);
    if (arrived || resend === false) {
      const reply = await arrived?.();
      if (reply) return reply;
      // A tablet keeps the change until the service takes it.
      if (!onTablet || !offline.offlineNetworkFailure(failure)) throw toldFailure(failure);
    }
  }
  asksAgain?.();
  try {
    return await api<Reply>(url, { ...request, ...(onTablet && { timeoutMs: ASK_AGAIN_MS }) });
  } catch (failure) {
    throw toldFailure(failure);
  }
}

function mayHaveArrived(failure: unknown): boolean {
  const { name, status, code } = failure as { name?: string; status?: number; code?: string };
  if (code === IN_PROGRESS) return true;
  return status ? !isRefusal(failure) : name !== 'AbortError' && offline.offlineNetworkFailure(failure);
}

function toldFailure(failure: unknown): unknown {
  const { code, message } = failure as ApiError;
  // To callers, an answer that is none.
  if (code === IN_PROGRESS) return new TypeError(message);
  if (earlierReply(failure))
    (failure as Error).message = tr(
      'What you sent before had arrived, and was saved as it was then. Look at that first, then send what is still missing.',
    );
  return failure;
}

/**
 * What the service said to a deed of which nobody has heard; nothing when it hasn't arrived. It is asked for by its name, with
 * nothing in it that could be done. Where the service does something all the same, `mayBeNew`, only its word for the first counts.
 */
export async function unheardReply<Reply>(url: string, mayBeNew = false): Promise<Reply | undefined> {
  const question = { method: 'POST', body: '{"asks":1}', offlineReplay: true, timeoutMs: ASK_AGAIN_MS };
  for (const operationId of unheardNames(`POST ${url}`)) {
    const reply = await api<Reply>(url, { ...question, operationId }).then(
      answer => (mayBeNew ? undefined : answer),
      failure => {
        const { status, code } = failure as ApiError;
        if (!isRefusal(failure) || status === 401 || code === IN_PROGRESS) throw failure;
        return earlierReply<Reply>(failure);
      },
    );
    // It keeps its name: whoever sends it once more, not knowing, means the same.
    if (reply) return reply;
  }
  return undefined;
}

/** Bills whose last change may have arrived. */
const unsure = new Set<number>();

/** Sends a change of a placed bill. One that nobody has heard of lets the bill be read anew before it is shown again. */
export async function sendBillChange<Reply>(
  { id }: Pick<Order, 'id'>,
  url: string,
  options: ChangeRequest<Reply>,
): Promise<Reply> {
  try {
    const reply = await sendChange<Reply>(url, options);
    unsure.delete(id);
    return reply;
  } catch (failure) {
    if (!isRefusal(failure) || earlierReply(failure)) unsure.add(id);
    throw failure;
  }
}

/** The bill may differ from what this page knows of it. */
export function isUnsure({ id }: Pick<Order, 'id'>): boolean {
  return unsure.has(id);
}

/** The bill was read anew. */
export function endDoubt({ id }: Pick<Order, 'id'>): void {
  unsure.delete(id);
}

/** The bill as the service has it; nothing when that can't be told. */
export function lookUpBill(id: number): Promise<Order | undefined> {
  return lookUp<Order>(`/api/orders/${id}`);
}

/** The same for any record. */
export async function lookUp<Row>(url: string): Promise<Row | undefined> {
  const options = { offlineReplay: true, backgroundRead: true, cache: 'no-store', timeoutMs: ASK_AGAIN_MS } as const;
  return api<{ data: Row }>(url, options).then(
    ({ data }) => data,
    () => undefined,
  );
}

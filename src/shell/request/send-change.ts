import type { Order } from '../../shared/records';
import { isRefusal } from '../../shared/requests/refusal';
import { offline } from '../../subsystems';
import { tr } from '../texts/language';
import { api, type RequestOptions } from './request';
import { UNREACHABLE } from './request-transport';

export interface ChangeRequest<Reply> extends RequestOptions {
  /**
   * Asked when the reply got lost: what the service would have said, as far as the changed record tells; nothing when the
   * change isn't there.
   */
  arrived?: () => Promise<Reply | undefined>;
}

const LOOK_UP_MS = 4800;
/** How long an unanswered addition keeps its name. */
export const SAME_FOR_MS = 600_000;

/** Additions that may have arrived, but nobody has heard of, by what they say. */
const unanswered = new Map<string, { id: string; sentAt: number }>();

/**
 * Sends a change that may wait on the tablet: of a bill, a shift, a small expense, a member's card. Until it is answered it
 * is one operation, however often and by whichever way it goes out, so that a lost reply never makes two of it:
 *
 *     const { data } = await sendChange<{ data: Shift }>('/api/register-shifts', { method: 'POST', body });
 */
export async function sendChange<Reply = unknown>(
  url: string,
  { arrived, ...options }: ChangeRequest<Reply>,
): Promise<Reply> {
  const key = textOf(url, options);
  const request = { ...options, operationId: operationOf(url, options, key) };
  const reply = await (arrived ? sendOrFind(url, request, arrived) : api<Reply>(url, request));
  forgetAddition(key);
  return reply;
}

function textOf(url: string, { method, body }: RequestOptions): string {
  return [method, url, body].join(' ');
}

/** The service remembers only operations that the tablet may also send later. */
function operationOf(url: string, { method = 'GET', operationId }: RequestOptions, key: string): string | undefined {
  if (operationId) return operationId;
  if (!offline.offlineMutationAllowed(method, url)) return undefined;
  // What sets a value does so as often as it is asked: the same value may be wanted again after another one.
  if (method !== 'POST') return offline.offlineUuid();
  return additionId(key);
}

/**
 * The name under which an addition goes out that says this: the same until `forgetAddition` tells that it was answered, also
 * when its dialog is closed and opened again.
 */
export function additionId(text: string): string {
  const known = unanswered.get(text);
  if (known && Date.now() - known.sentAt < SAME_FOR_MS) return known.id;
  const id = offline.offlineUuid();
  unanswered.set(text, { id, sentAt: Date.now() });
  return id;
}

export function forgetAddition(text: string): void {
  unanswered.delete(text);
}

/** A change that is there must not wait on the tablet as well: it would hold up all work that is saved after it. */
async function sendOrFind<Reply>(
  url: string,
  request: RequestOptions,
  arrived: () => Promise<Reply | undefined>,
): Promise<Reply> {
  const onTablet = offline.offlineBridgeAvailable();
  try {
    return await api<Reply>(url, { ...request, ...(onTablet && { noLiveWriteQueue: true }) });
  } catch (failure) {
    const reply = isRefusal(failure) ? undefined : await arrived();
    if (reply) return reply;
    if (onTablet && offline.offlineNetworkFailure(failure)) return api<Reply>(url, request);
    throw failure;
  }
}

/** The last change of a bill, when neither its reply came nor the bill could be read. */
const doubts = new Map<number, { text: string; find: (now: Order) => unknown }>();

/** Sends a change of a placed bill. `arrived` tells from the bill as it is now. */
export async function sendBillChange<Reply>(
  { id, update_time }: Pick<Order, 'id' | 'update_time'>,
  url: string,
  options: RequestOptions,
  arrived: (now: Order) => Reply | undefined,
): Promise<Reply> {
  const text = textOf(url, options);
  const found = doubts.has(id) && (await clearDoubt(id, text));
  if (found) return found as Reply;
  const find = (now: Order) => (now.update_time === update_time ? undefined : arrived(now));
  return sendChange<Reply>(url, {
    ...options,
    async arrived() {
      const now = await lookUpBill(id);
      // A tablet keeps the change under its name.
      if (!now && !offline.offlineBridgeAvailable()) doubts.set(id, { text, find });
      return now && find(now);
    },
  });
}

/** Nothing more goes to a bill before it is known what became of the last change; answers that when it is the same. */
async function clearDoubt(id: number, text: string): Promise<unknown> {
  const doubt = doubts.get(id)!;
  const now = await lookUpBill(id);
  if (!now) throw new TypeError(UNREACHABLE);
  doubts.delete(id);
  const found = doubt.find(now);
  if (found && doubt.text !== text)
    throw new Error(tr('Your last change of this bill was saved. Open the bill again.'));
  return found;
}

/** The bill as the service has it; nothing when that can't be told. */
export function lookUpBill(id: number): Promise<Order | undefined> {
  return lookUp<Order>(`/api/orders/${id}`);
}

/** The same for any record. */
export async function lookUp<Row>(url: string): Promise<Row | undefined> {
  const options = { offlineReplay: true, backgroundRead: true, cache: 'no-store', timeoutMs: LOOK_UP_MS } as const;
  return api<{ data: Row }>(url, options).then(
    ({ data }) => data,
    () => undefined,
  );
}

import { sum } from '../../shared/money/money';
import type { GuestReply, GuestSent, PlacedOrder } from '../../shared/requests/service/guests';
import { withinTime } from '../../shared/requests/time-limit';
import { tr } from '../frame/language';
import { request } from '../frame/menu-request';
import { state } from '../frame/menu-state';
import { storePath, visit } from '../frame/visit';
import type { OrderSubmission } from '../submit/order-submission';

/** For one try, up to the last byte of its reply. */
const TRY_MS = 12_000;

let current: { key: string; transport: Readonly<OrderSubmission> } | undefined;

/** Sends orders for whoever orders here now, at the table where they sit. */
export function customerSubmissionTransport(): Readonly<OrderSubmission> {
  const { storePublicId, tableCode, guestQrToken } = visit;
  const place = tableCode ?? guestQrToken ?? 'pickup';
  const key = `kuvo.qr-submit.v2.${storePublicId}.${state.member?.id ?? 'guest'}.${place}`;
  // An order without an answer keeps its id, also when its guest signs in.
  if (current?.key !== key && !current?.transport.unanswered()) {
    const options = { storage: tabStorage(), key, nonce };
    current = { key, transport: globalThis.KuvoCustomerSubmit!.create(options) };
  }
  return current!.transport;
}

export function unitsOf(lines: readonly { quantity: number }[] = []): number {
  return sum(lines.map(({ quantity }) => quantity));
}

function tabStorage(): Pick<Storage, 'getItem' | 'setItem' | 'removeItem'> {
  try {
    return sessionStorage;
  } catch {
    return { getItem: () => null, setItem() {}, removeItem() {} };
  }
}

function nonce(): string {
  const bytes = crypto.getRandomValues(new Uint8Array(24));
  return [...bytes].map(byte => byte.toString(16).padStart(2, '0')).join('');
}

export async function postOrder(body: GuestSent<'POST /orders'>): Promise<PlacedOrder> {
  const options = { method: 'POST', body: JSON.stringify(body) };
  const post = (signal: AbortSignal) =>
    request<Partial<GuestReply<'POST /orders'>> | null>(storePath('/orders'), { ...options, signal });
  const reply = await withinTime(TRY_MS, post);
  // A reply that broke off says nothing about the order: it is asked for again.
  if (!reply?.data?.public_id) throw new Error(tr('Request failed'));
  return reply.data;
}

import { replyText } from '../../shared/requests/reply-text';
import { withinTime } from '../../shared/requests/time-limit';
import { pageLanguage, tr } from './language';

const TIMEOUT_MS = 15_000;

/** The browser's own words for it are English, and no guest's. */
export const UNREACHABLE = 'The outlet cannot be reached. Check your connection and try again.';

/** The service refused. */
export class RequestFailure extends Error {
  constructor(
    message: string,
    readonly status: number,
    readonly code: string | undefined,
    /** 0 when the service names no time. */
    readonly retryAfterMs: number,
    /** The whole reply; empty when it wasn't JSON. */
    readonly payload: object,
  ) {
    super(message);
  }
}

export interface RequestOptions extends RequestInit {
  timeoutMs?: number;
}

/**
 * Sends one request of the page. The time-out counts until the reply begins; from then on it may not fall silent. On a poor
 * line one reply in ten gets lost: a read whose line was cut is repeated once.
 */
export async function request<Reply = unknown>(url: string, options: RequestOptions = {}): Promise<Reply> {
  const { timeoutMs = TIMEOUT_MS, headers, ...given } = options;
  const send = (signal: AbortSignal) =>
    fetch(url, {
      credentials: 'same-origin',
      signal,
      ...given,
      headers: { 'Content-Type': 'application/json', 'Accept-Language': pageLanguage(), ...headers },
    });
  const receive = async (begun = withinTime(timeoutMs, send)) => {
    const response = await begun;
    return { response, body: await bodyOf(response) };
  };
  const isRead = (given.method ?? 'GET') === 'GET';
  const { response, body } = await receive(globalThis.KuvoCustomerMenuRead?.takeReply(url))
    .catch(failure => {
      if (isRead && failure instanceof TypeError && navigator.onLine !== false) return receive();
      throw failure;
    })
    .catch(() => {
      throw new Error(tr(UNREACHABLE));
    });
  if (response.ok) return body as Reply;
  const { message, code } = body?.error ?? {};
  const seconds = Number(response.headers.get('Retry-After')) || 0;
  throw new RequestFailure(message || tr('Request failed'), response.status, code, seconds * 1000, body ?? {});
}

interface Body {
  error?: { message?: string; code?: string };
}

/** A refusal needs no body; a success whose answer ends in the middle is a cut line. */
async function bodyOf(response: Response): Promise<Body | null> {
  if (response.status === 204) return null;
  try {
    return JSON.parse((await replyText(response)) || '{}');
  } catch {
    if (response.ok) throw new TypeError(UNREACHABLE);
    return {};
  }
}

/** What went wrong, in words for the guest. */
export function failureText(failure: unknown): string {
  return failure instanceof Error ? failure.message : String(failure);
}

import { ApiError, type ErrorReply } from './api-error';
import { language } from './language';

export interface RequestOptions extends RequestInit {
  headers?: Record<string, string>;
  /** Milliseconds; without it the kind of request decides, and a negative value waits without limit. */
  timeoutMs?: number;
  /** Sends saved work, or must reach the service: never answered, kept or relayed by the device. */
  offlineReplay?: boolean;
  /** A read whose failure nobody waits for: saved data must not stand in. */
  backgroundRead?: boolean;
  /** A write that must not wait on the device when the network fails. */
  noLiveWriteQueue?: boolean;
  /** A read of the register's catalog, which the service may answer with "unchanged". */
  posCatalogRead?: boolean;
  /** Such a read that wants the whole answer. */
  forceCatalogRead?: boolean;
}

/** Asks the service: the one way in which the main page reaches it. A refusal is an `ApiError`. */
export async function api<Reply = unknown>(url: string, options: RequestOptions = {}): Promise<Reply> {
  globalThis.KuvoServiceMaintenance?.assertAvailable();
  const { timeoutMs, offlineReplay, backgroundRead, noLiveWriteQueue, posCatalogRead, forceCatalogRead, ...request } =
    options;
  const guard = guardTime(timeoutMs, request.signal);
  try {
    const response = await fetch(url, {
      credentials: 'same-origin',
      ...request,
      headers: requestHeaders(request),
      signal: guard.signal,
    });
    const reply = response.status === 204 ? null : await readReply(response);
    if (!response.ok) throw refusal(response, (reply ?? {}) as ErrorReply);
    return reply as Reply;
  } catch (failure) {
    throw guard.timedOut() ? new TypeError('The POS server connection timed out.') : failure;
  } finally {
    guard.release();
  }
}

function requestHeaders({ headers, body }: RequestOptions): Record<string, string> {
  const own: Record<string, string> = { 'Accept-Language': language() };
  if (!(body instanceof FormData)) own['Content-Type'] = 'application/json';
  return { ...own, ...headers };
}

async function readReply(response: Response): Promise<unknown> {
  try {
    return await response.json();
  } catch (failure) {
    // A refusal needs no body; a success without its answer is a broken connection.
    if (!(failure instanceof SyntaxError)) throw failure;
    if (response.ok) throw new TypeError('The POS response was incomplete. Saved work will retry safely.');
    return {};
  }
}

function refusal({ status }: Response, reply: ErrorReply): ApiError {
  globalThis.KuvoServiceMaintenance?.observe(reply);
  return new ApiError(status, reply);
}

interface TimeGuard {
  signal: AbortSignal | null;
  timedOut(): boolean;
  release(): void;
}

/** Cancels when the time is up or the caller does. */
function guardTime(timeoutMs = 0, caller: AbortSignal | null = null): TimeGuard {
  if (timeoutMs <= 0) return { signal: caller, timedOut: () => false, release: () => undefined };
  const controller = new AbortController();
  const cancel = () => controller.abort();
  let late = false;
  const timer = setTimeout(() => {
    late = true;
    cancel();
  }, timeoutMs);
  if (caller?.aborted) cancel();
  caller?.addEventListener('abort', cancel);
  return {
    signal: controller.signal,
    timedOut: () => late,
    release: () => {
      clearTimeout(timer);
      caller?.removeEventListener('abort', cancel);
    },
  };
}

import type { ReplyTo, ServiceRequest } from './service';

/** What `moduleRequest` makes of a reply. */
export type DataOf<Request extends ServiceRequest> = ReplyTo<Request> extends { data: infer Data } ? Data : undefined;

export interface JsonRequest {
  /** "POST" with a body, "GET" without one, unless said otherwise. */
  method?: string;
  /** A record, its JSON text, or bytes. */
  body?: object | string | Blob;
  headers?: Record<string, string>;
  signal?: AbortSignal;
  /** Told when the service refuses without a reason; its status takes the place of `{status}`. */
  failure?: string;
  /** Told when an answer isn't JSON. Without it, a success may be empty. */
  unreadable?: string;
}

/** A refusal of the service. A connection that broke or was stopped stays the browser's own error, without a status. */
export class RequestError extends Error {
  constructor(
    message: string,
    readonly status: number,
    readonly code: string | undefined,
    /** When the service takes the next request, in its own words. */
    readonly retryAfter: string | null = null,
  ) {
    super(message);
  }
}

/** One request of a page or view with a script of its own: JSON both ways, and never an old copy. */
export async function requestJson<Reply>(address: string, request: JsonRequest = {}): Promise<Reply> {
  const { body, method = body ? 'POST' : 'GET', headers, signal, failure = 'Request failed.', unreadable } = request;
  const isBytes = body instanceof Blob;
  const type = isBytes ? 'application/octet-stream' : 'application/json';
  const options: RequestInit = {
    ...({ method, credentials: 'same-origin', cache: 'no-store' } as const),
    headers: { Accept: 'application/json', ...(body && { 'Content-Type': type }), ...headers },
    ...(body && { body: isBytes || typeof body === 'string' ? body : JSON.stringify(body) }),
    ...(signal && { signal }),
  };
  const { reply, text } = await received(address, options).catch(error => {
    // Browsers say "Failed to fetch", in English wherever they are.
    if (error instanceof TypeError) error.message = failure.includes('{status}') ? 'Request failed.' : failure;
    throw error;
  });
  const content = reply.status === 204 ? {} : parsed(text);
  // Nothing may be an answer, but no text in its place: that comes from somebody in between.
  if (reply.ok && (content || !(text || unreadable))) return (content ?? {}) as Reply;
  const { message = content?.message, code } = content?.error ?? {};
  const reason = message || (content ? failure : (unreadable ?? failure)).replace('{status}', String(reply.status));
  throw new RequestError(reason, reply.status, code, reply.headers.get('Retry-After'));
}

async function received(address: string, options: RequestInit): Promise<{ reply: Response; text: string }> {
  const reply = await fetch(address, options);
  return { reply, text: await reply.text() };
}

function parsed(text: string): { error?: { message?: string; code?: string }; message?: string } | null {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}

/** The requests of one view: they resolve with the reply's `data`, and fail with the service's own words if it has any. */
export function moduleRequest(base: string, failure: string, unreadable = failure) {
  return async <Data>(path = '', body?: object, options?: Pick<JsonRequest, 'method' | 'signal'>): Promise<Data> => {
    const { data } = await requestJson<{ data: Data }>(base + path, { body, failure, unreadable, ...options });
    return data;
  };
}

interface RequestOptions {
  method?: string;
  /** JSON text. */
  body?: string;
}

interface ReplyBody {
  error?: { message?: string };
  message?: string;
}

/** All requests of the console. Whoever isn't signed in any more goes to the sign-in of the back office. */
export async function api<Reply = unknown>(path: string, options: RequestOptions = {}): Promise<Reply> {
  const headers = { 'Content-Type': 'application/json' };
  const reply = await fetch(path, { ...options, credentials: 'same-origin', headers });
  if (reply.status === 401) {
    location.assign('/login');
    throw new Error('Your provider session has expired.');
  }
  if (reply.status === 204) return undefined as Reply;
  const body = ((await reply.json().catch(() => null)) ?? {}) as ReplyBody;
  if (!reply.ok) throw new Error(body.error?.message || body.message || 'Provider request failed.');
  return body as Reply;
}

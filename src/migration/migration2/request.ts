const BASE = '/api/zorim/migration2';
const LONGEST = 20_000;

interface Options {
  method?: 'GET' | 'POST' | 'DELETE';
  body?: object;
}

/** The view's own requests. They fail with a sentence that says what became of the saved progress. */
export async function api<Data>(path: string, { method = 'GET', body }: Options = {}): Promise<Data> {
  const limit = new AbortController();
  const timer = setTimeout(() => limit.abort(), LONGEST);
  try {
    const reply = await fetch(BASE + path, {
      ...{ method, credentials: 'same-origin', cache: 'no-store', signal: limit.signal },
      headers: { Accept: 'application/json', ...(body && { 'Content-Type': 'application/json' }) },
      ...(body && { body: JSON.stringify(body) }),
    });
    const { data, error } = await contentOf(reply, limit.signal);
    if (!reply.ok) throw new Error(error?.message || 'Migration 2.0 request failed.');
    return data as Data;
  } catch (error) {
    throw limit.signal.aborted ? new Error(timeoutMessage(method)) : error;
  } finally {
    clearTimeout(timer);
  }
}

async function contentOf(
  reply: Response,
  signal: AbortSignal,
): Promise<{ data?: unknown; error?: { message?: string } }> {
  const content = await reply.json().catch(() => null);
  if (content || signal.aborted) return content ?? {};
  throw new Error(
    reply.status === 401
      ? 'Sign in to the Zorim console again to view migration updates.'
      : 'The local server did not return migration status. Saved progress remains visible; retrying automatically.',
  );
}

function timeoutMessage(method: string): string {
  const next =
    method === 'GET' ? 'status will retry automatically.' : 'refresh status before trying this action again.';
  return `The local request timed out after 20 seconds. Saved checkpoints remain; ${next}`;
}

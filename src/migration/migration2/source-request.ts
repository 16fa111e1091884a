const BASE = '/api/zorim/migrations';
/** A plan's rows are counted before the first answer. */
const LONGEST = { GET: 20_000, POST: 60_000 };
const FAILURE = 'Source preparation failed.';

export interface SourceRequestOptions {
  method?: 'POST';
  /** JSON text. */
  body?: string;
  headers?: Record<string, string>;
}

/** Takes a path below the migrations' own. */
export type SourceRequest = <Data>(path: string, options?: SourceRequestOptions) => Promise<Data>;

export const sourceRequest: SourceRequest = async <Data>(path: string, options: SourceRequestOptions = {}) => {
  const { method = 'GET', headers } = options;
  const body = options.body ?? (method === 'POST' ? '{}' : undefined);
  const limit = new AbortController();
  const timer = setTimeout(() => limit.abort(), LONGEST[method]);
  try {
    const reply = await fetch(BASE + path, {
      ...{ method, credentials: 'same-origin', cache: 'no-store', signal: limit.signal },
      headers: { Accept: 'application/json', ...(body && { 'Content-Type': 'application/json' }), ...headers },
      ...(body && { body }),
    });
    const content = await reply.json().catch(() => null);
    if (!reply.ok || !content) throw new Error(content?.error?.message || FAILURE);
    return content.data as Data;
  } catch (error) {
    if (!limit.signal.aborted) throw error;
    throw new Error('The source status request timed out. Saved checkpoints remain; refresh to check again.');
  } finally {
    clearTimeout(timer);
  }
};

import { requestJson } from '../../shared/requests/module-request';
import { withinTime } from '../../shared/requests/time-limit';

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
  const { method = 'GET', body = method === 'POST' ? {} : undefined } = options;
  const request = { ...options, body, failure: FAILURE, unreadable: FAILURE };
  const ask = (signal: AbortSignal) => requestJson<{ data: Data }>(BASE + path, { ...request, signal });
  try {
    const { data } = await withinTime(LONGEST[method], ask);
    return data;
  } catch (error) {
    if ((error as Error).name !== 'AbortError') throw error;
    throw new Error('The source status request timed out. Saved checkpoints remain; refresh to check again.');
  }
};

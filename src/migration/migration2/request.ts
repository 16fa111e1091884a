/*
 * Sends the view's requests under a time limit and rewords two failures, a timeout and a lost
 * sign-in; other errors are thrown on unchanged.
 */
import { moduleRequest, type RequestError } from '../../shared/requests/module-request';
import { withinTime } from '../../shared/requests/time-limit';

/**
 * In milliseconds. timeoutMessage spells out 20 seconds, so the two must change together.
 */
const LONGEST = 20_000;
const NO_STATUS =
  'The local server did not return migration status. Saved progress remains visible; retrying automatically.';
const request = moduleRequest('/api/zorim/migration2', 'Migration 2.0 request failed.', NO_STATUS);

interface Options {
  method?: 'GET' | 'POST' | 'DELETE';
  body?: object;
}

/** The view's own requests. They fail with a sentence that says what became of the saved progress. */
export async function api<Data>(path: string, { method = 'GET', body }: Options = {}): Promise<Data> {
  try {
    return await withinTime(LONGEST, signal => request<Data>(path, body, { method, signal }));
  } catch (error) {
    const { name, status, message } = error as RequestError;
    if (name === 'AbortError') throw new Error(timeoutMessage(method));
    // A 401 with any message other than NO_STATUS keeps that message.
    if (status === 401 && message === NO_STATUS)
      throw new Error('Sign in to the Zorim console again to view migration updates.');
    throw error;
  }
}

function timeoutMessage(method: string): string {
  // A read can simply be repeated, but a POST or DELETE may have taken effect before the time ran
  // out, so the status has to be looked at first.
  const next =
    method === 'GET' ? 'status will retry automatically.' : 'refresh status before trying this action again.';
  return `The local request timed out after 20 seconds. Saved checkpoints remain; ${next}`;
}

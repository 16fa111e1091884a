import { type RequestError, requestJson } from '../../shared/requests/module-request';

interface RequestOptions {
  method?: string;
  /** JSON text. */
  body?: string;
}

/** All requests of the console. Whoever isn't signed in any more goes to the sign-in of the back office. */
export async function api<Reply = unknown>(path: string, options?: RequestOptions): Promise<Reply> {
  try {
    return await requestJson<Reply>(path, { ...options, failure: 'Provider request failed.' });
  } catch (error) {
    if ((error as RequestError).status !== 401) throw error;
    location.assign('/login');
    throw new Error('Your provider session has expired.');
  }
}

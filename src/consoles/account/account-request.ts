import { CodedError } from '../../shared/coded-error';

const BASE = '/api/zorim/account';

/** What the service writes for the operator after a change. */
export interface Outcome {
  message: string;
}

/** With a body it changes something, without one it reads. */
export async function accountRequest<Data>(path: string, body?: object): Promise<Data> {
  const reply = await fetch(BASE + path, {
    credentials: 'same-origin',
    cache: 'no-store',
    headers: { Accept: 'application/json', ...(body && { 'Content-Type': 'application/json' }) },
    ...(body && { method: 'POST', body: JSON.stringify(body) }),
  });
  const { data, error } = (await reply.json().catch(() => null)) ?? {};
  if (reply.ok) return data as Data;
  throw new CodedError(error?.code ?? '', error?.message || 'Unable to complete this request. Please try again.');
}

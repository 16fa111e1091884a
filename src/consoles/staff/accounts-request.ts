import { CodedError } from '../../shared/coded-error';

const BASE = '/api/zorim/ext-accounts';

export interface StaffAccount {
  /** The sign-in name; it never changes. */
  username: string;
  name: string;
  active: boolean;
  active_sessions: number;
  /** Goes back with every change. */
  revision: number;
}

export interface AccountChange {
  account: StaffAccount;
  revoked_session_count: number;
  /** Only when the service made the password; it tells it once. */
  one_time_password?: string;
}

export async function accountsRequest<Data>(path = '', method = 'GET', body?: object): Promise<Data> {
  const reply = await fetch(BASE + path, {
    method,
    credentials: 'same-origin',
    cache: 'no-store',
    headers: { Accept: 'application/json', ...(body && { 'Content-Type': 'application/json' }) },
    ...(body && { body: JSON.stringify(body) }),
  });
  const { data, error } = (await reply.json().catch(() => null)) ?? {};
  if (!reply.ok) throw new CodedError(String(reply.status), error?.message || 'Unable to manage employee accounts.');
  return data as Data;
}

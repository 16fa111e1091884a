import { moduleRequest } from '../../shared/requests/module-request';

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

export const accountsRequest = moduleRequest('/api/zorim/ext-accounts', 'Unable to manage employee accounts.');

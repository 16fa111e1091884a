import { moduleRequest } from '../../shared/requests/module-request';

export interface CompanyRow {
  id: number;
  name: string;
  status: string;
  outlets: { id: number; name: string; active: boolean }[];
}

export interface UserRow {
  id: number;
  name: string;
  email: string;
  phone: string;
  /** What the person types to sign in. */
  login_identifier: string;
  role: string;
  active: boolean;
  outlets: { name: string }[];
  can_issue_password: boolean;
  temporary_password_version?: number | string | null;
  /** An account that was brought over and waits: its first password opens it. */
  enable_on_password_issue?: boolean;
  /** Why something isn't possible. */
  blocker?: string;
  password_change_required?: boolean;
}

export interface IssuedPassword {
  temporary_password: string;
  account: Partial<UserRow> & Pick<UserRow, 'name' | 'login_identifier' | 'active'>;
  revoked_session_count: number;
}

export interface SupportLogin {
  one_time_password: string;
  expires_time: number;
  account: Pick<UserRow, 'name' | 'login_identifier'>;
}

export const passwordRequest = moduleRequest('/api/zorim/passwords', 'Password operation failed.');

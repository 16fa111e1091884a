import type { CompanyChoice, OutletState } from './companies';

/** Passwords that operators hand out. */
export interface PasswordRequests {
  'GET /api/zorim/passwords/companies': { reply: { data: PasswordCompany[] } };
  'GET /api/zorim/passwords/users': {
    /** `company_id=platform` lists the platform's own accounts. */
    query: 'company_id' | 'store_id';
    reply: { data: PasswordUser[] };
  };
  'POST /api/zorim/passwords/users/{id}/temporary-password': { sent: UserScope; reply: { data: IssuedPassword } };
  'POST /api/zorim/passwords/users/{id}/support-login': { sent: UserScope; reply: { data: SupportLogin } };
}

/** Where the person was chosen, as the fields have it; without an outlet, in all of them. */
interface UserScope {
  company_id: string;
  store_id: string | null;
}

export interface PasswordCompany extends CompanyChoice<OutletState> {
  status: string;
}

export interface PasswordUser {
  id: number;
  name: string;
  email: string;
  phone: string | null;
  /** What the person types to sign in. */
  login_identifier: string | null;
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
  account: Partial<PasswordUser> & Pick<PasswordUser, 'name' | 'login_identifier' | 'active'>;
  revoked_session_count: number;
}

export interface SupportLogin {
  one_time_password: string;
  expires_time: number;
  account: Pick<PasswordUser, 'name' | 'login_identifier'>;
}

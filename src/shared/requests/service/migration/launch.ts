import type { CodedMessage } from './runs';

/** Opening what a run brought over, and its people. */
export interface MigrationLaunchRequests {
  'GET /api/zorim/migrations/runs/{id}/go-live': { reply: { data: GoLiveReadiness } };
  'POST /api/zorim/migrations/runs/{id}/go-live': {
    sent: { administrators: Administrator[] };
    /** "queued" or "running" while the data is checked; it is live with anything else. */
    reply: { data: { status?: string } };
  };
  'POST /api/zorim/migrations/runs/{id}/open-incomplete': {
    sent: {
      administrators: Administrator[];
      manage_accounts_separately: boolean;
      accept_incomplete: true;
      /** "GO LIVE" and the run's id. */
      confirmation: string;
      reason: string;
    };
    reply: object;
  };
  /** Opens as soon as what selling needs is here; the history goes on coming. */
  'POST /api/zorim/migrations/runs/{id}/parallel-open': { sent: { administrators: Administrator[] }; reply: object };
  'GET /api/zorim/migrations/runs/{id}/accounts': { reply: { data: { accounts?: MigratedAccount[] } } };
  'POST /api/zorim/migrations/runs/{id}/accounts/{user}/temporary-password': { reply: { data: IssuedPassword } };
  'GET /api/zorim/migrations/runs/{id}/activation': { reply: { data: ActivationReadiness } };
  'POST /api/zorim/migrations/runs/{id}/operators': {
    sent: { target_company_id: number; name: string; email: string; password: string; pos_pin: string };
    reply: object;
  };
  'POST /api/zorim/migrations/runs/{id}/operators/{user}/test': {
    sent: { password: string; pos_pin: string };
    reply: object;
  };
  'POST /api/zorim/migrations/runs/{id}/accept': {
    sent: { confirmation: string; review_artifact: string; status_semantics: Record<TupleKind, StatusDecision[]> };
    reply: object;
  };
  'POST /api/zorim/migrations/runs/{id}/activate': { reply: object };
}

interface Company {
  id: number;
  name: string;
}

interface Outlet {
  company_id: number;
  name: string;
}

/** Whether the companies and outlets of a run can go live. */
export interface GoLiveReadiness {
  /** "ready", "activated", or anything else for blocked. */
  status?: string;
  blockers?: { message?: string }[];
  activation_job?: { status?: string; error?: CodedMessage | null } | null;
  companies?: Company[];
  stores?: Outlet[];
  users?: { id: number; company_id: number; name: string; email?: string; role?: string }[];
  warnings?: (CodedMessage & { table?: string })[];
  incomplete_launch?: IncompleteLaunch | null;
}

/** Opening for new sales before the history has come over. */
export interface IncompleteLaunch {
  status?: string;
  progress?: {
    processed_rows?: number;
    total_rows?: number;
    unfinished_tables?: number;
    failed_rows?: number;
    retained_errors?: number;
    verification?: string;
  };
  companies?: Company[];
  stores?: Outlet[];
  users?: { id: number; company_id: number; name: string; phone?: string | null; email?: string }[];
  pause_required?: boolean;
}

export interface Administrator {
  company_id: number;
  user_id: number;
}

interface Login {
  login_identifier?: string | null;
  phone?: string | null;
  email?: string | null;
}

export interface MigratedAccount extends Login {
  id: number;
  name: string;
  role: string;
  identity_blocker?: { message?: string } | null;
  can_issue_password?: boolean;
  password_change_required?: boolean;
  temporary_password_version?: number;
}

export interface IssuedPassword {
  temporary_password: string;
  account?: Login;
}

/** Everything that has to be proven before staged outlets open in one step. */
export interface ActivationReadiness {
  status?: string;
  public_id: string;
  staged_tenants?: { companies?: StagedCompany[]; stores?: StagedStore[] };
  eligible_operators?: FreshOperator[];
  blockers?: (CodedMessage & { field?: string })[];
  observed_status_tuples?: Partial<Record<TupleKind, StatusTuple[]>>;
  tenant_intent?: {
    companies?: { status_tuple_key?: string; active?: boolean | number }[];
    stores?: { status_tuple_key?: string; requested_active?: boolean | number }[];
  };
  acceptance?: { status?: string; review_artifact?: string; activated_time?: number | null } | null;
}

/** Companies and outlets of the source. */
export type TupleKind = 'enterprise' | 'shop';

export interface StagedCompany {
  target_company_id: number;
  target_company_public_id: string;
  name: string;
  source_enterprise_id: string;
  status: string;
}

export interface StagedStore {
  target_store_public_id: string;
  name: string;
  source_shop_id: string;
  active: number | boolean;
}

export interface FreshOperator {
  id: number;
  name: string;
  email: string;
  target_company_id: number;
  deleted?: boolean | number;
  active?: boolean | number;
  email_verified?: boolean | number;
  has_pos_pin?: boolean | number;
  proofs?: { current?: boolean }[];
}

/** A combination of values that the source uses; what it means is for a person to say. */
export interface StatusTuple {
  tuple_key: string;
  values: Record<string, unknown>;
  tenant_count: number;
}

/** Whether the places with these values are in use. */
export type StatusDecision = Pick<StatusTuple, 'values'> & { active: boolean };

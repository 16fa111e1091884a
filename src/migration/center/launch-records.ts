import type { CodedMessage } from './records';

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

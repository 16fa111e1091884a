import type { CompanyChoice, OutletChoice } from './companies';

/** Companies and outlets that are deleted for ever. */
export interface TenantRequests {
  'GET /api/zorim/tenants/': { reply: { data: TenantCompany[] } };
  'POST /api/zorim/tenants/preview': {
    sent: { type: 'company' | 'outlet'; id: number };
    reply: { data: TenantDeletionPreview };
  };
  /** What was previewed goes once, however often it is asked for. */
  'POST /api/zorim/tenants/delete': {
    sent: { preview_token: string; confirmation: string; password: string };
    reply: { data: TenantDeletionJob };
  };
  'GET /api/zorim/tenants/jobs/{id}': { reply: { data: TenantDeletionJob } };
}

export interface TenantCompany extends CompanyChoice<OutletChoice & { delete_time?: number | null }> {
  /** It is for showing around, and nobody deletes it. */
  protected_demo?: boolean;
}

export interface TenantDeletionPreview {
  company: { name: string };
  /** Missing when the whole company goes. */
  outlet?: { name: string };
  rows: number;
  counts: RowCount[];
  retained: string[];
  notes?: string[];
  blockers: { code: string; table?: string; message: string }[];
  /** What stays, and no longer refers to what goes. */
  detached: RowCount[];
  confirmation_phrase: string;
  eligible: boolean;
  preview_token: string;
}

interface RowCount {
  table_name: string;
  rows: number;
}

export interface TenantDeletionJob {
  public_id: string;
  /** "completed", "failed", and anything else while it runs. */
  status: string;
  result?: { rows_deleted: number; backup_name: string };
  file_cleanup?: { pending: number; blocked: number };
  error?: { code?: string; message?: string };
}

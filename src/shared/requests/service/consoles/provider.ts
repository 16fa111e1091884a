/** What the platform's own staff do with its clients, and who they are. */
export interface ProviderRequests {
  'GET /api/provider/companies': { reply: { data: ProviderCompany[] } };
  'PATCH /api/provider/companies/{id}/status': {
    /** The reason is empty where access is given back. */
    sent: { status: 'suspended' | 'active'; reason: string };
    reply: { message: string };
  };
  'GET /api/provider/audit': { reply: { data: ProviderAuditEntry[] } };
  'GET /api/provider/usage-heatmap': { query: 'days'; reply: { data: { menus: MenuUsage[] } } };
  'GET /api/provider-users': { reply: { data: ProviderUser[] } };
  'POST /api/provider-users': {
    sent: ProviderUserFields & { email: string; password: string };
    reply: { data: ProviderUser };
  };
  'PATCH /api/provider-users/{id}': {
    sent: Partial<ProviderUserFields> & { active?: boolean; password?: string };
    reply: { data: ProviderUser };
  };
  'DELETE /api/provider-users/{id}': { reply: object };
  'POST /api/provider/sales-data-cleanup/preview': {
    /** Times are those of the outlet's own clock: "2024-01-01T00:00:00". */
    sent: { company_id: string; store_id: string; from_local: string; to_local: string };
    reply: { data: SalesCleanupPreview };
  };
  /** What was previewed goes once, however often it is asked for. */
  'POST /api/provider/sales-data-cleanup/purge': {
    sent: { preview_token: string; confirmation: string };
    reply: { data: SalesCleanupReceipt; message: string };
  };
}

/** One client company of the service. */
export interface ProviderCompany {
  id: number;
  brand_name: string;
  legal_name: string;
  public_id: string;
  business_type?: string;
  /** Anything else than "suspended" and "shutdown" is active. */
  status?: string;
  create_time: number;
  user_count?: number;
  store_count?: number;
  email?: string;
  suspension_reason?: string | null;
}

/** Somebody of the platform's own staff. */
export interface ProviderUser {
  id: number;
  name: string;
  email: string;
  phone?: string | null;
  role: string;
  active: boolean;
  employee_number?: string | null;
}

interface ProviderUserFields {
  name: string;
  phone: string | null;
  role: string;
  employee_number?: string;
}

export interface ProviderAuditEntry {
  create_time: number;
  user_name?: string;
  user_role?: string;
  action: string;
  entity_type: string;
  entity_id?: number | null;
  company_name?: string;
}

/** How often people of all companies use one menu. */
export interface MenuUsage {
  menu_key: string;
  event_count: number;
  unique_users: number;
  company_count: number;
  surface: string;
}

/** What a deletion would remove. */
export interface SalesCleanupPreview {
  company: { name: string };
  store: { name: string; timezone: string };
  /** By kind of record; "orders" are the sales orders, all others depend on them. */
  related: Record<string, number>;
  totals: { grand_total: number; paid_total: number };
  status_counts: Record<string, number>;
  channel_counts: Record<string, number>;
  sample_orders: {
    order_number: string;
    create_time: number;
    status: string;
    channel: string;
    grand_total: number;
    paid_total: number;
  }[];
  retained_records: string[];
  confirmation_phrase: string;
  preview_token: string;
}

/** What it has removed. */
export interface SalesCleanupReceipt {
  deleted_orders: number;
  company: { name: string };
  store: { name: string };
  changes: Record<string, number>;
}

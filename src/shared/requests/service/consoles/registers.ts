import type { CompanyChoice } from './companies';

/** Who is signed in to which register, and what is asked of these. */
export interface RegisterRequests {
  'GET /api/zorim/pos-sessions/companies': { reply: { data: { id: number; name: string }[] } };
  'GET /api/zorim/pos-sessions': {
    query: 'company_id';
    reply: { data: { company: { id: number; name: string }; sessions: RegisterSession[] } };
  };
  'POST /api/zorim/pos-sessions/release': {
    /** At most 200 at once. */
    sent: { company_id: number; sessions: { user_id: number; session_id: number }[] };
    reply: { data: { revoked_session_count: number } };
  };
  'POST /api/zorim/pos-sessions/sync': { sent: AskedRegister; reply: { data: SyncRequest } };
  'POST /api/zorim/pos-sessions/app-update': { sent: AskedRegister; reply: { data: UpdateRequest } };
  'GET /api/zorim/pos-activity/companies': { reply: { data: CompanyChoice[] } };
  'GET /api/zorim/pos-activity': { query: 'company_id' | 'store_id'; reply: { data: ActivityReply } };
}

interface AskedRegister {
  company_id: number;
  store_id: number | null;
  user_id: number;
  session_id: number;
}

/** One sign-in to a register. */
export interface RegisterSession {
  session_id: number;
  user_id: number;
  name: string;
  phone?: string | null;
  email?: string;
  outlet_name?: string;
  selected_store_id: number | null;
  expired?: boolean;
  create_time: number;
  can_request_sync?: boolean;
  sync_request?: SyncRequest | null;
  can_request_app_update?: boolean;
  app_update_request?: UpdateRequest | null;
}

export interface SyncRequest {
  /** "queued", "synced", "nothing_pending", "needs_attention" or "expired". */
  status: string;
  expires_at: number;
  synced?: number;
  remaining?: number;
}

export interface UpdateRequest {
  /** "queued", "waiting_for_approval", "applying", "applied", "up_to_date", "needs_attention" or "expired". */
  status: string;
  expires_at: number;
  target_version_code?: number | null;
  installed_version_code?: number | null;
}

export interface ActivityReply {
  sessions: RegisterActivity[];
  observed_time: number;
  truncated?: boolean;
}

/** The page that a register last told of. */
export interface RegisterActivity {
  name: string;
  login: string;
  /** "app" or "browser". */
  client_kind: string;
  session_id: number;
  outlet_name?: string;
  page: { label: string; state_label: string; reported_at: number } | null;
  /** "recent", "background", "stale", "unreported", "login-expired", "account-inactive" or "outside-pos". */
  state: string;
}

/** People who only work at the workspace's own page, and their accounts as operators keep them. */
export interface StaffRequests {
  'GET /api/zorim/ext-accounts': { reply: { data: StaffAccount[] } };
  'POST /api/zorim/ext-accounts': {
    /** Without a password, the service makes one. */
    sent: { username: string; name: string; active: boolean; password: string };
    reply: { data: AccountChange };
  };
  'PATCH /api/zorim/ext-accounts/{username}': {
    sent: { name: string; active: boolean; revision: number };
    reply: { data: AccountChange };
  };
  'POST /api/zorim/ext-accounts/{username}/password': {
    sent: { revision: number; password: string };
    reply: { data: AccountChange };
  };
  'POST /api/zorim/ext-accounts/{username}/sign-out': { sent: { revision: number }; reply: { data: AccountChange } };
  'GET /api/zorim/ext/session': { reply: { data: Employee } };
  'POST /api/zorim/ext/login': { sent: { username: string; password: string }; reply: { data: Employee } };
  'POST /api/zorim/ext/logout': { reply: object };
}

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

/** Whoever is signed in to the workspace. */
export interface Employee {
  name: string;
  username: string;
  /** What the account may use; "qr_studio" is the print studio. */
  resources?: string[];
}

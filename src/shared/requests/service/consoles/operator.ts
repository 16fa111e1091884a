/** Whoever signs in to the operators' console, and their account. */
export interface OperatorRequests {
  'GET /api/zorim/session': { reply: { data: OperatorSession } };
  'POST /api/zorim/login': { sent: { username: string; password: string }; reply: { data: OperatorSession } };
  'POST /api/zorim/logout': { reply: object };
  'GET /api/zorim/account': {
    reply: { data: { recovery_email: string; password_changed_time?: number | null } };
  };
  /** Ends every session of the console. */
  'POST /api/zorim/account/password': { sent: { current_password: string } & NewPassword; reply: { data: Told } };
  'POST /api/zorim/account/forgot-password': { reply: { data: Told } };
  'POST /api/zorim/account/reset-password': { sent: { token: string } & NewPassword; reply: { data: Told } };
}

export interface OperatorSession {
  /** Provider staff, who may only move merchants' data. */
  migration_only: boolean;
  name?: string;
}

interface NewPassword {
  new_password: string;
  confirm_password: string;
}

/** What the service writes for the operator. */
interface Told {
  message: string;
}

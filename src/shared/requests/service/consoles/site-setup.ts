/** The service's own address, its outgoing mail, and who hears of new companies. */
export interface SiteSetupRequests {
  'GET /api/zorim/site-setup': { reply: { data: SiteSettings } };
  /** One of the changes at a time. */
  'PUT /api/zorim/site-setup': { sent: Confirmed & Partial<SettingsChange>; reply: { data: SiteSettings } };
  'POST /api/zorim/site-setup/check-domain': { sent: Confirmed; reply: { data: Checked } };
  'POST /api/zorim/site-setup/test-email': { sent: Confirmed & { recipient: string }; reply: { data: Checked } };
}

interface Confirmed {
  /** Of the settings that the operator has seen: nobody overwrites what somebody else saved. */
  version: number;
  admin_password: string;
}

export interface SettingsChange {
  public_url: string;
  domain_enabled: boolean;
  email: EmailChange;
  signup_notification_recipients: string[];
}

export interface EmailChange {
  transport_type: 'hostinger' | 'smtp';
  sender_email: string;
  sender_name: string;
  email_enabled: boolean;
  /** Empty ones leave the credential as it is; the token is for "hostinger", the rest for "smtp". */
  api_token?: string;
  password?: string;
  smtp_user?: string;
  smtp_host?: string;
  smtp_security?: 'tls' | 'starttls';
  smtp_port?: number;
}

interface EmailSettings {
  transport_type?: 'hostinger' | 'smtp';
  sender_email?: string;
  sender_name?: string;
  smtp_user?: string;
  smtp_host?: string;
  smtp_security?: 'tls' | 'starttls';
  email_enabled?: boolean;
  /** A credential is kept; it never comes back. */
  password_configured?: boolean;
}

export interface SiteSettings {
  /** Goes back with every change, so that nobody overwrites what somebody else saved. */
  version: number;
  public_url: string;
  effective_url: string;
  origin_managed_by_environment: boolean;
  domain_source: string;
  domain_verified: boolean;
  domain_enabled: boolean;
  email: EmailSettings;
  credential_readable: boolean;
  email_source: 'not configured' | 'dashboard' | 'environment';
  email_managed_by_environment: boolean;
  email_tested: boolean;
  last_test_code: string;
  /** Missing where the service has no such alerts. */
  signup_notification_recipients?: string[];
  signup_notification_limit?: number;
}

interface Checked {
  settings: SiteSettings;
  message: string;
}

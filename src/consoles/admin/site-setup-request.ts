import { moduleRequest } from '../../shared/requests/module-request';

export interface EmailSettings {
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

export interface Checked {
  settings: SiteSettings;
  message: string;
}

export const setupRequest = moduleRequest('/api/zorim/site-setup', 'Setup request failed.');

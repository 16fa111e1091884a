/*
 * Turns the settings into the sentences that the page shows: the status cards, the recipient line,
 * the credential line and the help under two of the forms. The functions read their arguments and
 * change nothing, so they can be called again after every change on the page. Where several states
 * hold at once, the order of the tests decides which one is told.
 */
import type { SiteSettings } from '../../shared/requests/service/consoles/site-setup';
import { DEPLOYMENT } from './site-setup-screen';

// What the page says of the settings that hold

export function cardsOf(settings: SiteSettings): Record<'Website' | 'Email' | 'Last email test', string> {
  const { email, email_source, last_test_code } = settings;
  // Anything other than `smtp`, a missing transport included, is named as the API.
  const way = email.transport_type === 'smtp' ? 'SMTP' : 'Hostinger API';
  // Sending that is on outranks a passed test. With `email_enabled` false and `email_tested` true
  // the card says "Test accepted · not enabled".
  const emailState = () => {
    if (email.email_enabled) return `Enabled · ${email.sender_email} · ${way}`;
    if (settings.email_tested) return 'Test accepted · not enabled';
    return email_source === 'not configured' ? 'Not configured' : 'Sending off';
  };
  return { Website: websiteState(settings), Email: emailState(), 'Last email test': last_test_code || 'Not tested' };
}

/**
 * From the strongest state to the weakest. An enabled domain is normally verified and drafted as
 * well, so testing `public_url` first would call it a draft.
 */
function websiteState(settings: SiteSettings): string {
  if (settings.origin_managed_by_environment) return `${settings.effective_url} · Server environment`;
  if (settings.domain_enabled) return 'Enabled';
  if (settings.domain_verified) return 'Verified · not enabled';
  if (settings.public_url) return 'Draft · not enabled';
  return settings.domain_source === 'environment' ? 'Server environment' : 'Not configured';
}

/**
 * `count` is the rows on the page, while `settings` has the saved list. With 2 saved and 0 on the
 * page it asks for the empty list to be saved; with 0 and 0 it says that notifications are off.
 */
export function recipientStatus(settings: SiteSettings | null, count: number): string {
  const saved = settings?.signup_notification_recipients;
  if (!saved)
    return 'Signup recipient settings are not available from this server yet. Refresh after the update finishes.';
  const delivery = settings!.email.email_enabled
    ? 'Uses the outgoing email service above.'
    : 'Outgoing email is off; enable it above to deliver signup alerts.';
  if (count) return `${count} email ${count === 1 ? 'address' : 'addresses'}. ${delivery}`;
  return saved.length
    ? 'No recipients. Save this empty list to turn signup notifications off.'
    : 'Signup notifications are off.';
}

/**
 * A stored credential counts for the transport it was saved with. If the API is stored and `smtp`
 * is chosen, a new one is asked for, even though `password_configured` is true.
 */
export function credentialState(settings: SiteSettings | null, chosen: string): string {
  const isStored = settings?.email.transport_type === chosen && settings.email.password_configured;
  if (!isStored) return 'Enter a credential for this sending method.';
  return settings.credential_readable
    ? 'Credential is configured. Leave blank to keep it.'
    : 'Saved credential cannot be read. Restore the secrets backup or replace it.';
}

export function domainHelp({ origin_managed_by_environment }: SiteSettings): string {
  return origin_managed_by_environment
    ? `This address is configured in the server environment. Development uses the PC LAN IP; production uses ${DEPLOYMENT.domain}.`
    : 'Saving a draft does not change customer links.';
}

/**
 * Takes the place of the longer text that the form is drawn with. Under the environment the fields
 * are disabled, but that alone doesn't turn the test button off.
 */
export function emailHelp({ email_managed_by_environment }: SiteSettings): string {
  return email_managed_by_environment
    ? 'The server environment configures this sender and its private token. All system mail uses this address. You can send a test below.'
    : 'Save with sending off → send a test → check the inbox → enable. Leave the active credential blank to keep it.';
}

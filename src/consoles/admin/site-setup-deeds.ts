/*
 * Carries out the actions of a site setup form: saving, checking and switching a public domain,
 * saving and testing outgoing email, and saving signup recipients. Each exported function takes a
 * Deed, sends through it and returns the sentence to show; conditions that aren't met are thrown
 * as errors with a readable message. The Deed adds the password and the settings version to what
 * goes out, and keeps the settings that come back.
 */
import type { DataOf } from '../../shared/requests/module-request';
import type { SentTo } from '../../shared/requests/service';
import type { EmailChange, SettingsChange, SiteSettings } from '../../shared/requests/service/consoles/site-setup';
import type { SetupForms } from './site-setup-forms';
import { setupRequest } from './site-setup-request';

type Setup = '/api/zorim/site-setup';

/** One press under way. What goes out carries the operator's password. */
export class Deed {
  /** What holds since the service has answered. */
  answered: SiteSettings | undefined;

  /**
   * `saved` stays as it was for the life of the deed, and so does the version that is sent; newer
   * settings are found in `answered`.
   */
  constructor(
    readonly forms: SetupForms,
    readonly saved: SiteSettings,
  ) {}

  /**
   * Assigned after the await, so a failed request leaves `answered` untouched.
   */
  async change(fields: Partial<SettingsChange>): Promise<SiteSettings> {
    this.answered = await this.send<DataOf<`PUT ${Setup}`>>('', 'PUT', fields);
    return this.answered;
  }

  async check(path: '/check-domain' | '/test-email', fields: { recipient?: string } = {}): Promise<string> {
    const { settings, message } = await this.send<DataOf<`POST ${Setup}${typeof path}`>>(path, 'POST', fields);
    this.answered = settings;
    return message;
  }

  /**
   * The password is read at the moment of sending, and a missing one stops the deed before any
   * request. It is spread in last, so `fields` can't replace it.
   */
  private send<Data>(path: string, method: string, fields: object): Promise<Data> {
    const admin_password = this.forms.input('admin_password').value;
    if (!admin_password) throw new Error("Enter Zorim's current password under Confirm changes.");
    return setupRequest<Data>(
      path,
      { version: this.saved.version, ...fields, admin_password } satisfies SentTo<`POST ${Setup}/check-domain`>,
      { method },
    );
  }
}

// Each answers what to say afterwards.

export async function saveDomain(deed: Deed): Promise<string> {
  await deed.change({ public_url: deed.forms.input('public_url').value });
  return 'Domain draft saved. Check DNS & HTTPS, then enable it when ready.';
}

export async function checkDomain(deed: Deed): Promise<string> {
  // No address goes out with the check, so one that is typed but unsaved would otherwise go
  // unnoticed.
  if (!isDraftSaved(deed)) throw new Error('Save the domain draft before checking it.');
  return deed.check('/check-domain');
}

export async function switchDomain(deed: Deed): Promise<string> {
  // Turns round the saved state, not anything typed. Disabling doesn't depend on the draft, so the
  // comparison is skipped then.
  const domain_enabled = !deed.saved.domain_enabled;
  if (domain_enabled && !isDraftSaved(deed)) throw new Error('Save and check the new domain draft before enabling it.');
  await deed.change({ domain_enabled });
  return domain_enabled
    ? 'Public domain enabled. New customer links now use this address.'
    : 'Dashboard domain override disabled. Server environment/local defaults apply.';
}

/**
 * Spaces around the typed address don't count as a change, but a differing trailing slash does.
 */
function isDraftSaved({ forms, saved }: Deed): boolean {
  return forms.input('public_url').value.trim() === saved.public_url;
}

export async function saveEmail(deed: Deed): Promise<string> {
  const { email } = await deed.change({ email: typedEmail(deed.forms) });
  // Goes by the service's answer, not by the box that was ticked.
  return email.email_enabled
    ? 'Outgoing email enabled for new OTPs and notifications.'
    : 'Email settings saved with sending off. Send a test, then enable outgoing email.';
}

/**
 * Sends the fields of the chosen transport and leaves out the other's. The port isn't typed but
 * follows from the security: 'tls' gives 465, 'starttls' 587.
 */
function typedEmail(forms: SetupForms): EmailChange {
  const value = (name: string) => forms.input(name).value;
  const transport_type = value('transport_type') as EmailChange['transport_type'];
  const smtp_security = value('smtp_security') as 'tls' | 'starttls';
  return {
    transport_type,
    sender_email: value('sender_email'),
    sender_name: value('sender_name'),
    email_enabled: forms.input('email_enabled').checked,
    ...(transport_type === 'hostinger'
      ? { api_token: value('api_token') }
      : {
          smtp_user: value('smtp_user'),
          password: value('password'),
          smtp_host: value('smtp_host'),
          smtp_security,
          smtp_port: smtp_security === 'tls' ? 465 : 587,
        }),
  };
}

export async function sendTest(deed: Deed): Promise<string> {
  if (!deed.saved.email_managed_by_environment && isEmailChanged(deed))
    throw new Error('Save your email changes before sending a test.');
  const recipient = deed.forms.input('recipient');
  // Emptiness is tested separately because an empty field passes the browser's validation unless
  // it is marked as required.
  if (!recipient.value || !recipient.reportValidity()) throw new Error('Enter a valid test recipient.');
  return deed.check('/test-email', { recipient: recipient.value });
}

/**
 * Any typed password or token counts as a change, without a comparison. A saved value that is null
 * equals an empty field, and the SMTP fields matter just while 'smtp' is selected.
 */
function isEmailChanged({ forms, saved: { email } }: Deed): boolean {
  const value = (name: string) => forms.input(name).value;
  const compared = ['transport_type', 'sender_email', 'sender_name'] as const;
  const ofSmtp = ['smtp_user', 'smtp_host', 'smtp_security'] as const;
  return (
    value('password') !== '' ||
    value('api_token') !== '' ||
    [...compared, ...(value('transport_type') === 'smtp' ? ofSmtp : [])].some(
      name => value(name) !== (email[name] ?? ''),
    )
  );
}

export async function saveRecipients(deed: Deed): Promise<string> {
  const { signup_notification_recipients: kept } = await deed.change({
    signup_notification_recipients: deed.forms.recipients().map(({ value }) => value),
  });
  // A missing list in the answer reads the same as an empty one: turned off.
  return kept?.length
    ? 'Signup notification recipients saved. Applies to new companies signing up from now on.'
    : 'Signup notifications turned off.';
}

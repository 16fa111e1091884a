/*
 * Keeps the service's domain, its outgoing mail and the addresses told of new companies as one
 * versioned record. Each changing route first passes the password and version check, then merges
 * its changes through keep, and answers with the settings as shown to operators. Domain and mail
 * follow the same order: save, check or test, and only then switch on. Saving something that
 * matters to the check takes its result back.
 */
import type { Context } from 'hono';
import type { SiteSettings } from '../../../../src/shared/requests/service/consoles/site-setup';
import { DEFAULT_TIME_ZONE, formatTime } from '../../../../src/shared/time/wall-clock';
import { bodyFields } from '../../request-body';
import { type Family, newRoutes, type Service } from '../../service';
import { ServiceError } from '../../service-error';
import type { Fields } from '../../store/records';
import { requirePasswordAgain } from './operator-session';

const KIND = 'site-setup';
const MOST_RECIPIENTS = 10;

interface Email {
  transport_type: 'hostinger' | 'smtp';
  sender_email: string;
  sender_name: string;
  smtp_user?: string;
  smtp_host?: string;
  smtp_security?: 'tls' | 'starttls';
  email_enabled: boolean;
  /** Of a credential the sandbox keeps only that there is one. */
  password_configured: boolean;
}

interface Setup {
  version: number;
  public_url: string;
  domain_verified: boolean;
  domain_enabled: boolean;
  email: Email | null;
  email_tested: boolean;
  last_test_code: string;
  signup_notification_recipients: string[];
}

/**
 * Stands in until the first change is kept, which then stores version 2.
 */
const NEW: Setup = {
  version: 1,
  public_url: '',
  domain_verified: false,
  domain_enabled: false,
  email: null,
  email_tested: false,
  last_test_code: '',
  signup_notification_recipients: [],
};

/** The service's domain and its outgoing mail. The sandbox asks no domain and no mail server. */
export const siteSetup: Family = service => {
  const { values } = service;
  const path = '/api/zorim/site-setup';
  const stored = () => values.get<Setup>(KIND, 'all') ?? NEW;
  // Email is taken apart from the rest because null must not go out: the form gets a sender name
  // to begin with instead.
  const shown = (): SiteSettings => {
    const { email, ...setup } = stored();
    return {
      ...setup,
      email: email ?? { sender_name: 'Kuvo POS' },
      effective_url: setup.domain_enabled ? `https://${setup.public_url}` : '',
      origin_managed_by_environment: false,
      domain_source: setup.public_url ? 'dashboard' : 'default',
      credential_readable: true,
      email_source: email ? 'dashboard' : 'not configured',
      email_managed_by_environment: false,
      signup_notification_limit: MOST_RECIPIENTS,
    };
  };
  // The version rises even if nothing differs, so whoever loaded the settings before has to
  // refresh.
  const keep = (changes: Partial<Setup>) => {
    const before = stored();
    values.set(KIND, 'all', { ...before, ...changes, version: before.version + 1 });
  };
  /** Every change, check and test: of the settings that its sender has seen, and with the password. */
  const confirmed = async (c: Context): Promise<Fields> => {
    // Version and password are taken out here, so that they cannot end up among the settings to be
    // saved.
    const { version, admin_password, ...fields } = await bodyFields(c);
    await requirePasswordAgain(service, c, admin_password);
    if (version !== stored().version)
      throw new ServiceError(409, 'VERSION_CONFLICT', 'Somebody else has changed these settings. Refresh the status.');
    return fields;
  };
  return newRoutes()
    .get(path, () => ({ data: shown() }))
    .put(path, async c => {
      const fields = await confirmed(c);
      keep(changesOf(fields, stored()));
      return { data: shown() };
    })
    .post(`${path}/check-domain`, async c => {
      await confirmed(c);
      const { public_url } = stored();
      // Decided by the ending alone: pos.mycompany.example passes, any other ending fails, and so
      // does an empty domain.
      const domain_verified = /\.example$/.test(public_url);
      // A failed check also switches the domain off, which keeps the rule that an enabled domain
      // is a verified one.
      keep({ domain_verified, ...(!domain_verified && { domain_enabled: false }) });
      const message = domain_verified
        ? 'DNS and HTTPS are ready. You can enable the domain.'
        : `${public_url || 'This domain'} does not lead to this server yet.`;
      return { data: { settings: shown(), message } };
    })
    .post(`${path}/test-email`, async c => {
      const { recipient } = await confirmed(c);
      const { email } = stored();
      if (!email) throw new ServiceError(409, 'EMAIL_NOT_CONFIGURED', 'Save the email settings first.');
      // An invalid recipient throws here, before keep, and leaves the earlier test result as it
      // was.
      service.sendMail({ to: emailAddress(recipient), text: `A test mail from ${email.sender_name}.` });
      keep({ email_tested: true, last_test_code: 'ACCEPTED' });
      return { data: { settings: shown(), message: 'Accepted. Check the inbox of the test recipient.' } };
    });
};

/** Operators hear of everybody who signs up, once mail goes out at all. */
export function tellOfNewCompany(service: Service, { company, name, email, phone }: Record<string, string>): void {
  const { email: outgoing, signup_notification_recipients: recipients = [] } =
    service.values.get<Setup>(KIND, 'all') ?? NEW;
  if (!outgoing?.email_enabled) return;
  const time = formatTime(service.now(), DEFAULT_TIME_ZONE);
  for (const to of recipients)
    service.sendMail({ to, text: `${company} has signed up at ${time}: ${name}, ${email}, ${phone}.` });
}

/**
 * One group of settings for each save: the first key found decides, and the rest of the body is
 * ignored. With public_url and domain_enabled together, only the address is changed.
 */
function changesOf(fields: Fields, before: Setup): Partial<Setup> {
  if ('public_url' in fields) {
    const public_url = domainOf(fields.public_url);
    // Saving the same address again keeps its verification; a new one has to be checked and
    // enabled anew.
    return public_url === before.public_url ? {} : { public_url, domain_verified: false, domain_enabled: false };
  }
  if ('domain_enabled' in fields) {
    // Only switching on needs a verified domain; switching off is possible at any time.
    if (fields.domain_enabled && !before.domain_verified)
      throw new ServiceError(409, 'DOMAIN_NOT_VERIFIED', 'Check the domain before you enable it.');
    return { domain_enabled: fields.domain_enabled === true };
  }
  if ('signup_notification_recipients' in fields) {
    const recipients = (fields.signup_notification_recipients as unknown[]).map(emailAddress);
    // Counted before duplicates are dropped, so eleven entries are refused even if two of them are
    // the same.
    if (recipients.length > MOST_RECIPIENTS)
      throw new ServiceError(422, 'TOO_MANY_RECIPIENTS', `At most ${MOST_RECIPIENTS} addresses can be told.`);
    return { signup_notification_recipients: [...new Set(recipients)] };
  }
  return emailChanges((fields.email ?? {}) as Fields, before);
}

function emailChanges(fields: Fields, { email: before, email_tested }: Setup): Partial<Setup> {
  // Token and password are split off so that they do not reach the stored record; they only decide
  // whether one is configured.
  const { api_token, password, smtp_port: _port, ...settings } = fields;
  const isSameWay = before?.transport_type === settings.transport_type;
  const credential = api_token || password;
  // The two fields after the spread must stay there: they replace whatever the body says about
  // them.
  const email: Email = {
    ...(settings as unknown as Email),
    sender_email: emailAddress(settings.sender_email),
    password_configured: !!credential || (isSameWay && !!before?.password_configured),
  };
  // A stored credential counts only for the way of sending it was saved with, so changing the way
  // needs a new one.
  if (!email.password_configured)
    throw new ServiceError(422, 'CREDENTIAL_MISSING', 'Enter a credential for this sending method.');
  // A test stays good only with the same way of sending, the same sender address and no new
  // credential.
  const isTested = email_tested && isSameWay && !credential && before?.sender_email === email.sender_email;
  // Sending therefore takes three steps: save with it off, test, then save with it on without
  // entering the credential again.
  if (email.email_enabled && !isTested)
    throw new ServiceError(409, 'EMAIL_NOT_TESTED', 'Save with sending off and send a test first.');
  return { email, email_tested: isTested, ...(!isTested && { last_test_code: '' }) };
}

function domainOf(value: unknown): string {
  const domain = String(value ?? '')
    .trim()
    .toLowerCase()
    .replace(/^https:\/\//, '')
    .replace(/\/$/, '');
  if (domain && !/^([a-z0-9-]+\.)+[a-z]{2,}$/.test(domain))
    throw new ServiceError(422, 'INVALID_DOMAIN', 'Enter a domain such as pos.mycompany.example.');
  return domain;
}

/**
 * Sender, recipients and test address all pass through here, trimmed; a missing value becomes
 * empty text and is refused.
 */
function emailAddress(value: unknown): string {
  const address = String(value ?? '').trim();
  if (!/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(address))
    throw new ServiceError(422, 'INVALID_EMAIL', 'Enter a valid email address.');
  return address;
}

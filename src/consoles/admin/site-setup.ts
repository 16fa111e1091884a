import { draw, html, raw } from '../../shared/page/html';
import type { RequestError } from '../../shared/requests/module-request';
import { isRefusal } from '../../shared/requests/refusal';
import { lockControls } from '../../shared/screen/layer';
import { type Checked, type SiteSettings, setupRequest } from './site-setup-request';
import { DEPLOYMENT, recipientRow, VIEW } from './site-setup-screen';

interface SetupController {
  refresh(): void;
  clear(): void;
}

const OVERTAKEN =
  'Somebody else has changed these settings, and nothing of yours was saved. Your form is still as you left it: enter its passwords again, then save once more.';

type Form = 'domain' | 'email' | 'signup';
type Host = HTMLElement & { _siteSetup?: SetupController };

/** The service's address, its outgoing mail, and who hears of new companies. */
export function mount(host: Host): SetupController {
  host._siteSetup ??= build(host);
  host._siteSetup.refresh();
  return host._siteSetup;
}

function build(host: HTMLElement): SetupController {
  draw(host, VIEW);
  const part = <Found extends HTMLElement = HTMLElement>(selector: string) => host.querySelector<Found>(selector)!;
  const input = (name: string) => part<HTMLInputElement>(`[name="${name}"]`);
  const button = (name: string) => part<HTMLButtonElement>(`[data-${name}]`);
  const rows = () => [...host.querySelectorAll<HTMLInputElement>('[name="signup_recipient"]')];
  const secrets = ['admin_password', 'password', 'api_token'];
  let settings: SiteSettings | null = null;
  let busy = false;

  const tell = (message: string, isFailure = false) => {
    const line = part('[data-message]');
    line.textContent = message;
    line.hidden = !message;
    line.classList.toggle('warn', isFailure);
  };
  const emptySecrets = (names = secrets) => {
    for (const name of names) input(name).value = '';
  };

  const drawRecipientStatus = () => {
    part('[data-recipient-status]').textContent = recipientStatus(settings, rows().length);
    applyButtonRules();
  };
  const drawRecipients = (addresses: string[]) =>
    draw(
      part('[data-recipients]'),
      html`${raw(addresses.map(address => html`<div>${raw(recipientRow(address))}</div>`))}`,
    );

  const applyTransport = () => {
    const chosen = input('transport_type').value;
    const { email, credential_readable, email_managed_by_environment: isFixed } = settings ?? ({} as SiteSettings);
    for (const block of host.querySelectorAll<HTMLFieldSetElement>('[data-transport]')) {
      const isChosen = block.dataset['transport'] === chosen;
      block.hidden = !isChosen;
      block.disabled = !isChosen || !!isFixed;
    }
    for (const name of ['smtp_user', 'smtp_host']) input(name).required = chosen === 'smtp';
    const isStored = email?.transport_type === chosen && email.password_configured;
    const readable = credential_readable
      ? 'Credential is configured. Leave blank to keep it.'
      : 'Saved credential cannot be read. Restore the secrets backup or replace it.';
    part('[data-credential]').textContent = isStored ? readable : 'Enter a credential for this sending method.';
  };

  function applyButtonRules(): void {
    const { origin_managed_by_environment: isDomainFixed, email_managed_by_environment: isEmailFixed } =
      settings ?? ({} as SiteSettings);
    const recipients = settings?.signup_notification_recipients;
    const off = {
      'save-domain': !settings || isDomainFixed,
      'check-domain': isDomainFixed || !settings?.public_url,
      'enable-domain': !settings || isDomainFixed || !(settings.domain_enabled || settings.domain_verified),
      'save-email': !settings || isEmailFixed,
      test: !['dashboard', 'environment'].includes(settings?.email_source ?? ''),
      'save-recipients': !recipients,
      'add-recipient': !recipients || rows().length >= (settings?.signup_notification_limit ?? 0),
    };
    for (const each of host.querySelectorAll('button')) each.disabled = busy;
    for (const [name, isOff] of Object.entries(off)) button(name).disabled = busy || !!isOff;
  }

  const fillIn: Record<Form, (from: SiteSettings) => void> = {
    domain({ public_url }) {
      input('public_url').value = public_url;
    },
    email({ email, email_source }) {
      for (const name of ['sender_email', 'sender_name', 'smtp_user', 'smtp_host'] as const)
        input(name).value = email[name] ?? '';
      input('smtp_security').value = email.smtp_security || 'tls';
      input('transport_type').value =
        email_source === 'not configured' ? 'hostinger' : email.transport_type || 'hostinger';
      input('email_enabled').checked = email.email_enabled === true;
    },
    signup({ signup_notification_recipients: recipients }) {
      drawRecipients(recipients ?? []);
    },
  };

  /** In the forms that aren't named stays what was typed. */
  const show = (next: SiteSettings, forms: readonly Form[] = ['domain', 'email', 'signup']) => {
    settings = next;
    const { email_managed_by_environment: isEmailFixed, origin_managed_by_environment: isDomainFixed } = next;
    for (const form of forms) fillIn[form](next);
    input('public_url').readOnly = isDomainFixed;
    emptySecrets(['password', 'api_token']);
    applyTransport();
    for (const name of ['transport_type', 'sender_email', 'sender_name', 'email_enabled'])
      input(name).disabled = isEmailFixed;
    for (const [label, value] of Object.entries(cardsOf(next))) part(`[data-card="${label}"]`).textContent = value;
    part('[data-domain-help]').textContent = isDomainFixed
      ? `This address is configured in the server environment. Development uses the PC LAN IP; production uses ${DEPLOYMENT.domain}.`
      : 'Saving a draft does not change customer links.';
    part('[data-email-help]').textContent = isEmailFixed
      ? 'The server environment configures this sender and its private token. All system mail uses this address. You can send a test below.'
      : 'Save with sending off → send a test → check the inbox → enable. Leave the active credential blank to keep it.';
    button('enable-domain').textContent = next.domain_enabled ? 'Disable domain override' : 'Enable domain';
    drawRecipientStatus();
  };

  /** What the service has answered to the action under way. */
  let answered: SiteSettings | undefined;

  /** Every save, check and test; it returns what to say afterwards. `saved` is the form that it stores. */
  const run = async (steps: (settings: SiteSettings) => Promise<string>, saved?: Form) => {
    if (busy || !settings) return;
    busy = true;
    answered = undefined;
    // The steps have read the fields once they wait.
    const work = steps(settings);
    const unlock = lockControls(host);
    let filled = saved ? [saved] : [];
    try {
      tell(await work);
    } catch (error) {
      const isOvertaken = (error as RequestError).code === 'VERSION_CONFLICT';
      tell((error as Error).message, true);
      // It may be in force all the same, or somebody else's is: the next attempt has to begin with what holds.
      if (isUnheard(error) || isOvertaken) answered = await setupRequest<SiteSettings>().catch(() => undefined);
      if (isOvertaken && answered) tell(OVERTAKEN, true);
      filled = [];
    } finally {
      busy = false;
      unlock();
      if (answered) show(answered, filled);
      emptySecrets();
      applyButtonRules();
    }
  };
  const send = <Data>(path: string, method: string, fields: object): Promise<Data> => {
    const admin_password = input('admin_password').value;
    if (!admin_password) throw new Error("Enter Zorim's current password under Confirm changes.");
    return setupRequest<Data>(path, { version: settings!.version, ...fields, admin_password }, { method });
  };
  const change = async (fields: object): Promise<SiteSettings> => {
    answered = await send<SiteSettings>('', 'PUT', fields);
    return answered;
  };
  const check = async (path: string, fields = {}): Promise<string> => {
    const { settings: next, message } = await send<Checked>(path, 'POST', fields);
    answered = next;
    return message;
  };

  const isDraftSaved = (saved: SiteSettings) => input('public_url').value.trim() === saved.public_url;
  const saveDomain = async () => {
    await change({ public_url: input('public_url').value });
    return 'Domain draft saved. Check DNS & HTTPS, then enable it when ready.';
  };
  const checkDomain = async (saved: SiteSettings) => {
    if (!isDraftSaved(saved)) throw new Error('Save the domain draft before checking it.');
    return check('/check-domain');
  };
  const switchDomain = async (saved: SiteSettings) => {
    const domain_enabled = !saved.domain_enabled;
    if (domain_enabled && !isDraftSaved(saved))
      throw new Error('Save and check the new domain draft before enabling it.');
    await change({ domain_enabled });
    return domain_enabled
      ? 'Public domain enabled. New customer links now use this address.'
      : 'Dashboard domain override disabled. Server environment/local defaults apply.';
  };
  const saveEmail = async () => {
    const value = (name: string) => input(name).value;
    const transport_type = value('transport_type');
    const smtp_security = value('smtp_security');
    const { email } = await change({
      email: {
        transport_type,
        sender_email: value('sender_email'),
        sender_name: value('sender_name'),
        email_enabled: input('email_enabled').checked,
        ...(transport_type === 'hostinger'
          ? { api_token: value('api_token') }
          : {
              smtp_user: value('smtp_user'),
              password: value('password'),
              smtp_host: value('smtp_host'),
              smtp_security,
              smtp_port: smtp_security === 'tls' ? 465 : 587,
            }),
      },
    });
    return email.email_enabled
      ? 'Outgoing email enabled for new OTPs and notifications.'
      : 'Email settings saved with sending off. Send a test, then enable outgoing email.';
  };
  const sendTest = async (saved: SiteSettings) => {
    if (!saved.email_managed_by_environment && isEmailChanged(saved))
      throw new Error('Save your email changes before sending a test.');
    const recipient = input('recipient');
    if (!recipient.value || !recipient.reportValidity()) throw new Error('Enter a valid test recipient.');
    return check('/test-email', { recipient: recipient.value });
  };
  const isEmailChanged = ({ email }: SiteSettings) => {
    const isSmtp = input('transport_type').value === 'smtp';
    const compared = ['transport_type', 'sender_email', 'sender_name'] as const;
    const ofSmtp = ['smtp_user', 'smtp_host', 'smtp_security'] as const;
    return (
      input('password').value !== '' ||
      input('api_token').value !== '' ||
      [...compared, ...(isSmtp ? ofSmtp : [])].some(name => input(name).value !== (email[name] ?? ''))
    );
  };
  const saveRecipients = async () => {
    const { signup_notification_recipients: kept } = await change({
      signup_notification_recipients: rows().map(({ value }) => value),
    });
    return kept?.length
      ? 'Signup notification recipients saved. Applies to new companies signing up from now on.'
      : 'Signup notifications turned off.';
  };

  for (const [form, steps] of Object.entries({ domain: saveDomain, email: saveEmail, signup: saveRecipients }))
    part(`form[data-${form}]`).addEventListener('submit', event => {
      event.preventDefault();
      run(steps, form as Form);
    });
  button('check-domain').addEventListener('click', () => run(checkDomain));
  button('enable-domain').addEventListener('click', () => run(switchDomain));
  button('test').addEventListener('click', () => run(sendTest));
  input('transport_type').addEventListener('change', () => {
    emptySecrets(['password', 'api_token']);
    input('email_enabled').checked = false;
    applyTransport();
  });
  button('defaults').addEventListener('click', () => {
    input('smtp_host').value = DEPLOYMENT.smtpHost;
    input('smtp_security').value = 'tls';
    input('smtp_user').value = input('sender_email').value;
    input('email_enabled').checked = false;
  });
  button('add-recipient').addEventListener('click', () => {
    const added = part('[data-recipients]').appendChild(document.createElement('div'));
    draw(added, recipientRow());
    rows().at(-1)!.focus();
    drawRecipientStatus();
  });
  part('[data-recipients]').addEventListener('click', event => {
    const remove = (event.target as Element).closest('[data-remove]');
    if (!remove || busy) return;
    remove.closest('[data-recipients] > *')!.remove();
    drawRecipientStatus();
  });

  const refresh = async () => {
    if (busy) return;
    busy = true;
    // The answer would take the place of what is typed meanwhile.
    const unlock = lockControls(host);
    let next: SiteSettings | undefined;
    try {
      next = await setupRequest<SiteSettings>();
    } catch (error) {
      tell((error as Error).message, true);
    } finally {
      busy = false;
      unlock();
    }
    if (next) show(next);
  };
  button('refresh').addEventListener('click', refresh);
  applyTransport();
  applyButtonRules();
  return { refresh, clear: () => emptySecrets() };
}

/** Not what this page itself finds missing. */
function isUnheard(error: unknown): boolean {
  return error instanceof TypeError || ('status' in (error as object) && !isRefusal(error));
}

export function cardsOf(settings: SiteSettings): Record<'Website' | 'Email' | 'Last email test', string> {
  const { email, email_source, last_test_code } = settings;
  const way = email.transport_type === 'smtp' ? 'SMTP' : 'Hostinger API';
  const emailState = () => {
    if (email.email_enabled) return `Enabled · ${email.sender_email} · ${way}`;
    if (settings.email_tested) return 'Test accepted · not enabled';
    return email_source === 'not configured' ? 'Not configured' : 'Sending off';
  };
  return { Website: websiteState(settings), Email: emailState(), 'Last email test': last_test_code || 'Not tested' };
}

function websiteState(settings: SiteSettings): string {
  if (settings.origin_managed_by_environment) return `${settings.effective_url} · Server environment`;
  if (settings.domain_enabled) return 'Enabled';
  if (settings.domain_verified) return 'Verified · not enabled';
  if (settings.public_url) return 'Draft · not enabled';
  return settings.domain_source === 'environment' ? 'Server environment' : 'Not configured';
}

function recipientStatus(settings: SiteSettings | null, count: number): string {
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

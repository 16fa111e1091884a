/*
 * Draws the site set-up page into its host and keeps fields, texts and buttons in step with the
 * settings last read. Settings come in through `show`, which fills the forms, then sets the texts
 * and button rules, and at the end records how the forms look. `isTyped` compares the forms with
 * that record to tell whether a refresh would lose something. `settings` is null until the first
 * `show`, so what runs in the constructor has to work without it. Requests are left to the caller.
 */
import { draw, html, raw } from '../../shared/page/html';
import type { SiteSettings } from '../../shared/requests/service/consoles/site-setup';
import { DEPLOYMENT, recipientRow, VIEW } from './site-setup-screen';
import { cardsOf, credentialState, domainHelp, emailHelp, recipientStatus } from './site-setup-state';

export type Form = 'domain' | 'email' | 'signup';

const FORMS: readonly Form[] = ['domain', 'email', 'signup'];
const CREDENTIALS = ['password', 'api_token'];

/** The page's three forms, and what it says of the settings that hold. */
export class SetupForms {
  /** None until they were read. */
  settings: SiteSettings | null = null;
  /** What each form says while nothing is typed in it. Who gets a test is nothing to save, and stays. */
  private readonly filled = new Map<Form, string>();

  constructor(private readonly host: HTMLElement) {
    // The markup has to be in place first, because the binding below looks up its elements at
    // once.
    draw(host, VIEW);
    this.bindEmail();
    this.bindRecipients();
    this.applyTransport();
    this.applyButtonRules();
  }

  /** In the forms that aren't named stays what was typed. */
  show(next: SiteSettings, forms = FORMS): void {
    // Set before the rest: the transport, the recipient status and the button rules read it from
    // here and not from `next`.
    this.settings = next;
    for (const form of forms) this.fillIn[form](next);
    // Credentials go whichever forms are named, and before `noteFilled`, so that the record holds
    // them as empty.
    this.emptySecrets(CREDENTIALS);
    // Has to follow the filling, since it goes by the value that the transport list has now.
    this.applyTransport();
    this.input('public_url').readOnly = next.origin_managed_by_environment;
    for (const name of ['transport_type', 'sender_email', 'sender_name', 'email_enabled'])
      this.input(name).disabled = next.email_managed_by_environment;
    for (const [label, value] of Object.entries(cardsOf(next))) this.part(`[data-card="${label}"]`).textContent = value;
    this.part('[data-domain-help]').textContent = domainHelp(next);
    this.part('[data-email-help]').textContent = emailHelp(next);
    this.button('enable-domain').textContent = next.domain_enabled ? 'Disable domain override' : 'Enable domain';
    this.showRecipientStatus();
    // Forms that aren't named keep their older record, so what was typed there still counts as
    // unsaved.
    this.noteFilled(forms);
  }

  noteFilled(forms = FORMS): void {
    for (const form of forms) this.filled.set(form, this.textOf(form));
  }

  /**
   * False before the first settings arrive, as there is no record to compare with yet.
   */
  isTyped(): boolean {
    return !!this.settings && FORMS.some(form => this.filled.get(form) !== this.textOf(form));
  }

  /**
   * A form as one comparable string. A text field holding "a" gives ["a",false]; a button has no
   * `checked`, which JSON writes as null. Adding or removing a recipient row changes the number of
   * pairs, so that counts as typing too.
   */
  private textOf(form: Form): string {
    const { elements } = this.part<HTMLFormElement>(`form[data-${form}]`);
    const saved = [...(elements as HTMLCollectionOf<HTMLInputElement>)].filter(({ name }) => name !== 'recipient');
    return JSON.stringify(saved.map(({ value, checked }) => [value, checked]));
  }

  tell(message: string, isFailure = false): void {
    const line = this.part('[data-message]');
    line.textContent = message;
    line.hidden = !message;
    line.classList.toggle('warn', isFailure);
  }

  /**
   * By default the administrator's password goes as well. `show` and a change of transport name
   * the credentials alone, which leaves that password in its field.
   */
  emptySecrets(names = ['admin_password', ...CREDENTIALS]): void {
    for (const name of names) this.input(name).value = '';
  }

  /** What can be done now. */
  applyButtonRules(): void {
    const { settings } = this;
    const isDomainFixed = settings?.origin_managed_by_environment;
    const recipients = settings?.signup_notification_recipients;
    // Keys are the buttons' data attributes. An empty recipient list is still a list and can be
    // saved; a missing one turns both recipient buttons off. With a limit of 3 and 3 rows on the
    // page, 3 >= 3 turns adding off. An enabled domain can be switched off even if it no longer
    // counts as verified.
    const off = {
      'save-domain': !settings || isDomainFixed,
      'check-domain': isDomainFixed || !settings?.public_url,
      'enable-domain': !settings || isDomainFixed || !(settings.domain_enabled || settings.domain_verified),
      'save-email': !settings || settings.email_managed_by_environment,
      test: !['dashboard', 'environment'].includes(settings?.email_source ?? ''),
      'save-recipients': !recipients,
      'add-recipient': !recipients || this.recipients().length >= (settings?.signup_notification_limit ?? 0),
    };
    // Buttons without a rule, such as those that remove a row, end up enabled. One inside a
    // disabled fieldset stays inert all the same.
    for (const each of this.host.querySelectorAll('button')) each.disabled = false;
    for (const [name, isOff] of Object.entries(off)) this.button(name).disabled = !!isOff;
  }

  recipients(): HTMLInputElement[] {
    return [...this.host.querySelectorAll<HTMLInputElement>('[name="signup_recipient"]')];
  }

  /**
   * The selector has to match something: the `!` merely quiets the type checker, and a miss fails
   * where the result is used.
   */
  part<Found extends HTMLElement = HTMLElement>(selector: string): Found {
    return this.host.querySelector<Found>(selector)!;
  }

  /**
   * Also used for the select lists, whose `value` and `disabled` work alike. Of several fields
   * with one name it finds the first, which is why `recipients` has its own query.
   */
  input(name: string): HTMLInputElement {
    return this.part<HTMLInputElement>(`[name="${name}"]`);
  }

  button(name: string): HTMLButtonElement {
    return this.part<HTMLButtonElement>(`[data-${name}]`);
  }

  private readonly fillIn: Record<Form, (from: SiteSettings) => void> = {
    domain: ({ public_url }) => {
      this.input('public_url').value = public_url;
    },
    email: ({ email, email_source }) => {
      for (const name of ['sender_email', 'sender_name', 'smtp_user', 'smtp_host'] as const)
        this.input(name).value = email[name] ?? '';
      // `||` and not `??`, so that an empty string falls back to TLS too.
      this.input('smtp_security').value = email.smtp_security || 'tls';
      // While nothing is configured, the first choice is shown whatever transport the settings
      // carry.
      this.input('transport_type').value =
        email_source === 'not configured' ? 'hostinger' : email.transport_type || 'hostinger';
      this.input('email_enabled').checked = email.email_enabled === true;
    },
    signup: ({ signup_notification_recipients: recipients }) => {
      // The outer div makes each row a direct child of the list, which is what the remove handler
      // takes out. A missing list draws no rows.
      const rows = (recipients ?? []).map(address => html`<div>${raw(recipientRow(address))}</div>`);
      draw(this.part('[data-recipients]'), html`${raw(rows)}`);
    },
  };

  private bindEmail(): void {
    this.input('transport_type').addEventListener('change', () => {
      // A credential belongs to one way of sending, so what was typed for the other must not be
      // sent along with the new choice.
      this.emptySecrets(CREDENTIALS);
      this.input('email_enabled').checked = false;
      this.applyTransport();
    });
    this.button('defaults').addEventListener('click', () => {
      this.input('smtp_host').value = DEPLOYMENT.smtpHost;
      this.input('smtp_security').value = 'tls';
      // Copies the sender address as it stands in the field now, saved or not.
      this.input('smtp_user').value = this.input('sender_email').value;
      this.input('email_enabled').checked = false;
    });
  }

  /** Shows the fields of the way of sending that is chosen, and asks for no others. */
  private applyTransport(): void {
    const chosen = this.input('transport_type').value;
    for (const block of this.host.querySelectorAll<HTMLFieldSetElement>('[data-transport]')) {
      const isChosen = block.dataset['transport'] === chosen;
      block.hidden = !isChosen;
      // Disabling the fieldset takes its controls out of validation as well as use; hiding alone
      // would not.
      block.disabled = !isChosen || !!this.settings?.email_managed_by_environment;
    }
    for (const name of ['smtp_user', 'smtp_host']) this.input(name).required = chosen === 'smtp';
    this.part('[data-credential]').textContent = credentialState(this.settings, chosen);
  }

  private bindRecipients(): void {
    const list = this.part('[data-recipients]');
    this.button('add-recipient').addEventListener('click', () => {
      // Drawing into a new div leaves the other rows, and what is typed in them, untouched.
      draw(list.appendChild(document.createElement('div')), recipientRow());
      this.recipients().at(-1)!.focus();
      this.showRecipientStatus();
    });
    // One listener on the list also serves rows that are added or redrawn later.
    list.addEventListener('click', event => {
      const remove = (event.target as Element).closest('[data-remove]');
      if (!remove) return;
      remove.closest('[data-recipients] > *')!.remove();
      this.showRecipientStatus();
    });
  }

  /**
   * Counts the rows on the page, not the saved ones. The button rules follow because adding
   * depends on the same count.
   */
  private showRecipientStatus(): void {
    this.part('[data-recipient-status]').textContent = recipientStatus(this.settings, this.recipients().length);
    this.applyButtonRules();
  }
}

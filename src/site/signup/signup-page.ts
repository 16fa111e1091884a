import { RequestError, requestJson } from '../../shared/requests/module-request';
import { isRefusal } from '../../shared/requests/refusal';
import type { ReplyTo, SentTo } from '../../shared/requests/service';
import { withinTime } from '../../shared/requests/time-limit';

const TIMEOUT_MS = 20_000;
const RESEND_WAIT_MS = 60_000;
const LANGUAGE_KEY = 'zavpos_language';
/** Who waits for a code in this tab: phones drop a page while its reader looks into the mail. */
const WAITING_KEY = 'kuvo_signup_email';

/** Runs the page that the service has written. Every text is the page's own, so that it works in any language. */
export function start(): void {
  const root = document.querySelector<HTMLElement>('[data-signup]');
  if (!root) return;
  const page = new SignupPage(root);
  page.listen();
  for (const fields of root.querySelectorAll('fieldset')) fields.disabled = false;
  root.querySelector<HTMLElement>('[data-signup-loading]')!.hidden = true;
}

/** A browser may refuse its storage: then the page goes on without. */
function inTab<Result>(use: (tab: Storage) => Result): Result | undefined {
  try {
    return use(sessionStorage);
  } catch {
    return undefined;
  }
}

class SignupPage {
  private readonly signUp = document.querySelector<HTMLFormElement>('#public-signup-form')!;
  private readonly verify = document.querySelector<HTMLFormElement>('#public-signup-verify')!;
  private readonly error: HTMLElement;
  private readonly status: HTMLElement;
  private readonly resend: HTMLButtonElement;
  private readonly language = document.documentElement.lang.replace('zh-Hans', 'zh-CN');
  /** The address being verified. */
  private email = '';
  /** What was sent and got no answer. */
  private readonly unheard = new Set<string>();
  private resendTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly root: HTMLElement) {
    this.error = root.querySelector('[data-signup-error]')!;
    this.status = root.querySelector('[data-signup-status]')!;
    this.resend = root.querySelector('[data-signup-resend]')!;
  }

  listen(): void {
    this.tellWhoWaits();
    this.onSubmit(this.signUp, () => this.createAccount());
    this.onSubmit(this.verify, () => this.checkCode());
    this.resend.addEventListener('click', () => void this.sendNewCode());
  }

  /** The account is there, and nothing else leads to its code any more. */
  private tellWhoWaits(): void {
    const email = inTab(tab => tab.getItem(WAITING_KEY));
    const { signInInstead } = this.root.dataset;
    if (!email || !signInInstead) return;
    this.unheard.add('signup');
    this.status.textContent = `${email}: ${signInInstead}`;
    // Before the form, so that nobody fills it in again.
    const signIn = this.root.querySelector<HTMLElement>('[data-signup-sign-in]');
    if (signIn) signIn.hidden = false;
    this.root.prepend(this.status, signIn ?? '');
  }

  private onSubmit(form: HTMLFormElement, work: () => Promise<void>): void {
    form.addEventListener('submit', event => {
      event.preventDefault();
      this.clearMessages();
      const hasNothingToCheck = form === this.verify && !this.email;
      const button = form.querySelector<HTMLButtonElement>('[type="submit"]')!;
      if (!hasNothingToCheck && form.reportValidity() && !button.disabled) void this.busy(button, work);
    });
  }

  private async createAccount(): Promise<void> {
    const fields = Object.fromEntries([...new FormData(this.signUp)].map(([name, value]) => [name, String(value)]));
    // The account may be the one that an earlier press made.
    const reply = await this.request<ReplyTo<'POST /auth/signup'>>('/auth/signup', fields).catch(failure =>
      this.fail(failure, 'signup', this.root.dataset['signInInstead']),
    );
    this.email = String(reply.email || fields['email'] || '').trim();
    inTab(tab => tab.setItem(WAITING_KEY, this.email));
    this.signUp.reset();
    this.signUp.hidden = true;
    this.verify.hidden = false;
    this.root.querySelector('[data-signup-email]')!.textContent = this.email;
    this.resendCooldown();
    this.verify.querySelector('h3')!.focus();
    this.codeField().focus();
  }

  private async checkCode(): Promise<void> {
    const otp = this.codeField().value.trim();
    const code: SentTo<'POST /auth/verify-email'> = { email: this.email, otp };
    await this.request('/auth/verify-email', code).catch(failure => {
      const signIn = this.root.querySelector<HTMLElement>('[data-signup-sign-in]');
      if (signIn && this.unheard.has(otp)) signIn.hidden = false;
      return this.fail(failure, otp, this.root.dataset['confirmedByNow']);
    });
    inTab(tab => tab.removeItem(WAITING_KEY));
    try {
      localStorage.setItem(LANGUAGE_KEY, this.language);
    } catch {}
    location.assign('/app');
  }

  /** A refusal that follows a press without an answer also says that the first one may have worked. */
  private fail(failure: Error, sent: string, hint = ''): never {
    if (!isRefusal(failure)) this.unheard.add(sent);
    else if (this.unheard.has(sent)) throw new Error(`${failure.message} ${hint}`);
    throw failure;
  }

  private async sendNewCode(): Promise<void> {
    if (!this.email || this.resend.disabled) return;
    this.clearMessages();
    const isSent = await this.busy(this.resend, async () => {
      await this.request('/auth/request-otp', { email: this.email } satisfies SentTo<'POST /auth/request-otp'>);
      this.status.textContent = this.root.dataset['codeSent'] ?? '';
    });
    // Whatever was busy is usable again: the wait can only begin now.
    if (!isSent) return;
    this.resendCooldown();
    this.codeField().focus();
  }

  private codeField(): HTMLInputElement {
    return this.verify.elements.namedItem('otp') as HTMLInputElement;
  }

  private async request<Reply>(path: string, body: object): Promise<Reply> {
    const { requestError: failure, networkError } = this.root.dataset;
    const request = { body, headers: { 'Accept-Language': this.language }, failure, unreadable: failure };
    try {
      return await withinTime(TIMEOUT_MS, signal => requestJson<Reply>(path, { ...request, signal }));
    } catch (error) {
      throw error instanceof RequestError ? error : new Error(networkError);
    }
  }

  /** Answers whether the work succeeded; a failure is shown. */
  private async busy(button: HTMLButtonElement, work: () => Promise<void>): Promise<boolean> {
    const label = button.textContent;
    button.disabled = true;
    button.textContent = button.dataset['busy'] ?? label;
    try {
      await work();
      return true;
    } catch (failure) {
      this.showError(failure as Error);
      return false;
    } finally {
      button.disabled = false;
      button.textContent = label;
    }
  }

  private showError({ message }: Error): void {
    this.error.textContent = message || (this.root.dataset['requestError'] ?? '');
    this.error.focus();
  }

  private clearMessages(): void {
    this.error.textContent = '';
    this.status.textContent = '';
  }

  private resendCooldown(): void {
    clearTimeout(this.resendTimer);
    this.resend.disabled = true;
    this.resendTimer = setTimeout(() => {
      this.resend.disabled = false;
    }, RESEND_WAIT_MS);
  }
}

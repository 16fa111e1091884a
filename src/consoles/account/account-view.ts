/*
 * Shows the signed-in account and lets its password be changed. The view is built once per host
 * element and its controller is kept on that element, so mounting again only reads the account
 * anew. A password change that succeeds ends the session: the form is emptied, the sign-in form
 * gets the message, and an event on the document announces the sign-out. A module-wide session
 * counter lets replies from an earlier session be ignored.
 */
import { draw, html, type Markup, raw } from '../../shared/page/html';
import type { DataOf, RequestError } from '../../shared/requests/module-request';
import { isRefusal } from '../../shared/requests/refusal';
import type { SentTo } from '../../shared/requests/service';
import { jakartaTime } from '../../shared/time/jakarta-time';
import { accountRequest } from './account-request';
import { backToSignIn } from './recovery';

interface AccountController {
  refresh(): Promise<void>;
  clear(): void;
}

type Host = HTMLElement & { _zorimAccount?: AccountController };

/**
 * Used for both the fields' minlength and the hint beneath them, so the two can't differ.
 */
const SHORTEST = 12;
const MAY_BE_CHANGED =
  'The connection was lost. Your password may have been changed all the same: if the old one is refused, sign in with the new one.';

let session = 0;

/** A reply that comes for the session before ends none. */
export function noteSessionEnd(): void {
  // A password change remembers this number when it starts and compares it after each wait.
  session++;
}

/** "My account": what was typed stays when the view is only read anew. */
export function mount(host: Host): void {
  host._zorimAccount ??= build(host);
  // Nobody waits for this promise; refresh catches a failed request itself and shows its message.
  host._zorimAccount.refresh();
}

export function clear(): void {
  // Does nothing if the view isn't in the page or was never mounted.
  (document.getElementById('zorim-account') as Host | null)?._zorimAccount?.clear();
}

function build(host: HTMLElement): AccountController {
  draw(host, VIEW);
  const form = host.querySelector<HTMLFormElement>('[data-account-form]')!;
  const tell = (message: string) => {
    host.querySelector('[data-account-message]')!.textContent = message;
  };
  form.addEventListener('submit', event => {
    event.preventDefault();
    changePassword(form, tell);
  });
  return {
    refresh: async () => {
      try {
        const account = await accountRequest<DataOf<'GET /api/zorim/account'>>();
        host.querySelector('[data-account-recovery]')!.textContent = `Recovery email: ${account.recovery_email}`;
        host.querySelector('[data-account-updated]')!.textContent = lastChange(account.password_changed_time);
      } catch (error) {
        tell((error as Error).message);
      }
    },
    clear: () => {
      form.reset();
      tell('');
    },
  };
}

function lastChange(changed: number | null | undefined): string {
  // A missing or zero time leaves the line empty.
  if (!changed) return '';
  const { day, year, clock } = jakartaTime(changed);
  // The day loses a leading zero and the clock its seconds: "14:05:09" becomes "14:05".
  return `Last changed: ${day.replace(/^0/, '')} ${year}, ${clock.slice(0, 5)} WIB`;
}

async function changePassword(form: HTMLFormElement, tell: (message: string) => void): Promise<void> {
  const button = form.querySelector('button')!;
  const mine = session;
  const endSession = (message?: string) => {
    // The message is written to the sign-in form before the event goes out, so whoever shows that
    // form in response finds it there. Without a message the form is left alone and the detail is
    // null.
    if (message) backToSignIn(message);
    const detail = message ? { message } : null;
    document.dispatchEvent(new CustomEvent('kuvo-zorim-account-signed-out', { detail }));
  };
  button.disabled = true;
  tell('Changing your console password…');
  try {
    const { message } = await accountRequest<DataOf<'POST /api/zorim/account/password'>>(
      '/password',
      Object.fromEntries(new FormData(form)) as Record<keyof SentTo<'POST /api/zorim/account/password'>, string>,
    );
    // If the session ended meanwhile, the reply may neither empty the form nor sign out whoever
    // came next.
    if (mine !== session) return;
    form.reset();
    endSession(message);
  } catch (error) {
    // Anything but a refusal leaves it open whether the password was changed. Reading the account
    // then tells whether this session still exists; a failure of that read is turned into a value,
    // so it can't escape from this catch.
    const isOpen = !isRefusal(error);
    // A change ends every session, this one included.
    const refusal = isOpen
      ? await accountRequest().then(
          () => null,
          failure => failure,
        )
      : error;
    // Checked again, because the extra read above may have taken long enough for the session to
    // end.
    if (mine !== session) return;
    tell(isOpen ? MAY_BE_CHANGED : (error as Error).message);
    // A session that is gone leads back to sign-in, with the warning if the outcome is unknown.
    // Otherwise the view stays open with its message.
    if ((refusal as RequestError | null)?.code === 'ZORIM_AUTH_REQUIRED')
      endSession(isOpen ? MAY_BE_CHANGED : undefined);
  } finally {
    // Runs on every outcome: the current password has to be typed again, while after a failure the
    // new ones stay for another try.
    form.querySelector<HTMLInputElement>('[name="current_password"]')!.value = '';
    button.disabled = false;
  }
}

function passwordField(label: string, name: string): Markup {
  // The length rule applies to new passwords only, so a shorter current one can still be entered.
  const isNew = name !== 'current_password';
  const rule = isNew && html` minlength="${SHORTEST}"`;
  return html`<label class="labelled-field"><span>${label}</span><span class="field"><input type="password" name="${name}"
    autocomplete="${isNew ? 'new-password' : 'current-password'}" required${raw(rule)}></span></label>`;
}

const VIEW = html`<header><span class="eyebrow">Zorim only</span><h1>My account</h1>
    <p class="quiet">Change the password used to sign in to this administration console.</p></header>
  <section class="card account-card"><h2>Console password</h2>
    <p data-account-recovery></p><p data-account-updated></p>
    <form data-account-form>${raw([
      passwordField('Current password', 'current_password'),
      passwordField('New password', 'new_password'),
      passwordField('Confirm new password', 'confirm_password'),
    ])}
      <p class="quiet">Use at least ${SHORTEST} characters. Changing this password signs out all Zorim console sessions. Merchant passwords and POS sessions stay as they are.</p>
      <button class="button primary">Change my password</button>
    </form>
    <p data-account-message role="status"></p></section>`;
